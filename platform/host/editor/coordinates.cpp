/*
 * Translates points and displacements between world, user and display coordinates, with world as
 * the common middle. The user matrix comes from the drawing's own coordinate system, the display
 * matrix from the current viewport.
 */
#include "platform/host/editor/coordinates.h"

#include "platform/host/database/database.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/viewports.h"

namespace {

AcGeMatrix3d toWorld(CoordinateSystem system) {
    // Stays the identity for world coordinates.
    AcGeMatrix3d matrix;
    if (system == CoordinateSystem::kUser) {
        acdbUcsMatrix(matrix, curDoc()->database());
    } else if (system == CoordinateSystem::kDisplay) {
        matrix = currentViewport().view.displayToWorld();
    }
    return matrix;
}

template <class PointOrVector>
int translate(const PointOrVector& value, CoordinateSystem from, CoordinateSystem to,
              PointOrVector& result) {
    if (!curDoc()) {
        return RTERROR;
    }
    // Read from the right: into world, then out of it. With the user origin at (10,0,0) and
    // parallel axes, user (1,0,0) becomes world (11,0,0). The product is complete before it is
    // assigned, so the result may overwrite the input.
    result = from == to ? value : toWorld(to).inverse() * (toWorld(from) * value);
    return RTNORM;
}

bool isOnPaper(const AcDbDatabase& drawing) {
    // A database other than the current document's does not count as on paper.
    return curDoc() && curDoc()->database() == &drawing &&
           currentSpaceId() != drawing.modelSpaceId();
}

}  // namespace

bool acdbUcsMatrix(AcGeMatrix3d& matrix, const AcDbDatabase* database) {
    const AcDbDatabase* drawing = database ? database : acdbWorkingDatabase();
    if (!drawing) {
        return false;
    }
    if (isOnPaper(*drawing)) {
        matrix = AcGeMatrix3d();
        return true;
    }
    const AcGeVector3d x = drawing->ucsxdir();
    const AcGeVector3d y = drawing->ucsydir();
    matrix.setCoordSystem(drawing->ucsorg(), x, y, x.crossProduct(y));
    return true;
}

int acedTrans(const AcGePoint3d& point, CoordinateSystem from, CoordinateSystem to,
              AcGePoint3d& result) {
    return translate(point, from, to, result);
}

int acedTrans(const AcGeVector3d& displacement, CoordinateSystem from, CoordinateSystem to,
              AcGeVector3d& result) {
    return translate(displacement, from, to, result);
}
