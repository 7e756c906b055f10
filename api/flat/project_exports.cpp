/*
 * Gives callers flat access to the working drawing's project: its folder, its lists of drawings,
 * systems and text templates, its index options and a command scope. Each export runs behind
 * runFlat or runFlatOn, and those that need a connected project go through runInProject. Lists
 * pass record by record through appendRecords on the way out and storeTemplates on the way in. The
 * one state kept here between calls is externalCommand, which a start fills and an end or the
 * unloading empties.
 */
#include "api/flat/project_exports.h"

#include <cstring>
#include <optional>
#include <vector>

#include "api/flat/index_records.h"
#include "api/flat/project_folder.h"
#include "api/flat_call.h"
#include "drawing/text/text_conversion.h"
#include "drawing/user/module_instance.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/project_lists.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/windows/ui/resources.h"
#include "project/command_scope.h"
#include "project/project.h"
#include "project/working_drawing.h"
#include "store/unload_step.h"

using namespace InterfaceResult;

namespace {

/// What `prj_startExternalCommand` began last. It may have gone with its drawing since.
std::optional<CommandScope> externalCommand;
const UnloadStep endAtUnload([] { externalCommand.reset(); });

/// The frame of the exports that take one thing of the caller's, and need the drawing's project.
template <class Argument, class Work>
int runInProject(Argument* argument, Work work) {
    return api::runFlatOn(argument, [&](Argument& given) {
        switch (isConnectedToCurrentProject()) {
            case ProjectConnection::kConnected:
                // The work may count on a project here, and the dwg_ functions use ofDatabase()
                // without a test on the strength of it.
                return work(given);
            case ProjectConnection::kNoDrawing:
                return kNoProject;
            default:
                return kNotConnected;
        }
    });
}

/// `recordAt` makes the record of a position.
template <class RecordAt>
int appendRecords(gwarraytype& array, int count, RecordAt recordAt) {
    // Stops at the first record refused. Nothing is taken back, so if the third of five fails, the
    // caller's array keeps the first two along with kCannotList.
    for (int position = 0; position < count; ++position) {
        if (!gwarray_append(array, recordAt(position))) {
            return kCannotList;
        }
    }
    return kOk;
}

/// Between a template and a caller's record, whose fields have the same names.
template <class To, class From>
To convertGroup(const From& from) {
    To to;
    to.id = from.id;
    to.text = from.text.str();
    to.description = from.description.str();
    return to;
}

/// A text that the caller gives back as he was told it stays as it is stored, with letters that his
/// code page lacks.
template <class Record, class Template>
void keepToldTexts(Template& given, std::optional<Template> (*storedAt)(int)) {
    std::optional<Template> stored;
    // storedAt ends the list with an empty optional. Templates are matched by id, so a list that
    // comes back reordered still finds its stored texts.
    for (int position = 0; (stored = storedAt(position)); ++position) {
        if (stored->id != given.id) {
            continue;
        }
        // The stored template takes the same conversion as in the getter, so both sides have the
        // same letters missing. If a stored Ω3 was told as ?3 and ?3 comes back, Ω3 is kept; ?4
        // would count as a new text.
        const auto told = convertGroup<Record>(*stored);
        if (given.text.str() == told.text.str()) {
            given.text = stored->text;
        }
        if (given.description.str() == told.description.str()) {
            given.description = stored->description;
        }
    }
}

/// Hands the caller's records to the project library as its templates.
template <class Record, class Template>
int storeTemplates(const gwarraytype& array, Template (*templateOf)(const Record&),
                   std::optional<Template> (*storedAt)(int),
                   int (*store)(std::span<const Template>)) {
    // Such an array was never set up, and must not pass for an empty list.
    if (array.elementSize == 0) {
        return kFailed;
    }
    std::vector<Template> templates;
    // The count of templates read so far is the next position: 0, then 1, until gwarray_get finds
    // no record. An empty array that was set up gives an empty list.
    for (Record record; gwarray_get(array, static_cast<int>(templates.size()), record);) {
        keepToldTexts<Record>(templates.emplace_back(templateOf(record)), storedAt);
    }
    // The store comes after the loop because keepToldTexts still has to read the old list.
    return store(templates) == 0 ? kOk : kTemplatesRefused;
}

SystemInfoC systemAt(int position) {
    // The position must be below ser_systemCount for the same discipline, as the row is used
    // without a test.
    const SystemRow& system = *ser_systemAt(Discipline::kAll, position);
    SystemInfoC record;
    record.id = system.id;
    record.code = narrowToUstr(system.code);
    record.name = narrowToUstr(system.name);
    record.description = ser_systemDescription(system.id);
    record.group = static_cast<int>(ser_groupOfSystemType(system.type));
    return record;
}

// The order is the one callers get. The id in a record is the Discipline value, not the position
// here.
constexpr Discipline kSystemGroups[] = {Discipline::kDuctwork, Discipline::kHeating,
                                        Discipline::kWater, Discipline::kSewer,
                                        Discipline::kSprinkler};

SystemGroupInfoC systemGroupAt(int position) {
    SystemGroupInfoC record;
    record.id = static_cast<int>(kSystemGroups[position]);
    record.name = ser_groupName(kSystemGroups[position]);
    return record;
}

template <class To, class From>
To convertFormat(const From& from) {
    auto to = convertGroup<To>(from);
    to.startingIndex = from.startingIndex;
    // Only the low 8 bits are kept: 258 becomes 2.
    to.digits = static_cast<std::uint8_t>(from.digits);
    to.flag = from.flag != 0;
    to.groupId = from.groupId;
    return to;
}

}  // namespace

