/*
 * Breaks primitives into faces, texts and straight lines and puts them in the order in which to
 * paint them, far ones first. The pieces are made and thinned out, then cut where they pierce one
 * another, and at last sorted, with a few more rounds of cutting where they cover each other in
 * rings. The steps name a piece by its position in the list, so positions found before a cut or a
 * removal no longer hold after it. The pieces point at the caller's primitives, which must outlive
 * them.
 */
#include "platform/host/graphics/internal/body_pieces.h"

#include <algorithm>
#include <iterator>

#include "platform/host/geometry/polygon.h"
#include "platform/host/graphics/internal/doubles.h"
#include "platform/host/graphics/internal/joints.h"
#include "platform/host/graphics/internal/paint_order.h"

namespace {

/// A long duct needs hundreds where many others run through it.
constexpr std::size_t kMostPartsOfPiece = 1000;
/// Of cutting pieces that cover each other in rings. A cut may leave a smaller ring.
constexpr int kMostRounds = 2;

using Pieces = std::vector<BodyPiece>;

// The outer loop stands for a face, the only edge for a line. A piece must have one or the other.
const Stroke& shapeOf(const BodyPiece& piece) {
    return piece.face.loops.empty() ? piece.face.edges.front() : piece.face.loops.front();
}

std::vector<Stroke> shapesOf(const Pieces& pieces) {
    std::vector<Stroke> shapes;
    std::ranges::transform(pieces, std::back_inserter(shapes), shapeOf);
    return shapes;
}

double lengthOnPage(const AcGePoint3d& from, const AcGePoint3d& to) {
    return (to - from).convert2d().length();
}

double lengthInSpace(const Stroke& stroke) {
    double length = 0;
    for (std::size_t i = 1; i < stroke.size(); ++i) {
        length += stroke[i - 1].distanceTo(stroke[i]);
    }
    return length;
}

/// A line that is seen end-on has its length in space, and shows as a dot.
bool isTooShortToShow(const Stroke& stroke) {
    constexpr double kShortestLine = 0.5;
    // A stroke of one point has no length either, but it is a dot and stays.
    return stroke.size() > 1 && lengthInSpace(stroke) < kShortestLine;
}

void addLines(Pieces& pieces, const DrawnPrimitive& primitive, const Stroke& stroke) {
    if (stroke.size() == 1) {
        pieces.push_back({&primitive, {.edges = {stroke}}});
    }
    double travelled = 0;
    for (std::size_t i = 1; i < stroke.size(); ++i) {
        // Each line remembers the page length before it, so that dashes run on round the corners:
        // points at x = 0, 30 and 50 give lines with offsets 0 and 30.
        pieces.push_back({&primitive, {.edges = {{stroke[i - 1], stroke[i]}}}, travelled});
        travelled += lengthOnPage(stroke[i - 1], stroke[i]);
    }
}

/// What runs through a face that is seen edge-on would cut it into many pieces, of which none
/// shows. Its edges stay behind what they touch: an inner wall must not show through the outer one.
void reduceToEdges(Pieces& pieces) {
    constexpr double kDepth = 1;
    Pieces kept;
    for (BodyPiece& piece : pieces) {
        if (piece.face.loops.empty() || piece.primitive->kind == PrimitiveKind::kText ||
            !isEdgeOn(piece.face.loops.front())) {
            kept.push_back(std::move(piece));
            continue;
        }
        const double middle = AcGe::middleOf(piece.face.loops.front()).z;
        for (Stroke& edge : piece.face.edges) {
            for (AcGePoint3d& point : edge) {
                // Draws each point towards the middle depth by at most one unit. With the middle
                // at 10, a depth of 14 becomes 13 and one of 10.4 becomes 10.
                point.z += std::clamp(middle - point.z, -kDepth, kDepth);
            }
            addLines(kept, *piece.primitive, edge);
        }
    }
    pieces = std::move(kept);
}

// Needs one flag for each piece, in the order of the list.
void leaveOut(Pieces& pieces, const std::vector<bool>& unseen) {
    Pieces kept;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (!unseen[i]) {
            kept.push_back(std::move(pieces[i]));
        }
    }
    pieces = std::move(kept);
}

