#pragma once

// The working drawing's project, for sibling modules, which bind these by name; see
// docs/interface.md. Unless said, each answers an `InterfaceResult`. Texts are ANSI, and lists are
// appended to. Main thread only.

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/record_array.h"
#include "platform/records/interface_records.h"
#include "platform/windows/exports.h"

/// The number of the product's icon among the main module's resources; 0 after a failure.
MODULE_EXPORT int prj_getAppIcon();

/// The only mode that the next two know.
inline constexpr int kExternalCommandMode = 1;
/// Between them the drawing is as in a product command, and refuses any other. The second ends
/// only what the first has begun.
MODULE_EXPORT int prj_startExternalCommand(int mode, int unused);
MODULE_EXPORT int prj_endExternalCommand(int mode, int unused);

/// 1 when the drawing names a project, else 0.
MODULE_EXPORT int prj_isActiveDrawingConnectedToProject();
/// The project's folder with its closing backslash, into the room of a `DrawingPathC`. For a
/// drawing without a project the user is asked to choose one.
MODULE_EXPORT int prj_getPrjFilePath(char* path);
/// Of `DrawingPathC`.
MODULE_EXPORT int prj_getModelDrawingList(gwarraytype* drawings);

/// Of `SystemInfoC`.
MODULE_EXPORT int prj_getSystemsInfo(gwarraytype* systems);
/// Of `SystemGroupInfoC`.
MODULE_EXPORT int prj_getSystemGroupsInfo(gwarraytype* groups);
MODULE_EXPORT int prj_objGetSystemID(const AcDbObjectId& id, int* systemId);

/// Of `RI_TextDefinitionC`. Setting replaces the project's list.
MODULE_EXPORT int ri_getTextDefinitions(gwarraytype* definitions);
MODULE_EXPORT int ri_setTextDefinitions(const gwarraytype* definitions);
/// The same of `RI_TextGroupDefinitionC`.
MODULE_EXPORT int ri_getTextGroupDefinitions(gwarraytype* definitions);
MODULE_EXPORT int ri_setTextGroupDefinitions(const gwarraytype* definitions);

/// The drawing keeps them.
MODULE_EXPORT int dwg_getLatestRIOptions(LatestRIOptionsC* options);
MODULE_EXPORT int dwg_setLatestRIOptions(const LatestRIOptionsC* options);
