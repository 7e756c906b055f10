/*
 * Finds the faces at which two bodies touch, so that they lie inside the whole. The constructor
 * gathers consecutive pieces with the same path into bodies, with a box around each. The search
 * then puts the faces of bodies with several faces into a box tree and compares those that meet at
 * the same middle. A pair counts when the bodies lie on opposite sides and the rims coincide.
 */
#include "platform/host/graphics/internal/joints.h"

#include <algorithm>

#include "platform/host/geometry/box_tree.h"
#include "platform/host/geometry/line.h"
#include "platform/host/graphics/internal/paint_order.h"

namespace {

/// In pixels. Round ends whose corners do not coincide differ by less.
constexpr double kSamePlace = 0.25;

/// What one entity draws.
struct Body {
    AcDbExtents box;
    int faceCount = 0;
};

// The rim points into the pieces given to JointFinder, which therefore must outlive it.
struct Face {
    const Stroke* rim;
    std::size_t body;
    AcDbExtents box;
};

bool liesOn(const AcGePoint3d& point, const Stroke& rim) {
    for (std::size_t i = 0; i < rim.size(); ++i) {
        const AcGePoint3d& next = rim[(i + 1) % rim.size()];
        if (point.distanceTo(AcGeLineSeg3d(rim[i], next).closestPointTo(point)) <= kSamePlace) {
            return true;
        }
    }
    return false;
}

// Both directions are needed: a triangle made of three corners of a square lies on its rim, but
// the fourth corner is off the triangle.
bool haveOneRim(const Stroke& a, const Stroke& b) {
    return std::ranges::all_of(a, [&](const AcGePoint3d& point) { return liesOn(point, b); }) &&
           std::ranges::all_of(b, [&](const AcGePoint3d& point) { return liesOn(point, a); });
}

class JointFinder {
public:
    explicit JointFinder(const std::vector<BodyPiece>& pieces) {
        const DrawnPrimitive* last = nullptr;
        for (const BodyPiece& piece : pieces) {
            Face& face = faces_.emplace_back();
            if (piece.face.loops.empty() || piece.primitive->kind == PrimitiveKind::kText) {
                // The empty entry stays, so that numbers of faces and pieces agree. As last is not
                // changed, such a piece does not split a body either.
                continue;
            }
            if (!last || last->path != piece.primitive->path) {
                bodies_.emplace_back();
            }
            last = piece.primitive;
            face = {&piece.face.loops.front(), bodies_.size() - 1};
            for (const AcGePoint3d& point : *face.rim) {
                face.box.addPoint(point);
            }
            bodies_.back().box.addExt(face.box);
            ++bodies_.back().faceCount;
        }
    }

    /// For each piece.
    std::vector<bool> find() const {
        std::vector<BoxTree::Entry> entries;
        for (std::size_t i = 0; i < faces_.size(); ++i) {
            if (closesABody(faces_[i])) {
                entries.push_back({faces_[i].box, static_cast<std::uint32_t>(i)});
            }
        }
        const BoxTree tree(entries, BoxTree::Axes::kXYZ);
        std::vector<bool> joints(faces_.size());
        for (const BoxTree::Entry& entry : entries) {
            // Equal rims have nearly the same middle, so a box without size finds the candidates.
            // It also finds the face itself, which isJoint refuses as being of the same body.
            const AcGePoint3d middle = entry.box.center();
            joints[entry.number] = std::ranges::any_of(
                tree.meeting({middle, middle}),
                [&](std::uint32_t other) { return isJoint(faces_[entry.number], faces_[other]); });
        }
        return joints;
    }

private:
    bool closesABody(const Face& face) const {
        return face.rim && bodies_[face.body].faceCount > 1;
    }

    /// Bodies on the same side of the face are doubles, not neighbours.
    bool isJoint(const Face& face, const Face& other) const {
        const AcGeVector3d normal = normalOf(*face.rim);
        const auto sideOf = [&](std::size_t body) {
            return (bodies_[body].box.center() - face.box.center()).dotProduct(normal);
        };
        // Distances of 3 and -5 give -15, so the bodies are neighbours; 3 and 5 give 15. Only the
        // sign matters, so the normal may point either way. The costly comparison of rims comes
        // last.
        return face.body != other.body && sideOf(face.body) * sideOf(other.body) < 0 &&
               haveOneRim(*face.rim, *other.rim);
    }

    std::vector<Body> bodies_;
    std::vector<Face> faces_;  ///< One for each piece, without a rim where that is no face.
};

}  // namespace

std::vector<bool> jointsAmong(const std::vector<BodyPiece>& pieces) {
    return JointFinder(pieces).find();
}
