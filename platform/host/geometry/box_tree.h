#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/host/geometry/extents.h"

/// Finds numbered boxes by where they lie, in logarithmic time. Boxes that touch meet.
class BoxTree {
public:
    /// Which coordinates count.
    enum class Axes { kXY, kXYZ };

    struct Entry {
        AcDbExtents box;  ///< Finite and not empty.
        std::uint32_t number;
    };

    BoxTree(const std::vector<Entry>& entries, Axes axes);
    ~BoxTree();

    void insert(const Entry& entry);
    /// The box must be the one that it was entered with.
    void remove(const Entry& entry);
    /// In no particular order.
    std::vector<std::uint32_t> meeting(const AcDbExtents& box) const;

private:
    struct Tree;

    Axes axes_;
    std::unique_ptr<Tree> tree_;
};
