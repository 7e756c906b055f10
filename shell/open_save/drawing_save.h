#pragma once

#include <string_view>

/// Stamps the working drawing's project and writes it into the drawing; unless the file is an
/// autosave, the project's files too.
void prepareDrawingForSave(std::string_view fileName);