int prj_getAppIcon() {
    return api::runFlat(0, [] {
        return win::findResource(getModuleInstance(), win::ResourceType::Icon, kApplicationIcon)
                   ? kApplicationIcon
                   : 0;
    });
}

int prj_startExternalCommand(int mode, int /*unused*/) {
    return api::runFlat(kFailed, [&] {
        if (!ZIRNProject::ofDatabase()) {
            return kNoDrawing;
        }
        // Tested before emplace, which would destroy a scope still held from an earlier start.
        if (isCommandRunning()) {
            return kCommandRunning;
        }
        if (mode != kExternalCommandMode) {
            return kNotSupported;
        }
        // The scope itself tells whether it was granted. One that was refused stays in the
        // optional until the next start, end or unload.
        return externalCommand.emplace(
                   CommandScope::Checks{.keepDialogState = true, .space = CommandSpace::kEither})
                   ? kOk
                   : kCommandRefused;
    });
}

int prj_endExternalCommand(int mode, int /*unused*/) {
    return api::runFlat(kFailed, [&] {
        if (!ZIRNProject::ofDatabase()) {
            return kNoDrawing;
        }
        if (mode != kExternalCommandMode) {
            return kNotSupported;
        }
        // Does nothing when no scope is held, so the answer then depends on whether some other
        // scope is running.
        externalCommand.reset();
        return CommandScope::isAnyRunning() ? kFailed : kOk;
    });
}

int prj_isActiveDrawingConnectedToProject() {
    return api::runFlat(kFailed, [] {
        const ZIRNProject* project = ZIRNProject::ofDatabase();
        // Besides 1 and 0 there is kNoDrawing, for when the database has no project object.
        return project ? int{!project->projectName().empty()} : kNoDrawing;
    });
}

int prj_getPrjFilePath(char* path) {
    return api::runFlatOn(path, [&](char&) {
        ustr folder;
        // Unlike runInProject, this may ask the user to choose a project. The caller's buffer is
        // written only on kOk.
        const int result = findProjectFolder(folder);
        if (result == kOk) {
            DrawingPathC text;
            text = folder;
            std::strcpy(path, text.bytes);
        }
        return result;
    });
}

int prj_getModelDrawingList(gwarraytype* drawings) {
    return runInProject(drawings, [](gwarraytype& array) {
        std::vector<ustr> paths;
        if (!modeldwg_read_list(paths)) {
            return kFailed;
        }
        return appendRecords(array, static_cast<int>(paths.size()),
                             [&](int position) { return DrawingPathC() = paths[position]; });
    });
}

