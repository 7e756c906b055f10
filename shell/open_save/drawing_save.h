#pragma once

#include <string_view>

/// Stamps the working drawing's project and writes it into the drawing; unless the file is an
/// autosave, the project's files too.
void prepareDrawingForSave(std::string_view fileName);

/// For the end of a command. A drawing that has got another name looks for its project at its new
/// place, and a line names that. What the drawing remembers is again the project that it works
/// with, as seen from its own place.
void settleProject();
