/*
 * Receives drawn primitives, cuts them at the prism and adds what is left to the model that the
 * holder has at that moment. Polylines and faces go through their breakers and arrive as pieces.
 * Arcs and circles are first followed along their chords: one that crosses the skin goes on as a
 * polyline, one that lies inside is added whole, and the rest are dropped.
 */
#include "gs/cut/volume_breaker.h"

#include <algorithm>
#include <new>

#include "gs/output/gm_model.h"

namespace {

/// Curves are tested for crossing this far inside the levels and beyond them, so that one that lies
/// on a level stays a curve.
constexpr double kLevelMargin = 1;

bool reachesHeight(const AcGePoint3d& start, const AcGePoint3d& end, double height) {
    // A level segment never counts, even at exactly this height, so a flat curve is not cut for
    // lying there.
    return start.z != end.z && std::min(start.z, end.z) <= height &&
           height <= std::max(start.z, end.z);
}

EdgeFlagMap flagsOf(const PolyPiece& piece) {
    EdgeFlagMap flags;
    for (size_t edge = 0; edge < piece.edgeFlags.size(); ++edge) {
        // Only hidden edges are entered, so a piece whose edges are all visible has an empty map.
        if (!piece.edgeFlags[edge]) {
            flags[static_cast<int>(edge)] = false;
        }
    }
    return flags;
}

}  // namespace

VolumeBreaker::VolumeBreaker(const AcGePoint3dArray& boundary, double bottom, double top)
    : VerticalVolume(boundary, bottom, top),
      lineBreaker_(boundary, bottom, top),
      faceBreaker_(boundary, bottom, top) {}

void VolumeBreaker::polyline(const AcGePoint3dArray& points) {
    std::vector<PolyPiece> pieces;
    lineBreaker_.breakPolyline(points, pieces);
    for (const PolyPiece& piece : pieces) {
        model().addPolyline(piece.points);
    }
}

void VolumeBreaker::arc(const AcGeCircArc3d& arc) {
    if (!handleCurve(arc)) {
        model().addArc(arc);
    }
}

void VolumeBreaker::circle(const AcGeCircArc3d& circle) {
    if (!handleCurve(circle)) {
        model().addCircle(circle.center(), circle.radius(), circle.normal());
    }
}

void VolumeBreaker::face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) {
    try {
        std::vector<PolyPiece> pieces;
        // All pieces are made before the first is added, so a face that fails in the breaker
        // leaves nothing behind in the model.
        faceBreaker_.breakFace(points, flags, pieces);
        for (const PolyPiece& piece : pieces) {
            const EdgeFlagMap pieceFlags = flagsOf(piece);
            model().addFace(piece.points, &pieceFlags);
        }
    } catch (const std::bad_alloc&) {
        // Lack of memory is not the fault of one face, so it goes on to the caller.
        throw;
    } catch (...) {
        // One bad face must not cost the section the rest of its entity.
    }
}

bool VolumeBreaker::handleCurve(const AcGeCurve3d& curve) {
    const AcGePoint3dArray points = chordPoints(curve);
    // What does not cross stays whole or goes by its first point.
    const AcGePoint3d& first = points.first();
    // The start is moved between the levels, so that only its place in plan decides here; its
    // height is judged separately.
    const bool startsBeside = !holds({first.x, first.y, std::clamp(first.z, bottom(), top())});
    const bool leavesLevels = std::ranges::any_of(points, [&](const AcGePoint3d& point) {
        return point.z < bottom() - kLevelMargin || point.z > top() + kLevelMargin;
    });
    bool nearsLevel = false;
    bool runsInside = false;
    bool runsBeside = false;
    for (size_t index = 1; index < points.size(); ++index) {
        const AcGePoint3d& start = points[index - 1];
        const AcGePoint3d& end = points[index];
        // With levels 0 and 3000 the heights tried are 1 and 2999. An arc flat at 3000 reaches
        // neither, while one that rises from 2990 to 3010 is cut.
        nearsLevel |= reachesHeight(start, end, bottom() + kLevelMargin) ||
                      reachesHeight(start, end, top() - kLevelMargin);
        for (const Cut& cut : cutsAlong(start, end)) {
            runsInside |= cut.ahead == Stretch::kInside;
            runsBeside |= cut.ahead == Stretch::kBesideIt;
        }
    }
    if (nearsLevel || (runsInside && (runsBeside || startsBeside || leavesLevels))) {
        polyline(points);
        return true;
    }
    // True tells `arc` and `circle` that nothing is left to add. A curve that gets this far does
    // not cross, so its first point speaks for all of it.
    return !runsInside || !holds(first);
}

GmModel& VolumeBreaker::model() const {
    return *modelHolder_->heldPointer();
}
