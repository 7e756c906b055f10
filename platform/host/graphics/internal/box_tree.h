#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/host/geometry/extents.h"

/// Finds numbered boxes by where they lie in X and Y, in logarithmic time.
class BoxTree {
public:
    struct Entry {
        AcDbExtents box;  ///< Not empty.
        std::uint32_t number;
    };

    explicit BoxTree(const std::vector<Entry>& entries);
    ~BoxTree();

    void insert(const Entry& entry);
    /// The box must be the one that it was entered with.
    void remove(const Entry& entry);
    /// In no particular order.
    std::vector<std::uint32_t> meeting(const AcDbExtents& box) const;

private:
    struct Tree;

    std::unique_ptr<Tree> tree_;
};
