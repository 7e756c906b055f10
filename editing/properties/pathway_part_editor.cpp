// The editor of ordinary pathway parts: what each kind takes from the part dialog.

#include <cstdint>

#include "drawing/coordinates/floor_frame.h"
#include "editing/properties/part_dialog.h"
#include "editing/properties/part_editors.h"
#include "editing/properties/record_edit.h"
#include "editing/repair/network_check.h"
#include "parts/part_classify.h"
#include "parts/warning_dialog.h"
#include "parts/warnings.h"
#include "pathway/device/device.h"
#include "pathway/device/device_refit.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/runs_to_ports.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zpk/zpk124.h"
#include "store/transaction.h"

namespace {

constexpr int kRunNotAdaptedMessage = 20398;

// Writes the confirmed entries into one part and tries to keep its runs connected. It is built
// before the first change and serves one call of write; the network check starts watching in the
// constructor for that reason. The part and the edit are held by reference and must outlive it.
class PathwayPartWriter {
public:
    PathwayPartWriter(ZIRNPathwayObject& part, const RecordEdit& edit)
        : part_(part), edit_(edit), record_(edit.edited) {
        check_.watch(part);
        // Another product or collar moves the body of a terminal, and is written in any case.
        check_.labels().note(part);
        check_.labels().leaveLocked();
    }

    /// False when a run could not follow the part, which has its new values all the same.
    bool write() {
        edit_.writeTexts(part_);
        auto* device = ZIRNPathwayDevice::cast(&part_);
        if (device && PartClassify::isAirDevice(*device)) {
            writeAirDevice(*device);
        } else if (auto* node = ZIRNPathwayFlowNode::cast(&part_)) {
            writeFlowNode(*node);
        }
        // Runs whichever branch above was taken.
        writeByTypeLetter();
        // The dialog offers each of these only to the kinds that have it.
        edit_.writeSizingFlow(part_);
        edit_.writePressureDrop(part_);
        writeSetting();
        writeFlag(PathwayFlag::kPercentageSet);
        writeFlag(PathwayFlag::kZoneValvePartner);
        if (part_.hasProductCode()) {
            part_.productChanged();
        }
        return runsFollow_;
    }

private:
    void writeAirDevice(ZIRNPathwayDevice& device) {
        const bool hasNewCollar = edit_.changed(&dwptype::collarLength);
        if (!edit_.productChanged() && !hasNewCollar) {
            return;
        }
        // The record and the port are taken before the product is written, since the fit and the
        // return to the seat need the old state.
        const PartDwp before = recordWithModel(device);
        const AcGePoint3d portBefore = device.getPort(0, true).point;
        if (edit_.productChanged()) {
            // The shape is worked out in a copy, as the record is constant here.
            auto shape = record_.shape;
            zpk_shapeFromSize(shape, record_.shapeCount, record_.size);
            device.setShape(shape.first(record_.shapeCount));
            writeProduct();
            if (device.variables().exists(Var::kCollarDiameter)) {
                device.refreshCollarDiameter();
            }
        }
        device.setCollarLength(record_.collarLength);
        device.productChanged();

        if (device.isSegmentMounted()) {
            // A device mounted in a segment goes back to its seat by its old port; no connection
            // fit is made for it.
            returnToSeat(device, portBefore);
        } else {
            // Adjusting would put the old length back in place of the one that was entered.
            runsFollow_ = DeviceConnectionFit(before, recordWithModel(device))
                              .apply(&device, getModelFrames(before, PartSpace::kWorld),
                                     /*adjustCollar=*/!hasNewCollar, /*keepPort=*/true,
                                     /*checkAlignment=*/true) >= 0;
        }
        // This refit does not refuse by itself, so the network check alone decides whether the new
        // dimensions stay.
        refit([&] {
            device.redimension();
            return true;
        });
    }

    /// Where the network would not stay whole, the part is not fitted, and its runs keep their
    /// ends.
    template <class Refit>
    void refit(Refit refit) {
        // An inner transaction limits what is undone to the refit; the product and collar written
        // before it remain.
        Transaction transaction;
        // A refit that answers false is still committed as far as it got, while a check that
        // reports trouble returns without a commit. Both set runsFollow_ to false and nothing here
        // sets it back, so an earlier failed fit is not forgotten.
        if (!refit()) {
            runsFollow_ = false;
        } else if (check_.settle()) {
            runsFollow_ = false;
            return;
        }
        transaction.commit();
    }

