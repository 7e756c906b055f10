#pragma once

// What sibling modules may have the user pick, and the move to another level; see
// docs/interface.md. A failure shows in the result alone. Main thread only.

#include "platform/windows/exports.h"

class AcDbEntity;

/// The levels of an object that the user picks. After false the three are as they were.
MODULE_EXPORT bool getCenterTopBottomWorld(double* centre, double* top, double* bottom);
MODULE_EXPORT bool getCenterTopBottomFloor(double* centre, double* top, double* bottom);

/// Raises a pathway object, a run with all that is connected within its plane, or changes nothing.
/// The entity is open, for read or for write, and stays so.
MODULE_EXPORT bool changeObjZ(AcDbEntity* entity, double difference);

/// The parts that the user selects become the pickfirst set.
MODULE_EXPORT void selectQMObjects();
