/*
 * Passes the host's notices on to the product: drawings opened, activated, saved and closed, deep
 * clones, and commands from start to end. A command's start enters it on a stack, names it as
 * running and begins the edit; its end finishes or abandons the edit, then takes the command off
 * the stack and names the one around it. The project is stored and settled when the stack is
 * empty, so nested commands leave that to the outer one. Edits and clones are followed through the
 * drawing's record, and are skipped without one.
 */
#include "shell/events/editor_reactor.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "drawing/database_queries.h"
#include "drawing/external_db_array.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "parts/warning_dialog.h"
#include "platform/host/database/database.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/duc/message_centre.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewports.h"
#include "project/working_drawing.h"
#include "project/xrefs.h"
#include "sections/files_with_marks.h"
#include "shell/events/cut_parts.h"
#include "shell/events/host_edits.h"
#include "shell/events/main_viewport.h"
#include "shell/open_save/drawing_open.h"
#include "shell/open_save/drawing_save.h"
#include "shell/open_save/remembered_project.h"

namespace {

/// Drawing must get by without the product database, which may be missing.
constexpr std::string_view kRegenCommand = "REGEN";

bool isUndoCommand(std::string_view command) {
    return command == "U" || command == "UNDO" || command == "REDO";
}

/// The commands of a script are undo steps of their own, so the script is not around them.
bool enclosesOthers(std::string_view command) {
    return command != "SCRIPT";
}

void rereadTiles() {
    // Tiled viewports belong to model space, so in a layout the list stays as it was.
    if (isModelSpaceActive()) {
        refreshTiledViewportList();
    }
}

/// Empty for none.
void nameRunningCommand(std::string_view command) {
    setRunningCommandName(command);
    MsgCenter::setCurrentCommand(narrowToUstr(command));
}

void tellLibrariesOfEnd(std::string_view command) {
    MsgCenter::setCurrentCommand({});
    if (command == kRegenCommand) {
        // Lifts the check that commandWillStart has switched on for a REGEN.
        zpkb_assertIfZpkUsed(false);
    }
    if (vyldlg_progress_isRunning()) {
        vyldlg_progress_end();
    }
}

/// Goes with the drawing's content, and takes along what the product keeps of the drawing.
class RecordEnd final : public DatabaseAttachment {
public:
    explicit RecordEnd(const AcDbDatabase& database) : database_(database) {}
    // Runs when the database's attachments are destroyed; the reference serves just as the key of
    // the record.
    ~RecordEnd() override { destroyDatabaseRecord(&database_); }

private:
    const AcDbDatabase& database_;
};

class ZIRNEditorReactor final : public AcEditorReactor {
public:
    void dwgFileOpened(AcDbDatabase* database, std::string_view /*fileName*/) override {
        const bool silent = takeSkipOpenMessage();
        // Any database but the working one is taken for an xref. With no working database yet, the
        // opened one is taken in as a drawing.
        if (acdbWorkingDatabase() && database != acdbWorkingDatabase()) {
            XRefProjectCache::onDrawingOpened(database);
        } else {
            takeInOpenedDrawing(silent);
        }
    }

    void documentActivated(AcDbDatabase* database) override {
        // A drawing without a record, or one not taken in yet, is left to dwgFileOpened.
        if (const DatabaseRecord* record = findDatabaseRecord(database);
            record && record->takenIn) {
            followWorkingDrawing();
        }
    }

    void beginSave(AcDbDatabase* database, std::string_view fileName) override {
        if (database == acdbWorkingDatabase()) {
            prepareDrawingForSave(fileName);
        }
        // Done for each saved database, the working one or not, and undone in saveComplete.
        lendSettingsToUser(*database);
    }

    void saveComplete(AcDbDatabase* database, std::string_view /*fileName*/) override {
        returnSettingsToCommand(*database);
        if (database == acdbWorkingDatabase()) {
            noteMarksAtSave();
        }
    }

    void databaseLeaves(AcDbDatabase* database) override {
        try {
            // Not yet: for a module that still asks, another record would be made, and stay.
            database->attachment<RecordEnd>();
        } catch (...) {
            // Without the attachment nothing would end the record later, so it goes at once.
            destroyDatabaseRecord(database);
            throw;
        }
        if (CutParts* cut = CutParts::onClipboard()) {
            // The cut parts must be looked up while the ids of this drawing can still be asked.
            cut->noteClosing(*database);
        }
        if (database == acdbWorkingDatabase()) {
            duc_reset();
            externalDatabases().clear();
        }
    }

