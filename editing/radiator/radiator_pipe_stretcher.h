#pragma once

#include "platform/host/database/types.h"
#include "platform/host/geometry/point.h"
#include "project/vyl_glob.h"

class NetworkCheck;
class ZIRNPathwayObject;
class ZIRNPathwaySegment;

/// Takes the end of a radiator's pipe from one point to another, and keeps the network joined.
///
/// It walks away from the port until something can take up the displacement: a pipe that lies that
/// way, an open end, or the fitting at which the branch meets its main. All that it has passed
/// moves as one body. The radiator itself is the caller's to move.
///
/// A stretcher is used once, in the caller's transaction. It lets the check watch what it changes,
/// and whether that has left the network whole is the caller's to ask.
class RadiatorPipeStretcher {
public:
    RadiatorPipeStretcher(AcDbObjectId pipeId, AcDbObjectId radiatorId, const AcGePoint3d& from,
                          const AcGePoint3d& to, NetworkCheck& check);

    /// Throws nothing. After false the caller must abort its transaction; the reason stands in the
    /// warning list.
    bool execute();

private:
    using Ids = AcDbObjectIdArray;

    AcGeVector3d displacement() const { return to_ - from_; }

    // The walk, and the pipes that give way. All steps throw a `ProductError` for what does not
    // open.

    /// The element is null when the walk has come to an open end or a branch fitting.
    bool findStretchingElement(AcDbObjectId& element);
    bool canStretchFirstSegment(const ZIRNPathwaySegment& pipe) const;
    bool stretch(AcDbObjectId element);
    /// What is left of a pipe, between the centres of its fittings, once it has given way.
    double remainingLength(AcDbObjectId pipeId) const;
    /// Moves the path, and fits its fittings anew.
    void moveElements();

    // Where the branch meets its main. The legs are the fitting's runs but for the branch, and the
    // forward leg is the one along which the branch has to move.

    bool moveBranch();
    /// Whether the fitting would leave the main that those two legs make up.
    bool nOutsidePipeP(AcDbObjectId firstLeg, AcDbObjectId secondLeg) const;
    /// Pushes out the open end of a forward leg that is too short. False when it has none.
    bool tryToExtendForBranch(AcDbObjectId forwardLeg) const;
    /// A straight tee slides along its main, and what it passes goes over to the other leg. False
    /// when a collar is in its way.
    bool moveTBranch(AcDbObjectId forwardLeg, AcDbObjectId otherLeg);
    /// Any other fitting stays, and the branch gets a tee of its own.
    bool makeTfromN(AcDbObjectId forwardLeg);
    /// The branch has come up to the fitting at the forward leg's other end, and joins that.
    void removeFromN(AcDbObjectId forwardLeg);
    /// The same, and a tee that is left as a straight joint goes.
    bool removeT(AcDbObjectId forwardLeg);
    /// No leg leads that way: the one that comes from the other side grows, and the rest get a
    /// fitting of their own at the old place.
    bool extendFromN(Ids legs);

    /// The two halves of a change of fitting: the old one forgets the branch, and the branch it.
    void releaseBranch() const;
    void relinkBranch(AcDbObjectId newFitting) const;
    void takeSystemFrom(const ZIRNPathwayObject& object);

    AcGePoint3d from_;
    AcGePoint3d to_;
    AcDbObjectId pipeId_;
    AcDbObjectId radiatorId_;
    NetworkCheck& check_;
    /// The pipes and fittings that move with the port, from the radiator outwards.
    Ids path_;
    /// What lies on the radiator's side of the pipe that is stretched, or else the branch fitting.
    AcDbObjectId branchId_;
    /// Has the system of a new tee.
    VyhGlob systemCarrier_;
};