Pieces takeApart(const DrawList& primitives, const AcGeMatrix3d& worldToPage, double deviation) {
    Pieces pieces;
    for (const DrawnPrimitive& primitive : primitives) {
        Outline outline = outlineOf(primitive, worldToPage, deviation);
        for (OutlineFace& face : outline.faces) {
            pieces.push_back({&primitive, std::move(face)});
        }
        for (const Stroke& stroke : outline.strokes) {
            if (!isTooShortToShow(stroke)) {
                addLines(pieces, primitive, stroke);
            }
        }
    }
    // Joints are sought while edge-on faces still have their loops, doubles only after those faces
    // have become lines, so that these lines are compared too. Both searches must see the list as
    // it then is, since leaveOut shifts positions.
    leaveOut(pieces, jointsAmong(pieces));
    reduceToEdges(pieces);
    leaveOut(pieces, coveredDoublesAmong(pieces));
    return pieces;
}

/// Adds nothing when the whole piece lies behind the plane.
void addPartBefore(Pieces& parts, const AcGePlane& plane, const BodyPiece& piece) {
    const Stroke shape = partBefore(plane, shapeOf(piece));
    if (shape.empty()) {
        return;
    }
    BodyPiece& part = parts.emplace_back(BodyPiece{piece.primitive, {.filled = piece.face.filled}});
    for (const Stroke& loop : piece.face.loops) {
        if (Stroke kept = partBefore(plane, loop); !kept.empty()) {
            part.face.loops.push_back(std::move(kept));
        }
    }
    // Segments are cut one by one, and the cut itself adds no edge, so no outline appears along
    // the seam between two parts.
    for (const Stroke& edge : piece.face.edges) {
        for (std::size_t i = 1; i < edge.size(); ++i) {
            if (Stroke kept = partBefore(plane, {edge[i - 1], edge[i]}); !kept.empty()) {
                part.face.edges.push_back(std::move(kept));
            }
        }
    }
    if (piece.face.loops.empty()) {
        // The part may begin further along than the piece did. A line with offset 30 that is cut
        // 12 pixels from its start gives parts with offsets 30 and 42. This relies on partBefore
        // keeping the direction of the line.
        part.dashOffset = piece.dashOffset + lengthOnPage(shapeOf(piece).front(), shape.front());
    }
}

Pieces cutAt(const std::vector<AcGePlane>& planes, BodyPiece whole) {
    const bool isText = whole.primitive->kind == PrimitiveKind::kText;
    Pieces parts;
    parts.push_back(std::move(whole));
    for (const AcGePlane& plane : planes) {
        // Text is not cut at all. The limit is tested before each plane, and a plane can at most
        // double the parts, so 999 may still grow to 1998.
        if (isText || parts.size() >= kMostPartsOfPiece) {
            break;
        }
        Pieces smaller;
        for (const BodyPiece& part : parts) {
            addPartBefore(smaller, plane, part);
            // The same plane turned round yields the other side.
            addPartBefore(smaller, {plane.pointOnPlane(), -plane.normal()}, part);
        }
        parts = std::move(smaller);
    }
    return parts;
}

/// The parts of a piece take its place among the others.
void cutAll(Pieces& pieces, const Cuts& cuts) {
    Pieces parts;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        // The keys are positions in the old list, so the parts gather in a new one and the old
        // keeps its numbering until the loop ends.
        if (const auto planes = cuts.find(i); planes != cuts.end()) {
            std::ranges::move(cutAt(planes->second, std::move(pieces[i])),
                              std::back_inserter(parts));
        } else {
            parts.push_back(std::move(pieces[i]));
        }
    }
    pieces = std::move(parts);
}

}  // namespace

std::vector<BodyPiece> piecesFarToNear(const DrawList& primitives, const AcGeMatrix3d& worldToPage,
                                       double deviation) {
    Pieces pieces = takeApart(primitives, worldToPage, deviation);
    cutAll(pieces, cutsAtPiercings(shapesOf(pieces)));
    PaintOrder order = paintOrderOf(shapesOf(pieces));
    // Cutting changes the positions, so the order is worked out anew after each round. Rings that
    // remain after the last round are painted in the order found then.
    for (int round = 0; round < kMostRounds && !order.cuts.empty(); ++round) {
        cutAll(pieces, order.cuts);
        order = paintOrderOf(shapesOf(pieces));
    }
    Pieces ordered;
    for (const std::size_t index : order.farToNear) {
        // Moving empties the source, so the order may name a piece only once.
        ordered.push_back(std::move(pieces[index]));
    }
    return ordered;
}
