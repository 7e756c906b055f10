#pragma once

// What the working drawing remembers of its project, so that others find that too: see
// `DrawingOfProject`.

#include <string>

/// Before the drawing is written into that file, which may have another name than its own.
void rememberProjectIn(const std::string& fileName);

/// For the end of a command. A drawing that has got another name looks for its project at its new
/// place, and a line names that. What the drawing remembers is again the project that it works
/// with, as seen from its own place.
///
/// An undo may bring back a way that began where the drawing was before.
void settleProject(bool afterUndo);
