/*
 * Puts a question to the current input source and turns what comes back into a checked reply. An
 * answer passes through one chain: empty input, cursor move, value of the wanted kind, keyword,
 * free text; the first that fits wins. If none fits, the user is told what was expected and the
 * question is asked again. The input source and the last point are shared editor state, and the
 * last point is kept in world coordinates while questions and answers use user coordinates.
 */
#include "platform/host/editor/internal/question.h"

#include "platform/host/database/database.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/internal/command_runner.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/typed_values.h"
#include "platform/host/editor/prompts.h"

#include <cmath>
#include <limits>
#include <utility>

namespace {

using Kind = Question::Kind;

// Without an input source there is no answer, which the callers treat as a cancel.
std::optional<CommandItem> nextAnswer(std::string_view prompt, AnswerExtent extent) {
    InputSource* input = editorState().input;
    return input ? input->answer(prompt, extent) : std::nullopt;
}

std::optional<AcGePoint3d> pointIn(std::string_view text, const Question& question) {
    AcGePoint3d last;
    // The last point is the base for "@" answers when the question brings none, so it has to be in
    // user coordinates like them.
    acedTrans(editorState().lastPoint, CoordinateSystem::kWorld, CoordinateSystem::kUser, last);
    const double elevation = curDoc() ? curDoc()->database()->elevation() : 0;
    return parsePoint(text, question.base.value_or(last), elevation);
}

/// An entered point becomes the last point.
std::optional<AcGePoint3d> pointOf(const CommandItem& item, const Question& question) {
    const auto point = pointIn(typedText(item), question);
    if (point) {
        // Only a point that could be read gets here, so a bad answer leaves the last point alone.
        // Cursor moves bypass this function and do not change it either.
        acedTrans(*point, CoordinateSystem::kUser, CoordinateSystem::kWorld,
                  editorState().lastPoint);
    }
    return point;
}

std::optional<double> numberOf(const CommandItem& item, int flags) {
    const std::optional<double> number = parseReal(typedText(item));
    if (!number || (flags & RSG_NOZERO && *number == 0) || (flags & RSG_NONEG && *number < 0)) {
        return std::nullopt;
    }
    return number;
}

bool isInteger(double number) {
    // The limit keeps the later cast to int within range: 2147483647 passes, 2147483648 and 2.5 do
    // not.
    return number == std::trunc(number) && std::abs(number) <= std::numeric_limits<int>::max();
}

std::optional<CommandItem> valueOf(const CommandItem& item, const Question& question) {
    // Entities are settled first, since their text is a handle, and one that reads 25 would
    // otherwise pass for the number 25.
    if (std::holds_alternative<AcDbObjectId>(item)) {
        return question.takesEntity ? std::optional(item) : std::nullopt;
    }
    if (question.kind == Kind::kPoint) {
        return pointOf(item, question);
    }
    const std::optional<double> number = numberOf(item, question.flags);
    if (number && question.kind == Kind::kReal) {
        return *number;
    }
    if (number && question.kind == Kind::kInteger && isInteger(*number)) {
        return static_cast<int>(*number);
    }
    return std::nullopt;
}

std::optional<Reply> replyFor(const CommandItem& item, const Question& question) {
    const std::string text = typedText(item);
    if (text.empty()) {
        return question.flags & RSG_NONULL ? std::nullopt : std::optional(Reply{RTNONE});
    }
    // What starts with "~" is settled here: "~3,4" is a cursor move to 3,4, and an unreadable rest
    // rejects the answer without trying the keywords.
    if (question.followsCursor && text.starts_with('~')) {
        const auto cursor = pointIn(text.substr(1), question);
        return cursor ? std::optional(Reply{.code = RTNORM, .value = *cursor, .isCursorMove = true})
                      : std::nullopt;
    }
    // Values go before keywords, so "2" answers a question for a number even if a keyword "2" is
    // listed.
    if (const auto value = valueOf(item, question)) {
        return Reply{RTNORM, *value};
    }
    if (const auto keyword = matchKeyword(text, question.keywords)) {
        return Reply{RTKWORD, keyword->global, keyword->place};
    }
    // Free text comes back as a keyword with place 0, which tells it from a listed one.
    return question.flags & RSG_OTHER ? std::optional(Reply{RTKWORD, text}) : std::nullopt;
}

std::string whatIsExpected(const Question& question) {
    // Shows the local words only: "Ja Nein _ Yes No" gives "one of: Ja Nein". A list without " _"
    // is shown whole.
    const std::string keywords =
        "one of: " + std::string(question.keywords.substr(0, question.keywords.find(" _")));
    if (question.kind == Kind::kKeyword) {
        return keywords;
    }
    std::string value = "a point";
    if (question.kind != Kind::kPoint) {
        value = question.kind == Kind::kReal ? "a number" : "a whole number";
        if (question.flags & RSG_NONEG) {
            value += question.flags & RSG_NOZERO ? " above 0" : " from 0 up";
        } else if (question.flags & RSG_NOZERO) {
            value += " other than 0";
        }
    }
    return question.keywords.empty() ? value : value + " or " + keywords;
}

}  // namespace

// Sources nest: each remembers the one it replaces, so they must end in reverse order, and the
// source must outlive this object.
ScopedInput::ScopedInput(InputSource& source)
    : previous_(std::exchange(editorState().input, &source)) {}

ScopedInput::~ScopedInput() {
    editorState().input = previous_;
}

Reply ask(const Question& question) {
    while (const auto item = nextAnswer(question.prompt, AnswerExtent::kWord)) {
        const std::string text = typedText(*item);
        if (text.starts_with('\'')) {
            // A transparent command runs in the middle of the question, which is then asked again.
            // If it fails, the outer command fails too and the question ends as a cancel.
            if (runTransparentCommand(text) == CommandOutcome::kFailed) {
                acedFailCommand({});
                break;
            }
        } else if (const std::optional<Reply> reply = replyFor(*item, question)) {
            return *reply;
        } else {
            // Gives, for instance: "abc" is not a whole number above 0.
            rejectAnswer((text.empty() ? "Enter" : '"' + text + '"') + " is not " +
                         whatIsExpected(question));
        }
    }
    noteCancel();
    return {RTCAN};
}

std::optional<std::string> askForText(std::string_view prompt, AnswerExtent extent) {
    // No checks here: an empty answer is an empty string, and a leading apostrophe starts no
    // command.
    if (const std::optional<CommandItem> item = nextAnswer(prompt, extent)) {
        return typedText(*item);
    }
    noteCancel();
    return std::nullopt;
}

void rejectAnswer(std::string_view reason) {
    if (InputSource* input = editorState().input) {
        input->reject(reason);
    }
}
