#pragma once

// Clearance for bodies that cannot draw themselves larger.

#include "platform/libraries/qgeom/model.h"

/// The box around a body along the axes of a rigid frame, larger by `clearance` on every side.
/// Empty for an empty body.
GeometryModel growLocalBox(const gm_model& body, const AcGeMatrix3d& frameToWorld,
                           double clearance);

/// A body that is one box, larger by `clearance` on every side; any other body as it is.
GeometryModel growBoxModel(const gm_model& body, double clearance);
