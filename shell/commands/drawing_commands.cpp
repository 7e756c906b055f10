/*
 * Carries out the commands that deal with the whole drawing: versions, preferences, warnings, flow
 * nodes and the link to the project. The commands that need a project or a user interface first
 * build a CommandScope, whose checks decide whether they may run, and go on only if it is true.
 * Those that edit then change the ZIRNProject, store or remove its data in the drawing, and
 * refresh what the user sees. A command that is refused or cancelled returns before it changes
 * anything.
 */
#include "shell/commands/drawing_commands.h"

#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/command_environment.h"
#include "editing/dialogs/drawing_options_dialog.h"
#include "editing/hide/hide_reset.h"
#include "parts/warning_dialog.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_link.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewports.h"
#include "project/working_drawing.h"
#include "project/xrefs.h"
#include "shell/open_save/drawing_open.h"
#include "shell/open_save/project_backup.h"

namespace {

constexpr std::string_view kReleaseName = "2008.5";
/// Turns a stamp into year and month: 2008.05.
constexpr double kStampToRelease = 0.0001;
constexpr int kTextXrefOptionChanged = 42029;

void tellOfDemandLoadedXrefs() {
    XrefNames names;
    // With no such xrefs the user is not bothered with a message.
    if (collectDemandLoadedXrefNames(names) == 0) {
        return;
    }
    ustr text = TextId::kXrefsNeedReload.text();
    // Each name goes on a line of its own, so xrefs A and B add two lines to the text.
    for (const auto& [block, name] : names) {
        text += u'\n' + narrowToUstr(name);
    }
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kInformation, text);
}

void applyChangedXrefOption() {
    vyp_msgboxById(adsw_acadMainWnd(), MessageKind::kInformation, kTextXrefOptionChanged);
    tellOfDemandLoadedXrefs();
    // Created after the message boxes, so the wait cursor covers only the slow work and not the
    // time the user spends reading.
    const WaitCursor waiting;
    resetAllViewportsHide(/*regenerate=*/false, /*sectionParts=*/true);
    refreshProductGraphics(/*reloadXrefs=*/true);
}

void editDrawingPreferences(ZIRNProject& project) {
    // Brings the project up to date with the drawing first, since the dialog's table and
    // preferences are taken from it.
    project.loadFromDrawing();
    // An unreadable linetype list is replaced by an empty one, and the dialog still opens.
    DrawingOptionsContext context{.linetypes = readLinetypeList().value_or(LinetypeList()),
                                  .table = project.packTable(),
                                  .preferences = {}};
    project.copyPreferences(context.preferences);
    DrawingPreferences before = context.preferences;
    // Copied out because `before` gets the new value of this option further down, while the last
    // step still needs the old one.
    const bool xrefOptionBefore = before.xrefObjectsAsSaved;

    CDrawingOptionsDlg dialog(adsw_acadMainWnd(), context, /*systemsLocked=*/true,
                              project.isNotInProject());
    if (dialog.doModalById(CDrawingOptionsDlg::kTemplateId) != IDOK) {
        return;
    }
    // Evens out the xref option so that the comparison below sees only the other preferences. In a
    // drawing without a loaded project, changing just this option passes without a message.
    // Changing another one as well resets that other one, tells the user, and still keeps the xref
    // option.
    before.xrefObjectsAsSaved = context.preferences.xrefObjectsAsSaved;
    if (!project.isLoaded() && context.preferences != before) {
        // A drawing that was never connected has no place for the others.
        context.preferences = before;
        printWideMessage("\n%s\n", TextId::kPreferencesNeedProject.text());
    }
    project.setPreferences(context.preferences);
    project.storeToDrawing(/*create=*/false);

    // Only this option needs the xrefs reloaded and the hiding redone; for the others a
    // regeneration is enough.
    if (context.preferences.xrefObjectsAsSaved != xrefOptionBefore) {
        applyChangedXrefOption();
    } else {
        const WaitCursor waiting;
        regenerate();
    }
}

}  // namespace

void versionCommand() {
    printMessage("\nApplication version: Korvex-TAV %s", kReleaseName);
    savedByCommand();
}

void savedByCommand() {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    // A drawing without a project and one without a stamp both come out as 0 and share the message
    // below.
    if (const std::int32_t stamp = project ? project->savedByVersion() : 0; stamp > 0) {
        // A stamp of 20080512 becomes 2008.0512 and is printed as 2008.05, as the format rounds
        // the last two digits away.
        printMessage("\nDrawing is saved by version %0.2lf\n", stamp * kStampToRelease);
    } else {
        printText("\nDrawing is not saved by any Korvex version\n");
    }
}

void skipOpenMessageCommand() {
    setSkipOpenMessage(true);
}

void drawingPreferencesCommand() {
    const CommandScope command(
        {.keepDialogState = true, .allowWithoutFloorOrigin = true, .space = CommandSpace::kEither});
    if (command) {
        bindQmeInterface();
        editDrawingPreferences(command.project());
    }
}

void warningsCommand() {
    if (const CommandScope command({.allowWithoutFloorOrigin = true}); command) {
        bindQmeInterface();
        showWarnings(kShowAllWarnings);
    }
}

void flowNodeViewCommand() {
    // Uses the default checks and, unlike the commands around it, does not ask to be allowed
    // without a floor origin.
    if (const CommandScope command({}); command) {
        showFlowNodeViewer();
    }
}

void disconnectProjectCommand() {
    const CommandScope command({.keepDialogState = true,
                                .allowWithoutFloorOrigin = true,
                                .space = CommandSpace::kEither,
                                .showMessages = false});
    if (!command) {
        return;
    }
    ZIRNProject& project = command.project();
    ProjectBinding& binding = findDatabaseRecord()->binding;
    const auto entry = binding.entry();
    // With an entry, the drawing must first come off the project's list. Without one, only a
    // damaged binding stops the command, and an intact drawing that has no entry goes on to the
    // cleaning below. Returning here leaves the drawing's own data untouched, so it still agrees
    // with the list.
    if (entry ? !ser_deleteDrawing(entry->number) : binding.isDamaged()) {
        printMessage("\n%s\n", TextId::kDrawingStaysConnected.text());
        return;
    }
    vyp_refresh();

    removeProjectDataFromDrawing();
    project.setFloorOrigin(AcGePoint3d::kOrigin);
    project.disconnect();
    binding.forget();
    // Comes after the binding is forgotten, so that what follows the working drawing finds it
    // already disconnected.
    followWorkingDrawing();
    duc_refreshProject();
}

void restoreProjectCommand() {
    // If nothing was restored, the current project stays in use.
    if (restoreProjectBackup()) {
        followWorkingDrawing();
        takeInRestoredProject();
    }
}
