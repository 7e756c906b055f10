#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <system_error>

#include "platform/windows/code_pages.h"

namespace win {

/// Writes the pieces into "NAME.saving" beside the file, syncs that and renames it over the file.
/// Whatever fails, and wherever the process dies, there is one whole file: the old or the new.
/// The file keeps its permissions, and a symbolic link to it stays one. `mayReplace` is asked last,
/// when nobody else can replace the file by this function any more.
std::error_code replaceFile(const Text& path, std::span<const std::string_view> pieces,
                            const std::function<bool()>& mayReplace = {});

/// Removes what an interrupted `replaceFile` has left. One that is still at work is not disturbed.
void removeLeftOverOf(const Text& path);

}  // namespace win
