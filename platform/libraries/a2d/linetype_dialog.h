#pragma once

#include <span>
#include <string>

#include "platform/records/viewport_records.h"
#include "platform/windows/handles.h"

/// Lets the user choose the one linetype in which all parts are drawn, or the empty name for none.
/// A script enters the field "linetypeName". False, with the options as they were, when the dialog
/// is cancelled.
bool za2_change_all_linetypes(HWND parent, za2optionstype& options,
                              std::span<const std::string> offered);
