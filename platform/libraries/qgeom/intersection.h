#pragma once

#include "platform/libraries/qgeom/skin.h"

/// Bodies that reach no further than this into each other only touch.
inline constexpr double kTouchingDepth = 0.1;

/// Appends, as polylines, where the surfaces of two models cut each other, and answers their
/// number. Only faces and meshes count, whatever their line kind; they need not form clean solids.
///
/// Bodies that touch give none. Where no surfaces cross but one body lies in the other, or flush in
/// it, there is one polyline of three points: the lowest corner, the centre and the highest corner
/// of the box that both share.
int gm_intersect(const ModelSkin& first, const ModelSkin& second, gm_model& outline);

/// For models that are intersected once.
inline int gm_intersect(const gm_model& first, const gm_model& second, gm_model& outline) {
    return gm_intersect(ModelSkin(first), ModelSkin(second), outline);
}
