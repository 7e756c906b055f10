// Moving, turning and mirroring a device, and bringing its runs to its ports.

#include <algorithm>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_ids.h"
#include "parts/part_classify.h"
#include "parts/part_dwp.h"
#include "parts/warnings.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/line.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/pipe/zirn_pipe.h"
#include "platform/libraries/util/frames.h"
#include "project/database_record.h"

namespace {

// Serves both for directions that count as parallel and for a connection point that counts as
// lying on a line.
constexpr AcGeTol kInLine(0.001);
constexpr AcGeTol kSameCorner(0.01);
/// What is nearer than this to its place stays, so that fitting twice changes nothing.
constexpr AcGeTol kInPlace(1e-7);

// The record gets the position in floor coordinates, in place of the device's own. The pending
// flag is set only if the drawing has a database record; the warning itself is given in either
// case.
void warnAboutMirror(const ZIRNPathwayDevice& device, const LanguageText& text) {
    PartDwp record(device, RecordMode::kGeneral);
    record.position = toFloorPoint(device.position());
    warn_setTypeMsgDwp(kNewWarning, WarningType::kMirrored, text.text(), &record);
    if (DatabaseRecord* drawing = findDatabaseRecord(device.database())) {
        drawing->setWarningsPending(true);
    }
}

// Compares the two results as sets of corners, because a mirror swaps corners that a motion leaves
// in place. For a box from x = -1 to 1, mirroring in x takes the corner at 1 to -1, where the
// identity has the other corner, so both give the same box.
bool giveSameBox(std::span<const AcGePoint3d> corners, const AcGeMatrix3d& first,
                 const AcGeMatrix3d& second) {
    return std::ranges::all_of(corners, [&](const AcGePoint3d& corner) {
        return std::ranges::any_of(corners, [&](const AcGePoint3d& other) {
            return (first * corner).isEqualTo(second * other, kSameCorner);
        });
    });
}

/// The free connection that lies in line with a used one, at the radiator's other end.
std::optional<std::int16_t> oppositeConnection(const RadiatorConnectionTable& table, int code,
                                               int otherUsedCode) {
    std::optional<AcGeLine3d> line;
    // The line has to be known before entries are compared with it, since the opposite one may
    // stand earlier in the table. A code without a valid entry leaves no line, and the answer is
    // nullopt.
    for (const RadiatorConnection& entry : table) {
        if (entry.valid && entry.code == code) {
            line.emplace(entry.point.get(), entry.direction.get());
        }
    }
    std::optional<std::int16_t> opposite;
    for (const RadiatorConnection& entry : table) {
        // The other used code is left out, so two connections that face each other on one line,
        // with no third there, have no opposite. The caller then refuses the swap.
        if (line && entry.valid && entry.code != code && entry.code != otherUsedCode &&
            line->isOn(entry.point, kInLine)) {
            opposite = std::int16_t{entry.code};
        }
    }
    return opposite;
}

void moveRunEnd(ZIRNPathwaySegment& run, const AcGePoint3d& end, const AcGePoint3d& target) {
    if (!end.isEqualTo(target, kInPlace)) {
        run.moveNearerEnd(end, target);
    }
}

}  // namespace

Acad::ErrorStatus ZIRNPathwayDevice::transformBy(const AcGeMatrix3d& matrix) {
    if (isDrawingScaling()) {
        return Acad::eOk;
    }
    ZIRNPathwayObject::transformBy(matrix);
    const bool mirrors = isDrawingMirroring();
    // An air device with one port gets a rigid motion in place of the mirror. All others take the
    // matrix itself, and a radiator is corrected afterwards, because mirrorRadiator negates the X
    // direction that transformBody has already mirrored.
    if (mirrors && PartClassify::isAirDevice(*this) && getPortCount() == 1) {
        mirrorRigidly(matrix);
        return Acad::eOk;
    }
    transformBody(matrix);
    if (mirrors && isRadiator()) {
        mirrorRadiator();
    }
    return Acad::eOk;
}

