#pragma once

#include "platform/windows/handles.h"

namespace QmColor {

inline constexpr int kCancelled = -1;

/// Lets the user choose one of the host's colour indexes, 0 to 256, beginning at `colour`. A script
/// enters the field "colour".
int GetAcadColorIndexDlg(HWND parent, int colour);

}  // namespace QmColor
