/*
 * Carries the main viewport's options across a host command that rearranges viewports.
 * commandWillStart must run first and copies them while the tiles are still as they were;
 * commandEnded then prunes the records and, if the main one is lost, gives the copy to the current
 * tile. The two calls share hadMainViewport_ and mainOptions_, which stay as they are until the
 * next matching command starts.
 */
#include "shell/events/viewport_command_state.h"

#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

bool arrangesTiles(std::string_view command) {
    return command == "VPORTS" || command == "-VPORTS" || command == "+VPORTS" ||
           command == "VIEWPORTS";
}

bool changesViewports(std::string_view command) {
    return arrangesTiles(command) || command == "MVIEW" || command == "MVSETUP" ||
           command == "SOLVIEW";
}

int currentRecordMadeIfMissing(ZIRNProject& project) {
    return getCurrentViewportRecord(/*follow=*/false, /*create=*/true, &project);
}

/// Under the old number if that is free, so that the hide models still belong to it.
void makeLastTileTheMainViewport(ZIRNProject& project) {
    ViewportOptions options;
    getMainViewportOptions(options, &project);
    const int oldNumber = project.mainViewportNumber();

    // The options must be read before this, since pruning may drop the record that holds them.
    pruneViewportRecords(/*refresh=*/false, &project);
    setCurrentViewportOptions(options, &project);
    const int newNumber = currentRecordMadeIfMissing(project);
    const bool renumbered = renumberViewportRecord(newNumber, oldNumber, &project);
    project.setMainViewportNumber(renumbered ? oldNumber : newNumber);
}

}  // namespace

void ViewportCommandState::commandWillStart(ZIRNProject& project, std::string_view command) {
    if (!changesViewports(command)) {
        return;
    }
    // For MVIEW, MVSETUP and SOLVIEW this yields false without reading the options, so a copy left
    // by an earlier VPORTS is not used when they end.
    hadMainViewport_ = arrangesTiles(command) && isModelSpaceActive() &&
                       getMainViewportOptions(mainOptions_, &project);
}

void ViewportCommandState::commandEnded(ZIRNProject& project, std::string_view command) const {
    if (!changesViewports(command)) {
        return;
    }
    if (isModelSpaceActive()) {
        refreshTiledViewportList();
        followTiles(project);
    } else {
        pruneViewportRecords(/*refresh=*/false, &project);
    }
}

void ViewportCommandState::followTiles(ZIRNProject& project) const {
    if (hadMainViewport_ && countTiledViewports() == 1) {
        makeLastTileTheMainViewport(project);
    } else {
        pruneViewportRecords(/*refresh=*/true, &project);
    }

    if (hadMainViewport_ && project.mainViewportNumber() <= 0) {
        const int number = currentRecordMadeIfMissing(project);
        project.setMainViewportNumber(number);
        // Without a record there is no number to put the options under.
        if (number > 0) {
            setViewportOptionsByNumber(number, mainOptions_, &project);
        }
        refreshProductGraphics(/*reloadXrefs=*/false);
    }
}
