#pragma once

#include <cstdint>

// Handles are opaque: compare them, pass them on, never follow them. One whose window or module
// is gone is refused by every call.
using HMODULE = struct ModuleHandleTag*;
using HINSTANCE = HMODULE;
using HWND = struct WindowHandleTag*;

using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;

// The answers of message boxes, and the ids of a dialog's standard buttons.
constexpr int IDOK = 1;
constexpr int IDCANCEL = 2;
constexpr int IDYES = 6;
constexpr int IDNO = 7;
