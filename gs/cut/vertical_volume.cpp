/*
 * Decides which parts of segments, curves and faces lie in a prism. A segment is split in plan
 * where it meets the sides, passes a corner or drifts on or off the skin, and each stretch between
 * two such cuts is then judged by its middle. The tests for polylines and curves clip each segment
 * to the levels first and then look at its cuts. A face is tested by its outline, and only if that
 * stays clear, by where its plane meets the prism.
 */
#include "gs/cut/vertical_volume.h"

#include <algorithm>
#include <cmath>

#include "gs/cut/outline.h"
#include "platform/host/geometry/matrix.h"
#include "platform/host/geometry/polyline.h"

namespace {

constexpr double kSameCorner = 0.001;
// Must be well above `kSkin`, or a step away from a side would still end on its skin.
constexpr double kStepOffSkin = 0.5;

constexpr double kChordLength = 100;
constexpr double kFewestChords = 16;
/// Ten kilometres' worth: an absurd radius must not take all memory.
constexpr double kMostChords = 100'000;

// Consecutive points within 0.001 of each other merge, because a side without length has no
// direction to measure by. A repeated first point at the end goes for the same reason.
std::vector<AcGePoint2d> distinctCorners(const AcGePoint3dArray& boundary) {
    std::vector<AcGePoint2d> corners;
    for (const AcGePoint3d& point : boundary) {
        if (corners.empty() || corners.back().distanceTo(point.convert2d()) > kSameCorner) {
            corners.push_back(point.convert2d());
        }
    }
    if (corners.size() > 1 && corners.back().distanceTo(corners.front()) <= kSameCorner) {
        corners.pop_back();
    }
    return corners;
}

/// Where a quantity that runs evenly from `atStart` to `atEnd` is zero, from 0 to 1.
std::optional<double> zeroBetween(double atStart, double atEnd) {
    // Equal values give nothing, even two zeros: a line that lies wholly at zero has no single
    // place to name. From -2 to 6 the answer is 0.25.
    if (atStart == atEnd || std::min(atStart, atEnd) > 0 || std::max(atStart, atEnd) < 0) {
        return std::nullopt;
    }
    return atStart / (atStart - atEnd);
}

/// The same for the first and the last share at which it lies between two limits. Where it never
/// does, the first is the greater.
std::pair<double, double> sharesBetween(double atStart, double atEnd, double low, double high) {
    if (atStart == atEnd) {
        return low <= atStart && atStart <= high ? std::pair(0.0, 1.0) : std::pair(1.0, 0.0);
    }
    // A falling quantity meets the upper limit first, hence the inner min and max. From 10 down to
    // 0 with limits 2 and 4 the shares are 0.6 and 0.8. From 5 to 10 they come out as 0 and -0.2,
    // which says never.
    const double atLow = (low - atStart) / (atEnd - atStart);
    const double atHigh = (high - atStart) / (atEnd - atStart);
    return {std::max(std::min(atLow, atHigh), 0.0), std::min(std::max(atLow, atHigh), 1.0)};
}

}  // namespace

AcGeVector3d VerticalVolume::SideFace::normal() const {
    const AcGeVector2d across = (end - start).perpVector().normal();
    return {across.x, across.y, 0};
}

bool VerticalVolume::SideFace::isNear(const AcGePoint2d& place) const {
    const AcGeVector2d along = end - start;
    const AcGeVector2d offset = place - start;
    // The clamp picks the nearest point of the edge itself, not of its endless line, so the skin
    // is rounded off at both ends.
    const double share = std::clamp(offset.dotProduct(along) / along.lengthSqrd(), 0.0, 1.0);
    return (offset - along * share).lengthSqrd() < kSkin * kSkin;
}

std::optional<double> VerticalVolume::SideFace::crossing(const AcGePoint2d& a,
                                                         const AcGePoint2d& b) const {
    // Two tests are needed: the side's ends must lie on either side of the line through `a` and
    // `b`, and then those two on either side of the side's line. The second also yields the share.
    if (!zeroBetween(leftOf(a, b, start), leftOf(a, b, end))) {
        return std::nullopt;
    }
    return zeroBetween(leftOf(start, end, a), leftOf(start, end, b));
}

