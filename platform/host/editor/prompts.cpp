#include "platform/host/editor/prompts.h"

#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/question.h"
#include "platform/windows/code_pages.h"

#include <utility>

namespace {

/// Asks with what `acedInitGet` has set, and uses that up.
template <class Value>
int prompt(Question question, Value& result) {
    const PromptOptions options = std::exchange(editorState().nextPrompt, {});
    question.flags = options.flags;
    question.keywords = options.keywords;
    const Reply reply = ask(question);
    if (reply.code == RTNORM) {
        result = std::get<Value>(reply.value);
    } else if (reply.code == RTKWORD) {
        editorState().lastKeyword = std::get<std::string>(reply.value);
    }
    return reply.code;
}

}  // namespace

int acedInitGet(int flags, std::string_view keywords) {
    editorState().nextPrompt = {flags, std::string(keywords)};
    return RTNORM;
}

int acedGetPoint(const AcGePoint3d* base, std::string_view text, AcGePoint3d& result) {
    return prompt({.kind = Question::Kind::kPoint,
                   .prompt = text,
                   .base = base ? std::optional(*base) : std::nullopt},
                  result);
}

int acedGetCorner(const AcGePoint3d& base, std::string_view text, AcGePoint3d& result) {
    return acedGetPoint(&base, text, result);
}

int acedGetReal(std::string_view text, double& result) {
    return prompt({Question::Kind::kReal, text}, result);
}

int acedGetInt(std::string_view text, int& result) {
    return prompt({Question::Kind::kInteger, text}, result);
}

int acedGetKword(std::string_view text, std::string& result) {
    const int code = prompt({Question::Kind::kKeyword, text}, result);
    return code == RTKWORD ? acedGetInput(result) : code;
}

int acedGetString(bool allowSpaces, std::string_view text, std::string& result) {
    editorState().nextPrompt = {};
    const auto extent = allowSpaces ? AnswerExtent::kRestOfLine : AnswerExtent::kWord;
    while (const std::optional<std::string> answer = askForText(text, extent)) {
        if (win::toUtf16(*answer).size() <= kLongestPromptText) {
            result = *answer;
            return RTNORM;
        }
        rejectAnswer("the text is longer than " + std::to_string(kLongestPromptText) +
                     " characters");
    }
    return RTCAN;
}

int acedGetLongString(std::string_view text, std::string& result) {
    editorState().nextPrompt = {};
    const std::optional<std::string> answer = askForText(text, AnswerExtent::kLongText);
    if (!answer) {
        return RTCAN;
    }
    result = *answer;
    return RTNORM;
}

int acedGetInput(std::string& result) {
    if (editorState().lastKeyword.empty()) {
        return RTERROR;
    }
    result = editorState().lastKeyword;
    return RTNORM;
}

bool acedKeepText(std::string_view name, std::string_view text) {
    if (!isKeptTextName(name)) {
        return false;
    }
    editorState().keptTexts.insert_or_assign(std::string(name), text);
    return true;
}

void acedForgetText(std::string_view name) {
    editorState().keptTexts.erase(std::string(name));
}
