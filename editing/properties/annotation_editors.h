#pragma once

// The editors of annotations and sections. Each ends without a word when its object cannot be
// changed, as on a locked layer, and writes only what the user has changed.

#include "platform/host/database/object_id.h"

void editDimLineProperties(AcDbObjectId id);
/// Shows the section's options, and builds it anew.
void editSectionProperties(AcDbObjectId id);
void editSectionMarkById(AcDbObjectId id);

/// True when the dialog was confirmed; the void's labels then show its new values. A void in an
/// external reference is only shown.
bool editVoidProvisionById(AcDbObjectId id, bool inXref = false);
