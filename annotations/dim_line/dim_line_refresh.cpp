/*
 * Asks the changed object itself which dimension lines refer to it, then opens each for writing
 * and updates its format, its graphics and its attach point; any other kind of object leaves the
 * list empty.
 */
#include "annotations/dim_line/dim_line_refresh.h"

#include "annotations/dim_line/dim_line.h"
#include "annotations/void_provision/void_provision.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/open_object.h"

void refreshReferencingDimLines(AcDbObjectId object, bool applyFormat) {
    const AcDbObjectPointer<AcDbEntity> entity{object};
    AcDbObjectIdArray references;
    if (const ZIRNPart* part = ZIRNPart::cast(entity.get())) {
        part->getReferenceIds(references);
    } else if (const ZIRNVoidProvision* provision = ZIRNVoidProvision::cast(entity.get())) {
        provision->getReferences(references);
    }

    const ZIRNPathwayObject* snapsTo = ZIRNPathwayObject::cast(entity.get());
    for (const AcDbObjectId reference : references) {
        const AcDbObjectPointer<ZIRNDimLine> line{reference, AcDb::kForWrite};
        if (!line) {
            continue;
        }
        if (applyFormat) {
            line->applyDimensionFormat();
        }
        line->recordGraphicsModified();
        AcGePoint3d snapped = line->getAttachPoint(object);
        // Only pathway objects offer a snap point. For others, or when none is found, the attach
        // point stays where it is.
        if (snapsTo && snapsTo->snapPoint(line->getAttachPoint(object), snapped)) {
            line->setAttachPoint(object, snapped);
        }
    }
}
