// The bracket around every command of the product.

#include "project/command_scope.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/database_queries.h"
#include "drawing/external_db_array.h"
#include "drawing/styles/layers.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/host_context.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zpk/zpk124.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/warning_indicator.h"
#include "project/working_drawing.h"

namespace {

/// Texts of the project library.
enum class Refusal { kWrongSpace = 8904, kLimitsCheck = 8906, kNoFloorOrigin = 8908 };

constexpr std::int16_t kAutomaticDragging = 2;

// Both pointers are borrowed, so `abandonCommandOf` clears the whole when the project goes.
// `scope` stays null for a command begun by a direct call of `beginCommand`, and then no
// `CommandScope` ends it.
struct RunningCommand {
    ZIRNProject* project;
    AcDbDatabase* database;
    ustr drawingName;
    const CommandScope* scope = nullptr;
    /// While the drawing is saved with the user's.
    std::optional<CommandSettings> settings = {};
};

// One for the whole program, not one per drawing: a command in one drawing keeps those in all
// others from starting.
std::optional<RunningCommand> runningCommand;

bool suitsSpace(CommandSpace space, const AcDbDatabase& database) {
    return space == CommandSpace::kEither || database.tilemode() == (space == CommandSpace::kModel);
}

AcDbObjectId garbageLayerOf(const AcDbDatabase& database) {
    return acdbSymbolId(database.layerTableId(), wideToAstr(kGarbageLayerName));
}

// Angle base and direction are not named below, so the command gets their defaults, 0 and
// counterclockwise, whatever the user had. The layer is created before its id is looked up; if the
// id is null all the same, the current layer stays.
void setCommandSettings(AcDbDatabase& database) {
    createLayerIfMissing(kGarbageLayerName);
    unlockLayer(kGarbageLayerName);
    const AcDbObjectId garbage = garbageLayerOf(database);
    CommandSettings{.currentLayer = garbage.isNull() ? database.clayer() : garbage,
                    .elevation = database.elevation(),
                    .dragMode = kAutomaticDragging}
        .applyTo(database);
}

// The database must have a record, since the pointer is not tested here; `followUsersSettings`
// looks for one first.
CommandSettings& usersSettingsOf(const AcDbDatabase& database) {
    return findDatabaseRecord(&database)->usersSettings;
}

bool isCommandRunningIn(const AcDbDatabase& database) {
    return runningCommand && runningCommand->database == &database;
}

void prepareCommand(ZIRNProject& project, AcDbDatabase& database) {
    const UnaskedChange unasked(database);
    setCommandSettings(database);
    project.takeProjectPoints();
    project.refreshDefaults();
    installViewTransformation(std::make_unique<ViewTransformationHelper>());
    if (const std::optional<astr> marketArea = vyp_get_market_area_code()) {
        zpk_setMarketArea(*marketArea);
    }
}

}  // namespace

// Every refusal comes before `runningCommand` is assigned, so a failed start leaves a command that
// already runs as it was.
bool ZIRNProject::beginCommand(const CommandScope::Checks& checks) {
    const auto refuse = [&checks](Refusal reason) {
        if (checks.showMessages) {
            vyp_msgboxById(adsw_acadMainWnd(), MessageKind::kWarning, static_cast<int>(reason));
        }
        return false;
    };
    AcDbDatabase* database = drawing();
    if (!database) {
        return false;
    }
    // Side databases, dialog state and project are a running command's own.
    const bool isIdle = !runningCommand;
    if (isIdle) {
        externalDatabases().clear();
        lookupProjectDrawing();
    }
    if (isIdle && !checks.keepDialogState) {
        duc_reset();
    }
    if (!suitsSpace(checks.space, *database)) {
        return refuse(Refusal::kWrongSpace);
    }
    if (database->limcheck()) {
        return refuse(Refusal::kLimitsCheck);
    }
    if (isIdle && !isNotInProject()) {
        loadFromDrawing();
    }
    if (!checks.allowWithoutFloorOrigin && floorOriginId(database).isNull()) {
        return refuse(Refusal::kNoFloorOrigin);
    }
    // A second start gets here only in a drawing that passes the checks above; in the wrong space
    // the user hears of that instead. `isCommandRunning` is called for its message alone.
    if (!isIdle) {
        if (checks.showMessages) {
            isCommandRunning();
        }
        return false;
    }

    // Set before the preparation, so that `endCommand` finds it if that throws. The user's
    // settings are read next, while the drawing still has them; after `prepareCommand` they would
    // be the command's.
    runningCommand = {this, database, getDrawingFullName()};
    usersSettingsOf(*database) = CommandSettings::of(*database);
    try {
        prepareCommand(*this, *database);
    } catch (...) {
        endCommand();
        throw;
    }
    return true;
}

