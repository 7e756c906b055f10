/*
 * Builds the eye-to-world matrix: the twist is undone first, the target added last.
 */
#include "platform/host/graphics/view.h"

AcGeMatrix3d GraphicsView::eyeToWorld() const {
    return AcGeMatrix3d::translation(target.asVector()) * AcGeMatrix3d::planeToWorld(direction) *
           AcGeMatrix3d::rotation(-twist, AcGeVector3d::kZAxis);
}
