/*
 * Moves a part, or a run with what is connected to it, by one offset and has the network repaired
 * around it. start() first collects the ids to move, and run() then obtains the offset, which is
 * fixed, asked as an elevation or dragged. Next it closes the caller's opens and, in one
 * transaction, records and moves the parts, applies the repair and checks that the part has not
 * been brought back to its old place. The commit comes last, so each earlier return undoes the
 * move.
 */
#include "editing/stretch_operation.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/highlight.h"
#include "editing/pick/level_requests.h"
#include "editing/repair/part_editing.h"
#include "parts/part_dwp.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/walks/collect.h"
#include "platform/libraries/zor/messages.h"
#include "store/transaction.h"

namespace {

constexpr double kHighestElevation = 99999.9;

/// Closes the direct opens that a caller holds, which would stand in the way of the repair, and
/// makes them again at the end of the scope.
class SuspendedOpens {
public:
    explicit SuspendedOpens(const AcDbObjectIdArray& ids) {
        for (const AcDbObjectId id : ids) {
            const AcDbObjectPointer<AcDbObject> object{id};
            // Each pass notes one open and closes it, until the next close would be the last. That
            // one is left to the pointer itself.
            while (object && !object->isReallyClosing()) {
                // Only the first of several opens can have been one for write.
                const bool isFirst = opens_.empty() || opens_.back().id != id;
                const bool writes = isFirst && object->isWriteEnabled();
                opens_.push_back({id, writes ? AcDb::kForWrite : AcDb::kForRead});
                object->close();
            }
        }
    }

    ~SuspendedOpens() {
        for (const auto& [id, mode] : opens_) {
            // release() takes the object out of the pointer, whose destructor would otherwise
            // close it again at once.
            AcDbObjectPointer<AcDbObject>(id, mode, true, true).release();
        }
    }

    SuspendedOpens(const SuspendedOpens&) = delete;
    SuspendedOpens& operator=(const SuspendedOpens&) = delete;

private:
    struct Open {
        AcDbObjectId id;
        AcDb::OpenMode mode;
    };

    std::vector<Open> opens_;
};

}  // namespace

bool ZirncStretch::start(AcDbObjectId partId, const AcGePoint3d& point, bool fromPart) {
    setUseWarnings(false);
    partId_ = partId;
    fromPart_ = fromPart;
    if (const AcDbObjectPointer<ZIRNPart> part{partId}) {
        basePoint_ = fromPart ? part->position() : point;
    }
    if (!collectParts()) {
        printMessage("\n%s.\n", TextId::kPartDoesNotRise.text());
        return false;
    }
    return run();
}

bool ZirncStretch::collectParts() {
    const AcDbObjectPointer<ZIRNPart> part{partId_};
    // The part stands alone in the list unless it is a run, for which collectRun() puts a whole
    // new list in its place.
    partIds_ = {partId_};
    switch (entityKindOf(part.get())) {
        case EntityKind::kSegment:
            return collectRun();
        case EntityKind::kConnector:
            return canMoveAlone(*ZIRNPathwayConnector::cast(part.get()));
        case EntityKind::kComponent:
            return !ZIRNPathwayComponent::cast(part.get())->isAngleComponent();
        case EntityKind::kDevice:
        case EntityKind::kBox:
        case EntityKind::kFlowNode:
            return true;
        default:
            return false;
    }
}

bool ZirncStretch::collectRun() {
    const auto collector = ZIRNCollect::createForRun(partId_, !fromPart_);
    // A drag stays in the user's plane, but an elevation is the world's, however he has turned
    // that.
    if (const IViewTransformationHelper* view = fromPart_ ? nullptr : findViewTransformation()) {
        collector->collectRunInView(*view);
    } else {
        collector->collectRunInPlan();
    }
    partIds_.clear();
    const bool collected = collector->result(partIds_);
    // A mounted device can come twice, and must move once.
    std::unordered_set<AcDbObjectId> seen;
    // insert() answers false for an id already seen, so A, D, B, D becomes A, D, B in the same
    // order. With D left in twice, moveParts() would shift it by double the offset.
    std::erase_if(partIds_, [&](AcDbObjectId id) { return !seen.insert(id).second; });
    return collected;
}

