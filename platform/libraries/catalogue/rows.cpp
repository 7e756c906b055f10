#include "platform/libraries/catalogue/rows.h"

#include <algorithm>

namespace {

/// The second value of a round size is no dimension of its own, and may be missing.
bool holds(SizeTriple row, SizeTriple size) {
    return row.first >= size.first && (!row.isRectangular() || row.second >= size.second);
}

SizeTriple lyingFlat(SizeTriple size) {
    return size.isRectangular() && size.second > size.first
               ? SizeTriple{size.shape, size.second, size.first}
               : size;
}

}  // namespace

bool RoomRow::contains(double x, double y) const {
    const std::size_t corners = outline.size() / 2;
    bool inside = false;
    for (std::size_t corner = 0; corner < corners; ++corner) {
        const double* from = &outline[2 * corner];
        const double* to = &outline[2 * ((corner + 1) % corners)];
        if ((from[1] > y) != (to[1] > y) &&
            x < from[0] + (to[0] - from[0]) * (y - from[1]) / (to[1] - from[1])) {
            inside = !inside;
        }
    }
    return inside;
}

const SerieSizeRow& SerieRow::sizeRow(SizeTriple size) const {
    const auto row = std::ranges::find_if(sizes, [&](const SerieSizeRow& candidate) {
        return holds(lyingFlat(candidate.size), lyingFlat(size));
    });
    return row == sizes.end() ? sizes.back() : *row;
}

const SerieSizeRow& SerieRow::sizeRow(int firstDimension) const {
    const auto first = static_cast<std::uint16_t>(std::clamp(firstDimension, 0, UINT16_MAX));
    return sizeRow(SizeTriple{SizeShape::kRound, first, 0});
}

int InsulationRow::thicknessFor(SizeTriple size) const {
    int thickness = 0;
    for (const InsulationThicknessRow& row : thicknesses) {
        if (row.upTo.shape == size.shape) {
            thickness = row.thickness;
            if (holds(lyingFlat(row.upTo), lyingFlat(size))) {
                break;
            }
        }
    }
    return thickness;
}
