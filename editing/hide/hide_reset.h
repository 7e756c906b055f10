#pragma once

// Forgetting the hidden lines of the working drawing. With `sectionParts`, those that the section
// parts of model space keep for themselves go too.

/// Nothing happens in a viewport that has no record.
void resetViewportHide(bool regenerate, bool sectionParts);
/// With `regenerate` everything visible is marked for redrawing, and drawn when the host next does.
void resetAllViewportsHide(bool regenerate, bool sectionParts);
