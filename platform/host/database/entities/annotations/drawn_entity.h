#pragma once

#include "platform/host/database/entities/built_in_entity.h"

/// What multiline texts, dimensions and leaders share: they are as large as what they draw, and
/// have no DXF form. It is no class at run time.
class DrawnEntity : public PlanarEntity {
public:
    Acad::ErrorStatus getGeomExtents(AcDbExtents& extents) const final;

protected:
    /// Draws a block as a part of this entity; the block's origin is the point 0 of `placement`.
    static void drawBlock(AcGiWorldDraw& draw, AcDbObjectId block, const AcGeMatrix3d& placement);

private:
    void writeDxf(AcDbDxfFiler& filer) const final;
};
