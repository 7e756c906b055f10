/*
 * Puts grilles back on the wall of the run that carries them. `wayToWall` measures a grille's port
 * from its foot on the run's axis, gets the place on the wall from the helper for round or
 * rectangular runs, and answers the difference, which `reseatGrille` adds to the grille's
 * position. An edit hands its objects to `FixGrilles::add`; `fix` then tries each id as a run with
 * all that hangs on it, and failing that as a single grille.
 */
#include "pathway/segment/grille_fix.h"

#include <algorithm>
#include <cmath>

#include "pathway/accessory/accessory.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/qgeom/directions.h"
#include "store/transaction.h"

namespace {

/// A port that is nearer than this to the wall of a round run sits on it.
constexpr double kOnRoundWall = 0.1;
constexpr AcGeTol kRounding(1e-7);

// Both take and answer a place as seen from its foot on the run's axis. No side is nearer to a port
// on the axis, so that goes back the way it faces.

AcGeVector3d seatOnRoundRun(double diameter, const AcGeVector3d& port, const AcGeVector3d& facing) {
    const double radius = diameter / 2;
    if (port.isZeroLength(kRounding)) {
        return -facing * radius;
    }
    // With a diameter of 200, a port 99.95 from the axis stays where it is, and one at 80 is
    // pushed straight outwards to 100.
    return std::abs(port.length() - radius) < kOnRoundWall ? port : port.normal() * radius;
}

/// On the wall that the port faces, top or bottom in a tie, and at its place across that wall, or
/// on the wall's edge when that has become narrower.
AcGeVector3d seatOnRectangularRun(const ZIRNPathwaySegment& run, const AcGeVector3d& port,
                                  const AcGeVector3d& facing) {
    const AcGeVector3d along = run.getXDirection().normal();
    AcGeVector3d up = gm_perpendicular(along, run.direction());
    AcGeVector3d side = along.crossProduct(up);
    // The tiny step against `facing` decides only for a port on the axis. Its offset is zero
    // there, so the signs of `up` and `side` would otherwise stay arbitrary.
    const AcGeVector3d outwards = port - facing * kRounding.equalPoint();
    alignWithVector(outwards, up);
    alignWithVector(outwards, side);

    const SizeTriple size = run.getDuctSize();
    const bool facesSide = std::abs(side.dotProduct(facing)) >
                           std::abs(up.dotProduct(facing)) + kRounding.equalVector();
    // Both axes point towards the port.
    const double toSide = size.first / 2.0;
    const double toTop = size.second / 2.0;
    // On a run of 400 by 200, a port that faces up or down, 250 to the side and 90 up, goes to 200
    // and 100. No lower bound is needed, because both axes were turned towards the port.
    return side * (facesSide ? toSide : std::min(side.dotProduct(port), toSide)) +
           up * (facesSide ? std::min(up.dotProduct(port), toTop) : toTop);
}

/// False when the id names no run.
bool fixRun(AcDbObjectId id) {
    AcDbObjectIdArray neighbours;
    AcDbObjectIdArray accessories;
    {
        // The run is open only within this block. The ids are copied out so that accessories and
        // labels can be handled once it is closed; the grilles are moved here because
        // `reseatGrille` needs the run.
        const AcDbObjectPointer<ZIRNPathwaySegment> run{id};
        if (!run) {
            return false;
        }
        AcDbObjectIdArray grilles;
        run->getConnections(neighbours);
        run->getAttachedAccessories(accessories);
        run->getAttachedDevices(grilles);
        for (const AcDbObjectId grilleId : grilles) {
            if (const AcDbObjectPointer<ZIRNPathwayDevice> grille{grilleId, AcDb::kForWrite}) {
                reseatGrille(*grille, *run);
            }
        }
    }
    // These open the run themselves.
    for (const AcDbObjectId accessoryId : accessories) {
        if (const AcDbObjectPointer<ZIRNAccessory> accessory{accessoryId, AcDb::kForWrite}) {
            accessory->updateFromHost();
        }
    }
    for (const AcDbObjectId neighbourId : neighbours) {
        if (const AcDbObjectPointer<ZIRNPathwayConnector> label{neighbourId, AcDb::kForWrite}) {
            label->refitOnSegment();
        }
    }
    return true;
}

void detach(const ZIRNPathwayDevice& device) {
    if (!device.isSegmentMounted() || device.connectionCount() != 1) {
        return;
    }
    // The run is found through the device's own link, so that link must still be there. The list
    // of an erased run is left alone.
    ZIRNPathwayObject* run = writeEvenErased<ZIRNPathwayObject>(device.connections()[0]);
    if (run && !run->isErased()) {
        run->removeAttachedDevice(device.objectId());
    }
}

}  // namespace

