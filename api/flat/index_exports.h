#pragma once

// Running indexes, for sibling modules, which bind these by name; see docs/interface.md. Each
// answers an `InterfaceResult`. Texts are ANSI, and lists are appended to. Main thread only.

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/record_array.h"
#include "platform/records/interface_records.h"
#include "platform/windows/exports.h"

// The object with a hexadecimal handle in the drawing at a path; the empty path is the working
// drawing. A drawing that is not open in the editor is read for the call, and saved by a writer.
// None of these is a command, so they may be called from within one, whose transaction then holds
// their change.

MODULE_EXPORT int ri_objHasRI(const char* handle, bool* answer, const char* drawingPath);
MODULE_EXPORT int ri_objGetRI(RI_InfoC* index, const char* handle, const char* drawingPath);
MODULE_EXPORT int ri_objSetRI(const RI_InfoC* index, const char* handle, const char* drawingPath);
MODULE_EXPORT int ri_objClearRI(const char* handle, const char* drawingPath);

// All entities of model space that have an index, as `RI_InstalledIndexC`. One that cannot be read
// ends the list with its code.

MODULE_EXPORT int ri_getInstalledIndexesInActiveDrawing(gwarraytype* indexes);
/// `folder` is a path from the project's.
MODULE_EXPORT int ri_getInstalledIndexesInDrawing(const char* folder, const char* fileName,
                                                  gwarraytype* indexes);

/// Of `RI_ComponentTypeC`.
MODULE_EXPORT int ri_getComponentTypes(gwarraytype* types);
MODULE_EXPORT int ri_objGetComponentType(AcDbObjectId id, int* type);

/// Has the user pick an object of a component type. Answers 0 for a pick, 1 for a cancel and 2 for
/// a keyword, whose index counts from 1. The keyword X goes on inside the external references.
MODULE_EXPORT int ri_selectObject(const char* prompt, const char* keywords, int componentType,
                                  int* keywordIndex, AcDbObjectId* id, AcGePoint3d* point,
                                  bool* isInXref);

/// Shows a part's index beside it, in place of its earlier property lines, on the garbage layer.
MODULE_EXPORT int ri_objAddPPL(AcDbObjectId id);
MODULE_EXPORT int dwg_clearGarbage();
