/*
 * Updates the running index of a part through a command of the common module. The first edit
 * starts the command and later edits share it, until `end` completes it; if it is still running
 * when the object is destroyed, it is aborted.
 */
#include "editing/properties/index_command.h"

#include <utility>

#include "drawing/modules/index_notifications.h"
#include "drawing/text/text_ids.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "platform/records/interface_records.h"
#include "platform/records/part_record.h"
#include "platform/siblings/common/common_module.h"

namespace {

/// By these the common module knows the command of a property dialog.
constexpr int kMode = 2;
constexpr int kOption = 0;

void takeIndex(dwptype& record, AcDbObjectId id) {
    record.hasRunningIndex = getObjectRunningIndex(id, record.runningIndex);
    // A device id set by hand is not copied, so the record keeps the one it has.
    if (const AcDbObjectPointer<ZIRNPart> part{id}; part && !part->isDeviceIdManual()) {
        record.deviceId = part->deviceId();
    }
}

}  // namespace

RunningIndexCommand::~RunningIndexCommand() {
    if (isStarted_) {
        riAbortAppCommand(kMode, kOption);
    }
}

bool RunningIndexCommand::editRunningIndex(dwptype& record, AcDbObjectId id) {
    // Starts only when nothing is running; after a failed start, the next edit tries again.
    isStarted_ = isStarted_ || riStartAppCommand(kMode, kOption) == InterfaceResult::kOk;
    const int result = isStarted_ ? riNotifyChange(id) : InterfaceResult::kFailed;
    if (result == kIndexChanged) {
        takeIndex(record, id);
    } else if (result != kIndexUnchanged) {
        vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, TextId::kIndexNotUpdated.text());
    }
    return result == kIndexChanged;
}

void RunningIndexCommand::end() {
    // The flag is cleared first, so a second `end` does nothing and the destructor does not abort
    // a completed command.
    if (std::exchange(isStarted_, false)) {
        riEndAppCommand(kMode, kOption);
    }
}
