#pragma once

class AcDbObject;

/// What the rooms below `project/` may know of the working drawing's record.
class DrawingState {
public:
    virtual bool hasProject() = 0;
    /// The record's `productExplodeRunning`; null while the drawing has no record.
    virtual bool* explodeFlag() = 0;
    virtual void recordErasedObject(const AcDbObject& object) = 0;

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

/// For an entity that explodes, and is thus about to be erased: the networks are repaired behind it
/// when the command ends. No effect unless an explode command runs in its drawing.
void recordErasedObject(const AcDbObject& object);
