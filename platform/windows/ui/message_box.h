#pragma once

#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

// The style of a box is one kind plus at most one icon.
constexpr unsigned MB_OK = 0;
constexpr unsigned MB_OKCANCEL = 1;
constexpr unsigned MB_YESNOCANCEL = 3;
constexpr unsigned MB_YESNO = 4;
constexpr unsigned MB_ICONERROR = 0x10;
constexpr unsigned MB_ICONQUESTION = 0x20;
constexpr unsigned MB_ICONWARNING = 0x30;
constexpr unsigned MB_ICONINFORMATION = 0x40;

namespace win {

/// Shows `box "Caption": text -> ok` and answers IDOK, IDCANCEL, IDYES or IDNO. It takes the next
/// script line if that is "answer ok", "cancel", "yes" or "no", else asks in the terminal.
/// Unattended it answers OK where that is the only button, else Cancel, else No.
int messageBox(HWND owner, const Text& text, const Text& caption, unsigned style = MB_OK);

/// Shown as "beep", and counted.
void beep();
int beepCount();

}  // namespace win