    void beginDeepCloneXlation(AcDbIdMapping& mapping, Acad::ErrorStatus& status) override {
        // The status set here makes the host give the clone up. Without a record the clone goes on
        // unfollowed.
        if (DatabaseRecord* record = findDatabaseRecord();
            record && !beginClone(*record, mapping)) {
            status = Acad::eNotApplicable;
        }
    }

    void abortDeepClone(AcDbIdMapping& /*mapping*/) override {
        if (DatabaseRecord* record = findDatabaseRecord()) {
            abandonClone(*record);
        }
    }

    void endDeepClone(AcDbIdMapping& mapping) override {
        if (DatabaseRecord* record = findDatabaseRecord()) {
            finishClone(*record, mapping);
        }
    }

    void commandWillStart(std::string_view command) override {
        if (enclosesOthers(command)) {
            // SCRIPT is not entered, so the commands it runs count as outermost and store the
            // project at their own end.
            openCommands_.emplace_back(command);
        }
        followWorkingDrawing();
        rereadTiles();
        nameRunningCommand(command);
        if (command == kRegenCommand) {
            zpkb_assertIfZpkUsed(true);
        }
        if (DatabaseRecord* record = findDatabaseRecord()) {
            warn_startNewCommand();
            beginEdit(*record, command);
        }
    }

    void commandEnded(std::string_view command) override {
        leaveAfter(command, [&] { finishCommand(command); });
    }

    void commandCancelled(std::string_view command) override {
        leaveAfter(command, [&] {
            if (DatabaseRecord* record = findDatabaseRecord()) {
                abandonEdit(*record, command);
            }
        });
    }

    void commandFailed(std::string_view command) override { commandCancelled(command); }

private:
    template <class LastSteps>
    void leaveAfter(std::string_view command, LastSteps takeLastSteps) {
        // leaveCommand must run even when a step throws, or the stack would keep a command that
        // has ended.
        try {
            tellLibrariesOfEnd(command);
            takeLastSteps();
        } catch (...) {
            leaveCommand(command);
            throw;
        }
        leaveCommand(command);
    }

    void finishCommand(std::string_view command) {
        DatabaseRecord* record = findDatabaseRecord();
        if (!record) {
            return;
        }
        finishEdit(*record, command);
        followViewportCommand(*record->project, command);
        // The mark is cleared before the dialog shows, so the same warnings are not shown twice.
        if (std::exchange(record->warningsPending, false)) {
            showWarnings();
        }
        if (command == "DXFOUT" && modelSpaceHasProductObjects(false)) {
            printLine(wideToAstr(TextId::kExplodeBeforeExport.text()));
        }
    }

    /// What a command has changed in the project is stored within that command's undo step.
    void leaveCommand(std::string_view command) {
        // The command that has loaded the module ends without having been entered.
        if (!openCommands_.empty() && openCommands_.back() == command) {
            openCommands_.pop_back();
        }
        // With LINE and ZOOM on the stack, the end of ZOOM leaves LINE, which is named as running
        // again, and storing waits for its end.
        nameRunningCommand(openCommands_.empty() ? std::string() : openCommands_.back());
        rereadTiles();

        // A save that failed has not told of its end.
        followUsersSettings(isUndoCommand(command));
        const DatabaseRecord* record = findDatabaseRecord();
        if (!record) {
            return;
        }
        if (isUndoCommand(command)) {
            // Reloaded first: the undo may have changed the record in the drawing, and storing the
            // project as held in memory would write the undone state back.
            record->project->reloadIfRecordChanged();
            takeInUndoneParts();
            if (openCommands_.empty()) {
                // With a layout or a viewport go its options, which is no step of the user's.
                const UnaskedChange unasked(*acdbWorkingDatabase());
                record->project->storeChanges();
            }
        } else if (openCommands_.empty()) {
            record->project->storeChanges();
        }
        // Not held back for the outermost command, unlike the storing above.
        replaceMainViewportIfGone(*record->project);
        if (openCommands_.empty()) {
            settleProject(isUndoCommand(command));
        }
    }

    /// Those of all drawings, the innermost last: a transparent command such as ZOOM runs inside
    /// another.
    std::vector<std::string> openCommands_;
};

// The host gets a bare pointer, so the reactor must be removed there before it is destroyed.
std::unique_ptr<ZIRNEditorReactor> reactor;

}  // namespace

void attachEditorReactor() {
    // A second call would otherwise leave the old reactor's address with the host.
    detachEditorReactor();
    reactor = std::make_unique<ZIRNEditorReactor>();
    acedEditor()->addReactor(reactor.get());
}

void detachEditorReactor() {
    // The editor may be null; then there is nothing to remove from, and the reactor is just
    // destroyed.
    if (reactor && acedEditor()) {
        acedEditor()->removeReactor(reactor.get());
    }
    reactor.reset();
    setRunningCommandName({});
}
