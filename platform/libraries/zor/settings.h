#pragma once

// The user's settings. A name may lead through groups, parted by "/" or "\". While no root is
// open, reading gives the default and writing fails.

#include "platform/libraries/util/strings.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

/// The settings lie in the user's registry under "SOFTWARE\company\product"; when the value
/// `versionValue` there names a version, in the key of that name below it.
void vyp_openSettings(const win::Text& company, const win::Text& product,
                      const win::Text& versionValue);
void vyp_closeSettings();

float vyp_getFloatSetting(const win::Text& name, float byDefault);
bool vyp_setFloatSetting(const win::Text& name, float value);
ustr vyp_getTextSetting(const win::Text& name, std::u16string_view byDefault);
bool vyp_setTextSetting(const win::Text& name, const win::Text& value);

/// Puts the window where it was saved under `name`, such as "Window/QMReportDlg". False, and it
/// stays, when nothing usable was saved or the place lies outside the screen.
bool vyp_restoreWindowPosition(HWND window, const win::Text& name);
bool vyp_saveWindowPosition(HWND window, const win::Text& name);
