#pragma once

#include "cleanup/cleaning_options.h"
#include "platform/windows/handles.h"

/// False, and the options stay as they were, unless the user ends the dialog with OK.
bool editCleaningOptions(HWND owner, CleaningOptions& options);
