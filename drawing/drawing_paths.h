#pragma once

#include "platform/libraries/util/strings.h"

/// The last component of a path. Its extension begins at the first dot: "C:\a\b.c.dwg" gives "b".
ustr fileBaseName(std::u16string_view path, bool keepExtension);

/// One that the host has made of a drawing, until that is saved itself.
bool isAutomaticSave(std::string_view path);

/// The full path of the current drawing; empty without one.
ustr getDrawingPathName();

/// The form in which a drawing stores the path of another, so that the job can move. In the project
/// "C:\job\pr", "C:\JOB\PR\a\b.dwg" becomes "\a\b.dwg", and "C:\job\b.dwg" leads by way of the
/// folder, as `win::pathByWayOf` has it. On another drive, and without a project, it stays whole.
ustr toProjectRelativePath(std::u16string_view path);
/// The way back, to a plain path. What was outside the folder is looked for as seen from there, and
/// else is where it was. While no project is open, "\a\b.dwg" stays as it is.
ustr fromProjectRelativePath(std::u16string_view stored);
/// The same two for a project in that folder, which need not be open.
ustr toProjectFolder(ustr folder, std::u16string_view path);
ustr fromProjectFolder(ustr folder, std::u16string_view stored);
/// A stored path as the user is to read it: short if it is inside the project, else where it was
/// when it was stored. The disk is not asked.
ustr shownPathOf(std::u16string_view stored);
