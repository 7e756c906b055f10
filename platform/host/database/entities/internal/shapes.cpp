/*
 * Works out how planes, arcs and outlines change under a matrix, and answers the questions about
 * extents, snap points and chords that follow from it. The curve calculations rest on one form, a
 * centre and two vectors weighted by cosine and sine, which a matrix maps without touching the
 * parameters. Tests for flatness and for kept circles use tolerances relative to size, while
 * parameters are compared with a fixed one. The polygon and outline helpers at the end work on
 * plain points and keep no state.
 */
#include "platform/host/database/entities/internal/shapes.h"

#include <algorithm>
#include <cmath>

namespace {

/// Lengths that differ by less than this share count as equal, whatever the size of the drawing.
constexpr double kRelativeTolerance = 1e-9;
/// A factor this near to 1 is rounding, which must not creep into radii with every move.
constexpr double kRounding = 1e-14;

/// The parameter of the curve's point that is nearest to the line.
double nearestParameter(const Conic& conic, const AcGeLine3d& sight) {
    // Each round searches two steps of the round before, a 32nd of its range. For a full circle
    // the step starts at about 0.1 and ends near 3e-12 after eight rounds.
    constexpr int kSamples = 64;
    constexpr int kRefinements = 8;
    double from = conic.start;
    double to = conic.start + conic.sweep;
    double best = from;
    for (int round = 0; round < kRefinements; ++round) {
        const double step = (to - from) / kSamples;
        double bestDistance = sight.distanceTo(conic.at(best));
        for (int sample = 0; sample <= kSamples; ++sample) {
            const double t = from + sample * step;
            const double distance = sight.distanceTo(conic.at(t));
            // After the first round the range may reach past the ends of an arc, so samples
            // outside it are refused.
            if (distance < bestDistance && conic.contains(t)) {
                best = t;
                bestDistance = distance;
            }
        }
        from = best - step;
        to = best + step;
    }
    return best;
}

}  // namespace

std::optional<PlaneImage> PlaneImage::of(const AcGeVector3d& normal, const AcGeMatrix3d& matrix) {
    const AcGeVector3d oldX = normal.perpVector();
    const AcGeVector3d x = matrix * oldX;
    const AcGeVector3d y = matrix * normal.crossProduct(oldX);
    const AcGeVector3d area = x.crossProduct(y);
    const double size = std::max(x.lengthSqrd(), y.lengthSqrd());
    // Written as a negated "greater than" so that a zero matrix (0 > 0) and NaN both end here,
    // before the division by the length.
    if (!(area.length() > kRelativeTolerance * size)) {
        return std::nullopt;
    }

    PlaneImage image;
    image.normal = area / area.length();
    // Mirroring x in the XY plane gives a cross product of -Z while the old normal still maps to
    // +Z. The dot product is then -1, and the normal is turned back to +Z. If the old normal is
    // flattened into the plane, the product is near 0 and nothing counts as mirrored.
    image.mirrored = image.normal.dotProduct(matrix * normal) < -kRelativeTolerance * x.length();
    if (image.mirrored) {
        image.normal.negate();
    }
    // A circle stays one only if the two perpendicular unit vectors keep equal lengths and a right
    // angle. Scaling by 2 and 1 gives squares 4 and 1 and fails.
    image.keepsCircles = std::abs(x.lengthSqrd() - y.lengthSqrd()) <= kRelativeTolerance * size &&
                         std::abs(x.dotProduct(y)) <= kRelativeTolerance * size;
    image.scale = std::abs(x.length() - 1) < kRounding ? 1 : x.length();
    const AcGeVector3d newX = image.normal.perpVector();
    // The angle of the old reference axis, measured in the new plane. Under a quarter turn about
    // an unchanged normal the axis lands on the new y direction, so this is atan2(1, 0) = π/2.
    image.turn = std::atan2(x.dotProduct(image.normal.crossProduct(newX)), x.dotProduct(newX));
    return image;
}

