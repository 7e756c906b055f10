/*
 * Books pathway volumes and fitting ids under one of two headings: each conditional expression
 * picks the member to change, kHeatingFlow selecting the heating-flow one and all other system
 * types the other, while radiators ignore the type.
 */
#include "parts/volume_totals.h"

#include "platform/records/system_types.h"

void VolumeTotals::addRadiatorVolume(double value, std::int16_t) {
    radiatorVolume += value;
}

void VolumeTotals::addFittingVolume(double value, std::int16_t systemType) {
    (systemType == SystemType::kHeatingFlow ? heatingFlowFittingVolume : otherFittingVolume) +=
        value;
}

void VolumeTotals::addRunVolume(double value, std::int16_t systemType) {
    (systemType == SystemType::kHeatingFlow ? heatingFlowRunVolume : otherRunVolume) += value;
}

void VolumeTotals::addFittingId(AcDbObjectId id, std::int16_t systemType) {
    (systemType == SystemType::kHeatingFlow ? heatingFlowFittingIds : otherFittingIds).append(id);
}
