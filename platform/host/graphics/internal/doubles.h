#pragma once

#include "platform/host/graphics/internal/body_pieces.h"

/// For each piece, whether another one lies before it that covers exactly the same, as in a row of
/// equal pipes that is seen along the row. It does not show, and would only cost time to put in
/// order.
std::vector<bool> coveredDoublesAmong(const std::vector<BodyPiece>& pieces);
