#pragma once

#include <array>
#include <functional>
#include <string>

#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/windows/code_pages.h"

/// Writes the files that the drawing brings along: project, layers and products, in the place of
/// those that are there. They stay as they are but for the list of drawings, on which
///
/// - the drawing itself gets its present path, unless another project lists it;
/// - a drawing stays that the replaced files list where it lies, if they are the same project's;
/// - none comes that another project lists, or that has left the project: `isDisconnected`.
///
/// False, with the folder as it was, when one cannot be written. The open project stays.
bool vyp_restoreProject(const win::Text& projectFile, const std::array<std::string, 3>& files,
                        const DrawingOfProject& drawing,
                        const std::function<bool(const std::string& drawingPath)>& isDisconnected);
