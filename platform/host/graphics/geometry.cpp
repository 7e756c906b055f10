/*
 * Takes both ends from world to model coordinates, because polyline expects its points in the
 * model's.
 */
#include "platform/host/graphics/geometry.h"

bool AcGiGeometry::worldLine(const AcGePoint3d& start, const AcGePoint3d& end) {
    AcGeMatrix3d toModel;
    getWorldToModelTransform(toModel);
    const AcGePoint3d ends[] = {toModel * start, toModel * end};
    return polyline(ends);
}
