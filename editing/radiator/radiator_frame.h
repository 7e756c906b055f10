#pragma once

#include <array>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/line.h"
#include "store/product_error.h"

/// The radiator of a frame does not open.
class RadiatorFrameError : public ProductError {
public:
    /// What was asked for.
    enum Code { kFrame = -47, kPortPoint = -48, kPortDirection = -49 };

    explicit RadiatorFrameError(Code code) : ProductError("Cannot open radiator"), code_(code) {}
    Code code() const { return code_; }

private:
    Code code_;
};

/// The rectangle of a radiator as it stood when the frame was made, with top and bottom as the
/// world has them, also when it lies on its side or hangs upside down.
class RadiatorFrame {
public:
    explicit RadiatorFrame(AcDbObjectId deviceId);

    /// False for a radiator whose shape gives no width and height. Its corners are its position.
    bool hasCorners() const { return hasCorners_; }
    /// Appends top, bottom and the two ends of the rectangle, grown by `offset` on every side.
    void outline(double offset, std::vector<AcGeLineSeg3d>& edges) const;
    AcGeLineSeg3d bottomEdge() const;

    /// Of the port that serves a base system type, as it lies now. The direction points outwards.
    AcGePoint3d portPoint(int systemType) const;
    AcGeVector3d portDirection(int systemType) const;

private:
    AcDbObjectId deviceId_;
    AcGePoint3d position_;
    /// Along the radiator, towards the first two corners.
    AcGeVector3d xDirection_;
    AcGeVector3d up_;
    /// Top and bottom of one end, then bottom and top of the other.
    std::array<AcGePoint3d, 4> corners_;
    bool hasCorners_ = false;
};

/// The nearer of the edge's two ends; in a tie its end point. Throws a `ProductError` when even
/// that is more than 100 m away.
AcGePoint3d closestPointToLineVectors(const AcGeLineSeg3d& edge, const AcGePoint3d& point);
