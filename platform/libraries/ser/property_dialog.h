#pragma once

#include <cstdint>

#include "platform/host/database/object_id.h"
#include "platform/windows/handles.h"

/// Shows what the host knows of an entity, in the fields "kind", "handle", "class" and "layer".
/// Answers IDOK or IDCANCEL; IDCANCEL at once for an id that names no entity.
std::int16_t ser_show_property_dlg(HWND parent, int kind, AcDbObjectId id, bool isEditable);