// Both mirrorRigidly and turnToFace move the device through here, so whatever has a place or
// direction of its own must be transformed here. The X direction is normalised, as the matrix may
// scale.
void ZIRNPathwayDevice::transformBody(const AcGeMatrix3d& matrix) {
    dropCachedGeometry();
    setPosition(matrix * position());
    setXDirection((matrix * xDirection_).normal());
    setDirection(matrix * direction());

    transformPortReductions(matrix);
    if (PartClassify::hasPredefinedPorts(*this)) {
        // The ports are edited in a list of their own and written back whole; without setRecords
        // the store would keep the old offsets and directions.
        auto ports = variables().getRecords<PortRecord>(Var::kPredefinedPorts);
        for (PortRecord& port : ports) {
            port.offset = matrix * port.offset.get();
            port.direction = (matrix * port.direction.get()).normal();
            port.normal = matrix * port.normal.get();
            port.reductionOffset = matrix * port.reductionOffset.get();
        }
        writableVariables().setRecords(Var::kPredefinedPorts, ports);
    }
}

// Mirroring.

bool ZIRNPathwayDevice::mirrorRigidly(const AcGeMatrix3d& mirror) {
    if (isDrawingScaling()) {
        return false;
    }
    const Port port = getPort(0, true);
    // A frame needs two directions that are not parallel. If the port faces along the X direction,
    // the device's other direction takes its place.
    const AcGeVector3d across =
        xDirection_.isParallelTo(port.direction, kInLine) ? direction() : xDirection_;
    // The port's point, its direction and the vector across it go exactly where the mirror takes
    // them. The third axis follows from the other two, so the device is turned and not reflected,
    // and may end up the other way round along that axis.
    const AcGeMatrix3d motion =
        util_transformOfFrames({port.point, port.direction, across},
                               {mirror * port.point, mirror * port.direction, mirror * across});

    // Must be taken before transformBody, since both matrices are applied to the corners of the
    // old place. Without a box there is no comparison and no warning.
    const auto corners = getModelBoxCorners();
    transformBody(motion);
    // The device stays moved even when the boxes differ; the user is only warned.
    if (corners && !giveSameBox(*corners, mirror, motion)) {
        warnAboutMirror(*this, TextId::kDeviceMirroredWrongly);
    }
    return true;
}

/// The mirrored X direction has taken the ports where they belong, but has turned the radiator's
/// front to the wall. Turning it back needs the connections at its other end.
void ZIRNPathwayDevice::mirrorRadiator() {
    // A radiator with a product code looks for its new connections in the table for its size, one
    // without mirrors the places in its shape. If that fails, connections and X direction stay as
    // they are and a warning is given.
    if (!(hasProductCode() ? swapMirroredRadiatorConnections() : swapShapeConnections())) {
        warnAboutMirror(*this, TextId::kWrongRadiatorConnections);
    }
}

bool ZIRNPathwayDevice::swapShapeConnections() {
    using namespace RadiatorShape;
    const int flowPlace = pipe_mirroredPlace(shapeValue(kFlowConnection));
    const int returnPlace = pipe_mirroredPlace(shapeValue(kReturnConnection));
    // Checked before anything is written, so a refusal leaves the shape untouched. Both
    // connections need a place above zero, and not the same one.
    if (flowPlace <= 0 || returnPlace <= 0 || flowPlace == returnPlace) {
        return false;
    }
    setShapeValue(kFlowConnection, pipe_connectionCodeOfPlace(flowPlace));
    setShapeValue(kReturnConnection, pipe_connectionCodeOfPlace(returnPlace));
    setXDirection(-xDirection_);
    return true;
}

bool ZIRNPathwayDevice::swapMirroredRadiatorConnections() {
    using namespace RadiatorShape;
    const auto table = pipe_radiatorConnections(shapeValue(kWidth), shapeValue(kHeight));
    const int flowCode = shapeValue(kFlowConnection);
    const int returnCode = shapeValue(kReturnConnection);
    // Both new codes are found from the old pair before either is stored; otherwise the second
    // search would exclude the wrong connection.
    const auto newFlowCode = oppositeConnection(table, flowCode, returnCode);
    const auto newReturnCode = oppositeConnection(table, returnCode, flowCode);
    if (!newFlowCode || !newReturnCode) {
        return false;
    }
    setShapeValue(kFlowConnection, *newFlowCode);
    setShapeValue(kReturnConnection, *newReturnCode);
    setXDirection(-xDirection_);
    // Comes last, when the codes and the X direction already agree.
    productChanged();
    return true;
}

