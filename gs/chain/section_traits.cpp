/*
 * Takes the starting layer and linetype from the working database, if there is one, and fixes the
 * line weight.
 */
#include "gs/chain/section_traits.h"

#include "platform/host/database/database.h"

namespace GS {

SectionTraits::SectionTraits() {
    if (const AcDbDatabase* database = acdbWorkingDatabase()) {
        layer_ = database->layerZero();
        linetype_ = database->continuousLinetype();
    }
}

int SectionTraits::lineWeight() const {
    return AcDb::kLnWtByLayer;
}

}  // namespace GS
