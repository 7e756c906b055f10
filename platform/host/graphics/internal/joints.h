#pragma once

#include "platform/host/graphics/internal/body_pieces.h"

/// Each part closes its body where it meets the next one. Two such faces lie inside the whole, and
/// go, with their edges. An entity of one face alone has no body: it closes the end of another.
void leaveOutJoints(std::vector<BodyPiece>& pieces);
