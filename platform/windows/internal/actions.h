#pragma once

#include <string_view>

#include "platform/windows/handles.h"

/// What a user can do to one control. False when it is out of reach or not of that kind.
namespace win::internal {

bool click(HWND button);
bool clickToState(HWND button, bool checked);
bool typeOver(HWND edit, std::string_view text);
bool choose(HWND control, int index);
bool clickHeader(HWND control, int column);

/// The first item with this text, or with it in the first cell; kNoItem when there is none.
int indexOfItem(HWND control, std::string_view text);

}  // namespace win::internal
