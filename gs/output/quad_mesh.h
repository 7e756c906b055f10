#pragma once

#include <array>

#include "platform/host/graphics/geometry.h"

/// A quadrilateral as the host draws it: a mesh of two rows and two columns.
class QuadMesh {
public:
    static constexpr int kSide = 2;

    /// Edge k runs from corner k to the next. A triangle repeats its last corner and edge.
    QuadMesh(const std::array<AcGePoint3d, 4>& corners, const std::array<bool, 4>& isVisible)
        : points_{corners[0], corners[1], corners[3], corners[2]},
          visibility_{isVisible[0], isVisible[2], isVisible[3], isVisible[1]},
          isAllVisible_(isVisible == std::array{true, true, true, true}) {}
    QuadMesh(const QuadMesh&) = delete;
    QuadMesh& operator=(const QuadMesh&) = delete;

    AcGiGeometry::Points points() const { return points_; }
    /// Null when all are visible.
    const AcGiEdgeData* edges() const { return isAllVisible_ ? nullptr : &edges_; }

private:
    static_assert(AcGiEdgeData::kVisible == 1 && AcGiEdgeData::kHidden == 0);

    std::array<AcGePoint3d, 4> points_;
    std::array<std::uint8_t, 4> visibility_;
    AcGiEdgeData edges_{visibility_};
    bool isAllVisible_;
};
