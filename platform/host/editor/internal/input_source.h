#pragma once

#include "platform/host/editor/command_call.h"

#include <optional>
#include <string_view>

/// How much of a line a prompt takes.
enum class AnswerExtent { kWord, kRestOfLine, kLongText };

/// Where prompts get their answers: a script, the terminal or the items of an `acedCommand`.
class InputSource {
public:
    virtual ~InputSource() = default;

    /// The empty text for Enter, nothing for a cancel. It never waits unless somebody can type.
    virtual std::optional<CommandItem> answer(std::string_view prompt, AnswerExtent extent) = 0;

    /// Tells why the last answer will not do; the prompt is about to ask again.
    virtual void reject(std::string_view reason) = 0;

    /// Whether a person answers, who can be asked to confirm.
    virtual bool isInteractive() const { return false; }
};

/// Makes prompts read from `source` for a scope.
class ScopedInput {
public:
    explicit ScopedInput(InputSource& source);
    ~ScopedInput();
    ScopedInput(const ScopedInput&) = delete;
    ScopedInput& operator=(const ScopedInput&) = delete;

private:
    InputSource* previous_;
};
