#pragma once

// A whole floor from the network builder, with a part of each of the seven classes.

#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"

namespace network {

/// Ten metres by eight, with the ducts at 2700.
struct Office {
    /// From a box, an insulated main of 400 that turns, shrinks to 250 and passes a damper. Three
    /// tees lead to terminals.
    struct Supply {
        AcDbObjectId box, main, bend, accessory, reduction, damper, narrowMain, plug;
        std::vector<Tee> tees;
        std::vector<AcDbObjectId> terminals;
    } supply;

    /// To a flow node, a duct of 600 by 300 with a bend, a branch and a grille.
    struct Extract {
        AcDbObjectId node, main, bend, grille;
        Tee tee;
    } extract;

    /// Flow and return of one radiator.
    struct Heating {
        AcDbObjectId radiator, valve, flowPipe, returnPipe;
    } heating;
};

Office office();

/// Without a neighbour.
AcDbObjectId flowNode(const AcGePoint3d& at, const AcGeVector3d& direction,
                      const RunKind& kind = spiro(250));

}  // namespace network
