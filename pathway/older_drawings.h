#pragma once

// Conversions of all pathway objects in the working drawing's model space, run when an older
// drawing is opened. Each is false when model space does not open.

class HideModelStore;

/// These pass over objects that do not open for write.
bool applyKindStylesInModelSpace();
bool applyStatusStylesInModelSpace();
bool defaultZeroColoursInModelSpace();

/// Moves the hide models that the objects have read with them into the store.
bool importPartModels(HideModelStore& store);
