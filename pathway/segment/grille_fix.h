#pragma once

#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

class AcDbEntity;
class ZIRNAccessory;
class ZIRNPathwayDevice;
class ZIRNPathwaySegment;

/// Collects the runs and grilles that an edit changes, so that what sits on those runs can be put
/// back on their walls once the edit is over.
class FixGrilles {
public:
    FixGrilles() = default;
    FixGrilles(const FixGrilles&) = delete;
    FixGrilles& operator=(const FixGrilles&) = delete;
    virtual ~FixGrilles() = default;

    /// Anything but a run or a grille is ignored. The entity is open.
    void add(const AcDbEntity* entity);
    /// Re-seats the grilles, brings accessories and labels up to date, and forgets them all. What
    /// does not open, because it is erased or someone still holds it, is skipped.
    void fix();

private:
    std::vector<AcDbObjectId> ids_;
};

/// Fixes when it is destroyed, so it must outlive the guards of the objects that it is given.
class auto_FixGrilles : public FixGrilles {
public:
    ~auto_FixGrilles() override;
};

/// From the grille's port to its place on the run's wall. A port on the axis goes back to the wall
/// that it faces.
AcGeVector3d wayToWall(const ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run);
/// Moves the grille that way, without turning it.
void reseatGrille(ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run);
/// The same on its own run. One that has not exactly one neighbour, a run, stays.
void reseatGrille(ZIRNPathwayDevice& grille);
/// After another shape has moved its port, also past the run's axis: back to the wall at the place
/// where the port was.
void returnToSeat(ZIRNPathwayDevice& grille, const AcGePoint3d& portBefore);
/// The same as `reseatGrille` for a grille that may lie beyond the run's ends, or beside its wall.
void pullGrilleOntoRun(ZIRNPathwayDevice& grille, const ZIRNPathwaySegment& run);
/// Its host, whose end it may have come to lie beyond.
void pullAccessoryOntoRun(ZIRNAccessory& accessory, const ZIRNPathwaySegment& run);

/// Reverses `vector` when it points away from `reference`.
void alignWithVector(const AcGeVector3d& reference, AcGeVector3d& vector);
/// The component of `vector` along `direction`.
AcGeVector3d projectOntoDirection(const AcGeVector3d& direction, const AcGeVector3d& vector);

/// Takes a grille, erased or not, out of its run's attached devices; the grille keeps its own link.
/// Both work in the current transaction.
void detachSegmentDevice(AcDbObjectId deviceId);
/// Then erases the device.
void detachAndEraseSegmentDevice(AcDbObjectId deviceId);
