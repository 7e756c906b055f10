#pragma once

#include <array>

#include "platform/host/geometry/extents.h"

/// The parallelepiped that three edges span from a corner. They may point any way, and the
/// faces belong to the block.
class AcGeBoundBlock3d {
public:
    AcGeBoundBlock3d() = default;
    AcGeBoundBlock3d(const AcGePoint3d& base, const AcGeVector3d& first, const AcGeVector3d& second,
                     const AcGeVector3d& third)
        : base_(base), edges_{first, second, third} {}
    explicit AcGeBoundBlock3d(const AcDbExtents& box);

    const AcGePoint3d& base() const { return base_; }
    const std::array<AcGeVector3d, 3>& edges() const { return edges_; }
    /// The box along the world axes around it.
    AcDbExtents extents() const;

    bool contains(const AcGePoint3d& point, const AcGeTol& tol = AcGeContext::gTol) const;
    bool isDisjoint(const AcGeBoundBlock3d& other, const AcGeTol& tol = AcGeContext::gTol) const;

    AcGeBoundBlock3d& transformBy(const AcGeMatrix3d& matrix);

private:
    AcGePoint3d base_;
    std::array<AcGeVector3d, 3> edges_;
};
