/*
 * Builds and measures tubes from flat cuts. A cut's third direction, side(), is worked out from up
 * and axis, so changing either of these turns the side too. gm_bendSections lays cuts round a
 * corner, alignedWith matches their up vectors, and rim turns a cut into the points that
 * gm_addMantle and gm_addCap pass on as mesh and face. The mantle pairs points by their index in
 * the rim, so cuts have to be aligned before they reach it. pierce limits a line to a Stretch, the
 * type that gm_subtract and gm_unite combine.
 */
#include "platform/libraries/qgeom/cross_section.h"

#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/directions.h"

namespace {

constexpr double kBendStep = AcGe::toRadians(15);
constexpr double kEndless = 1e30;
/// Of a unit vector: less than this is rounding, that of angles stored as floats included.
constexpr double kNoise = 1e-5;

double signOrZero(double value) {
    return value > kNoise ? 1 : value < -kNoise ? -1 : 0;
}

// Two one-sided limits make the band: low <= value + slope * t, and value + slope * t <= high.
void keepBetween(Stretch& stretch, double value, double slope, double low, double high) {
    stretch.keepWhereNotNegative(value - low, slope);
    stretch.keepWhereNotNegative(high - value, -slope);
}

// Solves |point + t * direction| <= radius from the t of closest approach. With point (-10, 3),
// direction (1, 0) and radius 5, nearest is 10 and room is 25 - 9 = 16, so half is 4 and t runs
// from 6 to 14.
void keepInCircle(Stretch& stretch, const AcGeVector2d& point, const AcGeVector2d& direction,
                  double radius) {
    const double speedSquared = direction.lengthSqrd();
    // The noise is squared because it is compared with a squared length. A direction this short
    // would otherwise blow up the divisions by speedSquared.
    const bool moves = speedSquared > kNoise * kNoise;
    const double nearest = moves ? -point.dotProduct(direction) / speedSquared : 0;
    const double room = radius * radius - (point + direction * nearest).lengthSqrd();
    if (!(room >= 0)) {
        stretch.to = -kEndless;
    } else if (moves) {
        const double half = std::sqrt(room / speedSquared);
        stretch.from = std::max(stretch.from, nearest - half);
        stretch.to = std::min(stretch.to, nearest + half);
    }
}

}  // namespace

void Stretch::keepWhereNotNegative(double value, double slope) {
    // A rising value bounds t from below and a falling one from above: value 6 with slope -2 gives
    // t <= 3. The stretch is only ever narrowed, so limits can be applied in any order.
    if (slope > 0) {
        from = std::max(from, -value / slope);
    } else if (slope < 0) {
        to = std::min(to, -value / slope);
    } else if (!(value >= 0)) {
        to = -kEndless;
    }
}

// Sweeps the gaps by their start, with `reached` as the end of what has been dealt with. From 0 to
// 10 without 2 to 5, 4 to 6 and 12 to 14, this leaves 0 to 2 and 6 to 10. No gap may run
// backwards, or `reached` could stay behind its start and pieces would overlap.
std::vector<Stretch> gm_subtract(const Stretch& whole, std::vector<Stretch> removed) {
    std::sort(removed.begin(), removed.end(),
              [](const Stretch& a, const Stretch& b) { return a.from < b.from; });
    // An empty gap at the end makes the loop emit the last piece as well. It goes in after the
    // sort, as a gap may start beyond whole.to.
    removed.push_back({whole.to, whole.to});

    std::vector<Stretch> left;
    double reached = whole.from;
    for (const Stretch& gap : removed) {
        const Stretch piece{reached, std::min(gap.from, whole.to)};
        if (piece.length() > 0) {
            left.push_back(piece);
        }
        // A gap may lie wholly within an earlier one, so its end must not pull `reached` back.
        reached = std::max(reached, gap.to);
    }
    return left;
}

std::vector<Stretch> gm_unite(const Stretch& whole, std::vector<Stretch> stretches) {
    // What remains after removing the gaps between the stretches is their union. Within 0 to 10,
    // the stretches 1 to 3 and 2 to 5 leave 0 to 1 and 5 to 10 outside, and taking those away
    // gives 1 to 5.
    return gm_subtract(whole, gm_subtract(whole, std::move(stretches)));
}

