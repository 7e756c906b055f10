#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/records/geometry_records.h"
#include "platform/records/port_records.h"

/// A distribution pipe with a row of outlets. It lies along its X axis, from 0 to its length.
///
/// A pipe position is an angle about that axis: 0 towards Y, 90 towards Z, 180 or 270. The main
/// pipe may also join at one of the two ends.
struct Manifold {
    static constexpr int16_t kAtStart = 1;
    static constexpr int16_t kAtEnd = 2;
    static constexpr size_t kMaxOutlets = 24;

    int16_t length = 0;
    int16_t diameter = 0;
    int16_t endDistance = 0;   ///< From the start to the first outlet.
    int16_t pipeDistance = 0;  ///< From one outlet to the next.
    int16_t mainPipePos = kAtStart;
    int16_t mainPipeDistance = 0;  ///< From the start to a main pipe that joins at the side.
    std::vector<int16_t> outletPos;

    /// Nothing unless the values count 1 to kMaxOutlets outlets and hold a position for each.
    static std::optional<Manifold> fromShape(std::span<const int16_t> shape);
    /// Shape code, length, diameter, number of outlets, the other members in their order.
    std::vector<int16_t> toShape() const;

    /// The position itself when the pipe can have it, else the first that it can.
    static int16_t validPipePos(int position, bool isMainPipe);
    /// Steps through all that the pipe can have, and round again.
    static int16_t nextPipePos(int position, bool isMainPipe);

    /// For a mirrored one, whose axes stay right-handed: the pipes towards Y lead the other way.
    void swapSides();

    /// Free ports in the manifold's own axes: the main pipe, then the outlets.
    std::vector<PortRecord> generatePortData() const;
    /// Appends the solid, in the same axes.
    void generateModel(gm_model& model) const;
};
