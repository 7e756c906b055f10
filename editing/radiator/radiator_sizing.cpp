/*
 * Measures on a second device, built from the new record, where the ports of a radiator will be,
 * brings the pipes there and then moves the radiator by the same vector. `run` fills both frames,
 * works out `moveVector_`, stretches the pipes, moves the radiator and last asks whether the
 * network is still whole. The pipes go while the radiator stands at its old place, with
 * `realFrame_` giving the old ports and `dummyFrame_` the new ones. The dummy is made before the
 * transaction is opened, and the destructor or the next run erases it. A return of false leaves
 * the transaction uncommitted, so the stretches made up to then are dropped.
 */
#include "editing/radiator/radiator_sizing.h"

#include <utility>

#include "drawing/appending.h"
#include "drawing/text/text_ids.h"
#include "editing/radiator/radiator_pipe_stretcher.h"
#include "editing/repair/network_check.h"
#include "editing/repair/refusal.h"
#include "parts/warnings.h"
#include "pathway/device/device.h"
#include "pathway/segment/grille_fix.h"
#include "pathway/segment/segment.h"
#include "platform/records/part_record.h"
#include "store/transaction.h"

namespace {

/// A port that moves by less has stayed.
constexpr double kLeastMove = 0.1;
/// A pipe does not follow a step, along its port or across it, that is no longer.
constexpr double kLeastStep = 1;
/// The cosine below which a pipe runs straight down beside its radiator, but for rounding.
constexpr double kRightAngle = 1e-6;

// Place, directions and system come from the radiator, and what depends on the product comes from
// the record. The shape takes just the first `shapeCount` entries of the record's array.
ZIRNPathwayDevice::Parameters dummyOf(const ZIRNPathwayDevice& radiator, const dwptype& record) {
    const auto shape = record.shape.first(record.shapeCount);
    return {.position = radiator.position(),
            .xDirection = radiator.getXDirection(),
            .direction = radiator.direction(),
            .partType = PartType::kRadiator,
            .shape = {shape.begin(), shape.end()},
            .sizingFlow = record.sizingFlow,
            .size = record.size,
            .systemId = radiator.systemId(),
            .heatingPower = record.heatingPower,
            .productKey = record.productKey.str(),
            .productCode = record.productCode.str(),
            .shownProductCode = record.shownProductCode.str(),
            .serieId = record.serieId.str()};
}

// Null is allowed for the radiator, so that callers can pass on what an open gave them; it ends in
// a `ProductError` with their own text.
void moveBy(ZIRNPathwayDevice* radiator, const AcGeVector3d& offset, const char* failure) {
    if (!radiator) {
        throw ProductError(failure);
    }
    radiator->setPosition(radiator->position() + offset);
    radiator->dropCachedGeometry();
}

// The heating flow port counts as the first one, whatever system the radiator has. Both frames are
// measured in this one way, so the difference of the two results is the way the dummy has to go.
AcGePoint3d cornerAtFirstPort(const RadiatorFrame& frame) {
    return closestPointToLineVectors(frame.bottomEdge(), frame.portPoint(SystemType::kHeatingFlow));
}

}  // namespace

RadiatorSizing::RadiatorSizing(AcDbObjectId deviceId, const dwptype& oldRecord)
    : deviceId_(deviceId),
      systemType_(oldRecord.systemType),
      hasPipes_(oldRecord.connectionCount > 0) {}

RadiatorSizing::~RadiatorSizing() {
    eraseDummy();
}

bool RadiatorSizing::run(const dwptype& newRecord) {
    using namespace SystemType;
    // Asked before the dummy is made, so that a radiator that cannot be changed costs nothing more
    // than the entry in the warning list.
    if (!writeLive<ZIRNPathwayDevice>(deviceId_)) {
        enterReason({deviceId_, TextId::kCannotChangeObject});
        return false;
    }
    initRadiators(newRecord);
    // With nothing to align, the radiator keeps its position.
    moveVector_ = {};
    if (realFrame_->hasCorners() && dummyFrame_->hasCorners()) {
        hasPipes_ ? moveRadiator() : alignHeight();
    }

    Transaction transaction;
    // One check serves both pipes. It has to exist before the first stretch, since each stretcher
    // reports to it what it changes.
    NetworkCheck check(NetworkCheck::Runs::kKeepDirectionAndLength);
    check.leaveOut(deviceId_);
    // Either heating type stands for the pair of flow and return; anything else is handled as hot
    // water with circulation. When the first port fails, the second is not tried.
    const bool heats = systemType_ == kHeatingFlow || systemType_ == kHeatingReturn;
    if (hasPipes_ && !(fixConnection(heats ? kHeatingFlow : kHotWater, check) &&
                       fixConnection(heats ? kHeatingReturn : kCirculationWater, check))) {
        return false;
    }
    moveRealRadiator();
    if (const std::optional<Refusal> refusal = check.settle()) {
        addObjectWarning(WarningType::kPart, TextId::kPipeTooShort.id, refusal->part);
        return false;
    }
    // Comes after the stretches, because it reads the pipes as they lie now.
    if (const AcDbObjectId pipe = pipeThroughRadiator(); !pipe.isNull()) {
        enterReason({pipe, TextId::kRunTurnedOrTooShort});
        return false;
    }
    transaction.commit();
    return true;
}

