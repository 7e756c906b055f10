#pragma once

// The screen keeps nothing: whoever wants to know what is drawn has it drawn anew.

#include <functional>
#include <span>

#include "platform/host/geometry/extents.h"
#include "platform/host/graphics/primitive.h"
#include "platform/host/graphics/view.h"

/// What the draw context tells the entities.
struct DrawOptions {
    RegenType regenType = RegenType::kDisplay;
    bool dragging = false;
    bool plotting = false;
    bool postScript = false;
    /// Asked before each entity, and by entities through `regenAbort`.
    std::function<bool()> abort;
    /// Hears of each primitive that is left out because its numbers are not finite.
    std::function<void()> onNotFinite;
};

/// Receives the primitives of one entity of the space, for all views, once it has drawn them.
using DrawSink = std::function<void(DrawList& primitives)>;

/// Draws the spaces that the views show, in drawing order: `setAttributes` and `worldDraw` once
/// for each visible entity, and when that answers false, `viewportDraw` for each view. An entity
/// that throws is reported and left out.
void drawViews(AcDbDatabase& database, std::span<const GraphicsView> views,
               const DrawOptions& options, const DrawSink& sink);

/// A regeneration: every entity draws itself, and what was known of their places is forgotten.
void regenerateViews(AcDbDatabase& database, std::span<const GraphicsView> views,
                     const DrawOptions& options = {});

/// What a viewport shows; by default the plan of model space.
DrawList recordView(AcDbDatabase& database, const GraphicsView& view = {},
                    const DrawOptions& options = {});

/// What one entity draws. It need not belong to a database.
DrawList recordEntity(AcDbEntity& entity, const GraphicsView& view = {},
                      const DrawOptions& options = {});
DrawList recordEntity(AcDbObjectId id, const GraphicsView& view = {},
                      const DrawOptions& options = {});

/// The box around what an entity draws in plan, whatever the state of its layers. May be empty.
AcDbExtents drawnExtents(AcDbEntity& entity);
