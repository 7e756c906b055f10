/*
 * Offers two ways of passing drawing operations to a DrawTarget. DummyFlattener forwards each call
 * unchanged, while Flattener projects lines, curves and single points onto its plane. A curve
 * whose normal is parallel to the plane's keeps its type and only has its centre moved; a tilted
 * one is sampled into points and goes through Flattener::polyline. createFlattener picks between
 * the two.
 */
#include "gs/output/flattener.h"

#include <cmath>

#include "gs/output/draw_target.h"
#include "platform/host/geometry/arc.h"

namespace {

constexpr AcGeTol kParallel{0.01};
constexpr double kSegmentsPerTurn = 16;
constexpr double kMostSegments = 128;

/// An arc of less than half a segment vanishes where the display is so coarse that the deviation
/// lies between a tenth and a third of the radius.
int segmentCount(double sweep, double radius, double deviation) {
    // Rounds to the nearest whole segment: a quarter turn gives floor(4 + 0.5) = 4, while 0.1
    // radian gives floor(0.75) = 0 and goes on to the test below. The cap of 128 is reached at
    // eight turns.
    const double count = std::floor(kSegmentsPerTurn * std::abs(sweep) / AcGe::kTwoPi + 0.5);
    if (count >= 1) {
        return static_cast<int>(std::min(count, kMostSegments));
    }
    // With a radius of 3, deviations from 0.3 to 1 count as coarse; outside that band the short
    // arc is kept as one straight segment.
    const bool isCoarse = deviation <= radius / 3 && deviation / radius >= 0.1;
    return isCoarse ? 0 : 1;
}

// Gives segments + 1 points, both ends included. The number of segments must be at least 1, as it
// is the divisor.
std::vector<AcGePoint3d> pointsAlong(const AcGeCircArc3d& circle, double sweep, int segments) {
    std::vector<AcGePoint3d> points;
    for (int index = 0; index <= segments; ++index) {
        points.push_back(circle.evalPoint(sweep * index / segments));
    }
    return points;
}

}  // namespace

void DummyFlattener::polyline(Points points) {
    target_.polyline(points);
}

void DummyFlattener::circle(const AcGePoint3d& first, const AcGePoint3d& second,
                            const AcGePoint3d& third) {
    target_.circle(first, second, third);
}

void DummyFlattener::circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) {
    target_.circle(centre, radius, normal);
}

void DummyFlattener::arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
                         const AcGeVector3d& startVector, double sweep) {
    target_.arc(centre, radius, normal, startVector, sweep);
}

void DummyFlattener::mesh(int rows, int columns, Points points, const AcGiEdgeData* edges) {
    target_.mesh(rows, columns, points, edges);
}

void DummyFlattener::shell(Points points, const FaceList& faces) {
    target_.shell(points, faces);
}

void DummyFlattener::polygon(Points points) {
    target_.polygon(points);
}

void DummyFlattener::text(const AcGePoint3d& position, const AcGeVector3d& normal,
                          const AcGeVector3d& direction, const char* text, int length, bool raw,
                          const AcGiTextStyle& style) {
    target_.text(position, normal, direction, text, length, raw, style);
}

void DummyFlattener::bugPoint(const AcGePoint3d& start, const AcGePoint3d& end) {
    target_.bugPoint(start, end);
}

bool DummyFlattener::applyLineKind(std::int16_t kind) {
    return target_.applyLineKind(kind);
}

void DummyFlattener::setFillType(FillType fill) {
    target_.setFillType(fill);
}

void DummyFlattener::point(const AcGePoint3d& position) {
    target_.point(position);
}

bool DummyFlattener::selectLineKind(std::int16_t kind) {
    return target_.selectLineKind(kind);
}

bool Flattener::facesPlane(const AcGeVector3d& normal) const {
    return normal.isParallelTo(plane_.normal(), kParallel);
}

void Flattener::polyline(Points points) {
    std::vector<AcGePoint3d> projected(points.begin(), points.end());
    for (AcGePoint3d& point : projected) {
        // Projection comes before the target's spacing check, so points that differ only along the
        // plane's normal fall together here and are thinned out there.
        point = plane_.closestPointTo(point);
    }
    target_.polyline(projected);
}

void Flattener::circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) {
    if (facesPlane(normal)) {
        target_.circle(plane_.closestPointTo(centre), radius, normal);
        return;
    }
    // A full turn comes to 16 segments, so the zero that makes a short arc vanish does not occur
    // here.
    const int segments = segmentCount(AcGe::kTwoPi, radius, target_.circleDeviation());
    std::vector<AcGePoint3d> points = pointsAlong({centre, normal, radius}, AcGe::kTwoPi, segments);
    // Evaluating at a full turn may miss the start by a rounding error; copying the first point
    // closes the outline exactly.
    points.back() = points.front();
    polyline(points);
}

void Flattener::arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
                    const AcGeVector3d& startVector, double sweep) {
    if (facesPlane(normal)) {
        target_.arc(plane_.closestPointTo(centre), radius, normal, startVector, sweep);
    } else if (const int segments = segmentCount(sweep, radius, target_.circleDeviation())) {
        polyline(pointsAlong({centre, normal, startVector, radius}, sweep, segments));
    }
}

void Flattener::point(const AcGePoint3d& position) {
    target_.point(plane_.closestPointTo(position));
}

std::unique_ptr<IFlattener> createFlattener(DrawTarget& target, bool usePlane,
                                            const AcGePlane& plane) {
    // The plane is ignored when usePlane is false.
    if (usePlane) {
        return std::make_unique<Flattener>(target, plane);
    }
    return std::make_unique<DummyFlattener>(target);
}