Conic Conic::of(const AcGeCircArc3d& arc) {
    const AcGeVector3d u = arc.refVec() * arc.radius();
    // Both vectors have the length of the radius and `v` is a quarter turn ahead, so the parameter
    // is the arc's own angle.
    return {arc.center(), u, arc.normal().crossProduct(u), arc.startAng(), arc.sweep()};
}

AcGePoint3d Conic::at(double t) const {
    return center + u * std::cos(t) + v * std::sin(t);
}

bool Conic::isClosed() const {
    return sweep >= AcGe::kTwoPi - kRelativeTolerance;
}

bool Conic::contains(double t) const {
    // The shift comes before normalizing: a `t` that rounding puts 1e-10 below `start` would
    // otherwise wrap to almost 2π and be missed. The doubled tolerance on the right makes up for
    // the shift at the far end.
    return AcGe::normalizedAngle(t - start + kRelativeTolerance) <= sweep + 2 * kRelativeTolerance;
}

Conic Conic::transformed(const AcGeMatrix3d& matrix) const {
    return {matrix * center, matrix * u, matrix * v, start, sweep};
}

Conic Conic::onPrincipalAxes() const {
    const double skew = 2 * u.dotProduct(v);
    const double excess = u.lengthSqrd() - v.lengthSqrd();
    const double noise = kRelativeTolerance * u.lengthSqrd();
    if (std::abs(skew) <= noise && excess >= -noise) {
        return *this;
    }
    // The axes lie where tan 2t = 2u·v / (|u|² - |v|²). With u = (1, 0) and v = (0, 2) this is
    // atan2(0, -3) / 2 = π/2, so the new `u` is (0, 2) and the new `v` is (-1, 0). Subtracting t
    // from `start` keeps the ends in place.
    const double t = std::atan2(skew, excess) / 2;
    return {center, u * std::cos(t) + v * std::sin(t), v * std::cos(t) - u * std::sin(t), start - t,
            sweep};
}

std::optional<AcGeLineSeg3d> Conic::flatImage() const {
    const Conic axes = onPrincipalAxes();
    if (axes.v.length() > kRelativeTolerance * axes.u.length()) {
        return std::nullopt;
    }
    // Without a minor axis the curve runs to and fro along `u` as cos t. Its reach is set by the
    // ends, unless it passes a turning point at 0 or π. From 0 over π/2 it covers 0 to 1, half of
    // the major axis.
    const double first = std::cos(axes.start);
    const double last = std::cos(axes.start + sweep);
    const double lowest = axes.contains(AcGe::kPi) ? -1 : std::min(first, last);
    const double highest = axes.contains(0) ? 1 : std::max(first, last);
    return AcGeLineSeg3d(center + axes.u * lowest, center + axes.u * highest);
}

AcDbExtents Conic::box() const {
    AcDbExtents box(at(start), at(start + sweep));
    for (int axis = 0; axis < 3; ++axis) {
        // Each coordinate is a sinusoid that peaks at atan2(v, u) and bottoms out half a turn
        // later. The ends alone would miss a bulge between them.
        const double peak = std::atan2(v[axis], u[axis]);
        for (const double t : {peak, peak + AcGe::kPi}) {
            if (contains(t)) {
                box.addPoint(at(t));
            }
        }
    }
    return box;
}

std::vector<AcGePoint3d> Conic::outline(double deviation) const {
    constexpr double kFinestStep = AcGe::kTwoPi / 360;
    constexpr double kCoarsestStep = AcGe::kTwoPi / 16;
    const double radius = std::max(u.length(), v.length());
    // A chord over the angle a lies about r·a²/8 below its arc.
    const double step = deviation > 0 && radius > 0 ? std::sqrt(8 * deviation / radius) : 0;
    const double needed = std::ceil(sweep / std::clamp(step, kFinestStep, kCoarsestStep));
    const int chords = needed >= 1 ? static_cast<int>(needed) : 1;
    std::vector<AcGePoint3d> points;
    for (int index = 0; index <= chords; ++index) {
        points.push_back(at(start + sweep * index / chords));
    }
    return points;
}

