/*
 * Takes a drawing's project into the session: reads the stamp stored in the drawing, converts old
 * data in steps, loads the project and refreshes the parts from it. takeIn is the common path for
 * a drawing just opened and for one that was open before; it marks the database record as taken
 * in, so takeInDrawingIfNew does not repeat the work. Two other entries serve a project that comes
 * back later and share stepsWithoutProject, the length of the undo history at that moment. Which
 * conversions run depends on comparing stamps with the ReleaseStamp values.
 */
#include "shell/open_save/drawing_open.h"

#include <functional>

#include "drawing/styles/layers.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "pathway/older_drawings.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/libraries/zpk/zpk124.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/viewports/viewports.h"
#include "project/working_drawing.h"
#include "sections/files_with_marks.h"
#include "shell/events/main_viewport.h"
#include "shell/open_save/conversions.h"
#include "store/data_records.h"
#include "store/variable_ids.h"

namespace {

constexpr int kTextUnknownFormat = 8910;

/// A step that fails lacks its "ok", and the open goes on.
void runConversion(const LanguageText& announcement, const std::function<bool()>& convert) {
    printWideMessage("%s", announcement.text());
    if (convert()) {
        printText("ok\n");
    }
}

/// Answers the data stamp that the old project had, or `kNoProjectStamp`.
std::int32_t convertFromBefore2005(ZIRNProject& project, std::int32_t storedStamp) {
    std::int32_t previousStamp = kNoProjectStamp;
    // Fills previousStamp through the reference. The function hands it back so that convertObjects
    // can judge the data by its former age, not by the stamp of the loaded record.
    runConversion(TextId::kProjectConversion,
                  [&] { return project.convertLegacyData(previousStamp); });
    if (storedStamp < ReleaseStamp::kSystemTableObject) {
        runConversion(TextId::kOldFormatConversion,
                      [] { return convertPathwayObjectsToCurrent() == 0; });
    }
    runConversion(TextId::kGrilleConversion, [] { return convertGrilles() == 0; });
    runConversion(TextId::kDataRecordConversion, upgradeDataRecords);
    return previousStamp;
}

// The tests are independent of each other, so data older than all four stamps goes through all
// four steps, and newer data gets just those whose stamp it has not reached. The mark at the end
// is set even if a step has failed.
void convertObjects(ZIRNProject& project, std::int32_t dataStamp) {
    if (dataStamp < ReleaseStamp::kHideModelStore) {
        runConversion(TextId::kHideModelConversion,
                      [&] { return importPartModels(project.hideModelStore()); });
    }
    if (dataStamp < ReleaseStamp::kStylesByKind) {
        runConversion(TextId::kLineStyleConversion, applyKindStylesInModelSpace);
    }
    if (dataStamp < ReleaseStamp::kInsulationStyles) {
        runConversion(TextId::kInsulationStyleConversion, applyStatusStylesInModelSpace);
        // With the project away, the note left here makes takeProjectData apply the styles again
        // once the project is open.
        project.variables().setUnlessBlank(Var::kAwaitsInsulationStyles, !vyp_isProjectOpen());
    }
    if (dataStamp < ReleaseStamp::kNoZeroColours) {
        runConversion(TextId::kColourConversion, defaultZeroColoursInModelSpace);
    }
    project.markConverted();
}

/// What the drawing and its parts lack of a project that was away until now.
void takeProjectData(ZIRNProject& project) {
    if (vyp_isProjectOpen()) {
        project.buildSystemTable();
        if (project.variables().get(Var::kAwaitsInsulationStyles) != 0) {
            applyStatusStylesInModelSpace();
            project.variables().erase(Var::kAwaitsInsulationStyles);
        }
    }
    // Runs whether or not the project is open. The caller has to hold an UnlockedLayers, or an
    // object on a locked layer ends the walk.
    reloadSerieDataInModelSpace();
}

/// It is no change of the user's.
void takeProjectDataAside(ZIRNProject& project) {
    const UnaskedChange unasked(*acdbWorkingDatabase());
    const UnlockedLayers unlocked;
    takeProjectData(project);
    project.storeChanges();
}

void warnOfOtherRelease(std::int32_t storedStamp, std::int32_t dataStamp) {
    const auto warn = [](const LanguageText& warning) {
        vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, warning.text());
    };
    if (dataStamp < ReleaseStamp::kCurrentRelease || storedStamp < ReleaseStamp::kProjectRecord) {
        // A drawing whose record already has the current form is merely called older; one with an
        // earlier record is announced as about to be converted.
        warn(storedStamp >= ReleaseStamp::kCurrentRecord ? TextId::kSavedByOlderRelease
                                                         : TextId::kDrawingWillBeConverted);
    }
    if (dataStamp > ReleaseStamp::kCurrentRelease) {
        warn(TextId::kSavedByNewerRelease);
    }
}

