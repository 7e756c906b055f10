/*
 * Decides what lies within a circle around the picked point, seen along the view. Product objects
 * are asked one by one with the test of their own class, and objects of the electrical module
 * through a search box. The host is asked separately, with a polygon that stands in for the
 * circle. The view direction is read once, at construction, so all these tests share one line of
 * sight.
 */
#include "editing/pick/search_area.h"

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/modules/optional_modules.h"
#include "parts/part.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/selection.h"
#include "platform/host/geometry/angle.h"
#include "store/product_error.h"

namespace {

constexpr int kCirclePoints = 16;

}  // namespace

CircleSearchArea::CircleSearchArea(const AcGePoint3d& centre, double radius)
    : sight_{centre, viewDirection(), radius} {}

bool CircleSearchArea::containsObject(AcDbObjectId id) const {
    const AcDbObjectPointer<AcDbEntity> entity{id};
    // The names bind by position to the members of `LineOfSight`, so changing their order there
    // would change the meaning here.
    const auto& [centre, direction, radius] = sight_;
    if (const auto* part = ZIRNPart::cast(entity.get())) {
        return part->isNearLineIfEditable(centre, radius, direction);
    }
    if (const auto* dimLine = ZIRNDimLine::cast(entity.get())) {
        return dimLine->isNearLine(centre, radius, direction);
    }
    if (const auto* sectionPart = ZIRNSectionPart::cast(entity.get())) {
        return sectionPart->isNearLine(centre, radius, direction);
    }
    if (const auto* section = ZIRNSection::cast(entity.get())) {
        return section->isWithinPickCircle(centre, radius, direction);
    }
    if (const auto* mark = ZIRNSectionMark::cast(entity.get())) {
        return mark->isNearOutline(centre, radius, direction);
    }
    if (const auto* provision = ZIRNVoidProvision::cast(entity.get())) {
        return provision->crossesLine(centre, radius, direction);
    }
    // An id that could not be opened matches none of the casts and is refused here. So are plain
    // host entities, which a pick can reach only through `crossingPolygon`.
    return entity && qmeInterface().isCarrierOrEquipment(id) &&
           qmeInterface().entityInside(id, sight_.searchBox());
}

// The finds go into an array of their own first, so that the answer does not depend on what `ids`
// already held.
bool CircleSearchArea::crossingPolygon(AcDbObjectIdArray& ids, const resbuf* filter) const {
    AcDbObjectIdArray crossed;
    acedSSGet("_CP", buildCirclePoints(), filter, crossed);
    ids.append(crossed);
    return !crossed.empty();
}

std::vector<AcGePoint3d> CircleSearchArea::buildCirclePoints() const {
    std::vector<AcGePoint3d> points;
    for (int index = 0; index < kCirclePoints; ++index) {
        // Each spoke starts afresh from the same perpendicular, so rounding does not add up. Index
        // 4 of 16 is turned by 90 degrees, and the last by 337.5; the selection closes the polygon
        // itself.
        AcGeVector3d spoke = sight_.direction.perpVector().normal() * sight_.radius;
        spoke.rotateBy(AcGe::kTwoPi * index / kCirclePoints, sight_.direction);
        // Converted in place, because the host's selection takes its polygon in user coordinates.
        wcsToUcs(points.emplace_back(sight_.point + spoke));
    }
    return points;
}

std::optional<ConnectionInfoEx> describeAlong(const ReferenceLine& line, AcDbObjectId id, int index,
                                              bool valid) {
    // An object that cannot be described throws while its description is built, and the caller
    // gets nothing instead.
    try {
        return ConnectionInfoEx(id, index, &line, valid);
    } catch (const ProductError&) {
        return std::nullopt;
    }
}
