#pragma once

#include "platform/host/graphics/primitive.h"
#include "platform/host/graphics/view.h"

/// Appends what the front and back clip of a view leave of a primitive; what lies on a clip stays.
///
/// One that lies wholly between them comes as it is, and a text goes by its position. Of the rest,
/// arcs and circles leave arcs, lines leave polylines, and all that has faces leaves a shell, in
/// which the cuts are no edges.
void appendWithinClips(DrawList& output, const DrawnPrimitive& primitive, const GraphicsView& view);
