/*
 * Keeps the part dialog going across the actions a user starts from it. Each round shows the
 * dialog, carries out the action its code stands for, and copies the results from the part back
 * into the record for the next round; a code that is no action ends the loop. The whole session
 * lies in one transaction, and a box resize has its own inside it, so that a refused resize is
 * undone without losing earlier actions.
 */
#include "editing/properties/part_dialog.h"

#include <array>
#include <optional>

#include "drawing/coordinates/user_coordinates.h"
#include "editing/properties/design_change.h"
#include "editing/properties/index_command.h"
#include "editing/properties/record_edit.h"
#include "editing/repair/network_check.h"
#include "editing/stretch_operation.h"
#include "pathway/box/box.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/zor/messages.h"
#include "store/transaction.h"

namespace {

// Codirectional is stricter than parallel: a view direction of (0, 0, -1) is no plan view.
bool isPlanView() {
    constexpr AcGeTol kFromAbove(1e-4);
    return viewDirection().isCodirectionalTo(AcGeVector3d::kZAxis, kFromAbove);
}

bool movePartFromDialog(AcDbObjectId id) {
    return ZirncStretch(/*askElevation=*/true, 0).start(id);
}

bool resize(ZIRNPathwayBox& box, const dwptype& record) {
    NetworkCheck check(NetworkCheck::Runs::kKeepDirection);
    check.watch(box);
    // The record's floats must not round a dimension that the user has left alone.
    const PartDwp present(box, RecordMode::kGeneral);
    constexpr std::array kSetters = {&ZIRNPathwayBox::setLength, &ZIRNPathwayBox::setWidth,
                                     &ZIRNPathwayBox::setHeight};
    for (std::size_t index = 0; index < kSetters.size(); ++index) {
        // Both records went through the same rounding. A length of 600.1 reads as about 600.09998
        // in either, so it compares equal and the box keeps its exact value.
        if (record.dimensions[index] != present.dimensions[index]) {
            (box.*kSetters[index])(record.dimensions[index]);
        }
    }
    // The order matters: the ports are tested against the new body, and the network is settled
    // only when they fit. A true answer from settle means failure.
    return box.redimension() && box.portsFitBox() && !check.settle();
}

bool applyBoxDimensions(const dwptype& record, AcDbObjectId id) {
    Transaction transaction;
    if (auto* box = writeLive<ZIRNPathwayBox>(id); box && resize(*box, record)) {
        transaction.commit();
        return true;
    }
    // Reached without a commit, so the setters that already ran are undone on return. A box that
    // cannot be written ends here too.
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, "New dimensions can't fit correctly!");
    return false;
}

/// What an action may have changed, or refused. What the user has entered elsewhere stays.
void takeOutcomeOfAction(dwptype& record, AcDbObjectId id) {
    const AcDbObjectPointer<ZIRNPathwayObject> part{id};
    if (!part) {
        return;
    }
    const PartDwp now = recordForDialog(*part);
    record.position = now.position;
    record.roomCode = now.roomCode;
    record.roomName = now.roomName;
    record.dimensions = now.dimensions;
    record.dn = now.dn;
    record.innerDiameter = now.innerDiameter;
    record.outerDiameter = now.outerDiameter;
    record.serieKey = now.serieKey;
    record.serieSet = now.serieSet;
    record.serieName = now.serieName;
    // For other parts, the size and product in the record may be a choice that the user has made
    // but not yet confirmed, and it must survive the action.
    if (record.filledBySegment) {
        record.size = now.size;
        record.lockFlags = now.lockFlags;
        record.productCode = now.productCode;
        record.productKey = now.productKey;
        record.shownProductCode = now.shownProductCode;
        record.serieId = now.serieId;
    }
}

/// Whether the action has changed the part; nothing for a code that is no action.
std::optional<bool> carryOut(int code, dwptype& record, AcDbObjectId id,
                             RunningIndexCommand& index) {
    switch (code) {
        case PartDialogCode::kSize:
            return changeSizeAndSeries(record, id);
        case PartDialogCode::kInsulation:
            return changeInsulationSeries(record, id);
        case PartDialogCode::kMove:
            return movePartFromDialog(id);
        case PartDialogCode::kApplyDimensions:
            return applyBoxDimensions(record, id);
        case PartDialogCode::kRunningIndex:
            return index.editRunningIndex(record, id);
        default:
            // Unlike false, which shows the dialog again, this ends the loop and hands the code to
            // the caller.
            return std::nullopt;
    }
}

}  // namespace

int runPartDialog(dwptype& record, AcDbObjectId id, bool inXref, bool reopened) {
    Transaction transaction;
    // Declared after the transaction and so destroyed before it: on a cancel the index command is
    // aborted first, then the transaction.
    RunningIndexCommand index;
    PartDialog dialog(adsw_acadMainWnd(), record, !inXref);
    const bool inPlan = isPlanView();
    bool isChanged = reopened;
    for (;;) {
        const int code = dialog.show(isChanged, inPlan);
        if (const std::optional<bool> hasChanged = carryOut(code, record, id, index)) {
            isChanged = isChanged || *hasChanged;
            takeOutcomeOfAction(record, id);
            continue;
        }
        if (code != PartDialogCode::kCancelled) {
            index.end();
            transaction.commit();
        }
        return code;
    }
}
