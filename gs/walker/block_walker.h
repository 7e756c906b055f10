#pragma once

#include "platform/host/database/object_id.h"

class AcGeMatrix3d;
class AcGiViewportDraw;
class AcGiWorldDraw;

/// Draws a block definition as if it were inserted with `transform`, into the one draw that is
/// given. What is "by block" or on layer "0" follows the draw's traits at the call. What cannot be
/// opened is left out, as is a block within itself. False, with nothing drawn, for the viewport
/// draw of a section: that takes bodies, not pictures.
bool walkBlockDefinition(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                         AcDbObjectId block, const AcGeMatrix3d& transform);
