#include "api/requests/run_geometry.h"

#include "pathway/segment/segment.h"
#include "platform/libraries/qgeom/directions.h"

bool canBeCutAt(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    const AcGeVector3d along = run.getXDirection();
    const double before = (point - run.startPoint()).dotProduct(along);
    const double behind = (run.endPoint() - point).dotProduct(along);
    return std::min(before, behind) >= ZIRNPathwaySegment::kShortestLength;
}

void turnAlong(ZIRNPart& part, const AcGeVector3d& xDirection) {
    part.setXDirection(xDirection);
    if (part.direction().isParallelTo(xDirection)) {
        part.setDirection(gm_perpendicular(xDirection));
    }
}
