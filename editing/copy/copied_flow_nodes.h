#pragma once

// A copied flow node must not keep the id of its original, or two networks would claim the same
// continuation. Both operations work in the working drawing.

#include "platform/host/database/types.h"

/// Gives the flow nodes among the copies free ids, the same one to those that belong together, and
/// clears their destinations. `unpaired` is replaced by the nodes that lack their partner in this
/// drawing; they are left without id, type and flow.
void updateCopiedFlowNodes(const AcDbObjectIdArray& copies, AcDbObjectIdArray& unpaired);

/// Puts an open end in the place of each, with the node's neighbours, accessories and dimension
/// lines. After false everything is as it was.
bool replaceFlowNodesByConnectors(const AcDbObjectIdArray& nodes);
