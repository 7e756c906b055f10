/*
 * Cuts a face in two stages: first at the bottom and top levels, then at the upright sides, so
 * that the second stage can work in plan and ignore height. Faces that shrink to a line in plan
 * are cut by upright planes at the ends of the line's inside stretches; the others are cut as
 * polygons against the inset boundary. Both ways collect passages in a BrokenOutline, which joins
 * them into closed polygons. At the very end, points that have come together are dropped and each
 * polygon is closed.
 */
#include "gs/cut/face_breaker.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gs/cut/broken_outline.h"
#include "gs/cut/outline.h"

namespace {

/// How much smaller the deciding prism is: far above rounding, far below anything drawn.
constexpr double kInset = VerticalVolume::kRounding;
/// Shorter than the inset and at no angle that anybody draws, so that a diagonal through a corner
/// of the boundary misses the corner of the inset.
constexpr AcGeVector2d kAskew(0.31830989 * kInset, 0.14142136 * kInset);

/// A last point this near to the first one closes the outline.
constexpr double kClosingGap = 0.1;
// Serves both for dropping edges too short to keep and for telling whether a stretch ends where
// the whole line does.
constexpr double kSamePoint = 0.001;

// Moves each corner by (n1 + n2) / (1 + n1 · n2) times the inset, which shifts both adjoining
// sides by exactly kInset. At a right angle the dot product is 0 and the corner moves kInset along
// each normal; on a straight run it is 1, and 2n / 2 is again one kInset. Corner i of the result
// belongs to corner i of the volume, which the side numbers in the track places rely on.
std::vector<AcGePoint2d> insetOf(const VerticalVolume& volume) {
    // Keeps the corner of a needle from moving further than the skin is thick.
    constexpr double kBluntestMitre = 2e-4;

    const auto sides = volume.sideFaces();
    // The side normals turn with the sense of the boundary, so the sign has to follow it too.
    const double inwards = signedArea(volume.corners()) < 0 ? -kInset : kInset;
    std::vector<AcGePoint2d> inset;
    for (size_t before = sides.size() - 1, side = 0; side < sides.size(); before = side++) {
        const AcGeVector2d first = sides[before].normal().convert2d();
        const AcGeVector2d second = sides[side].normal().convert2d();
        // The sum of the normals has length sqrt(2 * mitre), so with the lower limit of 2e-4 the
        // mitre moves a corner by at most 100 times kInset. It also prevents a division by zero
        // where the boundary turns straight back.
        const double mitre = std::max(1 + first.dotProduct(second), kBluntestMitre);
        inset.push_back(sides[side].start + (first + second) * (inwards / mitre) + kAskew);
    }
    return inset;
}

// Entry i holds a point and the flag of the edge from it to the next, the last edge leading back
// to entry 0. A square given as five points, the last on the first, becomes four entries; given as
// four points it stays as it is. There must be at least one point.
FaceOutline outlineOf(const AcGePoint3dArray& points, const EdgeFlagMap* flags) {
    const bool closed = points.first().distanceTo(points.last()) <= kClosingGap;
    FaceOutline outline(points.size() - (closed ? 1 : 0));
    for (size_t index = 0; index < outline.size(); ++index) {
        outline[index] = {points[index], edgeFlagAt(flags, static_cast<std::int32_t>(index))};
    }
    return outline;
}

std::vector<AcGePoint3d> pointsOf(const FaceOutline& outline) {
    std::vector<AcGePoint3d> points(outline.size());
    std::ranges::transform(outline, points.begin(), &FlaggedPoint::point);
    return points;
}

// The outline must not be empty, as both iterators are dereferenced.
std::pair<double, double> heightRange(const FaceOutline& outline) {
    const auto [lowest, highest] = std::minmax_element(
        outline.begin(), outline.end(),
        [](const FlaggedPoint& a, const FlaggedPoint& b) { return a.point.z < b.point.z; });
    return {lowest->point.z, highest->point.z};
}

/// Seen from the side of `normal`.
bool runsClockwise(const FaceOutline& outline, const AcGeVector3d& normal) {
    return areaVector(pointsOf(outline)).dotProduct(normal) < 0;
}

/// Appends the polygons of an outline that lie on the side of the knife's normal.
void cutAtPlane(const FaceOutline& outline, const AcGePlane& facePlane, const AcGePlane& knife,
                std::vector<FaceOutline>& kept) {
    // Lies in both planes, so the dot product with it puts the passages in order along the knife.
    // Its length does not matter, because it is the same for each passage of this outline.
    const AcGeVector3d track = facePlane.normal().crossProduct(knife.normal());
    const bool isLevel = knife.normal().convert2d().lengthSqrd() == 0;
    BrokenOutline broken;
    for (size_t index = 0; index < outline.size(); ++index) {
        const FlaggedPoint& a = outline[index];
        const AcGePoint3d& b = outline[(index + 1) % outline.size()].point;
        const double depthA = knife.signedDistanceTo(a.point);
        const double depthB = knife.signedDistanceTo(b);
        // A point counts as kept when it lies more than kInset deep, so an outline that merely
        // touches the knife has no kept points. The same comparison decides on passages below; if
        // the two differed, entries and exits would no longer alternate.
        if (depthA > kInset) {
            broken.addVertex(a);
        }
        if ((depthA > kInset) != (depthB > kInset)) {
            const double fall = depthA - depthB;
            // The decision is made at depth kInset, but the point goes to depth 0: depths 3 and -1
            // give the share 0.75. If both ends are on the kept side, say at 5 and 0.5 insets, the
            // share would be 1.11, and the clamp stops at b.
            AcGePoint3d point = pointBetween(a.point, b, std::clamp(depthA / fall, 0.0, 1.0));
            // Sets the exact level, since interpolation could leave the height off by rounding.
            point.z = isLevel ? knife.pointOnPlane().z : point.z;
            // The place on the track comes from the crossing at depth kInset, which needs no
            // clamp. Clamped points may coincide and would lose their order.
            const AcGePoint3d onInset = pointBetween(a.point, b, (depthA - kInset) / fall);
            broken.addPassage({point, a.edgeVisible}, depthB > kInset,
                              {0, (onInset - outline.front().point).dotProduct(track)});
        }
    }
    // Without passages the whole outline is on one side, so its first point speaks for all. With
    // passages, a straight track begins outside the face, which is why startsInFace keeps its
    // default of false.
    if (broken.hasPassages()) {
        // What is kept lies to the right of the track.
        broken.extractPolygons({.runsWithFace = runsClockwise(outline, facePlane.normal())}, kept);
    } else if (knife.signedDistanceTo(outline.front().point) > kInset) {
        kept.push_back(outline);
    }
}

// Feeding the result of one knife to the next keeps what lies on the right side of both.
std::vector<FaceOutline> cutAtPlane(const std::vector<FaceOutline>& outlines,
                                    const AcGePlane& facePlane, const AcGePlane& knife) {
    std::vector<FaceOutline> kept;
    for (const FaceOutline& outline : outlines) {
        cutAtPlane(outline, facePlane, knife, kept);
    }
    return kept;
}

/// Of points that have come together, the last speaks for the edge that follows.
void emitPolygon(const FaceOutline& polygon, std::vector<PolyPiece>& pieces) {
    PolyPiece piece;
    piece.points.reserve(polygon.size() + 1);
    piece.edgeFlags.reserve(polygon.size() + 1);
    for (size_t index = 0; index < polygon.size(); ++index) {
        const AcGeVector3d edge =
            polygon[(index + 1) % polygon.size()].point - polygon[index].point;
        // The edge to the next point decides, so of A, B, B', C with B and B' together, B is
        // dropped and B' stays with its own flag.
        if (edge.lengthSqrd() > kSamePoint * kSamePoint) {
            piece.points.push_back(polygon[index].point);
            piece.edgeFlags.push_back(polygon[index].edgeVisible);
        }
    }
    // Fewer than three points enclose nothing. Otherwise the first point and its flag are
    // repeated, so a square ends up with five of each.
    if (piece.points.length() > 2) {
        piece.points.push_back(piece.points.front());
        piece.edgeFlags.push_back(piece.edgeFlags.front());
        pieces.push_back(std::move(piece));
    }
}

}  // namespace

