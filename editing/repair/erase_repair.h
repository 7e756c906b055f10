#pragma once

#include "platform/host/database/types.h"

enum class EraseOutcome {
    kRepaired,
    kRefused,
    kRefusedWithMessage,  ///< For a reason that the user is to be told of: a lock, a package.
};

/// Makes the networks of the working drawing whole behind those of the objects that are erased.
/// Unless that succeeds it changes nothing, also when it throws.
EraseOutcome repairAfterErase(const AcDbObjectIdArray& ids, bool skipFloorOrigo);
