#pragma once

#include "platform/host/database/member_iterator.h"
#include "platform/host/graphics/pipeline.h"

/// Whether the layers have their say.
enum class LayerRules {
    kApply,   ///< As on the screen.
    kIgnore,  ///< Nothing is hidden by its layer, and "by layer" stays unresolved.
};

/// Draws an entity that is open, with all that it nests, into the host's own draw contexts.
DrawList recordInViews(AcDbEntity& entity, std::span<const GraphicsView* const> views,
                       const DrawOptions& options, LayerRules layers);

/// The same for one view.
DrawList recordInView(AcDbEntity& entity, const GraphicsView& view, const DrawOptions& options,
                      LayerRules layers);

/// The block record that a view shows.
AcDbObjectId spaceShownBy(const GraphicsView& view, const AcDbDatabase& database);

/// The entities of a block, for a range-for; none when the block cannot be opened.
AcDbMemberIterator entitiesOf(AcDbObjectId block);
