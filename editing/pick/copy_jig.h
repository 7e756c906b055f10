#pragma once

#include <vector>

#include "editing/pick/abstract_jig.h"
#include "parts/part.h"
#include "platform/host/database/open_object.h"

/// The jig of most operations: the pick circle, and parts of the drawing that follow it.
class ZIRNCopyJig : public ZIRNAbstractJig {
public:
    ZIRNCopyJig();
    ~ZIRNCopyJig() override;

    /// The pathway objects among `ids` follow the cursor from `point` on. They stay open for read
    /// until they are released, and the drawing knows nothing of the move.
    void holdParts(const AcGePoint3d& point, const AcDbObjectIdArray& ids);
    /// Puts them back and closes them. The drag entity goes too.
    void releaseParts();

private:
    std::vector<AcDbObjectPointer<ZIRNPart>> heldParts_;
};

/// Tells Enter from a cancel, and knows nine keywords.
class ZIRNNullJig : public ZIRNCopyJig {
public:
    DragStatus sampler() override { return judgeSample(acquireSample(), kKW9); }
};
