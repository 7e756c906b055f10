#pragma once

#include "editing/draw_operation.h"
#include "platform/host/database/types.h"

/// Erases entities of the working drawing as the host's ERASE does, repair included.
class ZIRNErase : public ZIRNDraw {
public:
    explicit ZIRNErase(AcDbObjectIdArray ids);

    /// All or none: false when one of them does not open for write, or the repair is refused.
    bool eraseObjects();

private:
    AcDbObjectIdArray ids_;
};
