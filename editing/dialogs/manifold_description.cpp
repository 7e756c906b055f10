/*
 * Converts between a manifold and the few choices that define it, working out the remaining
 * lengths from those choices.
 */
#include "editing/dialogs/manifold_description.h"

#include <algorithm>

namespace {

constexpr std::array kSidePositions{0, 90, 180, 270};

}  // namespace

ManifoldDescription ManifoldDescription::fromManifold(const Manifold& manifold) {
    // Outlets beyond the fixed array are dropped. The manifold's own length and end distances are
    // not read, since computeLayout derives them again.
    const std::size_t count = std::min(manifold.outletPos.size(), Manifold::kMaxOutlets);
    ManifoldDescription description{
        .diameter = manifold.diameter,
        .mainPipePosition = Manifold::validPipePos(manifold.mainPipePos, true),
        .minorPipeCount = static_cast<std::int16_t>(count),
        .pipeDistance = manifold.pipeDistance};
    for (std::size_t pipe = 0; pipe < count; ++pipe) {
        description.minorPipePositions[pipe] =
            Manifold::validPipePos(manifold.outletPos[pipe], false);
    }
    return description;
}

Manifold ManifoldDescription::toManifold() const {
    const Layout layout = computeLayout();
    // Keeps the iterators below inside the array; a count of zero gives no outlets.
    const int count = std::clamp<int>(minorPipeCount, 0, Manifold::kMaxOutlets);
    return {.length = static_cast<std::int16_t>(layout.length),
            .diameter = diameter,
            .endDistance = static_cast<std::int16_t>(layout.endDistance),
            .pipeDistance = pipeDistance,
            .mainPipePos = mainPipePosition,
            .mainPipeDistance = static_cast<std::int16_t>(layout.mainPipeDistance),
            .outletPos = {minorPipePositions.begin(), minorPipePositions.begin() + count}};
}

ManifoldDescription::Layout ManifoldDescription::computeLayout() const {
    const bool joinsAtSide = std::ranges::count(kSidePositions, mainPipePosition) > 0;
    // With four minor pipes 50 apart, a main pipe at the side gives an end distance of 100 and a
    // length of 300; otherwise they are 50 and 250.
    const int endDistance = joinsAtSide ? 2 * pipeDistance : pipeDistance;
    return {.length = endDistance + minorPipeCount * pipeDistance,
            .endDistance = endDistance,
            .mainPipeDistance = pipeDistance};
}
