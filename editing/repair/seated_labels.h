#pragma once

#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "editing/repair/refusal.h"
#include "platform/host/geometry/point.h"

class AcDbObject;
class ZIRNDimLine;
class ZIRNPart;
class ZIRNPathwaySegment;

/// Of a label that names this object alone the text goes along too. One that names others as well
/// only begins its leader elsewhere. Throws `CannotChange`.
void takeLabelAlong(const ZIRNDimLine& label, const AcDbObject& owner, const AcGeVector3d& offset);

/// Keeps labels with grilles and accessories that get another seat when their run changes, whoever
/// moves them. It knows their places from before.
class SeatedLabels {
public:
    /// Before the change. The part may be open for write.
    void note(const ZIRNPart& part);
    void noteAllOn(const ZIRNPathwaySegment& run);
    /// Someone has taken the labels along until now.
    void noteAnew();
    /// The user has put the label where it is.
    void leaveAlone(AcDbObjectId label) { leftAlone_.insert(label); }
    /// For a change that stands in any case: labels on locked layers stay, and refuse nothing.
    void leaveLocked() { leavesLocked_ = true; }

    /// In the caller's transaction. Refuses when a label has to move that lies on a locked layer.
    std::optional<Refusal> follow();

private:
    std::unordered_map<AcDbObjectId, AcGePoint3d> places_;
    std::unordered_set<AcDbObjectId> leftAlone_;
    bool leavesLocked_ = false;
};
