#pragma once

// Plain geometry that parts, sections and annotations share.

#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/plane.h"

#include <span>

class AcDbBlockReference;
class AcDbBlockTableRecord;

// Points and vectors as three doubles.

inline void copyXYZ(double destination[3], const double source[3]) {
    std::copy_n(source, 3, destination);
}

inline void xyzToPoint(const double xyz[3], AcGePoint3d& point) {
    point.set(xyz[0], xyz[1], xyz[2]);
}

inline void xyzToVector(const double xyz[3], AcGeVector3d& vector) {
    vector.set(xyz[0], xyz[1], xyz[2]);
}

inline void vectorToXYZ(const AcGeVector3d& vector, double xyz[3]) {
    xyz[0] = vector.x;
    xyz[1] = vector.y;
    xyz[2] = vector.z;
}

inline void pointToXYZ(const AcGePoint3d& point, double xyz[3]) {
    vectorToXYZ(point.asVector(), xyz);
}

/// Throws for an index outside the array.
inline void vectorAt(const AcGeVector3dArray& vectors, int index, AcGeVector3d& vector) {
    vector = vectors.at(static_cast<std::size_t>(index));
}

void transformPoints(std::span<AcGePoint3d> points, const AcGeMatrix3d& matrix);

/// The identity when either is null.
void blockTransform(AcGeMatrix3d& matrix, const AcDbBlockReference* reference,
                    const AcDbBlockTableRecord* block);

/// The cosine of one degree: a unit vector whose Z is at least this large counts as vertical.
inline constexpr double kVerticalCosine = 0.999847695;

/// A unit vector across the run from `start` to `end`. At angle 0 it is horizontal and points to
/// the right, at a quarter turn upwards. For a rising run angle 0 is X, for a falling one -X.
void perpendicularAtAngle(const AcGePoint3d& start, const AcGePoint3d& end, double angle,
                          AcGeVector3d& direction);

/// The levels of an upright rectangle around an axis, such as the side view of a round run.
void verticalRangeOfRectangle(const AcGePoint3d& start, const AcGeVector3d& direction,
                              double halfWidth, double length, double& top, double& bottom);

/// The levels of a box around an axis. The directions are unit vectors.
void verticalRangeOfBox(const AcGePoint3d& start, const AcGeVector3d& along,
                        const AcGeVector3d& across, double halfSizeAcross, double halfSizeThird,
                        double length, double& top, double& bottom);

/// Answers the distance from `point` to the nearest of the twelve edges. Where all are 1e6 or more
/// away, it answers 1e6 and leaves `nearest` alone.
double nearestPointOnBoxEdges(const AcGePoint3d& centre, const AcGeVector3d& xAxis,
                              const AcGeVector3d& zAxis, double xSize, double ySize, double zSize,
                              const AcGePoint3d& point, AcGePoint3d& nearest);

/// What `segmentLineMeet` adds when one looks along the segment.
struct SegmentLineResult {
    bool parallel = false;
    // Only when parallel: the segment's ends, in the order of the line's direction.
    AcGePoint3d first;
    AcGePoint3d second;
};

/// Whether the line through `point` passes the segment within `tolerance`. If so, `point` becomes
/// the place on the segment; for a parallel line that is the segment's start.
bool segmentLineMeet(const AcGePoint3d& start, const AcGePoint3d& end, double tolerance,
                     const AcGeVector3d& direction, AcGePoint3d& point, SegmentLineResult& result);

enum class FaceHit { kParallel = -1, kOutside = 0, kInside = 1 };

/// Where a line passes the plane of a rectangle. `hit` is set unless it is parallel to it.
FaceHit faceHit(const AcGePoint3d& centre, const AcGeVector3d& axis, const AcGeVector3d& normal,
                double sizeAlong, double sizeAcross, const AcGeLinearEnt3d& line, double tolerance,
                AcGePoint3d& hit);

/// The first two faces that a line passes, of those across `b`, across `a` and across the side
/// direction b × a, each pair forwards first. The centre stands for a hit that is missing.
bool lineBoxHits(const AcGePoint3d& centre, const AcGeVector3d& a, const AcGeVector3d& b,
                 double sizeA, double sizeSide, double sizeB, const AcGeLinearEnt3d& line,
                 double tolerance, AcGePoint3d& firstHit, AcGePoint3d& secondHit);

/// A polygon in a plane of any direction. It need not be convex.
class PlanarPolygon {
public:
    /// The last point may repeat the first.
    explicit PlanarPolygon(std::span<const AcGePoint3d> points);

    /// False when the points span no plane; it contains nothing then.
    bool isValid() const { return !points_.empty(); }
    const AcGePlane& plane() const { return plane_; }
    const AcGePoint3dArray& points() const { return points_; }

    /// The point may lie 0.01 off the plane. A vertex is outside.
    bool contains(const AcGePoint3d& point) const;

private:
    AcGePlane plane_;
    AcGePoint3dArray points_;
};

/// The box along the world axes around some points.
class BoundBlock {
public:
    void addPoint(const AcGePoint3d& point);
    /// False while there is no point.
    bool getExtents(AcGePoint3d& minPoint, AcGePoint3d& maxPoint) const;

private:
    static constexpr double kFar = 1e20;

    AcGePoint3d min_{kFar, kFar, kFar};
    AcGePoint3d max_{-kFar, -kFar, -kFar};
    bool valid_ = false;
};
