#include "platform/host/commands/selection_prompt.h"

#include "platform/host/commands/entity_edits.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/selection_loop.h"
#include "platform/host/editor/selection.h"

namespace {

void selectFirst() {
    AcDbObjectIdArray ids;
    ids.append(askSelection(LockedLayers::kInclude));
    acedSSSetFirst(ids);
}

const BuiltInCommands kCommands{{"SELECT", selectFirst}};

}  // namespace

std::vector<AcDbObjectId> askSelection(LockedLayers locked, std::string_view prompt) {
    std::vector<AcDbObjectId> selection = SelectionLoop{.prompt = prompt}.run();
    return locked == LockedLayers::kLeaveOut ? withoutLocked(std::move(selection)) : selection;
}

std::vector<AcDbObjectId> withoutLocked(std::vector<AcDbObjectId> ids) {
    reportCount(std::erase_if(ids, isOnLockedLayer), "on a locked layer left out");
    return ids;
}
