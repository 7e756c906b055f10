#pragma once

// The parameters of a product, in the form "D=125;CL=40.5;". Keys match without regard to case.

#include <optional>
#include <string>
#include <string_view>

/// The room for such a text, with its terminator.
inline constexpr std::size_t kKeyedTextSize = 1024;

/// 0 when the key is absent or holds no number.
double util_getKeyNumber(std::string_view text, std::string_view key);
/// The same for a caller to whom an absent key is not a 0.
std::optional<double> util_findKeyNumber(std::string_view text, std::string_view key);

/// Sets or adds a key. False, with the text as it was, when the result and a terminator would not
/// fit into `size` bytes, or when key or value could not be read back.
bool util_setKeyNumber(std::string& text, std::size_t size, std::string_view key,  // 109
                       double value);