CrossSection CrossSection::round(const AcGePoint3d& centre, const AcGeVector3d& axis,
                                 double diameter) {
    // With no up given, gm_frame falls back on the default up for the axis.
    CrossSection section = rectangular(centre, axis, {}, diameter, diameter);
    section.isRound = true;
    return section;
}

CrossSection CrossSection::rectangular(const AcGePoint3d& centre, const AcGeVector3d& axis,
                                       const AcGeVector3d& up, double width, double height) {
    const AcGeMatrix3d frame = gm_frame(centre, axis, up);
    return {centre, frame.xAxis(), frame.zAxis(), width, height, false};
}

CrossSection CrossSection::movedTo(const AcGePoint3d& point) const {
    return {point, axis, up, width, height, isRound};
}

CrossSection CrossSection::reversed() const {
    // Keeping up while the axis flips makes side() flip too. The rectangle still covers the same
    // area, but its rim runs the other way round.
    return {centre, -axis, up, width, height, isRound};
}

CrossSection CrossSection::grown(double margin) const {
    return {centre, axis, up, std::max(width + 2 * margin, 0.0), std::max(height + 2 * margin, 0.0),
            isRound};
}

CrossSection CrossSection::transformed(const AcGeMatrix3d& matrix) const {
    // Width and height are carried over unchanged, so a matrix that scales would move the centre
    // without resizing the cut.
    return {matrix * centre, matrix * axis, matrix * up, width, height, isRound};
}

CrossSection CrossSection::alignedWith(const CrossSection& other) const {
    CrossSection aligned = axis.dotProduct(other.axis) < 0 ? reversed() : *this;
    if (isRound) {
        // A circle looks the same under any up, so it can simply take over the other one's,
        // squared to its own axis.
        aligned.up = gm_perpendicular(aligned.axis, other.up);
        return aligned;
    }
    // When the side is closer to the other's up, the two directions trade places, and the sizes
    // with them. A cut 400 wide and 200 high with its side along the other's up becomes 200 wide
    // and 400 high, which is the same rectangle. The signs don't matter here, as the next step
    // settles them.
    if (std::abs(side().dotProduct(other.up)) > std::abs(up.dotProduct(other.up))) {
        aligned.up = side();
        std::swap(aligned.width, aligned.height);
    }
    if (aligned.up.dotProduct(other.up) < 0) {
        aligned.up.negate();
    }
    return aligned;
}

std::vector<AcGePoint3d> CrossSection::rim(int count) const {
    // Starting at 45 degrees puts the four points on the corners instead of the middles of the
    // sides.
    const double firstAngle = !isRound && count == 4 ? AcGe::kPi / 4 : 0;
    std::vector<AcGePoint3d> points;
    for (int index = 0; index < count; ++index) {
        const double angle = firstAngle + AcGe::kTwoPi * index / count;
        AcGeVector2d place{-std::sin(angle), std::cos(angle)};
        if (!isRound) {
            // Pushes the point from the unit circle out to the square around it: (-0.71, 0.71)
            // becomes (-1, 1), a corner. Corners are hit only when 45 degrees is a whole number of
            // steps, hence the multiple of 8; a count of 12 steps by 30 degrees and would cut them
            // off.
            place /= std::max(std::abs(place.x), std::abs(place.y));
        }
        points.push_back(centre + side() * (place.x * width / 2) + up * (place.y * height / 2));
    }
    return points;
}

AcGePoint3d CrossSection::outermost(const AcGeVector3d& direction) const {
    const AcGeVector3d across = gm_perpendicular(axis, direction);
    if (isRound) {
        return centre + across * (width / 2);
    }
    // A sign of 0 selects the middle of a side. Straight up gives the middle of the top, and a
    // slanted direction gives a corner. Without the noise limit, rounding could make the point
    // jump from a middle to a corner.
    return centre + side() * (signOrZero(across.dotProduct(side())) * width / 2) +
           up * (signOrZero(across.dotProduct(up)) * height / 2);
}

