#include "platform/windows/internal/script.h"

#include <charconv>

namespace win::internal {
namespace {

constexpr std::string_view kBlanks = " \t\r\n";

std::string takeQuoted(std::string_view& line) {
    std::string word;
    for (line.remove_prefix(1); !line.empty(); line.remove_prefix(1)) {
        if (line.front() == '"') {
            line.remove_prefix(1);
            if (!line.starts_with('"')) {
                break;
            }
        }
        word += line.front();
    }
    return word;
}

}  // namespace

std::vector<std::string> wordsOf(std::string_view line) {
    std::vector<std::string> words;
    while (!(line = trimmed(line)).empty()) {
        if (line.front() == '"') {
            words.push_back(takeQuoted(line));
        } else {
            line.remove_prefix(
                words.emplace_back(line.substr(0, line.find_first_of(kBlanks))).size());
        }
    }
    return words;
}

std::string_view trimmed(std::string_view text) {
    const std::size_t first = text.find_first_not_of(kBlanks);
    if (first == std::string_view::npos) {
        return {};
    }
    return text.substr(first, text.find_last_not_of(kBlanks) + 1 - first);
}

std::string inQuotes(std::string_view text) {
    return '"' + std::string(text) + '"';
}

std::optional<int> numberOf(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number)
                                                                    : std::nullopt;
}

}  // namespace win::internal