// Fitting.

void ZIRNPathwayDevice::turnToFace(const AcGeVector3d& target, const AcGePoint3d& pivot) {
    // The port is to face against the target: with both along +X, the device makes a half turn. A
    // zero target has no direction to normalise, and a port that already faces right is left alone
    // to keep rounding from adding up.
    const auto port = za2_port(recordWithModel(*this), PartSpace::kWorld, 0);
    if (!port || target.isZeroLength() || port->direction.isEqualTo(-target.normal(), kInPlace)) {
        return;
    }
    // A half turn keeps the device upright, where its port allows that.
    const AcGeVector3d halfTurnAxis = gm_perpendicular(port->direction, direction());
    // Read from right to left: the pivot goes to the origin, the device is turned there and then
    // taken back. The pivot thus keeps its place.
    transformBody(AcGeMatrix3d::translation(pivot.asVector()) *
                  port->direction.rotateTo(-target, halfTurnAxis) *
                  AcGeMatrix3d::translation(-pivot.asVector()));
}

void ZIRNPathwayDevice::alignToConnection(bool move, const AcGeVector3d* target) {
    if (isSegmentMounted()) {
        return;
    }
    assertWriteEnabled();
    // Turning comes before moving, because it changes the port's offset. It pivots on the
    // position, which therefore still marks where the port has to go.
    if (target) {
        turnToFace(*target, position());
    }
    if (move) {
        // The offset is taken from the position, so the port lands where the position was. From
        // position (10,0,0) with the port at offset (2,0,0), the device moves to (8,0,0) and its
        // port is at (10,0,0).
        if (const auto port = za2_port(recordWithModel(*this), PartSpace::kOffset, 0)) {
            setPosition(position() - port->point.asVector());
            dropCachedGeometry();
        }
    }
}

bool ZIRNPathwayDevice::redimension(bool align) {
    dropCachedGeometry();
    refreshSerieName();
    if (connectionCount() == 0) {
        return false;
    }
    const bool isPlumbed =
        partType() == PartType::kWaterDevice || partType() == PartType::kPipeEquipment;
    // Such a device has each run brought to the port for its system, and `align` plays no part.
    // Otherwise only the first run is fitted, if the device needs that at all.
    if (isPlumbed && variables().get(Var::kExternalFunction) < 1) {
        fitRunsBySystem();
        return true;
    }
    return !PartClassify::needsSegmentsAdjusted(*this) || fitFirstRun(align);
}

void ZIRNPathwayDevice::fitRunsBySystem() {
    // One record serves all runs, since the loop moves run ends and not the device. A run that
    // cannot be opened, or whose system has no port, is passed over.
    const PartDwp record = recordWithModel(*this);
    for (const AcDbObjectId id : connections()) {
        if (const AcDbObjectPointer<ZIRNPathwaySegment> run{id, AcDb::kForWrite}) {
            const int index = portForSystemType(run->baseSystemType());
            if (const auto port = za2_port(record, PartSpace::kWorld, index)) {
                moveRunEnd(*run, run->endAt(*this), port->point);
            }
        }
    }
}

bool ZIRNPathwayDevice::fitFirstRun(bool align) {
    if (isSegmentMounted() || (PartClassify::hasPredefinedPorts(*this) && getPortCount() == 0)) {
        return false;
    }
    const AcDbObjectPointer<ZIRNPathwaySegment> run{connections()[0], AcDb::kForWrite};
    if (!run) {
        return false;
    }
    // Asked first, since the port is about to change.
    const AcGePoint3d ownEnd = run->endAt(*this);
    // Kept before the reductions are cleared, so that the new one is made with the same code; 0
    // stands in when there was none.
    const std::int16_t code = getPortReductions().empty() ? 0 : getPortReductions().front().code;
    clearPortReductions();
    AcGePoint3d runEnd;
    fitPortReduction(code, *run, runEnd);
    moveRunEnd(*run, ownEnd, runEnd);
    if (align) {
        // Turns about the run's new end, so the end just moved keeps its place while the device
        // swings to face the run.
        turnToFace(runEnd - run->position(), runEnd);
        // The turned reduction differs in its last bits from the one that the next pass would make.
        fitPortReduction(code, *run, runEnd);
    }
    return true;
}
