#pragma once

#include "parts/port_array.h"

class ZIRNPart;
struct Manifold;

/// The free ports of that manifold, turned as `part` stands; their offsets count from its position.
PortArray portsOfManifold(const Manifold& manifold, const ZIRNPart& part);

/// For a part that is mirrored: its shape then says the same of its ports as before.
void mirrorManifoldShape(ZIRNPart& part);
