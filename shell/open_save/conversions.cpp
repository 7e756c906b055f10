/*
 * Walks model space and rewrites the pathway objects that older drawings left behind. Two of the
 * conversions hand an update function to one shared walk, which ends at the first failure;
 * convertGrilles has a walk of its own that passes over runs it cannot open for writing. Objects
 * are opened for reading and upgraded before a change, so one on a locked layer fails at the
 * upgrade.
 */
#include "shell/open_save/conversions.h"

#include "pathway/base/pathway_object.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/zor/messages.h"

namespace {

constexpr int kFailed = -1;

int updateEachPathwayObject(int (*update)(ZIRNPathwayObject&)) {
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(acdbWorkingDatabase()->modelSpaceId());
    if (!modelSpace) {
        return kFailed;
    }
    for (const AcDbObjectId id : modelSpace->newIterator()) {
        const AcDbObjectPointer<ZIRNPathwayObject> object(id);
        if (!object) {
            continue;
        }
        // Objects updated before the failing one keep their new state, for nothing is rolled back
        // here.
        const int result = object->upgradeOpen() == Acad::eOk ? update(*object) : kFailed;
        if (result != 0) {
            vyp_msgbox(nullptr, MessageKind::kWarning,
                       "Cannot update drawing\r\nto existing format\r\nTrouble with layers?");
            return result;
        }
    }
    return 0;
}

void moveGrillesToDeviceList(ZIRNPathwayObject& run) {
    AcDbObjectIdArray attached;
    run.getAttachedAccessories(attached);
    // The loop runs over a local list of ids, so taking one out of the run does not disturb it.
    for (const AcDbObjectId id : attached) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (entityKindOf(entity.get()) == EntityKind::kDevice) {
            run.removeAttachedAccessory(id);
            run.addAttachedDevice(id);
        }
    }
}

}  // namespace

int convertPathwayObjectsToCurrent() {
    return updateEachPathwayObject(
        [](ZIRNPathwayObject& object) { return object.upgradeVersion(); });
}

int reloadSerieDataInModelSpace() {
    return updateEachPathwayObject([](ZIRNPathwayObject& object) {
        const int result = object.reloadSerieData();
        // Runs even when the reload has failed; the reload's result is still what decides whether
        // the walk goes on.
        object.ensureGuid();
        return result;
    });
}

int convertGrilles() {
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(acdbWorkingDatabase()->modelSpaceId());
    if (!modelSpace) {
        return kFailed;
    }
    for (const AcDbObjectId id : modelSpace->newIterator()) {
        const AcDbObjectPointer<ZIRNPathwayObject> run(id);
        if (entityKindOf(run.get()) == EntityKind::kSegment && run->upgradeOpen() == Acad::eOk) {
            moveGrillesToDeviceList(*run);
        }
    }
    return 0;
}
