#pragma once

// Forgetting the hidden lines of the working drawing. With `sectionParts`, those that the section
// parts of model space keep for themselves go too.

/// Those of the viewport record with that number, and of the viewports that show it.
void forgetHiddenLines(int viewportRecord, bool sectionParts);
/// Those that the current viewport shows. Nothing happens when it has no record.
void resetViewportHide(bool regenerate, bool sectionParts);
/// With `regenerate` everything visible is marked for redrawing, and drawn when the host next does.
void resetAllViewportsHide(bool regenerate, bool sectionParts);
