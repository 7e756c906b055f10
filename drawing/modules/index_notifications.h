#pragma once

// The common module owns the user's work with running indexes. These tell it when there is some.
// Each answers what that module answers, or `InterfaceResult::kNotSupported` when it is not loaded
// or lacks the function.

#include "platform/host/database/object_id.h"

/// Has the user edit the index of an object of the working drawing.
int riNotifyChange(AcDbObjectId id);

/// The bracket around such edits.
int riStartAppCommand(int mode, int option);
int riEndAppCommand(int mode, int option);
int riAbortAppCommand(int mode, int option);
