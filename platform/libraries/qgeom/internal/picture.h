#pragma once

#include <cmath>
#include <vector>

#include "platform/libraries/qgeom/views.h"

/// The line of sight of every picture.
inline constexpr AcGeVector3d kIntoPicture{0, 0, 1};

/// Takes points from the world into the picture of a view; see hiding.h.
class Picture {
public:
    explicit Picture(const ModelView& view)
        : side_(view.up.crossProduct(view.direction)), up_(view.up), sight_(view.direction) {}

    /// None at all when one of them is not finite, or too far off to calculate with.
    std::vector<AcGePoint3d> of(std::vector<AcGePoint3d> points) const {
        for (AcGePoint3d& point : points) {
            const AcGeVector3d place = point.asVector();
            if (!std::isfinite(place.lengthSqrd())) {
                return {};
            }
            point = {place.dotProduct(side_), place.dotProduct(up_), place.dotProduct(sight_)};
        }
        return points;
    }

private:
    AcGeVector3d side_;
    AcGeVector3d up_;
    AcGeVector3d sight_;
};
