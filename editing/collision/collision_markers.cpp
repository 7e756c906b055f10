/*
 * Turns collisions into entries of the warning list and looks after the layer for their outlines.
 * The layer is held in the shared warning marker style, so it has to be set before old markers are
 * erased, or the erasing would work on the layer of an earlier call.
 */
#include "editing/collision/collision_markers.h"

#include <vector>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/product_entity.h"
#include "drawing/styles/layers.h"
#include "drawing/walkers.h"
#include "parts/warning_dialog.h"
#include "parts/warnings.h"
#include "platform/host/database/database.h"
#include "platform/libraries/qgeom/elements.h"

namespace {

// Rests on the numbering of the categories: ductwork and the two pipe groups are 1 to 3, ahead of
// electrical.
bool isNetworkPart(const CollisionRecord& record) {
    return record.category <= CollisionCategory::kPipeHigh;
}

}  // namespace

void setMarkerLayer(std::u16string_view name, std::int16_t colour) {
    // Reset first, so that a layer that cannot be used leaves the default style and not that of
    // the previous check.
    warningMarkerStyle() = {};
    createLayerIfMissing(name.empty() ? kGarbageLayerName : name);
    if (AcDbObjectId layer; getLayerId(name, layer) == Acad::eOk && isLayerEditable(layer)) {
        warningMarkerStyle() = {ustr(name), colour};
    }
}

void eraseOldMarkers() {
    const AcDbObjectPointer<AcDbBlockTableRecord> space(acdbWorkingDatabase()->modelSpaceId());
    AcDbObjectId layer;
    if (!space || getLayerId(warningMarkerStyle().layer, layer) != Acad::eOk) {
        return;
    }
    for (const auto entity : BlockRecordWrapperEx(*space)) {
        // An entity that cannot be opened for writing is passed over and stays in the drawing.
        if (entity && entity->layerId() == layer && !ProductEntity::of(entity.get()) &&
            entity->upgradeOpen() == Acad::eOk) {
            entity->erase();
        }
    }
}

void reportCollision(const CollisionRecord& first, const CollisionRecord& second,
                     const gm_model& outline) {
    const std::vector<ModelElement> polylines = gm_elements(outline);
    if (polylines.empty()) {
        return;
    }
    std::vector<AcGePoint3d> pairs;
    for (const ModelElement& polyline : polylines) {
        for (const ModelEdge& edge : polyline.edges()) {
            // Each edge adds its own start and end, so 4 edges give 8 points and separate
            // polylines are not joined by a false line.
            pairs.insert(pairs.end(), {edge.start, edge.end});
        }
    }
    const std::vector<AcGePoint3d> points = polylines.front().vertices();
    // The warning is tied to the first of the two that is a network part; for electrical against
    // architecture the id stays null.
    const AcDbObjectId part = isNetworkPart(first)    ? first.id
                              : isNetworkPart(second) ? second.id
                                                      : AcDbObjectId();
    // This is a vertex, not the middle by length: the third of five, the second of four.
    addCollisionWarning(toFloorPoint(points[(points.size() - 1) / 2]),
                        static_cast<int>(first.category), static_cast<int>(second.category), pairs,
                        part);
}
