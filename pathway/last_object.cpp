/*
 * Keeps one object id per working drawing and system type; `set` opens the object just to learn
 * its type, and a later id replaces the earlier one.
 */
#include "pathway/last_object.h"

#include "pathway/base/pathway_object.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "store/unload_step.h"

void LastObject::set(AcDbObjectId id) {
    if (const AcDbObjectPointer<ZIRNPathwayObject> object{id}) {
        const int type = object->systemType();
        byDrawing_[acdbWorkingDatabase()]
                  [type == SystemType::kExtractAir ? SystemType::kSupplyAir : type] = id;
    }
}

LastObject& lastObject() {
    static LastObject memory;
    return memory;
}

const UnloadStep dropAtUnload([] { lastObject() = {}; });
