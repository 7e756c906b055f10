/*
 * Lets the user edit the options of the current viewport and brings project and display into line
 * with the answer. The project is loaded and the options are read before the dialog opens, so that
 * old and new can be compared afterwards. On confirmation the new options are set and the project
 * is stored before the display is renewed, and a viewport that has become the main one is entered
 * last. Cancelling leaves before any option is set.
 */
#include "editing/viewport_preferences.h"

#include "annotations/section/section_boundaries.h"
#include "editing/dialogs/viewport_options_dialog.h"
#include "editing/hide/hide_reset.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/viewports.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

namespace {

constexpr int kNoMainViewport = 0;

bool presentationsDiffer(const za2optionstype& first, const za2optionstype& second) {
    return first.ductPresentation != second.ductPresentation ||
           first.pipePresentation != second.pipePresentation;
}

void showChangedOptions(const ViewportOptions& before, const ViewportOptions& after) {
    // Any difference in the options drops the hidden lines, while the costlier refresh below waits
    // for a changed duct or pipe presentation.
    if (!viewportOptionsEqual(before, after, /*ignoreFollow=*/false)) {
        forgetHiddenLines(getCurrentViewportRecord(/*follow=*/false, /*create=*/false),
                          /*sectionParts=*/true);
    }
    setSectionBoundaryDrawState(after.main.drawSectionMarkBoundary != 0);
    if (presentationsDiffer(before.main, after.main)) {
        refreshProductGraphics(/*reloadXrefs=*/true);
    }
    // This comes after the boundary state and the graphics have been set, so that the new picture
    // shows both. It runs even when the options are equal.
    regenerate();
}

}  // namespace

bool prepareViewportOptions(ZIRNProject& project) {
    if (!requireViewportSelected(/*showMessage=*/true)) {
        return false;
    }
    project.loadFromDrawing();
    acedVports2VportTableRecords();
    // The main viewport is determined only for a drawing that belongs to a project, which is asked
    // after loading.
    if (!project.isNotInProject()) {
        project.determineMainViewport();
    }
    return true;
}

void editViewportOptions(ZIRNProject& project, int initialTab) {
    if (!prepareViewportOptions(project)) {
        return;
    }
    ViewportOptions before;
    getCurrentViewportOptions(before, /*follow=*/false, &project);
    const bool wasMain = isCurrentMainViewport(&project);

    CViewPortOptionsDlg dialog(adsw_acadMainWnd(), &before, wasMain, isModelSpaceActive(),
                               /*withHideOptions=*/true, project.isNotInProject(), initialTab);
    if (dialog.doModalById(CViewPortOptionsDlg::kTemplateId) != IDOK) {
        return;
    }
    ViewportOptions after;
    dialog.getOptions(&after);

    // When the viewport was the main one and stays so, or was not and is not now, neither this
    // branch nor the last one runs.
    if (wasMain && !dialog.isMainViewport()) {
        project.setMainViewportNumber(kNoMainViewport);
    }
    setCurrentViewportOptions(after, &project);
    project.storeToDrawing(/*create=*/false);
    showChangedOptions(before, after);

    if (dialog.isMainViewport() && !wasMain) {
        // Here the record may be created, as the main viewport needs a number to be known by. The
        // graphics are refreshed again because the first refresh ran before this number was set.
        project.setMainViewportNumber(
            getCurrentViewportRecord(/*follow=*/false, /*create=*/true, &project));
        refreshProductGraphics(/*reloadXrefs=*/true);
    }
}
