/*
 * Sets the viewport's boundary flag, then gives the same choice to the sections and section marks
 * in model space one by one; the flag comes first, so it stays changed even when model space then
 * fails to open.
 */
#include "annotations/section/section_boundaries.h"

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "project/viewports/viewport_options.h"

bool setSectionBoundaryDrawState(bool draw) try {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    if (!drawing) {
        return false;
    }
    setViewportSectionBoundaryFlag(draw);
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(drawing->modelSpaceId());
    if (!modelSpace) {
        return false;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        auto* section = ZIRNSection::cast(entity.get());
        auto* mark = ZIRNSectionMark::cast(entity.get());
        // The kind is tested first, so other entities are not opened for writing. One that refuses
        // to open is passed over, and the result is still true.
        if ((!section && !mark) || entity->upgradeOpen() != Acad::eOk) {
            continue;
        }
        if (section) {
            section->setBoundaryDrawState(draw);
        } else {
            mark->setBoundaryDrawn(draw);
        }
        entity->recordGraphicsModified();
    }
    return true;
} catch (...) {
    return false;
}
