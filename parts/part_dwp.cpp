/*
 * Fills part records from an open part or an id, and gives each copy its own geometry model, since
 * every record frees its model when destroyed.
 */
#include "parts/part_dwp.h"

#include "parts/part.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/qgeom/model.h"

PartDwp::PartDwp(const ZIRNPart& part, int mode) {
    part.fillPartRecord(*this, mode);
}

PartDwp::PartDwp(AcDbObjectId partId, int mode) {
    if (const AcDbObjectPointer<ZIRNPart> part{partId}) {
        part->fillPartRecord(*this, mode);
        object = nullptr;
    }
}

PartDwp::PartDwp(const PartDwp& other) : dwptype(other) {
    object = nullptr;
    gm_init(model);
    gm_append(model, other.model);
}

PartDwp::~PartDwp() {
    gm_free(model);
}
