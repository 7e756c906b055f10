#include "platform/host/geometry/bound_block.h"

#include <algorithm>
#include <vector>

#include "platform/host/geometry/curve.h"
#include "platform/host/geometry/matrix.h"

namespace {

AcGeInterval shadowOn(const AcGeVector3d& axis, const AcGeBoundBlock3d& block) {
    const double base = block.base().asVector().dotProduct(axis);
    AcGeInterval shadow{base, base};
    for (const AcGeVector3d& edge : block.edges()) {
        const double step = edge.dotProduct(axis);
        (step < 0 ? shadow.lower : shadow.upper) += step;
    }
    return shadow;
}

/// Two convex bodies that are apart show a gap across some pair of their edges. A flat block
/// lacks edges: the world axes stand in for them.
std::vector<AcGeVector3d> directionsOf(const AcGeBoundBlock3d& block) {
    const auto& [a, b, c] = block.edges();
    std::vector<AcGeVector3d> directions{a, b, c};
    if (a.dotProduct(b.crossProduct(c)) == 0) {
        directions.insert(directions.end(),
                          {AcGeVector3d::kXAxis, AcGeVector3d::kYAxis, AcGeVector3d::kZAxis});
    }
    return directions;
}

}  // namespace

AcGeBoundBlock3d::AcGeBoundBlock3d(const AcDbExtents& box) : base_(box.minPoint()) {
    for (int axis = 0; axis < 3; ++axis) {
        edges_[axis][axis] = box.maxPoint()[axis] - base_[axis];
    }
}

AcDbExtents AcGeBoundBlock3d::extents() const {
    AcDbExtents box(base_, base_);
    for (const AcGeVector3d& edge : edges_) {
        box.expandBy(edge);
    }
    return box;
}

bool AcGeBoundBlock3d::contains(const AcGePoint3d& point, const AcGeTol& tol) const {
    return !isDisjoint({point, {}, {}, {}}, tol);
}

bool AcGeBoundBlock3d::isDisjoint(const AcGeBoundBlock3d& other, const AcGeTol& tol) const {
    std::vector<AcGeVector3d> directions = directionsOf(*this);
    std::ranges::copy(directionsOf(other), std::back_inserter(directions));
    for (std::size_t i = 0; i < directions.size(); ++i) {
        for (std::size_t j = 0; j < i; ++j) {
            const AcGeVector3d axis = directions[i].crossProduct(directions[j]).normal();
            const AcGeInterval mine = shadowOn(axis, *this);
            const AcGeInterval theirs = shadowOn(axis, other);
            if (std::max(mine.lower - theirs.upper, theirs.lower - mine.upper) > tol.equalPoint()) {
                return true;
            }
        }
    }
    return false;
}

AcGeBoundBlock3d& AcGeBoundBlock3d::transformBy(const AcGeMatrix3d& matrix) {
    base_.transformBy(matrix);
    for (AcGeVector3d& edge : edges_) {
        edge.transformBy(matrix);
    }
    return *this;
}