// The base is built first, so its volume is ready for the inset, and its check on the number of
// points has already passed.
FaceBreaker::FaceBreaker(const AcGePoint3dArray& boundary, double bottom, double top)
    : LineBreaker(boundary, bottom, top), inset_(insetOf(volume())) {}

void FaceBreaker::breakFace(const AcGePoint3dArray& points, const EdgeFlagMap* flags,
                            std::vector<PolyPiece>& pieces) const {
    // The plane of the whole face serves for each part of it, so parts are not fitted anew after a
    // cut.
    const std::optional<AcGePlane> plane = planeOfFace(points);
    if (!plane || volume().isEmpty()) {
        return;
    }
    Outlines inside;
    for (const FaceOutline& outline : cutAtLevels(outlineOf(points, flags), *plane)) {
        cutAtSides(outline, *plane, inside);
    }
    for (const FaceOutline& polygon : inside) {
        emitPolygon(polygon, pieces);
    }
}

// Each knife's normal points to the side that is kept: up at the bottom, down at the top. A face
// wholly beyond one level comes back as no outlines at all.
FaceBreaker::Outlines FaceBreaker::cutAtLevels(FaceOutline outline, const AcGePlane& plane) const {
    // Has to be read before the outline is moved away.
    const auto [lowest, highest] = heightRange(outline);
    Outlines outlines;
    outlines.push_back(std::move(outline));
    // A face that lies exactly in a level must not be cut there, because cutAtPlane drops what is
    // less than kInset deep. The tolerance leaves such a face whole.
    if (lowest < volume().bottom() - VerticalVolume::kRounding) {
        outlines = cutAtPlane(outlines, plane, {{0, 0, volume().bottom()}, AcGeVector3d::kZAxis});
    }
    if (highest > volume().top() + VerticalVolume::kRounding) {
        outlines = cutAtPlane(outlines, plane, {{0, 0, volume().top()}, -AcGeVector3d::kZAxis});
    }
    return outlines;
}

