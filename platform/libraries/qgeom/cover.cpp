// From the surfaces of a model to the triangles with which they cover.

#include <algorithm>
#include <cmath>

#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qgeom/hiding.h"
#include "platform/libraries/qgeom/internal/picture.h"

namespace {

// Compared with twice a triangle's area, as `turnOf` gives it.
constexpr double kNoArea = 1e-9;

using Corners = std::span<const AcGePoint3d>;

/// Twice the area in the picture; negative for corners that run clockwise.
double turnOf(const AcGePoint3d& first, const AcGePoint3d& second, const AcGePoint3d& third) {
    // The corners (0, 0), (1, 0) and (0, 1) give 1, for an area of one half.
    return (second - first).crossProduct(third - first).z;
}

/// Whether the triangles from the first corner to each edge lie side by side, and so fill the face.
bool isFilledByFan(Corners corners) {
    bool turnsLeft = false;
    bool turnsRight = false;
    for (size_t index = 2; index < corners.size(); ++index) {
        // Triangles that turn both ways would overlap or reach outside the face. Nearly flat ones
        // count for neither side, and a face may run in either direction.
        const double turn = turnOf(corners[0], corners[index - 1], corners[index]);
        turnsLeft |= turn > kNoArea;
        turnsRight |= turn < -kNoArea;
    }
    return !(turnsLeft && turnsRight);
}

/// Where an edge passes through a band of the picture.
struct Passage {
    AcGePoint3d bottom;
    AcGePoint3d top;
};

/// From left to right. No corner may lie inside the band.
std::vector<Passage> passagesThrough(double bottom, double top, Corners corners) {
    std::vector<Passage> passages;
    for (size_t index = 0; index < corners.size(); ++index) {
        const AcGePoint3d& from = corners[index];
        const AcGePoint3d& to = corners[(index + 1) % corners.size()];
        // The edge must span the whole band. A level edge cannot, as long as `bottom` is below
        // `top`, so the division below has no zero divisor.
        if (std::min(from.y, to.y) <= bottom && std::max(from.y, to.y) >= top) {
            const auto at = [&](double y) {
                // All three coordinates are interpolated, so the depth at the cut is kept along
                // with the place in the picture.
                return from + (to - from) * ((y - from.y) / (to.y - from.y));
            };
            passages.push_back({at(bottom), at(top)});
        }
    }
    // Sorting by the sum compares the edges at mid-height. Two edges that meet at the bottom still
    // get their order from where they are at the top.
    std::ranges::sort(passages, {}, [](const Passage& each) { return each.bottom.x + each.top.x; });
    return passages;
}

/// Cuts a face of any shape into bands at its corners, and those into trapezoids.
std::vector<std::array<AcGePoint3d, 4>> trapezoidsOf(Corners corners) {
    std::vector<double> levels;
    for (const AcGePoint3d& corner : corners) {
        levels.push_back(corner.y);
    }
    std::ranges::sort(levels);
    // Equal heights are merged, since a band without height would let level edges through and
    // divide by zero. `unique` finds neighbours, hence the sort before it.
    levels.erase(std::unique(levels.begin(), levels.end()), levels.end());

    std::vector<std::array<AcGePoint3d, 4>> trapezoids;
    for (size_t level = 1; level < levels.size(); ++level) {
        const std::vector<Passage> passages =
            passagesThrough(levels[level - 1], levels[level], corners);
        // A closed outline is entered and left in turn, so the face lies between passages 0 and 1,
        // 2 and 3, and so on; the gap between 1 and 2 is outside.
        for (size_t index = 1; index < passages.size(); index += 2) {
            const Passage& left = passages[index - 1];
            const Passage& right = passages[index];
            // The corners go round the trapezoid, as `addFan` needs them. Where two passages meet
            // it is a triangle, and its flat half is dropped by `addTriangle`.
            trapezoids.push_back({left.bottom, right.bottom, right.top, left.top});
        }
    }
    return trapezoids;
}

}  // namespace

ModelCover::ModelCover(const gm_model& model, const ModelView& view) {
    const Picture picture(view);
    // Elements of other forms, such as lines, cover nothing.
    for (const ModelElement& element : gm_elements(model)) {
        if (element.form == ElementForm::kMesh) {
            addMesh(picture.of(element.vertices()), static_cast<size_t>(element.columns()));
        } else if (element.form == ElementForm::kFace) {
            addFace(picture.of(element.vertices()));
        }
    }
    // A pass keeps the covers of a whole drawing.
    points_.shrink_to_fit();
    triangles_.shrink_to_fit();
}

std::array<AcGePoint3d, 3> ModelCover::triangle(size_t index) const {
    const auto& [first, second, third] = triangles_[index];
    return {points_[first], points_[second], points_[third]};
}

void ModelCover::addMesh(std::span<const AcGePoint3d> points, size_t columns) {
    // Triangles hold indices into the points of the whole cover, so those of this mesh start here.
    const size_t first = points_.size();
    points_.insert(points_.end(), points.begin(), points.end());
    // The last row has no row after it and starts no facets.
    for (size_t row = first; row + columns < points_.size(); row += columns) {
        for (size_t corner = row; corner + 1 < row + columns; ++corner) {
            // A facet is cut along its diagonal, and neighbours share points: with three columns
            // and `first` at 0, the first facet gives 0, 1, 4 and 0, 4, 3.
            addTriangle(corner, corner + 1, corner + columns + 1);
            addTriangle(corner, corner + columns + 1, corner + columns);
        }
    }
}

void ModelCover::addFace(std::span<const AcGePoint3d> corners) {
    if (isFilledByFan(corners)) {
        addFan(corners);
        return;
    }
    for (const std::array<AcGePoint3d, 4>& trapezoid : trapezoidsOf(corners)) {
        addFan(trapezoid);
    }
}

void ModelCover::addFan(std::span<const AcGePoint3d> corners) {
    const size_t first = points_.size();
    const size_t trianglesBefore = triangles_.size();
    points_.insert(points_.end(), corners.begin(), corners.end());
    // Four corners give two triangles, 0, 1, 2 and 0, 2, 3; fewer than three give none.
    for (size_t corner = first + 2; corner < points_.size(); ++corner) {
        addTriangle(first, corner - 1, corner);
    }
    if (triangles_.size() == trianglesBefore) {
        // No triangle refers to the new points, so they are taken out again.
        points_.resize(first);
    }
}

void ModelCover::addTriangle(size_t first, size_t second, size_t third) {
    // Written as a negation so that an area that is not a number is dropped too.
    if (!(std::abs(turnOf(points_[first], points_[second], points_[third])) > kNoArea)) {
        return;
    }
    triangles_.push_back({static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(second),
                          static_cast<std::uint32_t>(third)});
    // The box grows with accepted triangles, so points of dropped ones do not widen it.
    for (const size_t corner : {first, second, third}) {
        box_.addPoint(points_[corner]);
    }
}
