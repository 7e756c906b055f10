/*
 * Adds to a draw list what remains of a primitive between the front and back clips of a view. What
 * lies wholly inside is copied as it is, and text is kept or dropped whole. Circles and arcs that
 * are mere lines stay round and become shorter arcs; other shapes are resolved into an outline,
 * whose strokes and faces are cut and come out as polylines and one shell in world coordinates.
 * Slab does the cutting and measures heights along the view direction from the target.
 */
#include "platform/host/graphics/internal/depth_clip.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/internal/outline.h"

namespace {

/// What misses a clip by no more than this was meant to lie on it.
constexpr double kRounding = 1e-6;
// Half of the largest double, so that sums and differences with ordinary heights stay finite.
constexpr double kNoClip = std::numeric_limits<double>::max() / 2;

// The flag belongs to the edge from this corner to the next one, so it stays right when corners
// are dropped or added before it.
struct Corner {
    AcGePoint3d point;
    bool startsVisibleEdge;
};
using Loop = std::vector<Corner>;

bool isVisibleEdge(const OutlineFace& face, const AcGePoint3d& from, const AcGePoint3d& to) {
    const auto isIt = [&](const AcGePoint3d& a, const AcGePoint3d& b) {
        // An edge may be stored in either direction.
        return (a == from && b == to) || (a == to && b == from);
    };
    return std::ranges::any_of(face.edges, [&](const Stroke& stroke) {
        return std::ranges::adjacent_find(stroke, isIt) != stroke.end();
    });
}

/// A primitive of the same origin and look, flat and in world coordinates, still without points.
DrawnPrimitive pieceOf(const DrawnPrimitive& whole, PrimitiveKind kind) {
    DrawnPrimitive piece{.kind = kind,
                         .path = whole.path,
                         .viewport = whole.viewport,
                         .regenType = whole.regenType,
                         .traits = whole.traits};
    piece.traits.thickness = 0;
    return piece;
}

/// The space between the two clips. Heights count from the target towards the viewer.
class Slab {
public:
    // A clip that is absent becomes an immensely distant height, so the code below needs no
    // special case for it. The direction is made a unit vector, which keeps heights in model
    // units.
    explicit Slab(const GraphicsView& view)
        : target_(view.target),
          up_(view.direction.normal()),
          back_(view.backClip.value_or(-kNoClip)),
          front_(view.frontClip.value_or(kNoClip)) {}

    bool holds(double height) const {
        return height >= back_ - kRounding && height <= front_ + kRounding;
    }
    bool holds(const AcGePoint3d& point) const { return holds(heightOf(point)); }
    // Uses the same margin as holds, so a single height is either held or missed. With the front
    // clip at 5, a range from 5.0000005 to 8 is not missed.
    bool misses(double lowest, double highest) const {
        return highest < back_ - kRounding || lowest > front_ + kRounding;
    }
    // Clips at the same height still leave a plane to draw.
    bool isEmpty() const { return front_ < back_; }

    std::vector<Stroke> cut(const Stroke& stroke) const;
    Loop cut(const Loop& loop) const { return keepSide(keepSide(loop, back_, 1), front_, -1); }
    /// The pieces of an arc or a circle, each as its start angle and its end angle.
    std::vector<std::pair<double, double>> cutRound(const DrawnPrimitive& round) const;

private:
    double heightOf(const AcGePoint3d& point) const { return (point - target_).dotProduct(up_); }
    /// `side` is 1 for what lies above the height, -1 for what lies below.
    Loop keepSide(const Loop& loop, double height, double side) const;

