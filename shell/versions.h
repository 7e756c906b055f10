#pragma once

// Each module of the product exports a function that is named after its file. It is given the
// version that the caller expects, and answers its own: negated when the two differ.

#include "platform/libraries/util/strings.h"
#include "platform/windows/exports.h"

MODULE_EXPORT int qmtav16_version_nmb(int expected);
MODULE_EXPORT int qmtavenabler_version_nmb(int expected);

/// 20080500 and the older form 2008050 are "2008.05"; 20080501 is "2008.05b".
ustr versionText(int version);

/// Tells the user of a conflict and of a missing function; passes over a module that is not loaded.
/// True when the module has answered, whatever it said.
bool checkModuleVersion(std::string_view fileName, int expected);

void checkLibraryVersions();
