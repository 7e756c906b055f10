/*
 * Takes one section from the dialog to the closing messages. Picking and calling by id differ in
 * how they set `sectionId_` and in the hide pass; both then run `askAndUpdate`, where the options,
 * the updater's work and the hide pass share one transaction and so stand or fall together.
 */
#include "sections/section_update.h"

#include <memory>
#include <utility>

#include "annotations/section/section.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/search_context.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/section_dialogs.h"
#include "sections/section_updater.h"
#include "store/transaction.h"

namespace {

void tellLostLabels(int count) {
    if (count > 0) {
        printMessage("\n%s\n", formatText(TextId::kLabelsWentWithObjects.text(), count));
    }
}

/// Where the mark was left on a sheet, the section shows that.
void tellWayBackToPlan(const ustr& plan) {
    if (!plan.empty()) {
        printMessage("\n%s\n", formatText(TextId::kEraseMarkOnSheet.text(), plan));
    }
}

}  // namespace

ZIRNSectionUpdateEx::ZIRNSectionUpdateEx(SectionPartLayers partLayers) {
    partLayers_ = std::move(partLayers);
}

int ZIRNSectionUpdateEx::update() {
    setJig(std::make_unique<ZIRNCopyJig>());
    jig().setPrompts(u"##Select ZIRNSection: ", {});
    sectionId_ = pickEntity(*newSectionSearchContext());
    // The outcome is dropped here. A null id cannot be opened and ends as refused, before the
    // dialog.
    askAndUpdate(/*hidesInPolygons=*/false);
    return 0;
}

SectionOutcome ZIRNSectionUpdateEx::updateById(AcDbObjectId sectionId) {
    sectionId_ = sectionId;
    return askAndUpdate(/*hidesInPolygons=*/true);
}

SectionOutcome ZIRNSectionUpdateEx::askAndUpdate(bool hidesInPolygons) {
    // Opened for writing although it is just read, so that a locked layer shows before the user
    // fills in the dialog. The section is closed again at the end of this statement.
    if (const AcDbObjectPointer<ZIRNSection> section{sectionId_, AcDb::kForWrite}) {
        options_ = section->getOptions();
    } else {
        return section.openStatus() == Acad::eOnLockedLayer ? refuseAtLock()
                                                            : SectionOutcome::kRefused;
    }
    bindOptionalModules();
    SectionUpdateOptions how;
    if (ser_updateSectionDialog(adsw_acadMainWnd(), options_, how, !qmeInterface().isLoaded()) !=
        SectionDialog::kOk) {
        return SectionOutcome::kCancelled;
    }

    try {
        Transaction transaction;
        // Must come before the run, since a rebuild reads its filter flags from the section's
        // options.
        actrWrite<ZIRNSection>(sectionId_)->setOptions(options_);
        SectionUpdater updater(sectionId_, how, partLayers_);
        const SectionOutcome outcome = updater.run();
        partIds_ = updater.partIds();
        const bool isPolygon = how.updateFromMark && updater.isPolygon();
        // A picked polygon section updated from its mark skips the hide pass; by id it gets one.
        // An empty section has none either.
        if (outcome == SectionOutcome::kDone && (hidesInPolygons || !isPolygon) && !runHidePass()) {
            // Leaves without a commit, which also takes back what the updater has committed within
            // this transaction.
            return told(SectionOutcome::kFailed);
        }
        // An empty or cancelled run commits too, so the confirmed options stay.
        if (outcome != SectionOutcome::kRefused && outcome != SectionOutcome::kFailed) {
            transaction.commit();
        }
        told(outcome);
        tellLostLabels(updater.lostLabelCount());
        tellWayBackToPlan(updater.fileWithoutOwnMark());
        return outcome;
    } catch (const CannotChange&) {
        return refuseAtLock();
    }
}
