/*
 * Drags a rectangle whose corners are kept in user coordinates and turned into world coordinates
 * only for drawing. That way its sides follow the user's axes even when these are rotated against
 * the world.
 */
#include "editing/pick/rect_jig.h"

#include "drawing/coordinates/user_coordinates.h"
#include "platform/host/graphics/draw.h"

namespace {

constexpr int kForegroundColour = 7;

}  // namespace

void ZIRNRectJigEntity::viewportDraw(AcGiViewportDraw& draw) {
    const AcGePoint3d& first = firstCorner_;
    const AcGePoint3d& second = secondCorner_;
    // The first corner comes again at the end to close the outline.
    AcGePoint3d outline[] = {first,
                             {second.x, first.y, first.z},
                             {second.x, second.y, first.z},
                             {first.x, second.y, first.z},
                             first};
    for (AcGePoint3d& corner : outline) {
        ucsToWcs(corner);
    }
    draw.subEntityTraits().setColor(kForegroundColour);
    draw.geometry().polyline(outline);
}

ZIRNRectJig::ZIRNRectJig(const AcGePoint3d& firstCorner)
    : rectangle_(std::make_unique<ZIRNRectJigEntity>(firstCorner)) {
    ZIRNAbstractJig::setBasePoint(firstCorner, true);
}

bool ZIRNRectJig::update() {
    AcGePoint3d corner = currentPoint();
    // The point arrives in world coordinates and is put back in user coordinates, so each update
    // needs a freshly dragged point.
    wcsToUcs(corner);
    rectangle_->setSecondCorner(corner);
    setCurrentPoint(corner);
    return true;
}
