#pragma once

// Both answer an `InterfaceResult`, and a folder with its closing backslash. For a drawing without
// a project the user is asked to choose one.

#include <string_view>

#include "platform/libraries/util/strings.h"

/// That of the working drawing's project.
int findProjectFolder(ustr& folder);

/// Where a path leads from there. One that begins with a backslash starts at the project's drive.
int findFolderFromProject(std::u16string_view relativePath, ustr& folder);