std::pair<double, double> VerticalVolume::SideFace::passageOfSkin(const AcGePoint2d& a,
                                                                  const AcGePoint2d& b) const {
    // A shade less than the skin, so that a cut placed at its edge still passes the strict
    // comparison in `isNear` after rounding.
    constexpr double kJustWithin = 0.999999 * kSkin;
    const AcGeVector2d along = (end - start).normal();
    const auto range = [&](const AcGeVector2d& axis, double low, double high) {
        return sharesBetween((a - start).dotProduct(axis), (b - start).dotProduct(axis), low, high);
    };
    // One range holds while the way is alongside the edge, the other while it is close enough to
    // its line. Their overlap is the passage; if they have none, the first share is the greater.
    const auto [besideFrom, besideTo] = range(along, 0, start.distanceTo(end));
    const auto [nearFrom, nearTo] = range(along.perpVector(), -kJustWithin, kJustWithin);
    return {std::max(besideFrom, nearFrom), std::min(besideTo, nearTo)};
}

VerticalVolume::VerticalVolume(const AcGePoint3dArray& boundary, double bottom, double top)
    : bottom_(bottom), top_(top) {
    if (boundary.length() < 3) {
        return;
    }
    corners_ = distinctCorners(boundary);
    for (size_t index = 0; index < corners_.size(); ++index) {
        sideFaces_.push_back({corners_[index], corners_[(index + 1) % corners_.size()]});
    }
}

bool VerticalVolume::isInside(const AcGePoint3d& point, bool& onBoundary) const {
    if (point.z < bottom_ || point.z > top_ || isEmpty()) {
        return false;
    }
    // The call on the left fills `onBoundary` before the right side reads it, so the order of the
    // two operands matters. The levels are compared without tolerance here; `holds` adds it.
    return countCrossings(point, onBoundary) % 2 == 1 || onBoundary;
}

int VerticalVolume::countCrossings(const AcGePoint3d& point, bool& onBoundary) const {
    onBoundary = sideFaceAt(point.convert2d()).has_value();
    // Without sides the count is 1, an odd number, so every place in plan counts as inside.
    return sideFaces_.empty() ? 1 : countRayCrossings(corners_, point.convert2d());
}

bool VerticalVolume::isInsideToward(const AcGePoint3d& point, const AcGeVector3d& direction) const {
    bool onBoundary = false;
    const bool inside = isInside(point, onBoundary);
    // Only a point on a side needs the step of 0.5 along the direction; elsewhere the direction
    // has no say. A step that stays on the skin still counts as inside, one that passes a level
    // does not.
    return onBoundary ? isInside(point + direction.normal() * kStepOffSkin, onBoundary) : inside;
}

bool VerticalVolume::isBetweenLevels(double height) const {
    return !isEmpty() && height >= bottom_ - kRounding && height <= top_ + kRounding;
}

bool VerticalVolume::holds(const AcGePoint3d& point) const {
    bool onBoundary = false;
    // The height is moved onto the level before `isInside` compares it exactly: with the top at
    // 3000, a height of 3000.00005 is tested as 3000. Checking the levels first also rules out
    // levels in the wrong order, for which `std::clamp` is undefined.
    return isBetweenLevels(point.z) &&
           isInside({point.x, point.y, std::clamp(point.z, bottom_, top_)}, onBoundary);
}

std::optional<size_t> VerticalVolume::sideFaceAt(const AcGePoint2d& place) const {
    for (size_t index = 0; index < sideFaces_.size(); ++index) {
        if (sideFaces_[index].isNear(place)) {
            return index;
        }
    }
    return std::nullopt;
}

std::vector<VerticalVolume::Cut> VerticalVolume::cutsAlong(const AcGePoint3d& a,
                                                           const AcGePoint3d& b) const {
    const AcGePoint2d from = a.convert2d();
    const AcGePoint2d to = b.convert2d();
    const double length = a.distanceTo(b);
    std::vector<Cut> cuts{{0, sideFaceAt(from)}};
    for (const Cut& cut : meetingsWithSides(from, to)) {
        // A meeting within the skin of the last kept cut or of the segment's end is dropped, as it
        // would leave a sliver. On a length of 1000, shares 0.5 and 0.500005 are 0.005 apart, so
        // the second goes. Shares slightly below 0 or above 1 go too.
        if ((cut.share - cuts.back().share) * length > kSkin && (1 - cut.share) * length > kSkin) {
            cuts.push_back(cut);
        }
    }
    cuts.push_back({1, sideFaceAt(to)});

    for (size_t next = 1; next < cuts.size(); ++next) {
        // Each new cut goes in before `next`, and the shorter stretch in front of it is looked at
        // again. This ends because a cut must lie more than the skin from both ends of its
        // stretch. The part behind it has its turn in the next round.
        while (const auto cut = endOfGrazing(from, to, cuts[next - 1].share, cuts[next].share)) {
            cuts.insert(cuts.begin() + next, *cut);
        }
        const AcGePoint3d middle =
            pointBetween(a, b, (cuts[next - 1].share + cuts[next].share) / 2);
        // The levels are asked first, since `holds` is false beyond them as well. The last cut has
        // nothing ahead and keeps `kNone`.
        cuts[next - 1].ahead = !isBetweenLevels(middle.z) ? Stretch::kBeyondTheLevels
                               : holds(middle)            ? Stretch::kInside
                                                          : Stretch::kBesideIt;
    }
    return cuts;
}

