#pragma once

#include "parts/part_dwp.h"
#include "pathway/segment/grille_fix.h"
#include "platform/libraries/a2d/part_queries.h"

/// Two frames of a device, in one `PartSpace`.
struct ModelFrames {
    // Its first port.
    AcGePoint3d portPoint;
    AcGeVector3d portDirection;
    AcGeVector3d portNormal;
    // Its placement, which does not move with the collar.
    AcGePoint3d origin;
    AcGeVector3d xAxis;
    AcGeVector3d zAxis;
};

/// A device without a port has it at its origin, facing against its X axis.
ModelFrames getModelFrames(const dwptype& device, PartSpace space);
inline void clearDoubles18(ModelFrames& frames) {
    frames = {};
}

/// On a tie the first is the nearer.
void pickNearerPoint(const AcGePoint3d& reference, const AcGePoint3d& first,
                     const AcGePoint3d& second, AcGePoint3d& nearer, AcGePoint3d& farther);

/// Puts a device that has got another product back on its run. Grilles are re-seated when the fit
/// is destroyed, if they are closed by then.
class DeviceConnectionFit {
public:
    static constexpr int kOk = 0;
    static constexpr int kNoDevice = 1;
    // After these two the device is placed, but the run is as it was.
    static constexpr int kRunWouldTurnRound = -101;
    static constexpr int kRunWouldBeTooShort = -102;

    DeviceConnectionFit(const PartDwp& before, const PartDwp& after);

    /// `oldFrames` are the device's world frames before the change. With `adjustCollar`, the collar
    /// gets the length that brings the port nearest to where it was. `keepPort` holds the port in
    /// place, and not the body. `checkAlignment` warns of a port beside the run's axis.
    int apply(ZIRNPathwayDevice* device, const ModelFrames& oldFrames, bool adjustCollar,
              bool keepPort, bool checkAlignment);

    const PartDwp& recordBefore() const { return before_; }
    const PartDwp& recordAfter() const { return after_; }
    bool hasWarned() const { return hasWarned_; }

private:
    int refitRun(const ZIRNPathwayDevice& device, const AcGePoint3d& oldPort,
                 const AcGePoint3d& newPort, bool checkAlignment);

    PartDwp before_;
    PartDwp after_;
    auto_FixGrilles grilles_;
    bool hasWarned_ = false;
};