std::optional<Stretch> CrossSection::pierce(const AcGePoint3d& point, const AcGeVector3d& direction,
                                            double length) const {
    // The line is split into its depth along the axis and its place across it, which are limited
    // separately. The limits are in multiples of `direction`, which need not be a unit vector, and
    // they can be negative, for parts behind `point`.
    const AcGeVector3d offset = point - centre;
    const AcGeVector2d place{offset.dotProduct(side()), offset.dotProduct(up)};
    const AcGeVector2d heading{direction.dotProduct(side()), direction.dotProduct(up)};

    Stretch inside{-kEndless, kEndless};
    keepBetween(inside, offset.dotProduct(axis), direction.dotProduct(axis), 0, length);
    if (isRound) {
        keepInCircle(inside, place, heading, width / 2);
    } else {
        keepBetween(inside, place.x, heading.x, -width / 2, width / 2);
        keepBetween(inside, place.y, heading.y, -height / 2, height / 2);
    }
    return inside.length() >= 0 ? std::optional(inside) : std::nullopt;
}

AcGePoint3d gm_bendPivot(const CrossSection& start, const AcGePoint3d& corner,
                         const AcGeVector3d& leaving) {
    const double radius =
        start.centre.distanceTo(corner) / std::tan(start.axis.angleTo(leaving) / 2);
    return start.centre + gm_perpendicular(start.axis, leaving) * radius;
}

std::vector<CrossSection> gm_bendSections(const CrossSection& start, const AcGePoint3d& corner,
                                          const AcGeVector3d& leaving) {
    const double angle = start.axis.angleTo(leaving);
    // A straight run has no pivot, so it has to be handled before gm_bendPivot would divide by a
    // tangent of zero.
    if (!(angle > kNoise)) {
        return {start, start.advanced(2 * start.centre.distanceTo(corner))};
    }
    const AcGeVector3d inwards = gm_perpendicular(start.axis, leaving);
    const AcGePoint3d pivot = gm_bendPivot(start, corner, leaving);
    // The noise is taken off so that 90 degrees, if it comes out a hair above 6 steps, doesn't get
    // a seventh. A turn of 50 degrees gets 4 steps of 12.5. Any angle that passed the test above
    // gives at least one step.
    const int steps = static_cast<int>(std::ceil(angle / kBendStep - kNoise));

    std::vector<CrossSection> sections{start};
    for (int step = 1; step <= steps; ++step) {
        // Each section is turned from `start`, not from the one before, so rounding doesn't add up
        // along the bend.
        sections.push_back(start.transformed(
            AcGeMatrix3d::rotation(angle * step / steps, start.axis.crossProduct(inwards), pivot)));
    }
    return sections;
}

void gm_addMantle(gm_model& model, int16_t kind, std::span<const CrossSection> sections,
                  int facets) {
    using namespace MeshHiddenEdges;
    // One round section puts all of them on `facets` points, since every row of the mesh needs the
    // same number of columns. If rectangles are among them, `facets` has to be a multiple of 8.
    const bool isSmooth = std::any_of(sections.begin(), sections.end(),
                                      [](const CrossSection& section) { return section.isRound; });
    const int count = isSmooth ? facets : 4;
    std::vector<AcGePoint3d> points;
    for (const CrossSection& section : sections) {
        const std::vector<AcGePoint3d> rim = section.rim(count);
        points.insert(points.end(), rim.begin(), rim.end());
        points.push_back(rim.front());
    }
    // The last column repeats the first.
    constexpr int16_t kNeverDrawn = kFirstRow | kInnerRows | kLastRow | kLastColumn;
    gm_addMesh(model, kind, count + 1, points,
               isSmooth ? kNeverDrawn | kFirstColumn | kInnerColumns : kNeverDrawn);
}

void gm_addCap(gm_model& model, int16_t kind, const CrossSection& section, int facets) {
    const std::vector<AcGePoint3d> rim = section.rim(section.isRound ? facets : 4);
    // Every edge of the face gets `kind`, so the cap draws the rim that the mantle hides.
    gm_addFace(model, rim, std::vector<int16_t>(rim.size(), kind));
}