void FixGrilles::add(const AcDbEntity* entity) {
    const ZIRNPathwayDevice* device = ZIRNPathwayDevice::cast(entity);
    if (ZIRNPathwaySegment::cast(entity) || (device && device->isSegmentMounted())) {
        ids_.push_back(entity->objectId());
    }
}

void FixGrilles::fix() {
    // The list is emptied before the first id is handled, so an exception midway leaves no old ids
    // for a later call.
    for (const AcDbObjectId id : std::exchange(ids_, {})) {
        // Also false for a run that does not open; its id then fails as a device too and is passed
        // over.
        if (fixRun(id)) {
            continue;
        }
        if (const AcDbObjectPointer<ZIRNPathwayDevice> grille{id, AcDb::kForWrite}) {
            reseatGrille(*grille);
        }
    }
}

auto_FixGrilles::~auto_FixGrilles() {
    try {
        fix();
    } catch (...) {
        // The edit itself is done, and a grille that stays behind must not undo it.
    }
}

AcGeVector3d wayToWall(const ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run) {
    const Port port = grille.getPort(0, true);
    // The offset has no part along the axis, so the grille moves only across the run.
    const AcGeVector3d offAxis =
        port.point - gm_projectOntoLine(port.point, run.position(), run.getXDirection());
    const AcGeVector3d facing =
        (port.direction - projectOntoDirection(run.getXDirection(), port.direction)).normal();
    const SizeTriple size = run.getDuctSize();
    const AcGeVector3d seat = size.isRectangular() ? seatOnRectangularRun(run, offAxis, facing)
                                                   : seatOnRoundRun(size.first, offAxis, facing);
    return seat - offAxis;
}

void reseatGrille(ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run) {
    if (const AcGeVector3d way = wayToWall(grille, run); !way.isZeroLength(kRounding)) {
        grille.setPosition(grille.position() + way);
        grille.dropCachedGeometry();
    }
}

void reseatGrille(ZIRNPathwayDevice& grille) {
    if (grille.connectionCount() != 1) {
        return;
    }
    if (const AcDbObjectPointer<ZIRNPathwaySegment> run{grille.connections()[0]}) {
        reseatGrille(grille, *run);
    }
}

void returnToSeat(ZIRNPathwayDevice& grille, const AcGePoint3d& portBefore) {
    // Undoing the port's shift first keeps the grille on its side. With a radius of 100, a port
    // that went from 100 to -20 would otherwise be seated at -100.
    grille.setPosition(grille.position() + (portBefore - grille.getPort(0, true).point));
    grille.dropCachedGeometry();
    reseatGrille(grille);
}

void pullGrilleOntoRun(ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run) {
    const AcGePoint3d port = grille.getPort(0, true).point;
    AcGePoint3d onBody = port;
    // Seating moves a grille only across the run, so a port beyond an end has to be brought back
    // here first.
    run.clampPointToBody(onBody);
    if (!onBody.isEqualTo(port, kRounding)) {
        grille.setPosition(grille.position() + (onBody - port));
        grille.dropCachedGeometry();
    }
    reseatGrille(grille, run);
}

void pullAccessoryOntoRun(ZIRNAccessory& accessory, const ZIRNPathwaySegment& run) {
    AcGePoint3d place = accessory.position();
    run.clampPointToBody(place);
    accessory.setPosition(place);
    accessory.dropCachedGeometry();
    accessory.updateFromHost();
}

void alignWithVector(const AcGeVector3d& reference, AcGeVector3d& vector) {
    if (reference.dotProduct(vector) < 0) {
        vector = -vector;
    }
}

AcGeVector3d projectOntoDirection(const AcGeVector3d& direction, const AcGeVector3d& vector) {
    const AcGeVector3d unit = direction.normal();
    return unit * unit.dotProduct(vector);
}

void detachSegmentDevice(AcDbObjectId deviceId) {
    if (const ZIRNPathwayDevice* device = writeEvenErased<ZIRNPathwayDevice>(deviceId)) {
        detach(*device);
    }
}

void detachAndEraseSegmentDevice(AcDbObjectId deviceId) {
    if (ZIRNPathwayDevice* device = writeEvenErased<ZIRNPathwayDevice>(deviceId)) {
        detach(*device);
        // A device that was erased earlier is still taken off its run's list, but not erased
        // again.
        if (!device->isErased()) {
            device->erase();
        }
    }
}
