#pragma once

#include <cstdint>

#include "platform/host/array.h"
#include "platform/host/database/object_id.h"

/// What pathway objects contribute to a count of volumes. The flow of a heating network, system
/// type 20, is kept apart from all other system types.
struct VolumeTotals {
    double radiatorVolume = 0;
    double fittingVolume20 = 0;
    double fittingVolumeOther = 0;
    double runVolume20 = 0;
    double runVolumeOther = 0;
    AcArray<AcDbObjectId> fittingIdsOther;
    AcArray<AcDbObjectId> fittingIds20;

    /// Radiators have one total, whatever their system type.
    void addRadiatorVolume(double value, std::int16_t systemType);
    void addFittingVolume(double value, std::int16_t systemType);
    void addRunVolume(double value, std::int16_t systemType);
    /// An id that is listed already is listed again.
    void addFittingId(AcDbObjectId id, std::int16_t systemType);
};
