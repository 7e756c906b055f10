#pragma once

#include <string_view>

namespace win {

/// Puts all facilities back as they are at process start: drives, search path, code page, windows,
/// clock, cursor, COM objects, automation, queued script and transcript. Loaded modules, file
/// claims and the installed user stay, since they have owners.
///
/// With a native folder, settings (the registry too) and temporary files go below it from now on,
/// so that a test never touches the user's.
void reset(std::string_view nativeScratchFolder = {});

}  // namespace win
