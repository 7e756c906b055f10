#pragma once

#include <utility>
#include <vector>

#include "editing/repair/refusal.h"
#include "platform/host/geometry/vector.h"

class ZIRNPathwayObject;

/// How the runs of a part lie before that is fitted to them.
///
/// A device turns to face its run, also one that its new reduction has pushed past the other end.
/// So only the run tells that this has happened. Works in the current transaction.
class RunDirections {
public:
    explicit RunDirections(const ZIRNPathwayObject& part);

    std::optional<Refusal> refuseReversed() const;

private:
    std::vector<std::pair<AcDbObjectId, AcGeVector3d>> before_;
};
