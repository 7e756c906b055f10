#pragma once

#include <cstdint>

/// Ends the walk of one block reference after a fixed number of nested entities. Blocks that hold
/// each other several times would keep it busy for years.
class NestingBudget {
public:
    /// Counts an entity. False once the budget is spent, which the user is told.
    bool take();

private:
    std::int64_t taken_ = 0;
};
