#pragma once

// The terminals, radiators, grilles and accessories of the network builder.

#include "pathway/accessory/accessory.h"
#include "pathway/device/device.h"
#include "tests/support/product/network_builder.h"

namespace network {

/// An ATD-R of that size, upright and without a neighbour. Its port lies 400 before its position,
/// against `xDirection`.
AcDbObjectId terminal(const AcGePoint3d& at, const RunKind& kind = spiro(125),
                      const AcGeVector3d& xDirection = AcGeVector3d::kXAxis);
/// The same with its port on that end of the run which is nearer to the point; linked and
/// redimensioned, so that a run of another size gives way to a reduction. Size 0 is the run's.
AcDbObjectId terminalOn(AcDbObjectId run, const AcGePoint3d& near, int size = 0);

/// A RAD22 of 600 by 500 along X, without neighbours. Both ports face +X, 300 from its centre: the
/// flow 200 above it, the return 200 below.
AcDbObjectId radiator(const AcGePoint3d& centre, const RunKind& kind = steelPipe(15));

/// Gives a part the product of that code, with its parameters as a keyed text such as "CL=150;",
/// and files the product's parametric model as the design module does.
void giveModel(AcDbObjectId part, const std::string& code, const std::string& parameters,
               std::string_view model);
/// A terminal 125 that such a product has made 700 x 400 x `height`, with a collar of 150. Its port
/// lies 500 before its position.
AcDbObjectId modelledTerminal(const AcGePoint3d& at, int height = 200);

/// Enters a device and a run in each other's lists, and moves nothing.
void linkToDevice(AcDbObjectId device, AcDbObjectId run);

/// A round grille on a run, with its port at that point and its face away from the run's axis.
AcDbObjectId grille(AcDbObjectId run, const AcGePoint3d& port);
/// The accessory that marks a round run, at that point of its axis, or another round part.
AcDbObjectId accessory(AcDbObjectId host, const AcGePoint3d& at);

/// Of any pathway object, with its reduction.
AcGePoint3d portOf(AcDbObjectId part, int index = 0);

}  // namespace network
