/*
 * Defines the root class's descriptor and settles kinship by following parent links upwards.
 */
#include "platform/host/classes/rx_object.h"

AcRxClass* AcRxObject::desc() {
    static AcRxClass descriptor("AcRxObject", nullptr, "", "", nullptr);
    return &descriptor;
}

[[maybe_unused]] static const bool kRootAdded = acrxAddHostClass(AcRxObject::desc());

bool AcRxObject::isKindOf(const AcRxClass* base) const {
    return isA()->isDerivedFrom(base);
}

bool AcRxClass::isDerivedFrom(const AcRxClass* base) const {
    // Ends after the root, whose parent is null, so a null `base` is never matched.
    for (const AcRxClass* ancestor = this; ancestor; ancestor = ancestor->parent_) {
        if (ancestor == base) {
            return true;
        }
    }
    return false;
}