bool ZirncStretch::canMoveAlone(const ZIRNPathwayConnector& connector) const {
    const int connections = connector.connectionCount();
    // With one neighbour or none the connector may move. With more it may not, and the warning is
    // left out for a reduction or joint between exactly two, where the message of start() is all
    // that the user gets.
    if (connections < 2) {
        return true;
    }
    const char type = connector.partType();
    if (connections > 2 || (type != PartType::kReduction && type != PartType::kJoint)) {
        reportWarning(PartDwp(connector, RecordMode::kGeneral),
                      TextId::kConnectorCannotBeMoved.text());
    }
    return false;
}

bool ZirncStretch::run() {
    const std::optional<AcGeVector3d> offset =
        fromPart_ && !askElevation_ ? AcGeVector3d(0, 0, elevationOffset_) : askForOffset();
    // One test covers all three coordinates, since an infinite or undefined one makes the length
    // so too. Nothing has been closed or moved yet.
    if (!offset || !std::isfinite(offset->length())) {
        return false;
    }
    // Declared before the transaction and therefore destroyed after it: the caller's opens return
    // once the changes have been committed or taken back. In the other order they would be made
    // while the transaction still runs.
    const SuspendedOpens callersOpens(partIds_);
    Transaction transaction;
    if (!moveParts(*offset)) {
        vyp_msgbox(nullptr, MessageKind::kWarning, TextId::kCannotChangeObject.text());
        return false;
    }
    if (!apply()) {
        return false;
    }
    // This has to follow apply(), because it is the repair that may undo the move.
    if (wasPutBack(*offset)) {
        printMessage("\n%s.\n", TextId::kPartStaysOnItsRun.text());
        return false;
    }
    transaction.commit();
    return true;
}

/// The repair brings a damper or a valve back onto the line of its runs.
bool ZirncStretch::wasPutBack(const AcGeVector3d& offset) const {
    constexpr AcGeTol kRounding(1e-6);
    const ZIRNPart* part = readLive<ZIRNPart>(partId_);
    // A part at elevation 0 that was to rise by 500 and is at 0 again was put back. A zero offset
    // is left out, as it would look the same. So is a drag, where basePoint_ is the point given by
    // the caller and not the part's position.
    return fromPart_ && part && !offset.isZeroLength(kRounding) &&
           part->position().isEqualTo(basePoint_, kRounding);
}

std::optional<AcGeVector3d> ZirncStretch::askForOffset() {
    const Highlight highlight(partIds_);
    printText("\n");
    if (fromPart_) {
        return askForElevation();
    }
    // The parts are held at this adjusted base and the offset is measured from it too. With the
    // unadjusted point, a base at 0 and a target at 3000 would add a rise of 3000 to a level drag.
    const AcGePoint3d base = adjustToElevation(basePoint_);
    ZIRNCopyJig drag;
    drag.holdParts(base, partIds_);
    drag.setPrompts(TextId::kNewPosition.text(), {});
    drag.setBasePoint(base);
    drag.hideDragEntity();
    const std::optional<AcGePoint3d> target = drag.askPoint();
    return target ? std::optional(*target - base) : std::nullopt;
}

std::optional<AcGeVector3d> ZirncStretch::askForElevation() const {
    // Both stay 0 for a part that is not a run.
    double height = 0;
    double insulation = 0;
    if (const AcDbObjectPointer<ZIRNPathwayObject> run{partId_};
        entityKindOf(run.get()) == EntityKind::kSegment) {
        height = run->getDuctSize().second;
        insulation = run->serieKey().thickness;
    }
    // The user is shown the elevation above the floor. Only the difference is used, so 2700
    // changed to 3000 moves the part up by 300 wherever the floor lies.
    const double before = toFloorPoint(basePoint_).z;
    double after = before;
    if (!pickElevation(glob(), after, -kHighestElevation, kHighestElevation, height, insulation)) {
        return std::nullopt;
    }
    return AcGeVector3d(0, 0, after - before);
}

bool ZirncStretch::moveParts(const AcGeVector3d& offset) {
    // All are recorded before any moves: the record of a run also tells where its devices sit.
    std::vector<ZIRNPart*> parts;
    for (const AcDbObjectId id : partIds_) {
        // A part that does not open for write ends the move here, before any part has been
        // shifted.
        ZIRNPart* part = writeLive<ZIRNPart>(id);
        if (!part) {
            return false;
        }
        recordObject(*part);
        parts.push_back(part);
    }
    // The first transformation that fails stops the rest and leaves the earlier parts moved, which
    // the transaction in run() then takes back.
    return std::ranges::all_of(parts, [move = AcGeMatrix3d::translation(offset)](ZIRNPart* part) {
        return part->transformBy(move) == Acad::eOk;
    });
}