    AcGePoint3d target_;
    AcGeVector3d up_;
    double back_;
    double front_;
};

std::vector<Stroke> Slab::cut(const Stroke& stroke) const {
    std::vector<Stroke> pieces;
    for (std::size_t index = 1; index < stroke.size(); ++index) {
        const AcGePoint3d& start = stroke[index - 1];
        const AcGePoint3d& end = stroke[index];
        const double from = heightOf(start);
        const double to = heightOf(end);
        if (misses(std::min(from, to), std::max(from, to))) {
            continue;
        }
        const auto drawnIn = [&](const AcGePoint3d& point, double height) {
            // With clips at 0 and 10, a segment from height 4 to 14 ends at share (10 - 4) / (14 -
            // 4) = 0.6. A level segment would divide by zero, but one that was not missed is held
            // at both ends, so its share goes unused.
            const double share = (std::clamp(height, back_, front_) - from) / (to - from);
            return holds(height) ? point : start + (end - start) * std::clamp(share, 0.0, 1.0);
        };
        // A segment that starts inside carries on the piece of the one before it. One that starts
        // outside has come back in and opens a new piece.
        if (pieces.empty() || !holds(from)) {
            pieces.push_back({drawnIn(start, from)});
        }
        pieces.back().push_back(drawnIn(end, to));
    }
    // What only touches a clip from outside.
    std::erase_if(pieces, [](const Stroke& piece) {
        return piece.size() == 2 && piece.front().distanceTo(piece.back()) <= kRounding;
    });
    return pieces;
}

Loop Slab::keepSide(const Loop& loop, double height, double side) const {
    Loop kept;
    for (std::size_t index = 0; index < loop.size(); ++index) {
        const Corner& start = loop[index];
        const AcGePoint3d& end = loop[(index + 1) % loop.size()].point;
        // Multiplied by the side, a positive distance means the part to keep, whichever clip it
        // is.
        const double from = (heightOf(start.point) - height) * side;
        const double to = (heightOf(end) - height) * side;
        const bool startsInside = from >= -kRounding;
        if (startsInside) {
            kept.push_back(start);
        }
        if (startsInside != (to >= -kRounding)) {
            // Distances of 3 and -1 put the crossing at 3 / 4 of the edge. The clamp matters for a
            // start that counts as inside only through the margin: its distance is slightly
            // negative, and so would the share be.
            const double share = std::clamp(from / (from - to), 0.0, 1.0);
            // On the way in, the new corner starts the rest of the old edge and takes over its
            // visibility. On the way out, it starts the line along the clip, which stays hidden. A
            // loop that is cut into several areas remains one loop, joined by such hidden lines.
            kept.push_back({start.point + (end - start.point) * share,
                            start.startsVisibleEdge && !startsInside});
        }
    }
    return kept;
}

std::vector<std::pair<double, double>> Slab::cutRound(const DrawnPrimitive& round) const {
    // At an angle, the height is middle + swing * cos(angle - highest).
    const auto riseAlong = [&](const AcGeVector3d& axis) {
        return (round.modelToWorld * axis).dotProduct(up_) * round.radius;
    };
    const double alongStart = riseAlong(round.direction);
    // The second axis lies a quarter turn further on, so the two rises are the cosine and sine
    // parts of the height.
    const double alongSide = riseAlong(round.normal.crossProduct(round.direction));
    const double middle = heightOf(round.points.front());
    // Rises of 3 and 4 make a swing of 5; the highest point lies at the angle atan2(4, 3).
    const double swing = std::hypot(alongStart, alongSide);
    const double highest = std::atan2(alongSide, alongStart);

    std::vector<double> cuts{0, round.sweep};
    for (const double clip : {back_, front_}) {
        // A clip that the curve does not cross, or only touches at its top or bottom, cuts
        // nothing. The test also keeps the quotient below within the range of acos and rules out a
        // swing of zero.
        if (std::abs(clip - middle) < swing) {
            // With the middle at 0, a swing of 10 and a clip at 5, the crossings lie 60 degrees to
            // either side of the highest point.
            const double away = std::acos((clip - middle) / swing);
            for (const double angle : {highest - away, highest + away}) {
                // A crossing beyond the end of an arc is moved to that end, where it leaves only
                // an empty span that is dropped below.
                cuts.push_back(std::min(AcGe::normalizedAngle(angle), round.sweep));
            }
        }
    }
    std::ranges::sort(cuts);

    std::vector<std::pair<double, double>> pieces;
    for (std::size_t index = 1; index < cuts.size(); ++index) {
        // No clip is crossed between neighbouring cuts, so the height halfway tells whether the
        // whole span is inside.
        const double between = (cuts[index - 1] + cuts[index]) / 2;
        if ((cuts[index] - cuts[index - 1]) * round.radius > kRounding &&
            holds(middle + swing * std::cos(between - highest))) {
            pieces.emplace_back(cuts[index - 1], cuts[index]);
        }
    }
    // A circle has no real start, so pieces that meet at angle 0 are one. Spans of 0 to 60 and 300
    // to 360 degrees become 300 to 420, a single arc of 120.
    if (round.kind == PrimitiveKind::kCircle && pieces.size() > 1 && pieces.front().first == 0 &&
        pieces.back().second == round.sweep) {
        pieces.back().second += pieces.front().second;
        pieces.erase(pieces.begin());
    }
    return pieces;
}

/// Without area and thickness.
bool isRoundLine(const DrawnPrimitive& primitive) {
    const bool isLine =
        primitive.kind == PrimitiveKind::kCircle
            ? !primitive.traits.filled
            : primitive.kind == PrimitiveKind::kArc && primitive.arcType == ArcType::kSimple;
    return isLine && primitive.traits.thickness == 0;
}

void appendArcs(DrawList& output, const DrawnPrimitive& round, const Slab& slab) {
    for (const auto& [from, to] : slab.cutRound(round)) {
        DrawnPrimitive& arc = output.emplace_back(round);
        arc.kind = PrimitiveKind::kArc;
        // The start direction turns to where the piece begins and the sweep counts from there: a
        // piece from 60 to 90 degrees starts 60 degrees on and sweeps 30.
        arc.direction = AcGeMatrix3d::rotation(from, round.normal) * round.direction;
        arc.sweep = to - from;
    }
}

void addFace(DrawnPrimitive& shell, const OutlineFace& face, const Slab& slab) {
    for (const Stroke& points : face.loops) {
        Loop whole;
        for (std::size_t index = 0; index < points.size(); ++index) {
            const AcGePoint3d& next = points[(index + 1) % points.size()];
            whole.push_back({points[index], isVisibleEdge(face, points[index], next)});
        }
        const Loop loop = slab.cut(whole);
        // The first loop is the outer one, told apart by its address, so the loop variable must
        // remain a reference.
        const bool isHole = &points != &face.loops.front();
        // Without its outer loop the face is gone, holes included; a hole that vanishes is merely
        // skipped.
        if (loop.size() < 3 && !isHole) {
            return;
        }
        if (loop.size() < 3) {
            continue;
        }
        // Writes the count, negative for a hole, and then the indices. A triangle added after four
        // points gives 3, 4, 5, 6. Visibility gets one value per corner in the same order, as
        // AcGiEdgeData expects of a shell.
        shell.faceList.push_back(static_cast<std::int32_t>(loop.size()) * (isHole ? -1 : 1));
        for (const Corner& corner : loop) {
            shell.faceList.push_back(static_cast<std::int32_t>(shell.points.size()));
            shell.points.push_back(corner.point);
            shell.edgeVisibility.push_back(corner.startsVisibleEdge ? AcGiEdgeData::kVisible
                                                                    : AcGiEdgeData::kHidden);
        }
        shell.traits.filled = face.filled;
    }
}

void appendPiecesOfOutline(DrawList& output, const DrawnPrimitive& primitive, const Slab& slab,
                           double deviation) {
    // The identity matrix leaves the outline in world coordinates, where the slab measures.
    const Outline outline = outlineOf(primitive, AcGeMatrix3d::kIdentity, deviation);
    for (const Stroke& stroke : outline.strokes) {
        for (const Stroke& points : slab.cut(stroke)) {
            DrawnPrimitive& piece =
                output.emplace_back(pieceOf(primitive, PrimitiveKind::kPolyline));
            piece.points = piece.modelPoints = points;
        }
    }
    DrawnPrimitive shell = pieceOf(primitive, PrimitiveKind::kShell);
    for (const OutlineFace& face : outline.faces) {
        addFace(shell, face, slab);
    }
    // Faces share one shell, which is added only if something of them is left.
    if (!shell.points.empty()) {
        shell.modelPoints = shell.points;
        output.push_back(std::move(shell));
    }
}

}  // namespace

