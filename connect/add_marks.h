#pragma once

// Flow arrows and void provisions are made by the full design module alone; this stands in for it.
// Both go into model space of the working drawing, with its current properties. Points and
// directions are in world coordinates.

#include "annotations/void_provision/void_provision_data.h"
#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"

/// Null, with the drawing as it was, for a direction of no length and when the drawing refuses.
AcDbObjectId addFlowArrow(const AcGePoint3d& position, const AcGeVector3d& direction,
                          std::int16_t style, std::int16_t count);

/// The same. The height axis is as near to Z as it can be; of a vertical void it is Y. A round void
/// takes its width as its height.
AcDbObjectId addVoidProvision(const AcGePoint3d& position, const AcGeVector3d& direction,
                              VoidProvisionData data);

/// ZIRNADDARROW asks for position, direction, style word and count.
void addFlowArrowCommand();
/// ZIRNADDVOID asks for shape, position, direction, length, width, the height of a rectangular
/// void, and the discipline flags.
void addVoidProvisionCommand();
