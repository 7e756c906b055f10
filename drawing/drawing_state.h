#pragma once

/// What the rooms below `project/` may know of the working drawing's record.
class DrawingState {
public:
    virtual bool hasProject() = 0;
    /// The record's `productExplodeRunning`; null while the drawing has no record.
    virtual bool* explodeFlag() = 0;

protected:
    ~DrawingState() = default;
};

/// Not owned. While it is null, no drawing has a record or a project.
void setDrawingState(DrawingState* state);

bool workingDrawingHasProject();

/// Whether one of the product's own explode commands runs in the working drawing. Entities then
/// draw what they are to be replaced by.
bool isExplodeCommandRunning();
/// No effect on a drawing without a record.
void setExplodeCommandRunning(bool running);
