#pragma once

#include <array>
#include <cstdint>

#include "platform/libraries/a2d/manifold.h"

/// What a planner chooses of a manifold, in millimetres and the pipe positions of `Manifold`. A new
/// description is that of the default manifold.
struct ManifoldDescription {
    /// What follows from the choices.
    struct Layout {
        int length = 0;
        int endDistance = 0;
        int mainPipeDistance = 0;
    };

    std::int16_t diameter = 50;
    std::int16_t mainPipePosition = Manifold::kAtStart;
    std::int16_t minorPipeCount = 4;
    std::int16_t pipeDistance = 50;
    /// Those beyond the count are kept for when it is raised again.
    std::array<std::int16_t, Manifold::kMaxOutlets> minorPipePositions{};

    /// A position that a pipe cannot have becomes one that it can.
    static ManifoldDescription fromManifold(const Manifold& manifold);
    Manifold toManifold() const;
    /// A main pipe that joins at the side takes the room of one more minor pipe.
    Layout computeLayout() const;
};
