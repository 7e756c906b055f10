#include "platform/host/editor/internal/built_in_command.h"

#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/command_runner.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/question.h"
#include "platform/host/editor/prompts.h"
#include "platform/host/geometry/angle.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

#include <map>
#include <utility>

namespace {

using Kind = Question::Kind;

std::map<std::string_view, BuiltInCommand>& builtInCommands() {
    static std::map<std::string_view, BuiltInCommand> commands;
    return commands;
}

Reply askOrCancel(const Question& question) {
    Reply reply = ask(question);
    if (reply.code == RTCAN) {
        throw CommandCancelled();
    }
    return reply;
}

template <class Value>
Value askWithPreset(Question question, const std::optional<Value>& preset) {
    question.flags |= preset ? 0 : RSG_NONULL;
    const Reply reply = askOrCancel(question);
    return reply.code == RTNONE ? *preset : std::get<Value>(reply.value);
}

Reply askInWorld(Question question, const AcGePoint3d* base) {
    if (base) {
        acedTrans(*base, CoordinateSystem::kWorld, CoordinateSystem::kUser,
                  question.base.emplace(*base));
    }
    Reply reply = askOrCancel(question);
    if (auto* point = std::get_if<AcGePoint3d>(&reply.value)) {
        acedTrans(*point, CoordinateSystem::kUser, CoordinateSystem::kWorld, *point);
    }
    return reply;
}

std::string askForTextOrCancel(std::string_view prompt, AnswerExtent extent) {
    std::optional<std::string> text = askForText(prompt, extent);
    if (!text) {
        throw CommandCancelled();
    }
    return std::move(*text);
}

}  // namespace

BuiltInCommands::BuiltInCommands(std::initializer_list<BuiltInCommand> commands) {
    for (const BuiltInCommand& command : commands) {
        builtInCommands().emplace(command.name, command);
    }
}

const BuiltInCommand* findBuiltInCommand(std::string_view name) {
    const auto found = builtInCommands().find(name);
    return found == builtInCommands().end() ? nullptr : &found->second;
}

std::vector<std::string> builtInCommandNames() {
    std::vector<std::string> names;
    for (const auto& [name, command] : builtInCommands()) {
        names.emplace_back(name);
    }
    return names;
}

void failCommand(std::string reason) {
    throw CommandFailure{std::move(reason)};
}

void require(Acad::ErrorStatus status, std::string_view what) {
    if (status != Acad::eOk) {
        failCommand(std::string(what) + ": " + acadErrorStatusText(status) + ".");
    }
}

AcDbDatabase& currentDrawing() {
    if (!curDoc()) {
        failCommand("No drawing is open.");
    }
    return *curDoc()->database();
}

AcGePoint3d askPoint(std::string_view prompt, const AcGePoint3d* base) {
    return std::get<AcGePoint3d>(askInWorld({Kind::kPoint, prompt, RSG_NONULL}, base).value);
}

std::optional<AcGePoint3d> askPointOrEnter(std::string_view prompt, const AcGePoint3d* base) {
    const Reply reply = askInWorld({Kind::kPoint, prompt}, base);
    if (reply.code == RTNONE) {
        return std::nullopt;
    }
    return std::get<AcGePoint3d>(reply.value);
}

std::variant<Enter, AcGePoint3d, std::string, AcDbObjectId> askPointOrKeyword(
    std::string_view prompt, std::string_view keywords, const AcGePoint3d* base, bool takesEntity) {
    const Reply reply = askInWorld(
        {.kind = Kind::kPoint, .prompt = prompt, .keywords = keywords, .takesEntity = takesEntity},
        base);
    if (reply.code == RTNONE) {
        return Enter();
    }
    if (reply.code == RTKWORD) {
        return std::get<std::string>(reply.value);
    }
    if (const auto* entity = std::get_if<AcDbObjectId>(&reply.value)) {
        return *entity;
    }
    return std::get<AcGePoint3d>(reply.value);
}

double askReal(std::string_view prompt, std::optional<double> preset) {
    return askWithPreset({Kind::kReal, prompt}, preset);
}

double askPositiveReal(std::string_view prompt, std::optional<double> preset) {
    return askWithPreset({Kind::kReal, prompt, RSG_NOZERO | RSG_NONEG}, preset);
}

double askAngle(std::string_view prompt, std::optional<double> preset) {
    const Reply reply = askOrCancel({Kind::kReal, prompt, preset ? 0 : RSG_NONULL});
    return reply.code == RTNONE ? *preset : AcGe::toRadians(std::get<double>(reply.value));
}

int askInteger(std::string_view prompt, std::optional<int> preset) {
    return askWithPreset({Kind::kInteger, prompt}, preset);
}

std::variant<Enter, double, std::string> askRealOrKeyword(std::string_view prompt,
                                                          std::string_view keywords) {
    const Reply reply = askOrCancel({.kind = Kind::kReal, .prompt = prompt, .keywords = keywords});
    if (reply.code == RTNONE) {
        return Enter();
    }
    if (reply.code == RTKWORD) {
        return std::get<std::string>(reply.value);
    }
    return std::get<double>(reply.value);
}

std::string askKeyword(std::string_view prompt, std::string_view keywords,
                       std::optional<std::string_view> preset) {
    return askWithPreset({.kind = Kind::kKeyword, .prompt = prompt, .keywords = keywords},
                         std::optional<std::string>(preset));
}

bool askYesOrNo(std::string_view prompt, bool preset) {
    return askKeyword(prompt, "Yes No", preset ? "Yes" : "No") == "Yes";
}

bool confirm(std::string_view question) {
    const InputSource* input = editorState().input;
    const bool isAnswered = input && input->isInteractive();
    if (isAnswered && !askYesOrNo(std::string(question) + " [Yes/No] <No>: ", false)) {
        throw CommandCancelled();
    }
    return isAnswered;
}

std::string askWord(std::string_view prompt) {
    return askForTextOrCancel(prompt, AnswerExtent::kWord);
}

std::string askText(std::string_view prompt) {
    return askForTextOrCancel(prompt, AnswerExtent::kRestOfLine);
}

std::string askFileName(std::string_view prompt, std::string_view extension) {
    const std::string name = askWord(prompt);
    if (name.empty()) {
        failCommand("A file name is needed.");
    }
    return fullFileName(name, extension);
}

std::string askFileToWrite(std::string_view prompt, std::string_view extension) {
    const std::string path = askFileName(prompt, extension);
    if (win::fileExists(path)) {
        confirm("Replace " + path + "?");
    }
    return path;
}

std::string fullFileName(std::string_view name, std::string_view extension) {
    const std::string path = win::fullPath(name);
    return win::extensionOf(path).empty() ? path + std::string(extension) : path;
}
