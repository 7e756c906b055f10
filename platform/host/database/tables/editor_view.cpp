#include "platform/host/database/tables/editor_view.h"

#include "platform/host/graphics/view.h"

AcGeMatrix3d EditorView::displayToWorld() const {
    return GraphicsView{.target = target, .direction = direction, .twist = twist}.eyeToWorld();
}
