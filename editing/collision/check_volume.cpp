/*
 * Tells what lies in the column of space that a picked window cuts out along the user's z axis.
 * CheckVolume keeps that column as a block in the drawing's coordinates, and the outline in user
 * coordinates for testing axes that pass through. drawingToUcs_ links the two, and must stay
 * declared before block_, whose initializer inverts it.
 */
#include "editing/collision/check_volume.h"

#include <cmath>

#include "platform/host/geometry/line.h"

namespace {

/// To each side of the window.
constexpr double kDepth = 1'000'000;
/// A run that looks shorter than this is seen end-on, and crosses no edge.
constexpr double kShortestSeenRun = 5;
constexpr double kEdgeTolerance = 0.01;

AcGeBoundBlock3d blockThrough(const CheckWindow& window) {
    // The edges keep their sign: corner (4,5) and opposite (1,7) give -3 along x and 2 along y.
    const AcGeVector3d diagonal = window.opposite - window.corner;
    return {window.corner - AcGeVector3d::kZAxis * kDepth,
            {diagonal.x, 0, 0},
            {0, diagonal.y, 0},
            {0, 0, 2 * kDepth}};
}

}  // namespace

bool CheckWindow::hasArea() const {
    const double tolerance = AcGeContext::gTol.equalPoint();
    return std::abs(opposite.x - corner.x) > tolerance &&
           std::abs(opposite.y - corner.y) > tolerance;
}

AcGePoint3dArray CheckWindow::outline() const {
    return {corner,
            {opposite.x, corner.y, corner.z},
            {opposite.x, opposite.y, corner.z},
            {corner.x, opposite.y, corner.z}};
}

CheckVolume::CheckVolume(const CheckWindow& window, const AcGeMatrix3d& drawingToWorld)
    : drawingToUcs_(window.ucsToWorld.inverse() * drawingToWorld),
      outline_(window.outline()),
      block_(blockThrough(window).transformBy(drawingToUcs_.inverse())) {}

AcGePoint3dArray CheckVolume::corners() const {
    const auto& [width, height, depth] = block_.edges();
    AcGePoint3dArray points;
    for (const AcGePoint3d& base : {block_.base(), block_.base() + depth}) {
        points.insert(points.end(), {base, base + width, base + width + height, base + height});
    }
    return points;
}

bool CheckVolume::meetsAxis(const AcGePoint3d& start, const AcGePoint3d& end) const {
    // An axis wholly inside crosses no edge, so the ends are tested first.
    if (contains(start) || contains(end)) {
        return true;
    }
    // Flattened to the level of the outline, since lines at different heights would not meet.
    const auto inWindowPlane = [&](const AcGePoint3d& point) {
        const AcGePoint3d seen = drawingToUcs_ * point;
        return AcGePoint3d(seen.x, seen.y, outline_.first().z);
    };
    const AcGeLineSeg3d axis(inWindowPlane(start), inWindowPlane(end));
    if (axis.length() < kShortestSeenRun) {
        return false;
    }
    for (int from = 0; from < outline_.length(); ++from) {
        // The remainder closes the outline: edge 3 runs from corner 3 back to corner 0.
        const AcGeLineSeg3d edge(outline_[from], outline_[(from + 1) % outline_.length()]);
        if (axis.intersectWith(edge, AcGeTol(kEdgeTolerance, AcGeTol::kDefault))) {
            return true;
        }
    }
    return false;
}
