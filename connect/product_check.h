#pragma once

#include "platform/host/editor/command_stack.h"
#include "project/floor_origin.h"

/// Fails the running command unless the product has registered its classes.
inline bool requireProduct() {
    if (acrxFindClass(ZIRNFloorOrigo::desc()->name())) {
        return true;
    }
    acedFailCommand("Load Korvex first.");
    return false;
}
