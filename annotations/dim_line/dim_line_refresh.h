#pragma once

#include "platform/host/database/object_id.h"

/// To be called when a part or a void provision has changed: its dimension lines are drawn anew,
/// and their attach points put back onto the part. With `applyFormat` they also take their
/// dimension format again. Does nothing for any other object.
void refreshReferencingDimLines(AcDbObjectId object, bool applyFormat);
