// The edits of a run that put new objects into the drawing: its second half, and caps.

#include <utility>
#include <vector>

#include "drawing/appending.h"
#include "pathway/connector/connector.h"
#include "pathway/last_object.h"
#include "pathway/redimension_object.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/line.h"
#include "store/transaction.h"

namespace {

/// What the run is, and its description. Device id and index belong to one part alone, and user
/// variables and attributes may be quantities. False when the piece gets no layer that it may lie
/// on.
bool continueRun(ZIRNPathwaySegment& piece, const ZIRNPathwaySegment& run) {
    piece.setStatusId(run.statusId());
    piece.setSystemId(run.systemId());
    piece.setSystemType(run.systemType());
    piece.setSecondarySystemType(run.secondarySystemType());
    piece.setDuctSize(run.getDuctSize());
    piece.setProductKey(run.productKey());
    piece.setProductCode(run.getProductCode());
    piece.setShownProductCode(run.shownProductCode());
    piece.setSerieId(run.serieId());
    piece.setSerieName(run.serieName());
    if (!piece.invalidateCaches()) {
        return false;
    }
    piece.copyProductFrom(run);
    piece.setDescription(run.description());
    piece.updateDeviceId();
    return true;
}

/// What stands at the end of the run, which still has its full length. False when any neighbour
/// does not open.
bool handOverNeighbours(ZIRNPathwaySegment& run, ZIRNPathwaySegment& piece) {
    // All are sorted first, since one may tell where another stands.
    std::vector<ZIRNPathwayObject*> atEnd;
    for (const AcDbObjectId id : run.connections()) {
        const actrWrite<ZIRNPathwayObject> neighbour(id);
        if (!neighbour) {
            return false;
        }
        if (!run.isAtStart(*neighbour)) {
            atEnd.push_back(neighbour.get());
        }
    }
    for (ZIRNPathwayObject* neighbour : atEnd) {
        neighbour->replaceConnection(run.objectId(), piece.objectId());
        run.removeConnection(neighbour->objectId());
        piece.addConnection(neighbour->objectId());
    }
    return true;
}

}  // namespace

bool ZIRNPathwaySegment::splitAt(const AcGePoint3d& first, const AcGePoint3d& second,
                                 AcDbObjectId& newId) {
    assertWriteEnabled();
    newId = {};
    Transaction transaction;

    AcGePoint3d gapStart = axis().closestPointTo(first);
    AcGePoint3d gapEnd = axis().closestPointTo(second);
    if (gapEnd.distanceTo(startPoint()) < gapStart.distanceTo(startPoint())) {
        std::swap(gapStart, gapEnd);
    }
    auto piece = acdbNewObject<ZIRNPathwaySegment>(gapEnd, endPoint(), direction());
    AcDbObjectId pieceId;
    if (appendToModelSpace(pieceId, piece.get()) != Acad::eOk || !continueRun(*piece, *this) ||
        !handOverNeighbours(*this, *piece)) {
        return false;
    }
    piece.close();
    setEndPoint(gapStart);
    updateRoom(true, false);
    transaction.commit();
    newId = pieceId;
    return true;
}

void ZIRNPathwaySegment::capOpenEnds() {
    assertWriteEnabled();
    Transaction transaction;

    const AcDbObjectIdArray ids = connections().ids();
    for (const AcDbObjectId id : ids) {
        if (!actrRead<AcDbObject>(id)) {
            removeConnection(id);
        }
    }

    const AcGePoint3d start = startPoint();
    const AcGePoint3d end = endPoint();
    if (connectionCount() == 0) {
        addEndCap(start, start - end);
        addEndCap(end, end - start);
    } else if (connectionCount() == 1) {
        const actrRead<ZIRNPathwayObject> neighbour(connections()[0]);
        if (neighbour && isAtStart(*neighbour)) {
            addEndCap(end, end - start);
        } else if (neighbour) {
            addEndCap(start, start - end);
        }
    }
    transaction.commit();
}

void ZIRNPathwaySegment::addEndCap(const AcGePoint3d& point, const AcGeVector3d& outwards) {
    assertWriteEnabled();
    auto cap = acdbNewObject<ZIRNPathwayConnector>(point, direction(), PartType::kOpenEnd);
    AcDbObjectId capId;
    if (appendToModelSpace(capId, cap.get()) != Acad::eOk) {
        return;
    }
    cap->connectAtPoint(objectId(), outwards);
    cap->setSystemType(systemType());
    cap->setSecondarySystemType(secondarySystemType());
    cap->setSystemId(systemId());
    cap->setStatusId(statusId());
    cap->takeStylesBeside(*this);
    cap.close();

    lastObject().set(capId);
    addConnection(capId);
    redimensionObject(capId);
}
