#pragma once

// The small commands that concern the working drawing as a whole.

void versionCommand();
void savedByCommand();
void skipOpenMessageCommand();
void drawingPreferencesCommand();
void warningsCommand();
void flowNodeViewCommand();
/// Takes the drawing off its project's list, and the project's name out of the drawing.
void disconnectProjectCommand();
/// Unpacks the drawing's backup of its project files, and works with them from then on.
void restoreProjectCommand();
