// The editors of external connectors, manifolds, radiators and accessories.

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>
#include <vector>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/text_ids.h"
#include "editing/dialogs/manifold_dialog.h"
#include "editing/properties/index_command.h"
#include "editing/properties/part_dialog.h"
#include "editing/properties/part_editors.h"
#include "editing/properties/record_edit.h"
#include "editing/radiator/radiator_sizing.h"
#include "parts/warnings.h"
#include "pathway/connector/connector.h"
#include "pathway/connector/manifold_ports.h"
#include "pathway/device/device.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/pipe/radiator_dialog.h"
#include "platform/records/external_function.h"
#include "store/transaction.h"

namespace {

constexpr int kPipesNotAdaptedMessage = 13077;

// External connectors.

void writeSoundBlock(ZIRNPathwayObject& part, BytesVariable variable,
                     const std::vector<float>& levels) {
    if (levels.empty()) {
        part.writableVariables().erase(variable);
    } else {
        part.writableVariables().setRecords(variable, levels);
    }
}

/// The dialog offers each value only to the functions that have it.
void writeExternalConnector(ZIRNPathwayObject& part, const RecordEdit& edit) {
    const dwptype& record = edit.edited;
    edit.writeTexts(part);
    edit.writePressureDrop(part);
    edit.writeSizingFlow(part);
    if (edit.changed(&dwptype::value4001)) {
        part.writableVariables().set(Var::kWaterFlow1, record.value4001);
    }
    // For functions other than the terminal device, a new flow marks the pressure drop as set just
    // as a new pressure drop does: changing sizingFlow alone is enough.
    if (record.externalFunction != ExternalFunction::kTerminalDevice &&
        edit.changed(&dwptype::userPressureDrop, &dwptype::sizingFlow, &dwptype::value4001)) {
        part.addFlags(PathwayFlag::kPressureDropSet);
    }
    // The length is compared along with the block, because a list can get shorter without a byte
    // of the block changing: dropping the last of eight levels may only turn 8 into 7. A length of
    // 0 gives an empty list, and writeSoundBlock() then erases the variable.
    if (edit.changed(&dwptype::soundBlock1, &dwptype::soundBlock1Length)) {
        writeSoundBlock(part, Var::kSoundAttenuation,
                        record.soundBlock1.first(record.soundBlock1Length));
    }
    if (edit.changed(&dwptype::soundBlock2, &dwptype::soundBlock2Length)) {
        writeSoundBlock(part, Var::kSoundGeneration,
                        record.soundBlock2.first(record.soundBlock2Length));
    }
    if (edit.changed(&dwptype::soundBlock3, &dwptype::soundBlock3Length)) {
        writeSoundBlock(part, Var::kFanSoundGeneration,
                        record.soundBlock3.first(record.soundBlock3Length));
    }
}

// Manifolds.

/// Connected ports stay as they are, with their pipes; the free ones take their new places.
void reshapeManifold(ZIRNPathwayConnector& connector, const Manifold& manifold) {
    PortArray present;
    connector.getConnectionInfos(present);
    PortArray ports = portsOfManifold(manifold, connector);
    for (int index = 0; index < present.count(); ++index) {
        if (present[index].connectedId().isNull()) {
            continue;
        }
        // Ports are matched by index. With connections at 0 and 4 and a new shape of three ports,
        // port 0 goes back to its place and port 4, which has none, is appended as the fourth.
        // Later indexes stay at or past the growing count, so an appended port is not overwritten.
        if (index < ports.count()) {
            ports[index] = present[index];
        } else {
            ports.append(present[index]);
        }
    }
    // The shape is set before the connections are rebuilt, and the cached geometry goes last, when
    // both are new.
    connector.setShape(manifold.toShape());
    connector.rebuildConnections(ports);
    connector.dropCachedGeometry();
}

// Radiators.

/// The user's X axis as it is seen in plan; the world's when it stands upright.
AcGeVector3d levelUserXAxis() {
    AcGeVector3d axis = AcGeVector3d::kXAxis;
    ucsToWcsVector(axis);
    // Keeps the heading alone: (0.6, 0, 0.8) becomes (0.6, 0, 0) and is returned as (1, 0, 0). An
    // upright axis has nothing left here that could be normalised.
    axis.z = 0;
    return axis.isZeroLength() ? AcGeVector3d::kXAxis : axis.normal();
}

/// X direction and up direction, by quarter turns in the upright plane of the user's X axis.
std::pair<AcGeVector3d, AcGeVector3d> axesOfVariant(int variant) {
    const AcGeVector3d along = levelUserXAxis();
    const std::array<AcGeVector3d, 4> turn = {along, AcGeVector3d::kZAxis, -along,
                                              -AcGeVector3d::kZAxis};
    // `variant` must be 0 to 3, as the index is not checked; the caller has sorted out kNoVariant.
    // Variant 0 gives the axis and up, variant 1 up and the reversed axis. For 3 the remainder
    // wraps round, which gives down and the axis itself.
    return {turn[variant], turn[(variant + 1) % turn.size()]};
}

/// Clears the valve's setting, which the calculation has found for the radiator as it was.
void applyRadiatorParameters(ZIRNPathwayDevice& radiator, const RecordEdit& edit, int variant) {
    const dwptype& record = edit.edited;
    const std::vector<std::int16_t> shape = record.shape.first(record.shapeCount);
    const bool isNewProduct = edit.changed(&dwptype::productKey);
    const auto [xDirection, direction] =
        variant == RadiatorDialog::kNoVariant
            ? std::pair(radiator.getXDirection(), radiator.direction())
            : axesOfVariant(variant);
    // applyParameters() gets the full set at once, so position, system and the unchanged texts are
    // read back from the radiator itself.
    radiator.applyParameters({
        .position = radiator.position(),
        .xDirection = xDirection,
        .direction = direction,
        .partType = PartType::kRadiator,
        .shape = {shape.begin(), shape.end()},
        .sizingFlow = record.sizingFlow,
        .size = record.size,
        .systemId = radiator.systemId(),
        .heatingPower = record.heatingPower,
        .productKey = isNewProduct ? astr(record.productKey.str()) : radiator.productKey(),
        .productCode = radiator.getProductCode(),
        .shownProductCode =
            isNewProduct ? ustr(record.shownProductCode.str()) : radiator.shownProductCode(),
        .serieId = radiator.serieId(),
        .lookupCode = edit.changed(&dwptype::lookupCode) ? astr(record.lookupCode.str())
                                                         : radiator.getProductLookupCode(),
        .productId = edit.changed(&dwptype::productId) ? ustr(record.productId.str())
                                                       : radiator.getProductId(),
        .thirdProductText = edit.changed(&dwptype::thirdProductText)
                                ? ustr(record.thirdProductText.str())
                                : radiator.getThirdProductText(),
    });
    // The product key must be in place before the shape is taken from the product.
    radiator.updateShapeFromProduct();
    radiator.productChanged();
    radiator.dropCachedGeometry();
}

// Runs the sizing from the shown record to the edited one. A ProductError, or a class derived from
// it such as RadiatorFrameError, turns into false; other exceptions pass through to the caller.
bool adaptPipes(AcDbObjectId radiator, const RecordEdit& edit) {
    try {
        return RadiatorSizing(radiator, edit.shown).run(edit.edited);
    } catch (const ProductError&) {
        return false;
    }
}

// Adapts the pipes first, while the radiator still has its old parameters, and then writes texts
// and parameters. If the pipes cannot follow a new product, a warning is left at the shown
// position and neither is written. A radiator that cannot be had for writing counts as confirmed,
// with nothing done.
EditOutcome writeRadiator(AcDbObjectId id, const RecordEdit& edit, int variant) {
    auto* radiator = writeLive<ZIRNPathwayDevice>(id);
    if (!radiator) {
        return EditOutcome::kConfirmed;
    }
    duc_reset();
    if (edit.productChanged() && !adaptPipes(id, edit)) {
        addWarning(WarningType::kPart, kPipesNotAdaptedMessage, edit.shown.position, id);
        return EditOutcome::kFailed;
    }
    edit.writeTexts(*radiator);
    // The variant comes beside the record, so a radiator that was only turned is caught by the
    // second test. It gets its new axes without its pipes being adapted.
    if (edit.productChanged() || variant != RadiatorDialog::kNoVariant ||
        edit.changed(&dwptype::sizingFlow, &dwptype::heatingPower, &dwptype::productId,
                     &dwptype::lookupCode, &dwptype::thirdProductText)) {
        applyRadiatorParameters(*radiator, edit, variant);
    }
    return EditOutcome::kConfirmed;
}

}  // namespace

