#include "sections/section_update.h"

#include <memory>
#include <utility>

#include "annotations/section/section.h"
#include "drawing/modules/optional_modules.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/search_context.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/section_dialogs.h"
#include "sections/section_updater.h"
#include "store/transaction.h"

ZIRNSectionUpdateEx::ZIRNSectionUpdateEx(SectionPartLayers partLayers) {
    partLayers_ = std::move(partLayers);
}

int ZIRNSectionUpdateEx::update() {
    setJig(std::make_unique<ZIRNCopyJig>());
    jig().setPrompts(u"##Select ZIRNSection: ", {});
    sectionId_ = pickEntity(*newSectionSearchContext());
    if (askAndUpdate() == SectionOutcome::kDone && !isPolygon_) {
        runHidePass();
    }
    return 0;
}

SectionOutcome ZIRNSectionUpdateEx::updateById(AcDbObjectId sectionId) {
    sectionId_ = sectionId;
    const SectionOutcome outcome = askAndUpdate();
    if (outcome == SectionOutcome::kDone) {
        runHidePass();
    }
    return outcome;
}

SectionOutcome ZIRNSectionUpdateEx::askAndUpdate() {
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
        actrWrite<ZIRNSection>(sectionId_)->setOptions(options_);
        SectionUpdater updater(sectionId_, how, partLayers_);
        const SectionOutcome outcome = updater.run();
        if (outcome != SectionOutcome::kRefused) {
            transaction.commit();
        }
        partIds_ = updater.partIds();
        isPolygon_ = how.updateFromMark && updater.isPolygon();
        return outcome;
    } catch (const CannotChange&) {
        return refuseAtLock();
    }
}
