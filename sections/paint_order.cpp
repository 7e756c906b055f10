#include "sections/paint_order.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <tuple>

#include "gs/cut/vertical_volume.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/libraries/qgeom/elements.h"

namespace {

/// What a record draws. A curve counts as many short lines.
struct Lines {
    explicit Lines(const SectionCutRecord& record) {
        GeometryModel model(record.model);
        gm_tessellate(model);
        for (const ModelElement& element : gm_elements(model)) {
            for (const ModelEdge& line : element.edges()) {
                all.push_back(line);
                box.addPoint(line.start);
                box.addPoint(line.end);
            }
        }
        if (box.isEmpty()) {
            box.addPoint(model.records().front().point);
        }
        // Far from the origin, what touches here may miss by a rounding there.
        const AcGeVector3d skin(VerticalVolume::kSkin, VerticalVolume::kSkin, 0);
        box.set(box.minPoint() - skin, box.maxPoint() + skin);
    }

    std::vector<ModelEdge> all;
    AcDbExtents box;
};

/// The piece of a line within a window of the plan.
std::optional<ModelEdge> pieceWithin(const AcDbExtents& window, const ModelEdge& line) {
    const AcGeVector3d way = line.end - line.start;
    double from = 0;
    double to = 1;
    const auto keepBetween = [&](double low, double high, double start, double step) {
        if (step == 0) {
            to = start < low || start > high ? -1 : to;
            return;
        }
        const auto [enters, leaves] = std::minmax({(low - start) / step, (high - start) / step});
        from = std::max(from, enters);
        to = std::min(to, leaves);
    };
    keepBetween(window.minPoint().x, window.maxPoint().x, line.start.x, way.x);
    keepBetween(window.minPoint().y, window.maxPoint().y, line.start.y, way.y);
    return from > to ? std::nullopt
                     : std::optional(ModelEdge{line.start + way * from, line.start + way * to});
}

/// Halfway between top and bottom, where the facets that stand for a round part cancel out. Nothing
/// when no line passes the window.
std::optional<double> heightWithin(const AcDbExtents& window, const Lines& lines) {
    AcDbExtents box;
    for (const ModelEdge& line : lines.all) {
        if (const std::optional<ModelEdge> piece = pieceWithin(window, line)) {
            box.addPoint(piece->start);
            box.addPoint(piece->end);
        }
    }
    return box.isEmpty() ? std::nullopt : std::optional(box.center().z);
}

/// What both boxes have of the plan.
AcDbExtents overlapOf(const AcDbExtents& a, const AcDbExtents& b) {
    return {
        {std::max(a.minPoint().x, b.minPoint().x), std::max(a.minPoint().y, b.minPoint().y), 0},
        {std::min(a.maxPoint().x, b.maxPoint().x), std::min(a.maxPoint().y, b.maxPoint().y), 0}};
}

bool liesOver(const Lines& upper, const Lines& lower) {
    if (upper.box.maxPoint().z <= lower.box.minPoint().z + VerticalVolume::kSkin) {
        return false;
    }
    if (upper.box.minPoint().z >= lower.box.maxPoint().z - VerticalVolume::kSkin) {
        return true;
    }
    const AcDbExtents window = overlapOf(upper.box, lower.box);
    const std::optional<double> height = heightWithin(window, upper);
    const std::optional<double> below = heightWithin(window, lower);
    return height && below && *height > *below + VerticalVolume::kSkin;
}

}  // namespace

std::vector<std::size_t> farToNear(std::span<const SectionCutRecord> records) {
    const std::vector<Lines> drawn(records.begin(), records.end());
    std::vector<BoxTree::Entry> boxes;
    for (const Lines& lines : drawn) {
        boxes.push_back({lines.box, static_cast<std::uint32_t>(boxes.size())});
    }
    const BoxTree tree(boxes, BoxTree::Axes::kXY);

    // First comes what has the fewest others still to be painted below it, and of those the lowest.
    // That also finds a way through a ring of records that lie over one another.
    using Turn = std::tuple<int, double, std::size_t>;
    std::vector<Turn> turns;
    std::vector<std::vector<std::uint32_t>> over(drawn.size());
    for (std::size_t index = 0; index < drawn.size(); ++index) {
        int below = 0;
        for (const std::uint32_t other : tree.meeting(drawn[index].box)) {
            if (other != index && liesOver(drawn[index], drawn[other])) {
                over[other].push_back(static_cast<std::uint32_t>(index));
                ++below;
            }
        }
        // Equal heights may differ by a rounding too.
        const double height = std::round(drawn[index].box.center().z / VerticalVolume::kSkin);
        turns.emplace_back(below, height, index);
    }

    std::set<Turn> waiting(turns.begin(), turns.end());
    std::vector<std::size_t> order;
    while (!waiting.empty()) {
        const std::size_t next = std::get<std::size_t>(*waiting.begin());
        waiting.erase(waiting.begin());
        order.push_back(next);
        for (const std::uint32_t upper : over[next]) {
            if (waiting.erase(turns[upper]) != 0) {
                --std::get<int>(turns[upper]);
                waiting.insert(turns[upper]);
            }
        }
    }
    return order;
}
