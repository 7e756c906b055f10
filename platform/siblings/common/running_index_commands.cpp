// The user's work with running indexes. The indexes themselves are the main module's.

#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/interface_records.h"
#include "platform/siblings/common/common_module.h"
#include "platform/siblings/common/running_index_commands.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"

namespace {

using namespace InterfaceResult;

constexpr double kLargestIndex = 999'999'999;

struct IndexedObject {
    std::string handle;
    std::string drawingPath;

    auto operator<=>(const IndexedObject&) const = default;
};

/// While a command runs: what each changed object had at its start; nothing for no index.
std::optional<std::map<IndexedObject, std::optional<RI_InfoC>>> indexesAtStart;

/// Calls an export of the main module that ends in handle and drawing path.
template <class... Arguments>
int callMainModule(const char* name, const IndexedObject& object, Arguments... arguments) {
    const HMODULE module = win::moduleByName(win::namesOf(win::KnownModule::Main).front());
    const auto function =
        module ? win::findExport<int(Arguments..., const char*, const char*)>(module, name)
               : nullptr;
    return function ? function(arguments..., object.handle.c_str(), object.drawingPath.c_str())
                    : kNotSupported;
}

int setIndex(const IndexedObject& object, const std::optional<RI_InfoC>& index) {
    return index ? callMainModule("ri_objSetRI", object, &*index)
                 : callMainModule("ri_objClearRI", object);
}

std::vector<RunningIndexTemplate> projectTemplates() {
    std::vector<RunningIndexTemplate> templates;
    for (int index = 0; const auto format = vyp_ritemplate_get_at(index); ++index) {
        templates.push_back(*format);
    }
    return templates;
}

RI_InfoC indexOfTemplate(const RunningIndexTemplate& format, int number) {
    RI_InfoC index{.groupId = format.groupId,
                   .textFormatId = format.id,
                   .number = number,
                   .digits = format.digits,
                   .flag = format.flag};
    index.text = format.text.str();
    index.description = format.description.str();
    for (int position = 0; const auto group = vyp_tgtemplate_get_at(position); ++position) {
        if (group->id == format.groupId) {
            index.groupText = group->text.str();
            index.groupDescription = group->description.str();
        }
    }
    return index;
}

/// Nothing when the user cancels, or leaves the index as it is.
std::optional<RI_InfoC> askForIndex(const std::optional<RI_InfoC>& present) {
    constexpr LibraryDialog kDialog{.library = "QMCommon",
                                    .name = "riCommon_objChangeRI",
                                    .title = "Running index",
                                    .okCode = kIndexChanged,
                                    .cancelCode = kIndexUnchanged};
    const std::vector<RunningIndexTemplate> templates = projectTemplates();
    std::vector<DialogChoice> choices;
    for (const RunningIndexTemplate& format : templates) {
        choices.push_back({std::to_string(format.id),
                           win::toUtf8(format.text.str() + u' ' + format.description.str())});
    }
    std::optional<RI_InfoC> index = present;
    if (!index && !templates.empty()) {
        index = indexOfTemplate(templates.front(), templates.front().startingIndex);
    }
    const int code = kDialog.show([&](DialogForm& form) {
        if (!index) {
            form.refuseOk("the project has no text formats");
            return;
        }
        const int chosen = form.choice("template", index->textFormatId, choices);
        for (const RunningIndexTemplate& format : templates) {
            if (format.id == chosen && chosen != index->textFormatId) {
                index = indexOfTemplate(format, index->number);
            }
        }
        index->number = form.number("index", index->number, 0, kLargestIndex);
    });
    const bool isAsItWas =
        present && present->textFormatId == index->textFormatId && present->number == index->number;
    return code == kIndexChanged && !isAsItWas ? index : std::nullopt;
}

}  // namespace

void forgetRunningIndexCommand() {
    indexesAtStart.reset();
}

int riCommon_startAppCommand(int /*application*/, int /*mode*/, int /*option*/) {
    if (indexesAtStart) {
        return kCommandRunning;
    }
    indexesAtStart.emplace();
    return kOk;
}

int riCommon_endAppCommand(int /*application*/, int /*mode*/, int /*option*/) {
    return std::exchange(indexesAtStart, std::nullopt) ? kOk : kFailed;
}

int riCommon_abortAppCommand(int /*application*/, int /*mode*/, int /*option*/) {
    const auto changed = std::exchange(indexesAtStart, std::nullopt);
    if (!changed) {
        return kFailed;
    }
    int result = kOk;
    for (const auto& [object, index] : *changed) {
        if (const int status = setIndex(object, index); status != kOk) {
            result = status;
        }
    }
    return result;
}

int riCommon_objChangeRI(int /*application*/, const char* handle, const char* drawingPath) {
    if (!handle || !drawingPath) {
        return kFailed;
    }
    const IndexedObject object{handle, drawingPath};
    RI_InfoC read;
    const int status = callMainModule("ri_objGetRI", object, &read);
    // An object of no component type takes an index, but never tells it.
    if (status != kOk && status != kNoRunningIndex && status != kNoComponentType) {
        return status;
    }
    const std::optional<RI_InfoC> present = status == kOk ? std::optional(read) : std::nullopt;
    const std::optional<RI_InfoC> entered = askForIndex(present);
    if (!entered) {
        return kIndexUnchanged;
    }
    const int result = setIndex(object, entered);
    if (result == kOk && indexesAtStart && status != kNoComponentType) {
        indexesAtStart->try_emplace(object, present);
    }
    return result;
}