std::vector<AcGePoint3d> Conic::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    std::vector<AcGePoint3d> points;
    if (mode == AcDb::kOsModeEnd && !isClosed()) {
        points = {at(start), at(start + sweep)};
    } else if (mode == AcDb::kOsModeMid && !isClosed()) {
        points = {at(start + sweep / 2)};
    } else if (mode == AcDb::kOsModeCen) {
        points = {center};
    } else if (mode == AcDb::kOsModeNear) {
        points = {at(nearestParameter(*this, sight))};
    } else if (mode == AcDb::kOsModeQuad) {
        // These are the exact values of the curve at multiples of π/2, without the rounding of
        // cosine and sine.
        const AcGeVector3d quadrants[] = {u, v, -u, -v};
        for (int index = 0; index < 4; ++index) {
            if (contains(index * AcGe::kHalfPi)) {
                points.push_back(center + quadrants[index]);
            }
        }
    }
    return points;
}

double sweepBetween(double start, double end) {
    const double sweep = AcGe::normalizedAngle(end - start);
    // Equal angles mean a full turn, not an empty arc: 0 to 0 gives 2π, while 3π/2 to π/2 gives π.
    return sweep > kRounding ? sweep : AcGe::kTwoPi;
}

std::vector<AcGePoint3d> nearestTo(const AcGeLine3d& sight, std::span<const AcGePoint3d> points) {
    if (points.empty()) {
        return {};
    }
    return {*std::ranges::min_element(
        points, {}, [&](const AcGePoint3d& point) { return sight.distanceTo(point); })};
}

std::vector<AcGePoint3d> polygonSnaps(std::span<const AcGePoint3d> corners, AcDb::OsnapMode mode,
                                      const AcGeLine3d& sight) {
    std::vector<AcGePoint3d> points;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        const AcGeLineSeg3d edge(corners[index], corners[(index + 1) % corners.size()]);
        // A repeated corner, as in a triangle stored with four corners, would otherwise yield the
        // same snap point twice.
        if (edge.span().isZeroLength()) {
            continue;
        }
        if (mode == AcDb::kOsModeEnd) {
            points.push_back(edge.startPoint());
        } else if (mode == AcDb::kOsModeMid) {
            points.push_back(edge.midPoint());
        } else if (mode == AcDb::kOsModeNear) {
            points.push_back(edge.closestPointsTo(sight).onThis);
        }
    }
    return mode == AcDb::kOsModeNear ? nearestTo(sight, points) : points;
}

AcDbExtents boxAround(std::span<const AcGePoint3d> points) {
    AcDbExtents box;
    for (const AcGePoint3d& point : points) {
        box.addPoint(point);
    }
    return box;
}

std::vector<AcGePoint3d> rectangleCorners(const AcGePoint2d& lowerLeft,
                                          const AcGePoint2d& upperRight, double z) {
    return {atHeight(lowerLeft, z),
            {upperRight.x, lowerLeft.y, z},
            atHeight(upperRight, z),
            {lowerLeft.x, upperRight.y, z}};
}

bool hasArcs(std::span<const PolylineVertex> outline) {
    return std::ranges::any_of(outline,
                               [](const PolylineVertex& vertex) { return vertex.bulge != 0; });
}

void transformOutline(std::span<PolylineVertex> outline, double elevation,
                      const AcGeMatrix3d& betweenPlanes, bool mirrored) {
    for (PolylineVertex& vertex : outline) {
        // The height in the new plane is dropped here, so the caller has to find the new elevation
        // itself.
        vertex.point = (betweenPlanes * atHeight(vertex.point, elevation)).convert2d();
        // The sign of a bulge tells to which side the arc bends, which mirroring swaps. Zero is
        // left alone so that it does not become -0.0.
        if (mirrored && vertex.bulge != 0) {
            vertex.bulge = -vertex.bulge;
        }
    }
}
