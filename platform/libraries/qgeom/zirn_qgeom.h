#pragma once

// ZirnQgeom, the library of geometry models: flat arrays of records from which parts are drawn,
// snapped and measured. Its matrices, points and vectors are the host's. The number behind a
// function is its ordinal.

#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qgeom/hiding.h"
#include "platform/libraries/qgeom/intersection.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/libraries/qgeom/views.h"
