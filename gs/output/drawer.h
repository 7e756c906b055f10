#pragma once

/// Holds what an entity wants drawn, and hands it to a flattener.
class IDrawer {
public:
    virtual ~IDrawer() = default;

    /// Throws a `ProductError` at the first primitive that is not valid.
    virtual void draw() = 0;
};
