/*
 * Works out the upright rectangle of a radiator, whichever way it is turned, and finds the points
 * and directions of its ports. The constructor reads position, axes and corners once, and the
 * outline and bottom edge are drawn from these. The port queries open the radiator anew by its
 * kept id. A radiator that does not open raises an error whose code tells which question failed.
 */
#include "editing/radiator/radiator_frame.h"

#include <cmath>
#include <utility>

#include "pathway/device/device.h"
#include "platform/host/database/open_object.h"

namespace {

constexpr AcGeTol kUpright(0.1);
/// Corners whose heights differ by less lie level.
constexpr double kLevel = 10;
constexpr double kFarthestPort = 100'000;
/// The place of the bottom edge in an outline.
constexpr int kBottomEdge = 1;

AcDbObjectPointer<ZIRNPathwayDevice> openRadiator(AcDbObjectId id, RadiatorFrameError::Code code) {
    AcDbObjectPointer<ZIRNPathwayDevice> radiator(id);
    if (!radiator) {
        throw RadiatorFrameError(code);
    }
    return radiator;
}

/// With its direction into the radiator.
Port portServing(const ZIRNPathwayDevice& radiator, int systemType) {
    Port port;
    radiator.getSystemConnection(systemType, port.point, port.direction);
    return port;
}

}  // namespace

RadiatorFrame::RadiatorFrame(AcDbObjectId deviceId) : deviceId_(deviceId) {
    const auto radiator = openRadiator(deviceId, RadiatorFrameError::kFrame);
    position_ = radiator->position();
    const AcGeVector3d ownX = radiator->getXDirection().normal();
    xDirection_ = ownX;
    up_ = radiator->direction().normal();
    // When the radiator's own X stands upright, the former up direction takes its place and world
    // up becomes `up_`: X (0, 0, 1) with up (-1, 0, 0) gives X (-1, 0, 0) and up (0, 0, 1).
    if (ownX.isParallelTo(AcGeVector3d::kZAxis, kUpright)) {
        xDirection_ = std::exchange(up_, AcGeVector3d::kZAxis);
    }
    if (up_.z < 0) {
        up_ = -up_;
    }

    // These are named as the radiator itself sees them.
    const auto corner = [&](int code) {
        AcGePoint3d point = position_;
        hasCorners_ = radiator->radiatorCornerPoint(code, ownX, point) == 0;
        return point;
    };
    const AcGePoint3d topRight = corner(RadiatorCorner::kTopRight);
    const AcGePoint3d bottomRight = corner(RadiatorCorner::kBottomRight);
    const AcGePoint3d bottomLeft = corner(RadiatorCorner::kBottomLeft);
    const AcGePoint3d topLeft = corner(RadiatorCorner::kTopLeft);
    // A level right edge means that the radiator lies on its side. With both right corners at
    // height 0 and both left ones at 900, topLeft and topRight make the first end, bottomRight and
    // bottomLeft the second, which keeps the order top, bottom, bottom, top.
    if (std::abs(topRight.z - bottomRight.z) < kLevel) {
        corners_ = topRight.z < bottomLeft.z
                       ? std::array{topLeft, topRight, bottomRight, bottomLeft}
                       : std::array{bottomRight, bottomLeft, topLeft, topRight};
    } else {
        corners_ = topRight.z < bottomRight.z
                       ? std::array{bottomLeft, topLeft, topRight, bottomRight}
                       : std::array{topRight, bottomRight, bottomLeft, topLeft};
    }
    // outline() pushes the first two corners along `xDirection_` and the others against it. It has
    // to point to the first end, or a positive offset would shorten the rectangle.
    if (xDirection_.dotProduct(corners_[0] - position_) < 0) {
        xDirection_ = -xDirection_;
    }
}

void RadiatorFrame::outline(double offset, std::vector<AcGeLineSeg3d>& edges) const {
    const AcGeVector3d out = xDirection_ * offset;
    const AcGeVector3d up = up_ * offset;
    const AcGePoint3d firstTop = corners_[0] + out + up;
    const AcGePoint3d firstBottom = corners_[1] + out - up;
    const AcGePoint3d secondBottom = corners_[2] - out - up;
    const AcGePoint3d secondTop = corners_[3] - out + up;
    // bottomEdge() picks the second of these four from a list of its own, so their order is fixed.
    edges.emplace_back(firstTop, secondTop);
    edges.emplace_back(firstBottom, secondBottom);
    edges.emplace_back(firstTop, firstBottom);
    edges.emplace_back(secondTop, secondBottom);
}

AcGeLineSeg3d RadiatorFrame::bottomEdge() const {
    std::vector<AcGeLineSeg3d> edges;
    outline(0, edges);
    return edges[kBottomEdge];
}

AcGePoint3d RadiatorFrame::portPoint(int systemType) const {
    return portServing(*openRadiator(deviceId_, RadiatorFrameError::kPortPoint), systemType).point;
}

AcGeVector3d RadiatorFrame::portDirection(int systemType) const {
    const auto radiator = openRadiator(deviceId_, RadiatorFrameError::kPortDirection);
    return -portServing(*radiator, systemType).direction;
}

AcGePoint3d closestPointToLineVectors(const AcGeLineSeg3d& edge, const AcGePoint3d& point) {
    const AcGePoint3d start = edge.startPoint();
    const AcGePoint3d end = edge.endPoint();
    const AcGePoint3d nearer = point.distanceTo(start) < point.distanceTo(end) ? start : end;
    if (point.distanceTo(nearer) > kFarthestPort) {
        throw ProductError("No position is close in closestPointToLineVectors");
    }
    return nearer;
}
