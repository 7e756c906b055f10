#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace win::internal {

/// The next queued or scripted line, if `isMine` accepts its first word.
std::optional<std::string> takeScriptLine(bool (*isMine)(std::string_view firstWord));

/// A line from the terminal; nothing when nobody is there.
std::optional<std::string> askUser(std::string_view prompt);

/// Parted at blanks; what stands in double quotes is one word, in which "" is a quotation mark.
std::vector<std::string> wordsOf(std::string_view line);
std::string_view trimmed(std::string_view text);
std::string inQuotes(std::string_view text);
/// Nothing unless the whole text is one whole number.
std::optional<int> numberOf(std::string_view text);

}  // namespace win::internal
