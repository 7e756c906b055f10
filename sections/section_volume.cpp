/*
 * Derives from a section mark what making and updating a section need: the checked volume, the
 * view direction, the matrix into the plan and the filter flags. `volumeOfMark` lets through sound
 * data alone, and the geometry functions below build on that, as they take first points and
 * normalise directions without checks.
 */
#include "sections/section_volume.h"

#include <algorithm>
#include <cmath>

#include "gs/filters/line_filter.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/polygon.h"

namespace {

/// Whether some point lies off the line through the first and the one farthest from it.
bool spansArea(const AcGePoint3dArray& outline) {
    // Heights do not count. For (0,0), (3000,0), (3000,4000) the farthest point gives the
    // direction (0.6, 0.8), and the second lies 2400 off that line. An empty outline, or one whose
    // points coincide, gives false.
    const auto offsetOf = [&](const AcGePoint3d& point) { return inPlan(point - outline[0]); };
    const auto farthest = std::ranges::max_element(
        outline, {}, [&](const AcGePoint3d& point) { return offsetOf(point).length(); });
    return std::ranges::any_of(outline, [&](const AcGePoint3d& point) {
        return offsetOf(*farthest).normal().crossProduct(offsetOf(point)).length() >
               VerticalVolume::kSkin;
    });
}

bool hasDepth(const SectionMarkData& mark) {
    // A negative depth counts by its size. A vertical view direction gives 0 and is refused, so
    // `viewDirectionOf` has a length to normalise.
    const double depth = std::abs(mark.depth) * inPlan(mark.viewDirection).length();
    return mark.sectionLine.length() >= 2 && std::isfinite(depth) && depth > VerticalVolume::kSkin;
}

bool isSound(const SectionVolume& mark) {
    const double height = mark.upperLevel - mark.lowerLevel;
    // One sum tests all the numbers, as an infinity or NaN in any of them leaves it not finite.
    const bool allIsFinite = std::isfinite(height + mark.depth + mark.textHeight) &&
                             std::ranges::all_of(mark.outline, AcGe::isFinite) &&
                             std::ranges::all_of(mark.sectionLine, AcGe::isFinite) &&
                             (!mark.referencePoint || AcGe::isFinite(*mark.referencePoint));
    return allIsFinite && height > 0 && spansArea(mark.outline) &&
           (mark.isPolygon || hasDepth(mark));
}

}  // namespace

std::optional<SectionVolume> volumeOfMark(AcDbObjectId markId) {
    const AcDbObjectPointer<ZIRNSectionMark> mark(markId);
    if (!mark) {
        return std::nullopt;
    }
    SectionVolume volume{mark->getSectionData(), std::nullopt};
    if (AcGePoint3d point; mark->getReferencePoint(point)) {
        volume.referencePoint = point;
    }
    return isSound(volume) ? std::optional(volume) : std::nullopt;
}

AcGeVector3d viewDirectionOf(const SectionMarkData& mark) {
    return mark.isPolygon ? -AcGeVector3d::kZAxis : inPlan(mark.viewDirection).normal();
}

AcGeMatrix3d worldToView(const SectionMarkData& mark, double drawingAngle) {
    if (mark.isPolygon) {
        return AcGeMatrix3d::kIdentity;
    }
    const AcGePoint3d anchor = mark.outline.first();
    const AcGeVector3d ahead = viewDirectionOf(mark);
    // X points to the viewer's right, Y up and Z back to the eye: looking along +Y, right is +X.
    const AcGeMatrix3d eyeToWorld = AcGeMatrix3d::coordSystem(
        anchor, ahead.crossProduct(AcGeVector3d::kZAxis), AcGeVector3d::kZAxis, -ahead);
    // Read from right to left. With the anchor at (1000,2000,0), a view along +Y and no angle, the
    // point (1300,2000,500) becomes (300,500,0) and ends at (1300,2500,0).
    return AcGeMatrix3d::translation(anchor.asVector()) *
           AcGeMatrix3d::rotation(drawingAngle, AcGeVector3d::kZAxis) * eyeToWorld.inverse();
}

AcGePoint3dArray sectionLineAt(const SectionMarkData& mark, double level,
                               const AcGeMatrix3d& transform) {
    AcGePoint3dArray line;
    for (const AcGePoint3d& point : mark.sectionLine) {
        // The point's own height is replaced before the transform, so one line serves for the
        // upper and the lower level.
        line.append(transform * AcGePoint3d(point.x, point.y, level));
    }
    return line;
}

std::uint32_t filterFlagsOf(const SectionOptions& options) {
    using namespace GS::FilterFlag;
    // The last flag needs both options: 5 and 6 together set three flags, 6 alone sets one.
    return (options.option1 ? kArchitecture : 0) | (options.option2 ? kCableRoutes : 0) |
           (options.option3 ? kElectricalDevices : 0) | (options.option4 ? kParts : 0) |
           (options.option5 ? kOtherEntities : 0) | (options.option6 ? kExternalReferences : 0) |
           (options.option5 && options.option6 ? kOtherEntitiesOfExternalReferences : 0);
}
