#include "connect/itav_command.h"

#include <algorithm>
#include <optional>
#include <tuple>

#include "api/exports.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/prompts.h"
#include "platform/libraries/util/strings.h"
#include "platform/windows/automation_string.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"

namespace {

struct Outcome {
    std::int32_t code = 0;
    std::string answer;

    void add(const std::string& piece) { answer += answer.empty() ? piece : ' ' + piece; }
};

/// One argument of an export. The script is asked for an input; an output becomes part of the
/// answer.
template <class Type>
struct Argument;

struct Input {
    void report(Outcome&) const {}
};

struct Output {
    bool ask() const { return true; }
};

template <>
struct Argument<const char16_t*> : Input {
    ustr text;

    bool ask() {
        std::string typed;
        const bool answered = acedGetLongString("\nText: ", typed) == RTNORM;
        text = narrowToUstr(typed);
        return answered;
    }
    const char16_t* pass() const { return text.c_str(); }
};

template <>
struct Argument<std::int32_t> : Input {
    int number = 0;

    bool ask() {
        acedInitGet(RSG_NONULL);
        return acedGetInt("\nInteger: ", number) == RTNORM;
    }
    std::int32_t pass() const { return number; }
};

template <>
struct Argument<double> : Input {
    double number = 0.0;

    bool ask() {
        acedInitGet(RSG_NONULL);
        return acedGetReal("\nNumber: ", number) == RTNORM;
    }
    double pass() const { return number; }
};

template <>
struct Argument<char16_t**> : Output {
    char16_t* text = nullptr;

    Argument() = default;
    Argument(const Argument&) = delete;
    Argument& operator=(const Argument&) = delete;
    ~Argument() { SysFreeString(text); }

    char16_t** pass() { return &text; }
    void report(Outcome& outcome) const { outcome.add(wideToAstr(ustr(text))); }
};

template <>
struct Argument<double*> : Output {
    double number = 0.0;

    double* pass() { return &number; }
    void report(Outcome& outcome) const { outcome.add(formatText("%f", number)); }
};

/// The code, which the export answers too.
template <>
struct Argument<std::int32_t*> : Output {
    std::int32_t code = 0;

    std::int32_t* pass() { return &code; }
    void report(Outcome&) const {}
};

/// Nothing when a prompt is cancelled.
template <class... Types>
std::optional<Outcome> askAndCall(std::int32_t (*function)(Types...)) {
    std::tuple<Argument<Types>...> arguments;
    return std::apply(
        [function](auto&... argument) -> std::optional<Outcome> {
            if (!(argument.ask() && ...)) {
                return std::nullopt;
            }
            Outcome outcome;
            outcome.code = function(argument.pass()...);
            (argument.report(outcome), ...);
            return outcome;
        },
        arguments);
}

template <class Function>
std::optional<Outcome> call(void* address) {
    return askAndCall(reinterpret_cast<Function*>(address));
}

std::optional<Outcome> callGetVersion(void* address) {
    std::int32_t version = 0;
    const std::int32_t code = reinterpret_cast<decltype(ITAVGetVersion)*>(address)(&version);
    return Outcome{code, std::to_string(version)};
}

struct Export {
    std::string_view name;
    std::optional<Outcome> (*call)(void* address);
};

constexpr Export kExports[] = {
    {"ITAVGetVersion", callGetVersion},
    {"ITAVGetLastError", call<decltype(ITAVGetLastError)>},
    {"ITAVCreatePart", call<decltype(ITAVCreatePart)>},
    {"ITAVSelectPart", call<decltype(ITAVSelectPart)>},
    {"ITAVErasePart", call<decltype(ITAVErasePart)>},
    {"ITAVMovePart", call<decltype(ITAVMovePart)>},
    {"ITAVGetPartAtt", call<decltype(ITAVGetPartAtt)>},
    {"ITAVSetPartAtt", call<decltype(ITAVSetPartAtt)>},
    {"ITAVGetPartAttDouble", call<decltype(ITAVGetPartAttDouble)>},
    {"ITAVSetPartAttDouble", call<decltype(ITAVSetPartAttDouble)>},
    {"ITAVGetPartAttPoint", call<decltype(ITAVGetPartAttPoint)>},
    {"ITAVSetPartAttPoint", call<decltype(ITAVSetPartAttPoint)>},
    {"ITAVSetBinVariableSize", call<decltype(ITAVSetBinVariableSize)>},
    {"ITAVSetBinVariableData", call<decltype(ITAVSetBinVariableData)>},
    {"ITAVFreeBinVariable", call<decltype(ITAVFreeBinVariable)>},
};

void* findInMainModule(const std::string& name) {
    const HMODULE mainModule = win::moduleByName(win::namesOf(win::KnownModule::Main).front());
    return mainModule ? win::procAddress(mainModule, name.c_str()) : nullptr;
}

void print(const std::string& name, const Outcome& outcome) {
    std::string line = name + ' ' + std::to_string(outcome.code);
    if (!outcome.answer.empty()) {
        line += ' ' + outcome.answer;
    }
    std::ranges::replace(line, '\n', ' ');
    printLine(line);
}

}  // namespace

void itavCommand() {
    std::string word;
    if (acedGetString(false, "\nExport, or name=export to keep its answer: ", word) != RTNORM) {
        return;
    }
    const std::size_t equals = word.find('=');
    const bool keeps = equals != std::string::npos;
    const std::string name = keeps ? word.substr(equals + 1) : word;

    const Export* known = std::ranges::find(kExports, name, &Export::name);
    void* address = known == std::end(kExports) ? nullptr : findInMainModule(name);
    if (!address) {
        acedFailCommand("Unknown export \"" + name + "\".");
        return;
    }
    const std::optional<Outcome> outcome = known->call(address);
    if (!outcome) {
        return;
    }
    print(name, *outcome);
    if (keeps && outcome->code == 0 && !acedKeepText(word.substr(0, equals), outcome->answer)) {
        acedFailCommand("An answer is kept under a name of letters, digits and \"_\".");
    }
}
