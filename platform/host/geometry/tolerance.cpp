/*
 * Defines the global tolerance, set before any dynamic initialisation can use it.
 */
#include "platform/host/geometry/tolerance.h"

constinit AcGeTol AcGeContext::gTol;
