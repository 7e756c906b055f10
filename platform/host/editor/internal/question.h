#pragma once

#include "platform/host/editor/command_call.h"
#include "platform/host/editor/internal/input_source.h"

#include <optional>
#include <string_view>

/// What all prompts have in common, the modules' and the host's own.
struct Question {
    enum class Kind { kPoint, kReal, kInteger, kKeyword };

    Kind kind;
    std::string_view prompt;
    int flags = 0;  ///< Those of `acedInitGet`.
    std::string_view keywords;
    std::optional<AcGePoint3d> base;  ///< In user coordinates, like the answer.
    bool takesEntity = false;
    bool followsCursor = false;  ///< "~" and a point is an answer.
};

struct Reply {
    int code;              ///< RTNORM, RTNONE, RTKWORD or RTCAN.
    CommandItem value;     ///< Of the kind that was asked for, an entity, or the keyword.
    int keywordPlace = 0;  ///< In the question's list, from 1.
    bool isCursorMove = false;
};

/// Asks until the answer will do.
Reply ask(const Question& question);

/// Any answer as text; nothing for a cancel.
std::optional<std::string> askForText(std::string_view prompt, AnswerExtent extent);

/// Tells the user why an answer will not do, before it is asked for again.
void rejectAnswer(std::string_view reason);