std::vector<VerticalVolume::Cut> VerticalVolume::meetingsWithSides(const AcGePoint2d& a,
                                                                   const AcGePoint2d& b) const {
    std::vector<Cut> meetings;
    // An upright segment is a single place in plan and can cross no side. The check also keeps
    // `cutAtCorner` from dividing by a length of zero.
    if (a.distanceTo(b) <= kSkin) {
        return meetings;
    }
    for (size_t face = 0; face < sideFaces_.size(); ++face) {
        if (const auto share = sideFaces_[face].crossing(a, b)) {
            meetings.push_back({*share, face});
        }
        // The index of a side serves as that of its starting corner, so this one loop covers all
        // corners as well.
        if (const auto cut = cutAtCorner(face, a, b)) {
            meetings.push_back(*cut);
        }
    }
    // Being stable, the sort leaves meetings at the same share in the order of their side faces,
    // and `cutsAlong` keeps the first of them.
    std::ranges::stable_sort(meetings, {}, &Cut::share);
    return meetings;
}

/// A line that runs along the skin leaves it at a corner, without having to cross anything. Of the
/// corner's two side faces it is said to pass the one that stands more across its way.
std::optional<VerticalVolume::Cut> VerticalVolume::cutAtCorner(size_t corner, const AcGePoint2d& a,
                                                               const AcGePoint2d& b) const {
    const auto sides = sideFaces();
    const AcGePoint2d& place = sides[corner].start;
    // The segment itself is treated as a side here, to measure how far the corner is from it.
    if (!SideFace{a, b}.isNear(place)) {
        return std::nullopt;
    }
    const AcGeVector2d way = b - a;
    const auto across = [&](size_t face) {
        return std::abs(sides[face].normal().convert2d().dotProduct(way));
    };
    const size_t before = (corner + sides.size() - 1) % sides.size();
    // For a way along X past a corner between a side along X and one along Y, the values are 0 and
    // the full length, so the side along Y is named. In a tie it is the side that starts at the
    // corner.
    return Cut{(place - a).dotProduct(way) / way.lengthSqrd(),
               across(before) > across(corner) ? before : corner};
}

/// A stretch whose middle lies on the skin may drift off it, without meeting side or corner.
std::optional<VerticalVolume::Cut> VerticalVolume::endOfGrazing(const AcGePoint2d& a,
                                                                const AcGePoint2d& b, double from,
                                                                double to) const {
    const std::optional<size_t> face = sideFaceAt(a + (b - a) * ((from + to) / 2));
    if (!face) {
        return std::nullopt;
    }
    const double length = a.distanceTo(b);
    const auto [first, last] = sideFaces_[*face].passageOfSkin(a, b);
    for (const double share : {first, last}) {
        // Both ends of the passage are tried, and the first that lies well within the stretch is
        // taken. A way that drifts from 0 to 0.016 off a side has its middle at 0.008, on the
        // skin, and is cut at about 0.625, where it leaves.
        if (first < last && (share - from) * length > kSkin && (to - share) * length > kSkin) {
            return Cut{share, face};
        }
    }
    return std::nullopt;
}

bool VerticalVolume::touchesCurve(const AcGeCurve3d& curve) const {
    if (const auto* polyline = dynamic_cast<const AcGePolyline3d*>(&curve)) {
        return touchesPolyline(polyline->points());
    }
    const AcGeInterval range = curve.interval();
    // Two points at a third from either end are tried first, which can spare the sampling of the
    // whole curve.
    return holds(curve.evalPoint(range.lower + range.length() / 3)) ||
           holds(curve.evalPoint(range.upper - range.length() / 3)) ||
           touchesPolyline(chordPoints(curve));
}