int prj_getSystemsInfo(gwarraytype* systems) {
    // No connection is asked for here or for the groups, so neither export answers kNotConnected.
    return api::runFlatOn(systems, [](gwarraytype& array) {
        return appendRecords(array, ser_systemCount(Discipline::kAll), systemAt);
    });
}

int prj_getSystemGroupsInfo(gwarraytype* groups) {
    return api::runFlatOn(groups, [](gwarraytype& array) {
        return appendRecords(array, std::ssize(kSystemGroups), systemGroupAt);
    });
}

int prj_objGetSystemID(const AcDbObjectId& id, int* systemId) {
    return api::runFlatOn(systemId, [&](int& found) {
        const AcDbObjectPointer<AcDbEntity> entity{id};
        return entity ? getEntitySystemId(*entity, found) : kFailed;
    });
}

int ri_getTextDefinitions(gwarraytype* definitions) {
    return runInProject(definitions, [](gwarraytype& array) {
        return appendRecords(array, vyp_ritemplate_count(), [](int position) {
            // value() throws if the list has no such position, and the barrier turns that into
            // kFailed.
            return convertFormat<RI_TextDefinitionC>(vyp_ritemplate_get_at(position).value());
        });
    });
}

int ri_setTextDefinitions(const gwarraytype* definitions) {
    return runInProject(definitions, [](const gwarraytype& array) {
        return storeTemplates(array, convertFormat<RunningIndexTemplate, RI_TextDefinitionC>,
                              vyp_ritemplate_get_at, vyp_ritemplate_set);
    });
}

int ri_getTextGroupDefinitions(gwarraytype* definitions) {
    return runInProject(definitions, [](gwarraytype& array) {
        return appendRecords(array, vyp_tgtemplate_count(), [](int position) {
            return convertGroup<RI_TextGroupDefinitionC>(vyp_tgtemplate_get_at(position).value());
        });
    });
}

int ri_setTextGroupDefinitions(const gwarraytype* definitions) {
    return runInProject(definitions, [](const gwarraytype& array) {
        return storeTemplates(array, convertGroup<TextGroupTemplate, RI_TextGroupDefinitionC>,
                              vyp_tgtemplate_get_at, vyp_tgtemplate_set);
    });
}

int dwg_getLatestRIOptions(LatestRIOptionsC* options) {
    return runInProject(options, [](LatestRIOptionsC& wanted) {
        LatestRIOptions kept;
        if (!ZIRNProject::ofDatabase()->getLatestRIOptions(kept)) {
            return kNoOptionsStored;
        }
        // Fields are named because the two structs declare them in different orders; by position
        // value1 and value2 would change places.
        wanted = {.value2 = kept.value2,
                  .value1 = kept.value1,
                  .flag1 = kept.flag1,
                  .word1 = kept.word1,
                  .word2 = kept.word2,
                  .value3 = kept.value3,
                  .flag2 = kept.flag2};
        return kOk;
    });
}

int dwg_setLatestRIOptions(const LatestRIOptionsC* options) {
    return runInProject(options, [](const LatestRIOptionsC& given) {
        ZIRNProject& project = *ZIRNProject::ofDatabase();
        // The words keep their low 16 bits, so 70000 is stored as 4464, and any flag other than 0
        // counts as set.
        project.setLatestRIOptions({.value1 = given.value1,
                                    .value2 = given.value2,
                                    .word1 = static_cast<std::int16_t>(given.word1),
                                    .word2 = static_cast<std::int16_t>(given.word2),
                                    .flag1 = given.flag1 != 0,
                                    .flag2 = given.flag2 != 0,
                                    .value3 = given.value3});
        // The project object is given the options before they are written, so kOptionsNotStored
        // does not mean that it still holds the old ones.
        return project.storeToDrawing(/*create=*/false) ? kOk : kOptionsNotStored;
    });
}
