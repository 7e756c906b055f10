#pragma once

#include "parts/port_array.h"

class ZIRNPart;
struct Manifold;

/// The free ports of that manifold, turned as `part` stands; their offsets count from its position.
PortArray portsOfManifold(const Manifold& manifold, const ZIRNPart& part);
