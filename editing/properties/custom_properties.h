#pragma once

#include "platform/host/database/object_id.h"
#include "platform/windows/handles.h"

/// What a module exports to show the properties that it keeps of a part. `handle` is hexadecimal.
using CustomPropertiesExport = void(HWND mainWindow, const char* handle);

/// Calls the function that the part names, in the first of its modules that the host has loaded as
/// an application; else tells the user what is missing. When the function throws or causes a
/// processor fault, its transactions are aborted, and a `ProductError` says what has failed.
void runCustomPropertiesFunction(AcDbObjectId id);
