#pragma once

#include <cstddef>
#include <deque>

#include "platform/host/geometry/matrix.h"

/// Keeps the transforms met on a walk through the model, until what was found has been drawn.
/// Nothing is ever popped. The module has one, which each run of a line filter starts afresh.
class TransformStack {
public:
    /// Valid until `destroy`.
    using Handle = const AcGeMatrix3d*;

    static TransformStack& instance();
    static void destroy();

    /// The geometry library works with the host's matrices, so one entry serves both.
    Handle push(const AcGeMatrix3d& matrix) { return &matrices_.emplace_back(matrix); }
    std::size_t size() const { return matrices_.size(); }

private:
    std::deque<AcGeMatrix3d> matrices_;
};
