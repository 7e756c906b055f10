/*
 * Has entities draw themselves and passes on the primitives. Drawing, regenerating and recording
 * whole views all run through drawViews, which groups the views by space, walks each space once
 * and hands the sink one entity's primitives at a time. Requests for a single entity go straight
 * to the recorder.
 */
#include "platform/host/graphics/pipeline.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "platform/host/database/entity.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/graphics/internal/outline.h"
#include "platform/host/graphics/internal/place_index.h"
#include "platform/host/graphics/internal/recorder.h"

void drawViews(AcDbDatabase& database, std::span<const GraphicsView> views,
               const DrawOptions& options, const DrawSink& sink) {
    // An entity may bring a linetype back while it draws; that is no step for the user to undo.
    const UnaskedChange unasked(database);
    // Holds pointers into `views`, which must stay in place until the drawing ends.
    std::map<AcDbObjectId, std::vector<const GraphicsView*>> viewsBySpace;
    for (const GraphicsView& view : views) {
        viewsBySpace[spaceShownBy(view, database)].push_back(&view);
    }
    for (const auto& [space, viewsOfSpace] : viewsBySpace) {
        for (const AcDbObjectId id : entitiesOf(space)) {
            // Ends the whole draw, not just this space; what the sink has received stands.
            if (options.abort && options.abort()) {
                return;
            }
            // Declared outside the condition so that the entity is closed again before the sink
            // runs.
            DrawList primitives;
            if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
                primitives = recordInViews(*entity, viewsOfSpace, options, LayerRules::kApply);
            }
            if (!primitives.empty()) {
                sink(primitives);
            }
        }
    }
}

void regenerateViews(AcDbDatabase& database, std::span<const GraphicsView> views,
                     const DrawOptions& options) {
    // Null when no index has been made for this database, and then there is nothing to forget.
    if (auto* index = database.findAttachment<PlaceIndex>()) {
        index->forget();
    }
    drawViews(database, views, options, [](DrawList&) {});
}

DrawList recordView(AcDbDatabase& database, const GraphicsView& view, const DrawOptions& options) {
    DrawList all;
    drawViews(database, {&view, 1}, options, [&](DrawList& primitives) {
        std::ranges::move(primitives, std::back_inserter(all));
    });
    return all;
}

DrawList recordEntity(AcDbEntity& entity, const GraphicsView& view, const DrawOptions& options) {
    return recordInView(entity, view, options, LayerRules::kApply);
}

DrawList recordEntity(AcDbObjectId id, const GraphicsView& view, const DrawOptions& options) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity ? recordEntity(*entity, view, options) : DrawList();
}

AcDbExtents drawnExtents(AcDbEntity& entity) {
    return extentsOf(recordInView(entity, {}, {}, LayerRules::kIgnore), AcGeMatrix3d::kIdentity);
}