EditOutcome editExternalConnectorProperties(const PartDwp& record, AcDbObjectId id, bool inXref) {
    RecordEdit edit(record);
    if (vyldlg_part_properties_extPartConnector(adsw_acadMainWnd(), edit.edited, !inXref) != IDOK) {
        return EditOutcome::kCancelled;
    }
    // A part in an xref is shown but not written; OK still returns kConfirmed.
    if (auto* part = inXref ? nullptr : writeLive<ZIRNPathwayObject>(id)) {
        writeExternalConnector(*part, edit);
    }
    return EditOutcome::kConfirmed;
}

EditOutcome editManifoldProperties(const PartDwp& record, AcDbObjectId id, bool inXref) {
    RecordEdit edit(record);
    ManifoldDlg dialog(edit.edited, !inXref);
    // Taken from the dialog before it runs, so that the later comparison sets two of its own
    // descriptions side by side. A difference between the record and the first description is then
    // not taken for the user's change.
    const ManifoldDescription shown = dialog.description();
    RunningIndexCommand index;
    int code = 0;
    // Changing the running index ends the dialog with a code of its own. The index is edited in
    // the record and the same dialog runs again, until it is left in another way.
    while ((code = dialog.run()) == ManifoldDlg::kChangeRunningIndex) {
        index.editRunningIndex(edit.edited, id);
    }
    if (code != IDOK) {
        return EditOutcome::kCancelled;
    }
    index.end();
    if (auto* connector = inXref ? nullptr : writeLive<ZIRNPathwayConnector>(id)) {
        edit.writeTexts(*connector);
        if (const Manifold manifold = dialog.description().toManifold();
            manifold.toShape() != shown.toManifold().toShape()) {
            reshapeManifold(*connector, manifold);
        }
    }
    return EditOutcome::kConfirmed;
}