void RadiatorSizing::initRadiators(const dwptype& newRecord) {
    eraseDummy();
    const AcDbObjectPointer<ZIRNPathwayDevice> radiator(deviceId_);
    if (!radiator) {
        throw ProductError("Cannot open radiator in initRadiators");
    }
    const auto dummy = acdbNewObject<ZIRNPathwayDevice>();
    dummy->applyParameters(dummyOf(*radiator, newRecord));
    dummy->setSystemType(radiator->systemType());
    dummy->setProductCodes(radiator->productCode1(), radiator->productCode2(),
                           radiator->productCode3());
    dummy->setProductDataRecordId(radiator->productDataRecordId());
    dummy->setProductGeometryRecordId(radiator->productGeometryRecordId());
    appendToModelSpace(dummyId_, dummy.get());
    dummy->productChanged();  // Only in the drawing can it get its body.

    realFrame_.emplace(deviceId_);
    dummyFrame_.emplace(dummyId_);
}

/// The dummy lies on the current layer, which may be locked.
void RadiatorSizing::eraseDummy() {
    // The id is cleared before the erase, so a later call, such as the destructor's, does not go
    // for the same object again.
    if (const auto dummy = openCopy<AcDbEntity>(std::exchange(dummyId_, {}))) {
        dummy->erase();
    }
}

// Only the height counts here: with the real bottom at z 150 and the dummy's at 120, the radiator
// goes up by 30. The dummy stays where it is, as there are no pipes to lead to its ports.
void RadiatorSizing::alignHeight() {
    moveVector_ = AcGeVector3d::kZAxis * (realFrame_->bottomEdge().startPoint().z -
                                          dummyFrame_->bottomEdge().startPoint().z);
}

void RadiatorSizing::moveRadiator() {
    moveVector_ = cornerAtFirstPort(*realFrame_) - cornerAtFirstPort(*dummyFrame_);
    moveBy(openCopy<ZIRNPathwayDevice>(dummyId_).get(), moveVector_,
           "Cannot open dummy radiator in moveRadiator");
    // Measured anew after the move, since `fixConnection` takes its targets from this frame.
    dummyFrame_.emplace(dummyId_);
}

void RadiatorSizing::moveRealRadiator() const {
    moveBy(writeLive<ZIRNPathwayDevice>(deviceId_), moveVector_,
           "Cannot open radiator in moveRealRadiator");
}

// True also when there is nothing to do. With the port's axis along x and a way of (30, 40), the
// corner lies at (30, 0): the pipe goes 30 along the axis and then 40 across. Had the way across
// been 0.5, that step would be skipped and the pipe left 0.5 behind, which the next sizing makes
// up by starting from the pipe's end.
bool RadiatorSizing::fixConnection(int systemType, NetworkCheck& check) const {
    const AcGePoint3d port = realFrame_->portPoint(systemType);
    const AcGePoint3d to = dummyFrame_->portPoint(systemType);
    const AcDbObjectId pipe =
        port.distanceTo(to) < kLeastMove ? AcDbObjectId() : pipeOfType(systemType);
    if (pipe.isNull()) {
        return true;
    }
    // An earlier sizing may have left the pipe a step behind.
    const AcGePoint3d from = actrRead<ZIRNPathwaySegment>(pipe)->nearerEnd(port);
    const auto step = [&](const AcGePoint3d& start, const AcGePoint3d& end) {
        return start.distanceTo(end) <= kLeastStep ||
               RadiatorPipeStretcher(pipe, deviceId_, start, end, check).execute();
    };
    // Along the port's axis first, then across it: each is taken up by another pipe.
    const AcGePoint3d corner =
        from + projectOntoDirection(realFrame_->portDirection(systemType), to - from);
    return step(from, corner) && step(corner, to);
}

AcDbObjectId RadiatorSizing::pipeOfType(int systemType) const {
    const actrRead<ZIRNPathwayDevice> radiator(deviceId_, "Cannot open radiator in fixConnection");
    for (const AcDbObjectId id : radiator->connections()) {
        const actrRead<ZIRNPathwaySegment> pipe(id, "Cannot open pipe in fixConnection");
        if (pipe->baseSystemType() == systemType) {
            return id;
        }
    }
    // With one connection or none, a missing match means a port without a pipe. With two or more
    // it means that the systems do not fit together, and the sizing breaks off.
    if (radiator->connectionCount() > 1) {
        throw ProductError("No correct system type in fixConnection");
    }
    return {};
}

AcDbObjectId RadiatorSizing::pipeThroughRadiator() const {
    const actrRead<ZIRNPathwayDevice> radiator(deviceId_);
    for (const AcDbObjectId id : radiator->connections()) {
        const actrRead<ZIRNPathwaySegment> pipe(id);
        if (!pipe) {
            continue;
        }
        const int type = pipe->baseSystemType();
        const AcGePoint3d end = pipe->nearerEnd(dummyFrame_->portPoint(type));
        const AcGeVector3d away = pipe->farEnd(end) - end;
        // The product is 1 for a pipe straight out of the port, 0 for one beside the radiator and
        // -1 for one straight back. A pipe with 0.5 against the old port and -0.5 against the new
        // one is reported; one with -0.5 against both is let through.
        const auto leadsBack = [&](const RadiatorFrame& frame) {
            return away.normal().dotProduct(frame.portDirection(type)) < -kRightAngle;
        };
        if (leadsBack(*dummyFrame_) && !leadsBack(*realFrame_)) {
            return id;
        }
    }
    return {};
}
