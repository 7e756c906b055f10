/*
 * Gives annotations their common extents, drawing of blocks and answer to DXF output.
 */
#include "platform/host/database/entities/annotations/drawn_entity.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/graphics/draw.h"

Acad::ErrorStatus DrawnEntity::getGeomExtents(AcDbExtents& extents) const {
    return AcDbEntity::getGeomExtents(extents);
}

void DrawnEntity::drawBlock(AcGiWorldDraw& draw, AcDbObjectId block,
                            const AcGeMatrix3d& placement) {
    if (draw.geometry().pushModelTransform(placement)) {
        // The passing reference sits at the origin, so the placement alone decides where the block
        // appears. The pop belongs to a push that succeeded.
        AcDbBlockReference(AcGePoint3d::kOrigin, block).worldDraw(draw);
        draw.geometry().popModelTransform();
    }
}

void DrawnEntity::writeDxf(AcDbDxfFiler& filer) const {
    filer.setFilerStatus(Acad::eInvalidResBuf);
}
