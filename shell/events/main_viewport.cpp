/*
 * Keeps the project's viewport records in step with the tiles of model space, and finds a
 * successor for the main viewport when its own record is dropped. Both entry points reach
 * followTiles through changeAside, so the work runs inside an UnaskedChange and is stored before
 * that ends. followTiles copies the main options first, prunes afterwards, and puts the copy under
 * whichever number is the main one in the end. When a command ends in a layout, the records are
 * pruned and the tiles are left alone.
 */
#include "shell/events/main_viewport.h"

#include "gs/hide/hide_model_store.h"
#include "platform/host/database/unasked_change.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

bool changesViewports(std::string_view command) {
    return command == "VPORTS" || command == "-VPORTS" || command == "+VPORTS" ||
           command == "VIEWPORTS" || command == "MVIEW" || command == "MVSETUP" ||
           command == "SOLVIEW";
}

int currentRecordMadeIfMissing(ZIRNProject& project) {
    return getCurrentViewportRecord(/*follow=*/false, /*create=*/true, &project);
}

/// Under the old number if that is free, so that the hide models still belong to it.
void makeLastTileTheMainViewport(ZIRNProject& project, const ViewportOptions& options) {
    const int oldNumber = project.mainViewportNumber();
    // The old number is read before this, because pruning may drop the main record. Renumbering
    // comes after it, when that number may be free. With old number 3 and current record 5, the
    // main viewport ends as 3, or as 5 if 3 is still taken.
    pruneViewportRecords(/*refresh=*/false, &project);
    setCurrentViewportOptions(options, &project);
    const int newNumber = currentRecordMadeIfMissing(project);
    const bool renumbered = renumberViewportRecord(newNumber, oldNumber, &project);
    project.setMainViewportNumber(renumbered ? oldNumber : newNumber);
}

void followTiles(ZIRNProject& project) {
    ViewportOptions mainOptions;
    const bool hadMainViewport = getMainViewportOptions(mainOptions, &project);
    if (hadMainViewport && countTiledViewports() == 1) {
        makeLastTileTheMainViewport(project, mainOptions);
    } else {
        pruneViewportRecords(/*refresh=*/true, &project);
    }

    if (hadMainViewport && project.mainViewportNumber() <= 0) {
        const int number = currentRecordMadeIfMissing(project);
        ViewportOptions ownOptions;
        getViewportOptionsByNumber(number, ownOptions, /*follow=*/false, &project);
        // Hide models kept under this number belong to the tile's own options, so they are dropped
        // when the main options differ in more than the follow setting.
        if (!viewportOptionsEqual(ownOptions, mainOptions, /*ignoreFollow=*/true)) {
            project.hideModelStore().forgetViewport(number);
        }
        project.setMainViewportNumber(number);
        setViewportOptionsByNumber(number, mainOptions, &project);
        refreshProductGraphics(/*reloadXrefs=*/false);
    }
}

/// Stored at once, since the next command may be a step of the user's.
template <class Change>
void changeAside(ZIRNProject& project, Change change) {
    const UnaskedChange unasked(*acdbWorkingDatabase());
    change(project);
    project.storeChanges();
}

}  // namespace

void followViewportCommand(ZIRNProject& project, std::string_view command) {
    if (!changesViewports(command)) {
        return;
    }
    changeAside(project, [](ZIRNProject& changed) {
        if (isModelSpaceActive()) {
            refreshTiledViewportList();
            followTiles(changed);
        } else {
            pruneViewportRecords(/*refresh=*/false, &changed);
        }
    });
}

void replaceMainViewportIfGone(ZIRNProject& project) {
    if (isModelSpaceActive() && isMainViewportGone(&project)) {
        changeAside(project, followTiles);
    }
}
