#pragma once

// The tools with which the user picks the line of a mark in the plan.

#include "platform/host/database/types.h"
#include "platform/host/geometry/arrays.h"

struct vyllayerinfotype;

/// Receives what a boundary tool has picked, in world coordinates. False refuses it.
class IBoundaryDraw {
public:
    virtual bool boundary(const AcGePoint3dArray& points, AcGeVector3d direction) = 0;
    virtual ~IBoundaryDraw() = default;
};

/// Asks for points until Enter, then for the direction. Each side shows at once as a temporary line
/// of the working drawing, and none of them outlives the tool.
class ZirnBoundaryMark {
public:
    /// The style is that of the temporary lines, and must outlive the tool.
    explicit ZirnBoundaryMark(const vyllayerinfotype& style) : style_(style) {}
    virtual ~ZirnBoundaryMark() { eraseTemporaryLines(); }
    ZirnBoundaryMark(const ZirnBoundaryMark&) = delete;
    ZirnBoundaryMark& operator=(const ZirnBoundaryMark&) = delete;

    /// The target's answer. False also after a cancel, and for too few points.
    bool run(IBoundaryDraw& target);
    bool wasCancelled() const { return cancelled_; }

protected:
    const AcGePoint3dArray& points() const { return points_; }
    virtual bool askDirection(AcGeVector3d& direction);

private:
    /// False when the user gives no further point.
    bool pickPoint();
    void drawNewSegment();
    void eraseTemporaryLines();

    const vyllayerinfotype& style_;
    AcGePoint3dArray points_;
    AcDbObjectIdArray temporaryLineIds_;
    bool cancelled_ = false;
};

/// For a closed boundary. Its direction is not asked for: it points to the left of the first side.
class DetailBoundaryMark : public ZirnBoundaryMark {
public:
    using ZirnBoundaryMark::ZirnBoundaryMark;

private:
    bool askDirection(AcGeVector3d& direction) override;
};