void FaceBreaker::cutAtSides(const FaceOutline& outline, const AcGePlane& plane,
                             Outlines& inside) const {
    const std::vector<AcGePoint3d> points = pointsOf(outline);
    // An upright face has no area in plan, so the enclosure and orientation tests of cutInPlan
    // would have nothing to go by.
    if (const auto line = planLineOf(points, VerticalVolume::kSkin)) {
        cutUpright(outline, plane, line->first, line->second, inside);
        return;
    }
    std::vector<AcGePoint2d> plan(outline.size());
    std::ranges::transform(points, plan.begin(), &AcGePoint3d::convert2d);
    cutInPlan(outline, plan, plane, inside);
}

/// In plan the face is a line. Each inside stretch of that keeps a strip of the face.
void FaceBreaker::cutUpright(const FaceOutline& outline, const AcGePlane& plane,
                             const AcGePoint2d& from, const AcGePoint2d& to,
                             Outlines& inside) const {
    // One height for both ends makes the line level and so the knives below upright. The clamp
    // keeps the line between the levels, where breakLine does not clip it away.
    const double height = std::clamp(outline.front().point.z, volume().bottom(), volume().top());
    const AcGePoint3d start(from.x, from.y, height);
    const AcGePoint3d end(to.x, to.y, height);
    std::vector<LinePiece> stretches;
    breakLine(start, end, stretches);
    for (const LinePiece& stretch : stretches) {
        // Each stretch starts from the full outline. With a line from 0 to 10 and a prism from 3
        // to 7, the strip is cut at 3 and at 7; with a prism from 3 to 20 it is cut at 3 alone, as
        // a knife at the line's own end would only shave the face.
        Outlines strip{outline};
        if (stretch.start.distanceTo(start) > kSamePoint) {
            strip = cutAtPlane(strip, plane, {stretch.start, end - start});
        }
        if (stretch.end.distanceTo(end) > kSamePoint) {
            strip = cutAtPlane(strip, plane, {stretch.end, start - end});
        }
        inside.insert(inside.end(), strip.begin(), strip.end());
    }
}

// Without passages three cases remain: the face lies inside the prism and is kept whole, the prism
// passes through the face and its cross-section is the result, or the two are apart and nothing is
// added. A 10 by 10 face round a 2 by 2 prism gives the four lifted corners.
void FaceBreaker::cutInPlan(const FaceOutline& outline, std::span<const AcGePoint2d> plan,
                            const AcGePlane& plane, Outlines& inside) const {
    // These tests use the inset, as breakAtSides does. Testing the true boundary could give a
    // start that contradicts the crossings found.
    const bool startsInside = encloses(inset_, plan.front());
    const bool coversFirstCorner = encloses(plan, inset_.front());
    const bool runsWithFace = (signedArea(plan) < 0) == (signedArea(inset_) < 0);
    BrokenOutline broken = breakAtSides(outline, startsInside);
    if (broken.hasPassages()) {
        broken.extractPolygons({cornerPoints(outline, plane), coversFirstCorner, runsWithFace},
                               inside);
    } else if (startsInside) {
        inside.push_back(outline);
    } else if (coversFirstCorner) {
        FaceOutline& crossSection = inside.emplace_back();
        for (const AcGePoint3d& corner : cornerPoints(outline, plane)) {
            crossSection.push_back({corner});
        }
        // The corners come in the sense of the boundary, while the piece must have that of the
        // face.
        if (!runsWithFace) {
            std::reverse(crossSection.begin(), crossSection.end());
        }
    }
}

