#pragma once

#include "platform/libraries/util/strings.h"

/// The last component of a path. Its extension begins at the first dot: "C:\a\b.c.dwg" gives "b".
ustr fileBaseName(std::u16string_view path, bool keepExtension);

/// The full path of the current drawing; empty without one.
ustr getDrawingPathName();

/// The form in which a drawing stores the path of another, so that the project can move. In the
/// project "C:\proj", "C:\PROJ\a\b.dwg" becomes "\a\b.dwg"; a path outside the folder stays whole.
ustr toProjectRelativePath(std::u16string_view path);
/// The way back. Drive and UNC paths stay as they are, and all do while no project is open.
ustr fromProjectRelativePath(std::u16string_view stored);