void passOnMarketArea() {
    if (const std::optional<astr> code = vyp_get_market_area_code()) {
        zpk_setMarketArea(*code);
    }
}

/// True when there was anything to convert.
bool loadAndConvert(ZIRNProject& project, bool silent) {
    ustr name;
    std::int32_t savedBy = kNoProjectStamp;
    const std::int32_t storedStamp = getStoredProjectInfo(acdbWorkingDatabase(), name, savedBy);
    if (storedStamp < 0) {
        return false;
    }
    // This box appears even when silent is set, and the project is left unloaded.
    if (!isUnderstoodProjectStamp(storedStamp)) {
        project.setSavedByStamp(savedBy);
        vyp_msgboxById(adsw_acadMainWnd(), MessageKind::kWarning, kTextUnknownFormat);
        return false;
    }

    const UnlockedLayers unlocked;
    std::int32_t dataStamp = kNoProjectStamp;
    if (storedStamp < ReleaseStamp::kProjectRecord) {
        dataStamp = convertFromBefore2005(project, storedStamp);
    }
    if (!project.loadAtOpen()) {
        return false;
    }
    project.lookupProjectDrawing();
    // A stamp from the old project wins over the one in the loaded record, which is the fallback
    // for drawings that needed no such conversion.
    if (dataStamp == kNoProjectStamp) {
        dataStamp = project.record().dataStamp;
    }
    if (!silent) {
        warnOfOtherRelease(storedStamp, project.record().dataStamp);
    }
    convertObjects(project, dataStamp);
    takeProjectData(project);
    passOnMarketArea();
    return dataStamp < ReleaseStamp::kCurrentRelease;
}

/// The same.
bool takeIn(bool silent) {
    refreshTiledViewportList();
    duc_reset();
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (!project) {
        return false;
    }
    // Set before loading, so a drawing whose load fails is not tried again by takeInDrawingIfNew.
    findDatabaseRecord()->takenIn = true;
    followWorkingDrawing();

    const bool hasConverted = loadAndConvert(*project, silent);
    noteMarksAtOpen();
    // A host without the product may have divided the tiles.
    replaceMainViewportIfGone(*project);
    return hasConverted;
}

}  // namespace

void takeInOpenedDrawing(bool silent) {
    takeIn(silent);
}

void takeInRestoredProject() {
    if (ZIRNProject* project = ZIRNProject::ofDatabase()) {
        // Counted before the project data is taken, so takeInUndoneParts compares against the
        // state at the restore.
        findDatabaseRecord()->stepsWithoutProject =
            acdbWorkingDatabase()->undoHistory().recordCount();
        takeProjectDataAside(*project);
    }
}

void takeInUndoneParts() {
    const DatabaseRecord* record = findDatabaseRecord();
    // With as many, the step that has restored the project may be taken back, and a group with it.
    if (record && record->stepsWithoutProject &&
        acdbWorkingDatabase()->undoHistory().recordCount() <= *record->stepsWithoutProject) {
        // With 12 steps noted at the restore, an undo down to 12 or fewer gets here, while 13
        // leaves the parts alone.
        takeProjectDataAside(*record->project);
    }
}

void takeInDrawingIfNew() {
    const DatabaseRecord* record = findDatabaseRecord();
    if (!record || record->takenIn) {
        return;
    }
    // As after an open, this is no change of the user's, and no U may take a conversion back.
    AcDbDatabase& database = *acdbWorkingDatabase();
    UndoHistory& history = database.undoHistory();
    const UnaskedChange unasked(database);
    if (takeIn(/*silent=*/false)) {
        // The setting keeps its value; the call is made for its effect on the history, which ends
        // here once something was converted.
        history.setEnabled(history.isEnabled());
    }
}
