#pragma once

#include <optional>

#include "editing/draw_operation.h"
#include "editing/repair/move_information.h"

class ZIRNPathwayConnector;

/// Moves a part to another elevation, a run with all that is connected within its plane, and
/// repairs the network as after the host's STRETCH. It serves one move.
class ZirncStretch : public ZIRNStretchInformation, public ZIRNDraw {
public:
    /// The user is asked for the elevation, or else it changes by `elevationOffset`.
    ZirncStretch(bool askElevation, double elevationOffset)
        : askElevation_(askElevation), elevationOffset_(elevationOffset) {}

    /// Without `fromPart` the user drags the parts from `point` to a new position instead. After
    /// false nothing has changed; reasons are told in message boxes. Parts that the caller holds
    /// open are open afterwards as they were.
    bool start(AcDbObjectId partId, const AcGePoint3d& point = {}, bool fromPart = true);

private:
    bool collectParts();
    bool collectRun();
    bool canMoveAlone(const ZIRNPathwayConnector& connector) const;
    bool run();
    /// Nothing when the user cancels.
    std::optional<AcGeVector3d> askForOffset();
    std::optional<AcGeVector3d> askForElevation() const;
    bool moveParts(const AcGeVector3d& offset);
    bool wasPutBack(const AcGeVector3d& offset) const;

    bool askElevation_;
    double elevationOffset_;
    bool fromPart_ = true;
    AcDbObjectId partId_;
    AcGePoint3d basePoint_;
    AcDbObjectIdArray partIds_;
};
