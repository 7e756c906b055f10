/*
 * Finds the motion between two frames by turning each into a right-handed coordinate system of
 * unit axes.
 */
#include "platform/libraries/util/frames.h"

namespace {

AcGeMatrix3d toWorld(const UtilFrame& frame) {
    const AcGeVector3d first =
        frame.first.isZeroLength() ? AcGeVector3d(1, 0, 0) : frame.first.normal();
    // Removes the share along the first direction: with (1,0,0) and (1,1,0), (0,1,0) remains.
    const AcGeVector3d across = frame.second - first * first.dotProduct(frame.second);
    const AcGeVector3d second = across.isZeroLength() ? first.perpVector() : across.normal();
    return AcGeMatrix3d::coordSystem(frame.origin, first, second, first.crossProduct(second));
}

}  // namespace

AcGeMatrix3d util_transformOfFrames(const UtilFrame& from, const UtilFrame& onto) {
    // Read from the right: world to the old frame's coordinates, then out through the new frame.
    return toWorld(onto) * toWorld(from).inverse();
}

double util_distance(const AcGePoint3d& first, const AcGePoint3d& second) {
    return first.distanceTo(second);
}
