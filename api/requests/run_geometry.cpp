/*
 * Tests how points and axes lie to a run or a part, and turns a part onto a new axis.
 */
#include "api/requests/run_geometry.h"

#include <cmath>

#include "pathway/base/serie_parts.h"
#include "pathway/segment/segment.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/directions.h"

bool liesInCrossSection(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    constexpr double kRounding = 1e-7;
    const AcGeVector3d along = run.getXDirection().normal();
    const AcGeVector3d up = gm_perpendicular(along, run.direction());
    const AcGeVector3d offset = point - run.position();
    const double aside = std::abs(offset.dotProduct(along.crossProduct(up)));
    const double above = std::abs(offset.dotProduct(up));
    const SizeTriple size = drawnSize(run.getDuctSize(), run.baseSystemType());
    const double halfWidth = size.first / 2.0 + kRounding;
    // A round duct uses its first size as the diameter. A rectangular one of 400 by 200 admits
    // points up to 200 aside and up to 100 above or below.
    return size.shape == SizeShape::kRound
               ? std::hypot(aside, above) <= halfWidth
               : aside <= halfWidth && above <= size.second / 2.0 + kRounding;
}

bool lieOnOneLine(const AcGeVector3d& axis, const AcGeVector3d& other) {
    constexpr double kLeastAngle = AcGe::toRadians(1);
    // For unit vectors the length of the cross product is the sine of the angle, so opposite axes
    // count as one line too.
    return axis.normal().crossProduct(other.normal()).length() <= std::sin(kLeastAngle);
}

void turnAlong(ZIRNPart& part, const AcGeVector3d& xDirection) {
    part.setXDirection(xDirection);
    if (lieOnOneLine(part.direction(), xDirection)) {
        part.setDirection(gm_perpendicular(xDirection));
    }
}
