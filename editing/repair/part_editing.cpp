/*
 * Cuts runs and joins them, puts junctions between them, and erases parts with their accessories
 * and dimension lines. insertTKnot() splits a run and has makeJunction() link the two pieces,
 * which opens a transaction of its own inside the outer one. Both clear the id that they return
 * first and set it only after their commit, so it is null whenever they answer false. joinRuns()
 * goes the other way and leaves the transaction to its caller.
 */
#include "editing/repair/part_editing.h"

#include <algorithm>
#include <cmath>

#include "annotations/dim_line/dim_line.h"
#include "drawing/appending.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/coordinates/view_transformation.h"
#include "editing/repair/attachment_transfer.h"
#include "editing/repair/id_list.h"
#include "editing/repair/relink.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/run_joining.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/line.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/vyl_glob.h"
#include "store/product_error.h"
#include "store/transaction.h"

namespace {

/// Of the squared sine between two runs: from here on they span the plane of their junction.
constexpr double kNearlyPerpendicular = 0.9;
constexpr double kSameElevation = 1e-7;

AcGeVector3d runVector(const ZIRNPathwaySegment& run) {
    return run.endPoint() - run.startPoint();
}

// Both legs must have length 1, since only then is the squared length of their cross product the
// squared sine. Legs at 80 degrees give 0.97 and define the up side themselves; at 60 degrees they
// give 0.75, and a perpendicular to the first leg is used. The result is turned over if it points
// down, so that swapping the legs does not flip a junction lying in plan.
AcGeVector3d upOfJunction(const AcGeVector3d& firstLeg, const AcGeVector3d& secondLeg) {
    AcGeVector3d up = firstLeg.crossProduct(secondLeg);
    if (up.lengthSqrd() < kNearlyPerpendicular) {
        up = gm_perpendicular(firstLeg);
    }
    return up.z < 0 ? -up.normal() : up.normal();
}

void takeSelection(ZIRNPathwayConnector& junction, const ZIRNPathwayObject& run,
                   const VylGlob& glob) {
    const int systemId = glob.systemId();
    // The system chosen in the project goes first. Where it has no type, the system comes from the
    // run, but the series key still comes from the project, as do status and size below.
    if (const int type = glob.systemTypeOf(systemId); type != SystemType::kNone) {
        junction.setSerieSelectionWithSecondary(systemId, type, ser_secondarySystemType(systemId),
                                                glob.serieKey());
    } else {
        junction.setSerieSelectionWithSecondary(run.systemId(), run.systemType(),
                                                run.secondarySystemType(), glob.serieKey());
    }
    junction.setStatusId(glob.statusId());
    const SizeRecord sizeRecord = glob.currentSelection().sizeRecord;
    junction.setSizeRecord(&sizeRecord);
}

// The link is entered on both sides. With only one of them, a walk over the connections would find
// the neighbour from one object and not from the other.
void connect(ZIRNPathwayConnector& junction, ZIRNPathwayObject& run, const AcGeVector3d& leg) {
    junction.connectAtPoint(run.objectId(), leg);
    run.addConnection(junction.objectId());
}

// True for an object without neighbours, and false as soon as one of them cannot be opened.
template <class Test>
bool everyNeighbour(const ZIRNPathwayObject& object, Test test) {
    return std::ranges::all_of(object.connections(), [&](AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNPathwayObject> neighbour(id);
        return neighbour && test(*neighbour);
    });
}

}  // namespace

bool canBeCutAt(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    const AcGeVector3d along = run.getXDirection();
    // Measured along the run, so a point beside it counts by its foot on the axis. Beyond an end
    // one of the two values is negative: on a run from 0 to 100, a point at 120 gives -20 behind
    // it, and the cut is refused.
    const double before = (point - run.startPoint()).dotProduct(along);
    const double behind = (run.endPoint() - point).dotProduct(along);
    return std::min(before, behind) >= ZIRNPathwaySegment::kShortestLength;
}

bool insertTKnot(AcDbObjectId segmentId, const AcGePoint3d& point, AcDbObjectId& connectorId,
                 const VylGlob& glob) {
    connectorId = {};
    Transaction transaction;
    auto* run = writeLive<ZIRNPathwaySegment>(segmentId);
    if (!run || !canBeCutAt(*run, point)) {
        return false;
    }

    // The point may lie beside the run, but the pieces have to meet on its axis. Passing the same
    // cut twice gives both pieces the same end.
    const AcGePoint3d cut = AcGeLineSeg3d(run->startPoint(), run->endPoint()).closestPointTo(point);
    AcDbObjectId pieceId;
    if (!run->splitAt(cut, cut, pieceId)) {
        return false;
    }
    const auto* piece = readLive<ZIRNPathwaySegment>(pieceId);
    AcDbObjectId junctionId;
    // The order matters: the junction has to exist and be linked to both pieces before it can be
    // redimensioned, and the attachments are shared out last. The first step that fails leaves the
    // transaction without a commit.
    if (!piece ||
        !makeJunction(junctionId, runVector(*run), runVector(*piece), segmentId, pieceId, cut,
                      glob) ||
        !redimensionFirstConnector({junctionId}) ||
        transferAttachments(segmentId, pieceId, false) != 0) {
        return false;
    }
    transaction.commit();
    connectorId = junctionId;
    return true;
}

