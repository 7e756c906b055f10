#pragma once

// The boxes, valves and dampers of the network builder.

#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "tests/support/product/network_builder.h"

namespace network {

// Lone parts: upright, along X, in the system of `kind`.

AcDbObjectId box(const AcGePoint3d& centre, double length, double width, double height,
                 const RunKind& kind = spiro(250));
/// RVK, 80 long: of DN 15 or 20.
AcDbObjectId valve(const AcGePoint3d& at, const RunKind& kind = steelPipe(15));
/// DMP-R, 200 long: of 100, 200 or 250.
AcDbObjectId damper(const AcGePoint3d& at, const RunKind& kind = spiro(200));

/// Enters each in the other's list. The run moves once the box is redimensioned.
void linkToBox(AcDbObjectId box, AcDbObjectId run);

struct Line {
    AcDbObjectId component;
    AcDbObjectId before;  ///< The run that was split, which keeps its start.
    AcDbObjectId after;
};

/// Turns a lone component, which stands on a run's axis, along that run, and cuts it in there.
Line insert(AcDbObjectId component, AcDbObjectId run);
/// Both with the component in the middle, and the outer ends free.
Line runWithValve(const AcGePoint3d& from, const AcGePoint3d& to,
                  const RunKind& kind = steelPipe(15));
Line runWithDamper(const AcGePoint3d& from, const AcGePoint3d& to,
                   const RunKind& kind = spiro(200));

}  // namespace network
