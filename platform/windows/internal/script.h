#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/text.h"

namespace win::internal {

/// Parted at blanks; what stands in double quotes is one word, in which "" is a quotation mark.
std::vector<std::string> wordsOf(std::string_view line);
std::string inQuotes(std::string_view text);

/// The words of a line, one after the other. Throws std::invalid_argument for one that is missing
/// or no number.
class Words {
public:
    explicit Words(std::string_view line) : words_(wordsOf(line)) {}

    bool atEnd() const { return next_ == words_.size(); }
    std::string text();
    int number();

private:
    std::vector<std::string> words_;
    std::size_t next_ = 0;
};

/// Hands `read` each line that is neither empty nor a comment (";"). To a std::invalid_argument
/// from it the number of the line is added.
void readLines(std::string_view text,
               const std::function<void(const std::string& firstWord, Words& rest)>& read);

}  // namespace win::internal
