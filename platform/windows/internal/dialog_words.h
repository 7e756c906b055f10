#pragma once

#include <string_view>

namespace win::internal {

/// Whether a script line that begins so is meant for the open dialog.
bool isDialogWord(std::string_view word);

}  // namespace win::internal
