#pragma once

// The product's entities explode by drawing themselves once more, into a context that turns each
// primitive into a plain entity of the host.

#include <functional>

#include "platform/host/database/entity.h"

class ExplodeLayerMap;

/// For the explode commands, around their work. `flatten` projects everything onto the world's XY
/// plane. Without settings nothing is flattened and the pieces stay on their entity's layer.
void installExplodeSettings(bool derivedLayers, bool flatten);
void removeExplodeSettings();

/// The layer map to draw a model with, based on `entityLayer`. Null unless `draw` is the explode
/// context and settings are installed.
ExplodeLayerMap* explodeLayerMapOf(AcGiWorldDraw* draw, AcDbObjectId entityLayer);

using ExplodeDrawing = std::function<void(AcGiWorldDraw&)>;

/// The body of an entity's `explode`. Outside the product's explode commands: `eNotApplicable`.
/// Within them it appends a reference to a new anonymous block with all that the entity draws, and
/// answers `eExplodeAgain`. After any other status no block is left and nothing is appended.
///
/// `drawing` stands in for `worldDraw`, for entities that draw per viewport.
Acad::ErrorStatus explodeOwnEntity(const AcDbEntity& entity, AcDbEntitySet& pieces,
                                   const ExplodeDrawing& drawing = {});
