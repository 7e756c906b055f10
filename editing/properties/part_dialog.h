#pragma once

#include "platform/host/database/object_id.h"

struct dwptype;

/// Shows the part dialog until it closes, carries out the actions that it asks for meanwhile, and
/// answers its `PartDialogCode`. A cancel takes back all that the actions did. Entries go into the
/// record alone. In an external reference the dialog is not editable.
int runPartDialog(dwptype& record, AcDbObjectId id, bool inXref, bool reopened = false);
