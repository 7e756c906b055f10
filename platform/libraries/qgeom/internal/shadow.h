#pragma once

#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "platform/libraries/qgeom/cross_section.h"

/// The space that one triangle hides from the eye: where four distances are not negative.
class Shadow {
public:
    /// It begins `depthMargin` behind the triangle. Nothing for one that is seen edge-on.
    static std::optional<Shadow> behind(std::array<AcGePoint3d, 3> corners,
                                        const AcGeVector3d& sight, double depthMargin) {
        AcGeVector3d away =
            (corners[1] - corners[0]).crossProduct(corners[2] - corners[0]).normal();
        if (!(std::abs(away.dotProduct(sight)) > kEdgeOn)) {
            return std::nullopt;
        }
        if (away.dotProduct(sight) < 0) {
            std::swap(corners[1], corners[2]);
            away.negate();
        }
        Shadow shadow;
        for (size_t index = 0; index < corners.size(); ++index) {
            const AcGeVector3d edge = corners[(index + 1) % corners.size()] - corners[index];
            const AcGeVector3d inwards = sight.crossProduct(edge).normal();
            shadow.walls_[index] = {corners[index] - inwards * kFacetOverlap, inwards};
        }
        shadow.walls_[3] = {corners[0] + sight * depthMargin, away};
        return shadow;
    }

    /// Of `whole`, measured along the line; not longer than 0 when the line stays outside.
    Stretch on(const AcGePoint3d& start, const AcGeVector3d& along, Stretch whole) const {
        for (const auto& [point, inwards] : walls_) {
            whole.keepWhereNotNegative((start - point).dotProduct(inwards),
                                       along.dotProduct(inwards));
        }
        return whole;
    }

private:
    /// The cosine between a triangle's normal and the line of sight, below which it has no area.
    static constexpr double kEdgeOn = 1e-9;
    /// Facets overlap by this much, so that rounding opens no crack between them.
    static constexpr double kFacetOverlap = 1e-6;

    std::array<std::pair<AcGePoint3d, AcGeVector3d>, 4> walls_;
};