void ZIRNProject::endCommand() {
    // Emptied first, so a throw further down cannot leave other commands blocked. With nothing
    // running, only the indicator and the dummy transformation at the end are dealt with.
    if (const std::optional<RunningCommand> ended = std::exchange(runningCommand, std::nullopt)) {
        // Another module's command may end while the user is in another drawing.
        std::optional<DocumentLock> lock;
        if (AcApDocument* document = acDocManager()->document(ended->database);
            document != curDoc()) {
            lock.emplace(document);
        }
        usersSettingsOf(*ended->database).applyTo(*ended->database);
        ended->project->storeChanges();
    }
    refreshWarningIndicator();
    installViewTransformation(std::make_unique<ViewTransformationHelperDummy>());
}

bool isCommandRunning() {
    if (runningCommand) {
        printMessage("\n%s (%s)\n", TextId::kCommandRunning.text(), runningCommand->drawingName);
    }
    return runningCommand.has_value();
}

void abandonCommandOf(const ZIRNProject* project) {
    // The user's settings are not restored here. A `CommandScope` that still exists finds no
    // command of its own afterwards, so its destructor does not touch the project pointer.
    if (runningCommand && runningCommand->project == project) {
        runningCommand.reset();
    }
}

void followUsersSettings(bool afterUndo) {
    AcDbDatabase* database = acdbWorkingDatabase();
    if (!database || !findDatabaseRecord(database)) {
        return;
    }
    returnSettingsToCommand(*database);
    if (isCommandRunningIn(*database)) {
        return;
    }
    CommandSettings& users = usersSettingsOf(*database);
    // Example: the user had layer A, a command ended, and an undo makes the garbage layer current
    // again: A is applied here and read back below. Without an undo, the user may have chosen that
    // layer, and it is kept.
    if (afterUndo && database->clayer() == garbageLayerOf(*database)) {
        users.applyTo(*database);
    }
    users = CommandSettings::of(*database);
}

void lendSettingsToUser(AcDbDatabase& database) {
    // A second loan before the return would store the user's settings as the command's, hence the
    // test for empty `settings`.
    if (isCommandRunningIn(database) && !runningCommand->settings) {
        runningCommand->settings = CommandSettings::of(database);
        usersSettingsOf(database).applyTo(database);
    }
}

void returnSettingsToCommand(AcDbDatabase& database) {
    if (isCommandRunningIn(database) && runningCommand->settings) {
        std::exchange(runningCommand->settings, std::nullopt)->applyTo(database);
    }
}

CommandScope::CommandScope(const Checks& checks) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (project && project->beginCommand(checks)) {
        project_ = project;
        runningCommand->scope = this;
    }
}

// Only the scope that began the command ends it: one that was refused inside another's command
// must leave that running.
CommandScope::~CommandScope() {
    // The command may have closed its own drawing.
    if (!runningCommand || runningCommand->scope != this) {
        return;
    }
    // An exception that left the destructor would end the program.
    try {
        project_->endCommand();
    } catch (const std::exception& failure) {
        hostReport(failure.what());
    }
}

bool CommandScope::isAnyRunning() {
    return runningCommand.has_value();
}

UndoGroup::UndoGroup() {
    beginUndoGroup();
}

UndoGroup::~UndoGroup() {
    endUndoGroup();
}
