#include "platform/windows/internal/script.h"

#include <algorithm>
#include <stdexcept>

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

std::string inQuotes(std::string_view text) {
    return '"' + std::string(text) + '"';
}

std::string Words::text() {
    if (atEnd()) {
        throw std::invalid_argument("a word is missing");
    }
    return words_[next_++];
}

int Words::number() {
    const std::string word = text();
    if (const auto number = strictNumber<int>(word)) {
        return *number;
    }
    throw std::invalid_argument(inQuotes(word) + " is no whole number");
}

void readLines(std::string_view text, const std::function<void(const std::string&, Words&)>& read) {
    for (int number = 1; !text.empty(); ++number) {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        Words words(line);
        if (words.atEnd() || trimmed(line).starts_with(';')) {
            continue;
        }
        try {
            read(words.text(), words);
        } catch (const std::invalid_argument& error) {
            throw std::invalid_argument("line " + std::to_string(number) + ": " + error.what());
        }
    }
}

}  // namespace win::internal
