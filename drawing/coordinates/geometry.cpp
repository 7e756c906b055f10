/*
 * Answers questions about runs, boxes and outlines: which levels they span, where a line meets
 * them and which points lie inside. The free functions keep no state and hand their results back
 * through reference arguments. Both level functions end in one helper, and the box test puts its
 * faces through the face test until it has two hits. The polygon fixes its plane when it is built
 * and tests points against it later, while the bounding box grows point by point.
 */
#include "drawing/coordinates/geometry.h"

#include <array>
#include <cmath>

#include "platform/host/database/entities/block_reference.h"
#include "platform/host/geometry/angle.h"

namespace {

constexpr double kNoEdgeWithin = 1e6;
constexpr double kShortestSegment = 0.0001;
constexpr double kParallelTolerance = 1e-6;
constexpr double kFarAlongLine = 1e8;
constexpr double kSameVertex = 0.001;
constexpr double kOnPolygonPlane = 0.01;
constexpr double kFullTurnTolerance = 0.01;

/// The levels of a body that reaches `reach` above and below each point of its axis.
void levelsAroundAxis(const AcGePoint3d& start, const AcGeVector3d& axis, double reach, double& top,
                      double& bottom) {
    // Only a rising axis lifts the top, and only a falling one lowers the bottom. From level 10,
    // an axis with Z -4 and a reach of 1 give 11 and 5.
    top = start.z + std::max(axis.z, 0.0) + reach;
    bottom = start.z + std::min(axis.z, 0.0) - reach;
}

/// Zero when all edges lie on one line.
AcGeVector3d normalOfOutline(std::span<const AcGePoint3d> points) {
    // Repeated points give edges of no length, which are passed over. The first edge that is not
    // parallel to the first real one settles the normal. At an inward corner its sign can be
    // opposite to the outline's turning; PlanarPolygon::contains takes the absolute winding, so
    // either sign serves.
    AcGeVector3d firstEdge;
    for (std::size_t index = 1; index < points.size(); ++index) {
        const AcGeVector3d edge = points[index] - points[index - 1];
        if (firstEdge.isZeroLength()) {
            firstEdge = edge;
        } else if (!edge.isZeroLength() && !edge.isParallelTo(firstEdge)) {
            return firstEdge.normal().crossProduct(edge.normal());
        }
    }
    return {};
}

}  // namespace

void transformPoints(std::span<AcGePoint3d> points, const AcGeMatrix3d& matrix) {
    for (AcGePoint3d& point : points) {
        point.transformBy(matrix);
    }
}

void blockTransform(AcGeMatrix3d& matrix, const AcDbBlockReference* reference,
                    const AcDbBlockTableRecord* block) {
    // The block is only tested for null; the matrix comes from the reference alone.
    matrix = reference && block ? reference->blockTransform() : AcGeMatrix3d::kIdentity;
}

void perpendicularAtAngle(const AcGePoint3d& start, const AcGePoint3d& end, double angle,
                          AcGeVector3d& direction) {
    const AcGeVector3d run = (end - start).normal();
    // Near the vertical the cross product with Z shrinks towards zero, hence the fixed X axis. For
    // a run along X, level is X × Z = -Y and upright is -Y × X = Z. For a vertical run upright is
    // -Y, rising or falling, as the two signs cancel.
    const AcGeVector3d level = std::abs(run.z) >= kVerticalCosine
                                   ? AcGeVector3d::kXAxis * std::copysign(1.0, run.z)
                                   : run.crossProduct(AcGeVector3d::kZAxis).normal();
    const AcGeVector3d upright = level.crossProduct(run).normal();
    direction = (level * std::cos(angle) + upright * std::sin(angle)).normal();
}

void verticalRangeOfRectangle(const AcGePoint3d& start, const AcGeVector3d& direction,
                              double halfWidth, double length, double& top, double& bottom) {
    // Zero for a vertical direction, whose sides add no height.
    const AcGeVector3d side =
        direction.crossProduct(direction.crossProduct(AcGeVector3d::kZAxis)).normal();
    // For a level direction the side's Z is -1, hence the absolute value. A level run at 3 with
    // half width 2 spans 1 to 5, whatever its length.
    levelsAroundAxis(start, direction * length, std::abs(side.z * halfWidth), top, bottom);
}

