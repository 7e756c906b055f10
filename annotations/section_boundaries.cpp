/*
 * Sets the viewport flag for section boundaries and tells whether model space could be opened;
 * without a working drawing, or on an exception, the answer is false.
 */
#include "annotations/section_boundaries.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "project/viewport_options.h"

bool setSectionBoundaryDrawState(bool draw) try {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    if (!drawing) {
        return false;
    }
    setViewportSectionBoundaryFlag(draw);
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(drawing->modelSpaceId());
    return static_cast<bool>(modelSpace);
} catch (...) {
    return false;
}