// Whether the walk is inside is tested once, at the first point, and then flips at each crossing.
// The state carries over from edge to edge, so a crossing missed or counted twice would turn the
// rest of the outline inside out.
BrokenOutline FaceBreaker::breakAtSides(const FaceOutline& outline, bool startsInside) const {
    struct Crossing {
        double share;  ///< Of the outline's edge.
        BrokenOutline::TrackPlace place;
    };

    BrokenOutline broken;
    bool isInside = startsInside;
    std::vector<Crossing> crossings;
    for (size_t index = 0; index < outline.size(); ++index) {
        const FlaggedPoint& a = outline[index];
        const AcGePoint3d& b = outline[(index + 1) % outline.size()].point;
        const AcGePoint2d from = a.point.convert2d();
        const AcGePoint2d to = b.convert2d();

        crossings.clear();
        for (size_t side = inset_.size() - 1, next = 0; next < inset_.size(); side = next++) {
            const double sideStart = leftOf(from, to, inset_[side]);
            const double sideEnd = leftOf(from, to, inset_[next]);
            // Zero counts as not left. If the edge's line runs through a corner between neighbours
            // at 5 and -5, the side from 5 to 0 is crossed and the one from 0 to -5 is not, which
            // makes one crossing. Differing signs also rule out a zero divisor below.
            if ((sideStart > 0) == (sideEnd > 0)) {
                continue;
            }
            const double edgeStart = leftOf(inset_[side], inset_[next], from);
            const double edgeEnd = leftOf(inset_[side], inset_[next], to);
            if ((edgeStart > 0) != (edgeEnd > 0)) {
                crossings.push_back(
                    {edgeStart / (edgeStart - edgeEnd), {side, sideStart / (sideStart - sideEnd)}});
            }
        }
        // The sides are visited in the order of the prism, but passages have to be added in the
        // order of the outline.
        std::sort(
            crossings.begin(), crossings.end(),
            [](const Crossing& one, const Crossing& other) { return one.share < other.share; });

        if (isInside) {
            broken.addVertex(a);
        }
        for (const auto& [share, place] : crossings) {
            isInside = !isInside;
            broken.addPassage({passagePoint(a.point, b, place.side, share), a.edgeVisible},
                              isInside, place);
        }
    }
    return broken;
}

/// Where the edge meets the true side face. An edge that grazes the side may meet it far away, or
/// never; its meeting with the inset is near enough then.
AcGePoint3d FaceBreaker::passagePoint(const AcGePoint3d& a, const AcGePoint3d& b, size_t side,
                                      double insetShare) const {
    const VerticalVolume::SideFace& face = volume().sideFaces()[side];
    const double atA = leftOf(face.start, face.end, a.convert2d());
    const double atB = leftOf(face.start, face.end, b.convert2d());
    // Equal distances mean that the edge runs parallel to the side, and the division would fail.
    // Otherwise distances 6 and -2 give 0.75; the clamp keeps the point on the edge.
    const double share = atA == atB ? insetShare : std::clamp(atA / (atA - atB), 0.0, 1.0);
    // The distance in plan between the two candidate points, to be compared with the skin.
    const double shift = std::abs(share - insetShare) * a.convert2d().distanceTo(b.convert2d());
    return pointBetween(a, b, shift < VerticalVolume::kSkin ? share : insetShare);
}

/// The boundary's corners, lifted into the face's plane. They stay within the outline's heights, so
/// that a twisted face, whose plane fits badly, grows no spikes.
std::vector<AcGePoint3d> FaceBreaker::cornerPoints(const FaceOutline& outline,
                                                   const AcGePlane& plane) const {
    const auto [lowest, highest] = heightRange(outline);
    std::vector<AcGePoint3d> points;
    points.reserve(inset_.size());
    // Takes the true corners, not the inset ones, since these points go into the result. With
    // outline heights from 0 to 3, a corner that the plane puts at 5 is set at 3; where the plane
    // gives no height, the middle, 1.5, is used.
    for (const AcGePoint2d& corner : volume().corners()) {
        const double height = heightAt(plane, corner).value_or((lowest + highest) / 2);
        points.emplace_back(corner.x, corner.y, std::clamp(height, lowest, highest));
    }
    return points;
}
