#pragma once

#include <cstdint>

#include "platform/host/array.h"
#include "platform/host/database/object_id.h"

/// What pathway objects contribute to a count of volumes. The flow of a heating network is
/// kept apart from all other system types.
struct VolumeTotals {
    double radiatorVolume = 0;
    double heatingFlowFittingVolume = 0;
    double otherFittingVolume = 0;
    double heatingFlowRunVolume = 0;
    double otherRunVolume = 0;
    AcArray<AcDbObjectId> otherFittingIds;
    AcArray<AcDbObjectId> heatingFlowFittingIds;

    /// Radiators have one total, whatever their system type.
    void addRadiatorVolume(double value, std::int16_t systemType);
    void addFittingVolume(double value, std::int16_t systemType);
    void addRunVolume(double value, std::int16_t systemType);
    /// An id that is listed already is listed again.
    void addFittingId(AcDbObjectId id, std::int16_t systemType);
};
