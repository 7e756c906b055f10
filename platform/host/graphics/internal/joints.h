#pragma once

#include "platform/host/graphics/internal/body_pieces.h"

/// For each piece, whether it is a joint. Each part closes its body where it meets the next one,
/// and two such faces lie inside the whole. An entity of one face alone has no body: it closes the
/// end of another.
std::vector<bool> jointsAmong(const std::vector<BodyPiece>& pieces);