    void writeFlowNode(ZIRNPathwayFlowNode& node) const {
        if (edit_.changed(&dwptype::value4001)) {
            node.writableVariables().set(Var::kWaterFlow1, record_.value4001);
        }
        if (edit_.changed(&dwptype::value4002)) {
            node.writableVariables().set(Var::kWaterFlow2, record_.value4002);
        }
        if (edit_.changed(&dwptype::nodeFlow)) {
            node.setFlow(record_.nodeFlow);
        }
        if (edit_.changed(&dwptype::nodeId)) {
            node.setNodeId(record_.nodeId);
        }
    }

    void writeByTypeLetter() {
        const char type = part_.partType();
        if (duc_hasValveFields(type)) {
            writeValve();
        } else if (type == PartType::kPipeEquipment) {
            writePipeEquipment();
        } else if (type == PartType::kSewerDevice && edit_.changed(&dwptype::sizingFlow)) {
            part_.writableVariables().set(Var::kWaterFlow1, record_.sizingFlow);
        } else if (type == PartType::kAccessPanel && edit_.productChanged()) {
            writeProduct();
        }
    }

    void writeValve() {
        if (edit_.changed(&dwptype::lockFlags)) {
            // Only the low eight bits reach the part: a value of 260 would arrive as 4.
            part_.setLockFlags(static_cast<std::uint8_t>(record_.lockFlags));
        }
        if (edit_.productChanged()) {
            // Shape and product come before redimension, and the runs are moved last, because they
            // have to meet the ports of the new body.
            part_.setShape(record_.shape.first(record_.shapeCount));
            writeProduct();
            part_.redimension();
            refit([&] { return bringRunsToPorts(part_); });
        }
    }

    void writePipeEquipment() const {
        if (edit_.changed(&dwptype::heatingPower)) {
            part_.writableVariables().set(Var::kPower, record_.heatingPower);
        }
        if (!edit_.changed(&dwptype::value4013, &dwptype::value4013Set)) {
            return;
        }
        // The set flag tells a missing value from zero: when it is off the variable is erased, not
        // written as 0.
        if (record_.value4013Set) {
            part_.writableVariables().set(Var::kResult4013, record_.value4013);
        } else {
            part_.writableVariables().erase(Var::kResult4013);
        }
    }

    // Leaves the shape alone: air devices and valves have theirs set by the caller beforehand.
    void writeProduct() const {
        part_.setProductKey(record_.productKey.str());
        part_.setShownProductCode(record_.shownProductCode.str());
        part_.setDuctSize(record_.size);
        part_.productChanged();
        part_.dropCachedGeometry();
    }

    void writeSetting() const {
        if (edit_.changed(&dwptype::settingValue, &dwptype::settingSet)) {
            part_.setPercentValue(record_.settingSet ? record_.settingValue
                                                     : ZIRNPathwayDevice::kNoSetting);
        }
    }

    void writeFlag(std::uint16_t flag) const {
        // Written whether or not the flag has changed. With a flag of 4, record flags of 5 set it
        // and record flags of 3 clear it.
        if ((record_.flags & flag) != 0) {
            part_.addFlags(flag);
        } else {
            part_.clearFlags(flag);
        }
    }

    ZIRNPathwayObject& part_;
    const RecordEdit& edit_;
    const dwptype& record_;
    NetworkCheck check_{NetworkCheck::Runs::kKeepDirection};
    bool runsFollow_ = true;
};

}  // namespace

EditOutcome editPathwayPartProperties(const PartDwp& record, AcDbObjectId id, bool inXref,
                                      bool reopened) {
    RecordEdit edit(record);
    const int code = runPartDialog(edit.edited, id, inXref, reopened);
    if (code == PartDialogCode::kCancelled) {
        return EditOutcome::kCancelled;
    }
    // In an external reference, or when writeLive gives no part, nothing is written, yet the
    // outcome is still confirmed or custom.
    if (auto* part = inXref ? nullptr : writeLive<ZIRNPathwayObject>(id)) {
        duc_reset();
        // The new values stay in the part when this answers false. The user gets a warning that a
        // run was not adapted, and the edit does not count as failed.
        if (!PathwayPartWriter(*part, edit).write()) {
            addWarning(WarningType::kPart, kRunNotAdaptedMessage, toFloorPoint(part->position()),
                       id);
            showWarnings();
        }
    }
    // By now the entries are written, so a custom function that follows finds them in the part.
    return code == PartDialogCode::kCustom ? EditOutcome::kCustomProperties
                                           : EditOutcome::kConfirmed;
}