bool VerticalVolume::touchesPolyline(std::span<const AcGePoint3d> points) const {
    for (size_t index = 0; index < points.size(); ++index) {
        if (holds(points[index]) ||
            (index > 0 && touchesSegment(points[index - 1], points[index]))) {
            return true;
        }
    }
    return false;
}

bool VerticalVolume::touchesSegment(const AcGePoint3d& a, const AcGePoint3d& b) const {
    // `cutsAlong` does not cut at the levels, so the segment is shortened to them beforehand. From
    // -1000 to 4000 with levels 0 and 3000, about the part from 0.2 to 0.8 remains. A level
    // segment beyond them yields shares 1 and 0 and is turned away.
    const auto [first, last] = sharesBetween(a.z, b.z, bottom_ - kRounding, top_ + kRounding);
    if (first > last || isEmpty()) {
        return false;
    }
    const std::vector<Cut> cuts = cutsAlong(pointBetween(a, b, first), pointBetween(a, b, last));
    return std::ranges::any_of(
        cuts, [](const Cut& cut) { return cut.face || cut.ahead == Stretch::kInside; });
}

bool VerticalVolume::touchesFace(std::span<const AcGePoint3d> points) const {
    return !points.empty() &&
           (touchesPolyline(points) || touchesSegment(points.back(), points.front()) ||
            piercesFace(points));
}

/// For a face whose outline stays clear of the prism: each piece of its plane within the prism lies
/// wholly in the face or wholly beside it, so one point of each piece tells.
bool VerticalVolume::piercesFace(std::span<const AcGePoint3d> points) const {
    const std::optional<AcGePlane> plane = planeOfFace(points);
    if (!plane || isEmpty()) {
        return false;
    }
    const AcGeMatrix3d toPlane = AcGeMatrix3d::worldToPlane(plane->normal());
    std::vector<AcGePoint2d> outline;
    for (const AcGePoint3d& point : points) {
        outline.push_back((toPlane * point).convert2d());
    }
    const auto isInFace = [&](const AcGePoint3d& point) {
        return encloses(outline, (toPlane * point).convert2d());
    };

    // An upright plane has no height above a corner, so such a face is followed as a line in plan
    // at half height. One point for each stretch inside is enough.
    if (const auto line = planLineOf(points, kSkin)) {
        const double height = (bottom_ + top_) / 2;
        const AcGePoint3d a(line->first.x, line->first.y, height);
        const AcGePoint3d b(line->second.x, line->second.y, height);
        const std::vector<Cut> cuts = cutsAlong(a, b);
        for (size_t next = 1; next < cuts.size(); ++next) {
            const double middle = (cuts[next - 1].share + cuts[next].share) / 2;
            if (cuts[next - 1].ahead == Stretch::kInside && isInFace(pointBetween(a, b, middle))) {
                return true;
            }
        }
    }
    for (const SideFace& side : sideFaces_) {
        const auto height = heightAt(*plane, side.start);
        if (height && isBetweenLevels(*height) && isInFace({side.start.x, side.start.y, *height})) {
            return true;
        }
        for (const double level : {bottom_, top_}) {
            const AcGePoint3d a(side.start.x, side.start.y, level);
            const AcGePoint3d b(side.end.x, side.end.y, level);
            // The edge of the prism at this level meets the plane where the signed distance is
            // zero: -1 and 3 at its ends put it a quarter of the way along. An edge that lies in a
            // level plane gives nothing here, but its corner was already tested above.
            const auto share = zeroBetween(plane->signedDistanceTo(a), plane->signedDistanceTo(b));
            if (share && isInFace(pointBetween(a, b, *share))) {
                return true;
            }
        }
    }
    return false;
}

AcGePoint3dArray chordPoints(const AcGeCurve3d& curve) {
    const double wanted = curve.length() / kChordLength;
    // A length of 800 would need 8 chords and gets 16; 5000 gets 50. The comparison is also false
    // for a length that is not a number, which then gets 16 chords before the cast to `int`.
    const double chords = wanted > kFewestChords ? std::min(wanted, kMostChords) : kFewestChords;
    return curve.samplePoints(static_cast<int>(chords) + 1);
}