void verticalRangeOfBox(const AcGePoint3d& start, const AcGeVector3d& along,
                        const AcGeVector3d& across, double halfSizeAcross, double halfSizeThird,
                        double length, double& top, double& bottom) {
    const AcGeVector3d third = along.crossProduct(across).normal();
    // The highest corner lies out along both cross directions at once, so their rises add up. With
    // both tilted by 45 degrees and half sizes of 1, the reach is about 1.41.
    const double reach = std::abs(across.z * halfSizeAcross) + std::abs(third.z * halfSizeThird);
    levelsAroundAxis(start, along * length, reach, top, bottom);
}

double nearestPointOnBoxEdges(const AcGePoint3d& centre, const AcGeVector3d& xAxis,
                              const AcGeVector3d& zAxis, double xSize, double ySize, double zSize,
                              const AcGePoint3d& point, AcGePoint3d& nearest) {
    // The bits of a corner's number say whether it lies forwards along X, Y and Z. Of edges that
    // are equally near, the first in this order wins.
    static constexpr std::pair<int, int> kEdges[] = {{0, 1}, {1, 3}, {3, 2}, {2, 0},
                                                     {4, 5}, {5, 7}, {7, 6}, {6, 4},
                                                     {0, 4}, {1, 5}, {3, 7}, {2, 6}};
    const AcGeVector3d yAxis = zAxis.crossProduct(xAxis);
    // The two ends of an edge differ in exactly one bit. Corner 5, bits 1 and 4, lies forwards
    // along X and Z and backwards along Y.
    const auto corner = [&](int number) {
        const auto half = [number](int bit) { return (number & bit) != 0 ? 0.5 : -0.5; };
        return centre + xAxis * (xSize * half(1)) + yAxis * (ySize * half(2)) +
               zAxis * (zSize * half(4));
    };
    double least = kNoEdgeWithin;
    for (const auto& [from, to] : kEdges) {
        const AcGePoint3d onEdge = AcGeLineSeg3d(corner(from), corner(to)).closestPointTo(point);
        if (const double distance = onEdge.distanceTo(point); distance < least) {
            least = distance;
            nearest = onEdge;
        }
    }
    return least;
}

bool segmentLineMeet(const AcGePoint3d& start, const AcGePoint3d& end, double tolerance,
                     const AcGeVector3d& direction, AcGePoint3d& point, SegmentLineResult& result) {
    // So short a segment gives no reliable direction, so the axis is drawn from one unit along X
    // beside the start.
    const AcGePoint3d from =
        start.distanceTo(end) < kShortestSegment ? start + AcGeVector3d::kXAxis : start;
    const AcGeLine3d axis(from, end);
    const AcGeLine3d line(point, direction);
    result.parallel = axis.isParallelTo(line, AcGeTol(kParallelTolerance));

    AcGeClosestPoints closest;
    if (result.parallel) {
        // The end nearer to the far point comes second, which holds while coordinates are small
        // beside that distance. For direction X and a segment from 0 to 10, second is the end at
        // 10.
        const AcGePoint3d far = AcGePoint3d::kOrigin + direction * kFarAlongLine;
        const bool endIsFarther = end.distanceTo(far) < from.distanceTo(far);
        result.first = endIsFarther ? from : end;
        result.second = endIsFarther ? end : from;
        closest.onOther = line.closestPointTo(from);
        closest.onThis = axis.closestPointTo(closest.onOther);
    } else {
        closest = axis.closestPointsTo(line);
        // Between the ends the two distances add up to the segment's length, and an overshoot
        // counts twice, hence twice the tolerance. With length 10 and tolerance 0.5 the limit is
        // 11: a place at 10.4 gives 10.8 and is kept, one at 10.6 gives 11.2 and is refused.
        const double detour = closest.onThis.distanceTo(from) + closest.onThis.distanceTo(end);
        if (detour > from.distanceTo(end) + 2 * tolerance) {
            return false;
        }
    }
    if (closest.distance() > tolerance) {
        return false;
    }
    point = closest.onThis;
    return true;
}

