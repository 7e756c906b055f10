#pragma once

#include <vector>

#include "gs/chain/draw_chain.h"
#include "gs/output/gm_model.h"
#include "gs/walker/nesting_budget.h"

class VolumeBreaker;

/// Draws single entities and blocks through a breaker, into the caller's geometry model.
class EntityGeometryCapture {
public:
    /// From now on the breaker writes into this capture.
    explicit EntityGeometryCapture(VolumeBreaker& breaker);

    /// Appends what an entity, a block reference or a block definition draws under `matrix`.
    /// External references give nothing. Answers whether `result` holds anything now; false also
    /// when the object cannot be opened.
    bool capture(AcDbObjectId id, gm_model& result, const AcGeMatrix3d& matrix);

private:
    /// The blocks that are being walked, outermost first.
    using Path = std::vector<AcDbObjectId>;

    bool captureObject(AcDbObjectId id, const AcGeMatrix3d& matrix, Path& path);
    void captureBlock(AcDbObjectId blockId, const AcGeMatrix3d& matrix, Path& path);

    GmModelHolder holder_;
    GS::DrawChain chain_;
    NestingBudget budget_;
};