EditOutcome editRadiatorProperties(const PartDwp& record, AcDbObjectId id, bool inXref) {
    RecordEdit edit(record);
    RadiatorDialog dialog(adsw_acadMainWnd(), edit.edited, !inXref);
    RunningIndexCommand index;
    int code = 0;
    while ((code = dialog.show()) == RadiatorDialog::kRunningIndex) {
        index.editRunningIndex(edit.edited, id);
    }
    if (code != RadiatorDialog::kOk) {
        return EditOutcome::kCancelled;
    }
    // Reached on OK only, also for a radiator in an xref; a cancelled dialog leaves before it.
    index.end();
    return inXref ? EditOutcome::kConfirmed : writeRadiator(id, edit, dialog.variant());
}

EditOutcome editAccessoryProperties(const PartDwp& record, AcDbObjectId id, bool inXref) {
    RecordEdit edit(record);
    // The default goes into the edited record alone, for the dialog to show; `shown` keeps the
    // empty text.
    if (record.serieId.empty()) {
        edit.edited.serieId = TextId::kCleaningCover.text();
    }
    if (runPartDialog(edit.edited, id, inXref) == PartDialogCode::kCancelled) {
        return EditOutcome::kCancelled;
    }
    if (auto* accessory = inXref ? nullptr : writeLive<ZIRNPart>(id)) {
        edit.writeTexts(*accessory);
    }
    return EditOutcome::kConfirmed;
}