void appendWithinClips(DrawList& output, const DrawnPrimitive& primitive,
                       const GraphicsView& view) {
    if (!view.frontClip && !view.backClip) {
        output.push_back(primitive);
        return;
    }
    const Slab slab(view);
    if (slab.isEmpty()) {
        return;
    }
    if (primitive.kind == PrimitiveKind::kText) {
        // Only the text's position decides, so letters may reach past a clip.
        if (slab.holds(primitive.points.front())) {
            output.push_back(primitive);
        }
        return;
    }
    // In eye coordinates the target is the origin and Z points to the viewer, so Z can be compared
    // with the slab's heights.
    const AcDbExtents box = extentsOf({&primitive, 1}, view.worldToEye());
    if (!isEndless(primitive) && slab.holds(box.minPoint().z) && slab.holds(box.maxPoint().z)) {
        output.push_back(primitive);
    } else if (isRoundLine(primitive)) {
        // Needs no test for a miss, as a curve wholly outside yields no spans.
        appendArcs(output, primitive, slab);
    } else if (isEndless(primitive) || !slab.misses(box.minPoint().z, box.maxPoint().z)) {
        // Curves become straight pieces that may stray by half a pixel. Endless lines come here
        // whatever their box says.
        appendPiecesOfOutline(output, primitive, slab, view.pixelSize() / 2);
    }
}
