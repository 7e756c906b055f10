#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/windows/ui/resources.h"
#include "platform/windows/ui/window.h"

// Dialogs from text templates; docs/dialogs.md describes these and the words that drive them.

/// Answers non-zero for a message that it handled. WM_CLOSE, when not handled, becomes the command
/// IDCANCEL. Non-zero to WM_INITDIALOG gives the focus to the first control that takes it.
using DLGPROC = WNDPROC;

/// Runs a modal dialog, driven by script or terminal, and answers what `EndDialog` was given.
/// -1, and a reported failure, when the template is missing or wrong.
std::intptr_t DialogBoxParamW(HINSTANCE module, const win::ResourceName& dialogTemplate, HWND owner,
                              DLGPROC procedure, LPARAM parameter = 0);

/// Makes a modeless dialog, or from a "child" template a page inside `parent`. It is hidden unless
/// the template says "visible". Null, and a reported failure, when the template is missing or
/// wrong.
HWND CreateDialogParamW(HINSTANCE module, const win::ResourceName& dialogTemplate, HWND parent,
                        DLGPROC procedure, LPARAM parameter = 0);

/// The modal dialog goes once the message at hand has been handled.
bool EndDialog(HWND dialog, std::intptr_t result);

namespace win {

/// The dialog's own control of that id; pages are dialogs of their own. Null when there is none.
HWND dialogItem(HWND dialog, int id);

/// The dialog as the terminal shows it: its caption, and a line for each visible control.
std::string describeDialog(HWND dialog);

/// Plays one script line on a dialog, a modeless one for instance. Answers why it was refused.
std::optional<std::string> playDialogLine(HWND dialog, std::string_view line);

}  // namespace win
