#pragma once

#include <string_view>

#include "platform/windows/handles.h"

namespace QmColor {

inline constexpr int kCancelled = -1;

/// Lets the user choose one of the host's colour indexes, 0 to 256, beginning at `colour`. A script
/// enters the field "colour".
int GetAcadColorIndexDlg(HWND parent, int colour);

/// The index for a number from 0 to 256, one of the seven standard names, "ByLayer" or "ByBlock",
/// in any case. The empty text is white. Negative for anything else.
int parse(std::u16string_view text);

}  // namespace QmColor