FaceHit faceHit(const AcGePoint3d& centre, const AcGeVector3d& axis, const AcGeVector3d& normal,
                double sizeAlong, double sizeAcross, const AcGeLinearEnt3d& line, double tolerance,
                AcGePoint3d& hit) {
    const std::optional<AcGePoint3d> meeting = AcGePlane(centre, normal).intersectWith(line);
    if (!meeting) {
        return FaceHit::kParallel;
    }
    hit = *meeting;
    const auto isWithin = [&](const AcGeVector3d& direction, double size) {
        // Offsets are measured from the centre, hence half the size. With size 10 and tolerance
        // 0.1, an offset must be below 5.1.
        return std::abs((hit - centre).dotProduct(direction.normal())) < size / 2 + tolerance;
    };
    const bool isInside =
        isWithin(axis, sizeAlong) && isWithin(axis.crossProduct(normal), sizeAcross);
    return isInside ? FaceHit::kInside : FaceHit::kOutside;
}

bool lineBoxHits(const AcGePoint3d& centre, const AcGeVector3d& a, const AcGeVector3d& b,
                 double sizeA, double sizeSide, double sizeB, const AcGeLinearEnt3d& line,
                 double tolerance, AcGePoint3d& firstHit, AcGePoint3d& secondHit) {
    // A face and its opposite. sizeAlong is measured along axis and sizeAcross along axis ×
    // normal, so the sizes in each row must follow its directions.
    struct FacePair {
        AcGeVector3d normal;
        double distance;
        AcGeVector3d axis;
        double sizeAlong;
        double sizeAcross;
    };
    const FacePair pairs[] = {{b.normal(), sizeB, a, sizeA, sizeSide},
                              {a.normal(), sizeA, b, sizeB, sizeSide},
                              {b.crossProduct(a).normal(), sizeSide, b, sizeB, sizeA}};

    std::array<AcGePoint3d, 2> hits{centre, centre};
    std::size_t found = 0;
    for (const FacePair& pair : pairs) {
        for (const double half : {0.5, -0.5}) {
            const AcGePoint3d middle = centre + pair.normal * (pair.distance * half);
            AcGePoint3d hit;
            if (found < hits.size() &&
                faceHit(middle, pair.axis, pair.normal, pair.sizeAlong, pair.sizeAcross, line,
                        tolerance, hit) == FaceHit::kInside) {
                hits[found++] = hit;
            }
        }
    }
    firstHit = hits[0];
    secondHit = hits[1];
    return found > 0;
}

PlanarPolygon::PlanarPolygon(std::span<const AcGePoint3d> points) {
    const AcGeVector3d normal = normalOfOutline(points);
    if (normal.lengthSqrd() == 0) {
        return;
    }
    plane_ = AcGePlane(points.front(), normal);
    points_.assign(points.begin(), points.end());
    // Dropping a closing point makes each corner count once: a square given as five points is kept
    // as four.
    if (points_.last().distanceTo(points_.first()) <= kSameVertex) {
        points_.pop_back();
    }
}

bool PlanarPolygon::contains(const AcGePoint3d& point) const {
    if (!isValid() || plane_.distanceTo(point) > kOnPolygonPlane) {
        return false;
    }
    const AcGePoint3d onPlane = plane_.closestPointTo(point);
    AcGeVector3d previous = points_.last() - onPlane;
    double winding = 0;
    for (const AcGePoint3d& vertex : points_) {
        const AcGeVector3d next = vertex - onPlane;
        if (next.length() <= kSameVertex) {
            return false;
        }
        const double angle = previous.angleTo(next, -plane_.normal());
        // An angle over a half turn is taken as a turn the other way, 270 degrees as -90. From the
        // middle of a square the four quarter turns add up to a full one; from outside the turns
        // cancel to 0.
        winding += angle <= AcGe::kPi ? angle : angle - AcGe::kTwoPi;
        previous = next;
    }
    return std::abs(std::abs(winding) - AcGe::kTwoPi) <= kFullTurnTolerance;
}

void BoundBlock::addPoint(const AcGePoint3d& point) {
    for (int axis = 0; axis < 3; ++axis) {
        // The first point replaces the starting values on all three axes, so valid_ may change
        // only after the loop.
        min_[axis] = valid_ ? std::min(min_[axis], point[axis]) : point[axis];
        max_[axis] = valid_ ? std::max(max_[axis], point[axis]) : point[axis];
    }
    valid_ = true;
}

bool BoundBlock::getExtents(AcGePoint3d& minPoint, AcGePoint3d& maxPoint) const {
    // Both are written even without a point, the minimum then being 1e20 and the maximum -1e20.
    minPoint = min_;
    maxPoint = max_;
    return valid_;
}
