#pragma once

// Running indexes, for sibling modules, which bind these by name; see docs/interface.md. Each
// answers an `InterfaceResult`. Texts are ANSI, and lists are appended to. Main thread only.

#include "platform/host/database/object_id.h"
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

MODULE_EXPORT int ri_objGetComponentType(AcDbObjectId id, int* type);