bool joinRuns(ZIRNPathwaySegment& kept, const ZIRNPathwaySegment& going, AcDbObjectId between) {
    // A chain of neighbour, kept, between, going, neighbour becomes neighbour, kept, neighbour.
    // The run that goes is not erased here, and neither is the part between.
    growOver(kept, going);
    kept.removeConnection(between);
    for (const AcDbObjectId id : going.connections()) {
        // Neighbours that are already erased are relinked too. One that cannot be opened is passed
        // over and gets no link from the kept run.
        auto* neighbour =
            id == between ? nullptr : writeEvenErased<ZIRNPathwayObject>(id, OnLock::kRefuse);
        if (neighbour) {
            kept.addConnection(id);
            neighbour->replaceConnection(going.objectId(), kept.objectId());
        }
    }
    return transferAttachments(going.objectId(), kept.objectId(), /*moveAll=*/true) == 0;
}

bool makeJunction(AcDbObjectId& connectorId, const AcGeVector3d& firstRun,
                  const AcGeVector3d& secondRun, AcDbObjectId firstId, AcDbObjectId secondId,
                  const AcGePoint3d& position, const VylGlob& glob) {
    connectorId = {};
    Transaction transaction;
    auto* first = writeLive<ZIRNPathwayObject>(firstId);
    auto* second = writeLive<ZIRNPathwayObject>(secondId);
    // A null second id is allowed and gives a junction with a single run. An id that is set but
    // cannot be opened is a failure.
    if (!first || (!second && !secondId.isNull())) {
        return false;
    }

    // The first run points towards the junction and the second away from it, while both legs must
    // lead away. Two runs of 5 along X give the legs (-1, 0, 0) and (1, 0, 0).
    const AcGeVector3d firstLeg = -firstRun.normal();
    const AcGeVector3d secondLeg = secondRun.normal();
    auto junction = acdbNewObject<ZIRNPathwayConnector>(position, upOfJunction(firstLeg, secondLeg),
                                                        PartType::kBend);
    AcDbObjectId junctionId;
    // Has to come before connect(), which enters the id of the junction in the runs.
    if (appendToModelSpace(junctionId, junction.get()) != Acad::eOk) {
        return false;
    }
    takeSelection(*junction, *first, glob);
    if (!junction->invalidateCaches()) {
        return false;
    }
    connect(*junction, *first, firstLeg);
    if (second) {
        connect(*junction, *second, secondLeg);
    }
    junction.close();
    transaction.commit();
    connectorId = junctionId;
    return true;
}

void eraseObject(ZIRNPart& part) {
    Transaction transaction;
    AcDbObjectIdArray accessories;
    if (const auto* host = ZIRNPathwayObject::cast(&part)) {
        host->getAttachedAccessories(accessories);
    }

    IdList references;
    // The references are read before the erasing, from the accessories as well as from the part,
    // so that dimension lines attached to either of them go too.
    for (const AcDbObjectId id : accessories) {
        const actrWrite<ZIRNPart> accessory(id, "Cannot open part in eraseObject");
        references.add(referencesOf(*accessory));
        accessory->erase();
    }
    references.add(referencesOf(part));
    part.erase();

    for (const AcDbObjectId id : references) {
        const AcDbObject* object = readEvenErased<AcDbObject>(id);
        // Anything that can be read and is no dimension line is passed over. The others have to
        // open for write as dimension lines before eraseDimLines() begins.
        if (!object || ZIRNDimLine::cast(object)) {
            actrWrite<ZIRNDimLine>(id, "Invalid dim line in eraseObject").get();
        }
    }
    eraseDimLines(references.ids());
    transaction.commit();
}

AcGePoint3d adjustToElevation(const AcGePoint3d& point) {
    // Swaps two heights: the drawing takes the elevation of the point, and the point that is
    // returned gets the former elevation of the drawing. With elevation 0 and a point at 250 in
    // the user's coordinates, the drawing goes to 250 and the point to 0. Outside a plan view, or
    // where the two already agree, nothing changes.
    const IViewTransformationHelper* view = findViewTransformation();
    AcDbDatabase* drawing = acdbWorkingDatabase();
    AcGePoint3d inUcs = point;
    if ((view && !view->isPlanView()) || !drawing || !wcsToUcs(inUcs)) {
        return point;
    }
    const double elevation = drawing->elevation();
    if (std::abs(elevation - inUcs.z) < kSameElevation) {
        return point;
    }
    drawing->setElevation(inUcs.z);
    AcGePoint3d adjusted(inUcs.x, inUcs.y, elevation);
    ucsToWcs(adjusted);
    return adjusted;
}

AcDbObjectId otherId(const AcDbObjectIdArray& pair, AcDbObjectId id) {
    if (pair.length() != 2) {
        throw ProductError("Invalid array in otherId");
    }
    // An id that is not in the pair gets the first one as its answer.
    return pair.first() != id ? pair.first() : pair.last();
}

bool noConnectionHasSystem(const ZIRNPathwayObject& object, int systemId) {
    return everyNeighbour(
        object, [&](const ZIRNPathwayObject& other) { return other.systemId() != systemId; });
}

// Not the opposite of noConnectionHasSystem(): without neighbours both are true, and with one that
// cannot be opened both are false.
bool allConnectionsHaveSystem(const ZIRNPathwayObject& object, int systemId) {
    return everyNeighbour(
        object, [&](const ZIRNPathwayObject& other) { return other.systemId() == systemId; });
}
