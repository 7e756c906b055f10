#pragma once

#include "platform/host/editor/internal/input_source.h"

#include <deque>
#include <iosfwd>
#include <map>
#include <optional>
#include <string>
#include <string_view>

using KeptTexts = std::map<std::string, std::string, std::less<>>;

bool isKeptTextName(std::string_view name);

/// Cuts the lines of a script or of the terminal into answers.
class LineReader {
public:
    /// Thrown for text that breaks the rules of the language.
    struct SyntaxError {
        std::string reason;
    };

    struct Answer {
        std::string text;  ///< Empty for Enter.
        bool isCancel = false;
    };

    LineReader(std::istream& lines, const KeptTexts& kept) : lines_(lines), kept_(kept) {}

    /// Nothing at the end of the input.
    std::optional<Answer> next(AnswerExtent extent);

    /// Whether the next answer needs a new line.
    bool isAtLineEnd() const { return rest_.empty(); }
    void dropRestOfLine() { rest_.clear(); }

    /// The rest of this line, else the next line that is not empty, with kept texts filled in.
    std::optional<std::string> peekLine();
    /// Only now an unknown name in that line is an error.
    void takeLine();

    /// Of the line that gave the last answer; counts from 1.
    int lineNumber() const { return lineNumber_; }

private:
    std::optional<std::string> takeRawLine();
    const std::string* lineAhead(std::size_t index);
    bool startLine();
    std::string cut(std::size_t length);
    std::string takeQuoted();
    /// Nothing for a cancel.
    std::optional<std::string> takeLinesUpTo(const std::string& marker);
    std::string expand(std::string_view text) const;
    std::string expandIfPossible(const std::string& text) const;

    std::istream& lines_;
    const KeptTexts& kept_;
    std::deque<std::string> ahead_;
    std::string rest_;  ///< What is left of the current line; never begins or ends with a blank.
    int lineNumber_ = 0;
};
