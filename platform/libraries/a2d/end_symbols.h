#pragma once

#include "platform/libraries/qgeom/cross_section.h"

/// Which cut of a run the eye sees.
enum class EndOrientation { kNearCut = 1, kFarCut = 2 };

/// Appends the sign of what flows in a run that is seen end-on, on an invisible face of the run's
/// size: both diagonals for supply air, one for every other system type. Those of a round run lie
/// at 45 degrees to its up side. They reach the rim at the near cut, and half as far at the other.
void za2_drawEndSymbol(gm_model& model, const CrossSection& cut, EndOrientation orientation,
                       int systemType);
