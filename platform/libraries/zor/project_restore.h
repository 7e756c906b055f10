#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/windows/code_pages.h"

/// Nothing for a drawing that has left its project.
using DescribeDrawing =
    std::function<std::optional<DrawingOfProject>(const std::string& drawingPath)>;

/// Whether the drawing lies where the packed project has it, and the project does not: only
/// drawings beside a project's folder are listed by their full path.
bool vyp_isAtHome(const PackedProject& packed, const win::Text& drawingPath);

/// Brings the project files that a drawing carries into a folder, as `Catalogue::restore` does. Of
/// those that stay, only the list of drawings changes:
///
/// - the drawing itself gets its present path, unless it has its project elsewhere, whole or
///   damaged;
/// - a drawing stays that the files that were there list where it lies, if they are the same
///   project's;
/// - none comes that has its project elsewhere, or of which `describe` tells nothing.
///
/// The open project stays.
std::optional<RestoreResult> vyp_restoreProject(const win::Text& projectFile,
                                                const PackedProject& packed, RestoreStep allowed,
                                                const DrawingOfProject& drawing,
                                                const DescribeDrawing& describe);
