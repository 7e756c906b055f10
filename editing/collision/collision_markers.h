#pragma once

// How collisions reach the warning list, and where their marks will lie.

#include <cstdint>
#include <string_view>

#include "editing/collision/collision_record.h"

/// Makes the layer where it is missing. Outlines go on the garbage layer instead when the name is
/// empty, and when the layer is locked, off or frozen.
void setMarkerLayer(std::u16string_view name, std::int16_t colour);

/// Empties the marker layer in model space, but for the product's own objects.
void eraseOldMarkers();

/// Enters a warning at the middle of the outline's first polyline.
void reportCollision(const CollisionRecord& first, const CollisionRecord& second,
                     const gm_model& outline);
