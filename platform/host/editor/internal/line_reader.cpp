#include "platform/host/editor/internal/line_reader.h"

#include <algorithm>
#include <istream>
#include <limits>
#include <new>
#include <utility>

#include "platform/windows/text.h"

namespace {

constexpr std::string_view kBlanks = " \t";
constexpr std::string_view kCancel = "^C";
constexpr std::string_view kLongTextOpening = "<<";
constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

bool isComment(std::string_view trimmedLine) {
    return trimmedLine.starts_with(';');
}

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

bool isNameCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || isDigit(c) || c == '_';
}

}  // namespace

bool isKeptTextName(std::string_view name) {
    return !name.empty() && std::all_of(name.begin(), name.end(), isNameCharacter);
}

std::optional<LineReader::Answer> LineReader::next(AnswerExtent extent) {
    if (isAtLineEnd() && !startLine()) {
        return std::nullopt;
    }
    if (rest_.starts_with('"')) {
        return Answer{expand(takeQuoted())};
    }
    const std::string text =
        cut(extent == AnswerExtent::kRestOfLine ? rest_.size() : rest_.find_first_of(kBlanks));
    if (text == kCancel) {
        return Answer{.isCancel = true};
    }
    if (extent == AnswerExtent::kLongText && text.starts_with(kLongTextOpening)) {
        const auto lines = takeLinesUpTo(text.substr(kLongTextOpening.size()));
        return lines ? Answer{expand(*lines)} : Answer{.isCancel = true};
    }
    // Filled in after the cut, so that a kept text stays one answer whatever it holds.
    return Answer{expand(text)};
}

std::optional<std::string> LineReader::peekLine() {
    if (!isAtLineEnd()) {
        return expandIfPossible(rest_);
    }
    for (std::size_t index = 0; const std::string* raw = lineAhead(index); ++index) {
        const std::string line(win::trimmed(*raw));
        if (!line.empty() && !isComment(line)) {
            return expandIfPossible(line);
        }
    }
    return std::nullopt;
}

void LineReader::takeLine() {
    while (isAtLineEnd() && startLine()) {}
    expand(std::exchange(rest_, {}));
}

const std::string* LineReader::lineAhead(std::size_t index) {
    std::string line;
    while (ahead_.size() <= index && std::getline(lines_, line)) {
        if (line.ends_with('\r')) {
            line.pop_back();
        }
        if (line.starts_with(kByteOrderMark)) {
            line.erase(0, kByteOrderMark.size());
        }
        ahead_.push_back(line);
    }
    if (lines_.bad()) {  // The stream keeps to itself that the memory has run out.
        lines_.clear();
        lines_.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
        throw std::bad_alloc();
    }
    return index < ahead_.size() ? &ahead_[index] : nullptr;
}

std::optional<std::string> LineReader::takeRawLine() {
    if (!lineAhead(0)) {
        return std::nullopt;
    }
    std::string line = std::move(ahead_.front());
    ahead_.pop_front();
    ++lineNumber_;
    return line;
}

bool LineReader::startLine() {
    while (const std::optional<std::string> line = takeRawLine()) {
        rest_ = win::trimmed(*line);
        if (!isComment(rest_)) {
            return true;
        }
    }
    dropRestOfLine();
    return false;
}

std::string LineReader::cut(std::size_t length) {
    std::string front = rest_.substr(0, length);
    rest_.erase(0, rest_.find_first_not_of(kBlanks, front.size()));
    return front;
}

std::string LineReader::takeQuoted() {
    std::string text;
    for (std::size_t at = 1; at < rest_.size(); ++at) {
        if (rest_[at] == '"' && rest_[++at] != '"') {
            cut(at);
            return text;
        }
        text += rest_[at];
    }
    dropRestOfLine();
    throw SyntaxError{"a quotation mark is not closed"};
}

std::optional<std::string> LineReader::takeLinesUpTo(const std::string& marker) {
    std::string text;
    for (const char* separator = ""; const auto line = takeRawLine(); separator = "\n") {
        if (win::trimmed(*line) == marker) {
            return text;
        }
        if (win::trimmed(*line) == kCancel) {
            return std::nullopt;
        }
        text += separator + *line;
    }
    throw SyntaxError{"no line \"" + marker + "\" ends the text"};
}

std::string LineReader::expand(std::string_view text) const {
    std::string result;
    for (std::size_t dollar; (dollar = text.find('$')) != std::string_view::npos;) {
        result += text.substr(0, dollar);
        text.remove_prefix(dollar + 1);
        const std::string_view name(text.begin(),
                                    std::find_if_not(text.begin(), text.end(), isNameCharacter));
        if (name.empty()) {
            result += '$';
            text.remove_prefix(text.starts_with('$') ? 1 : 0);
            continue;
        }
        const auto kept = kept_.find(name);
        if (kept == kept_.end()) {
            throw SyntaxError{"nothing is kept under the name $" + std::string(name)};
        }
        result += kept->second;
        text.remove_prefix(name.size());
    }
    return result += text;
}

/// A line ahead may use a name that the running command has yet to keep.
std::string LineReader::expandIfPossible(const std::string& text) const {
    try {
        return expand(text);
    } catch (const SyntaxError&) {
        return text;
    }
}
