#include "platform/host/commands/selection_prompt.h"

#include <algorithm>
#include <unordered_set>

#include "platform/host/commands/entity_edits.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/picking.h"

namespace {

using Ids = std::vector<AcDbObjectId>;

struct PreviousSelection : DatabaseAttachment {
    explicit PreviousSelection(AcDbDatabase&) {}

    Ids ids;
};

bool layerOfIs(AcDbObjectId id, bool (AcDbLayerTableRecord::*state)() const) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(entity ? entity->layerId()
                                                               : AcDbObjectId());
    return layer && (*layer.*state)();
}

bool isOnFrozenLayer(AcDbObjectId id) {
    return layerOfIs(id, &AcDbLayerTableRecord::isFrozen);
}

bool isOnLockedLayer(AcDbObjectId id) {
    return layerOfIs(id, &AcDbLayerTableRecord::isLocked);
}

bool liesInCurrentSpace(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity && entity->ownerId() == currentSpaceId();
}

Ids everythingThawed() {
    Ids ids = AcDbObjectPointer<AcDbBlockTableRecord>(currentSpaceId())->memberIds();
    std::erase_if(ids, isOnFrozenLayer);
    return ids;
}

Ids lastThawed() {
    const Ids ids = AcDbObjectPointer<AcDbBlockTableRecord>(currentSpaceId())->memberIds();
    const auto last = std::find_if_not(ids.rbegin(), ids.rend(), isOnFrozenLayer);
    return last == ids.rend() ? Ids{} : Ids{*last};
}

Ids previous() {
    Ids ids = currentDrawing().attachment<PreviousSelection>().ids;
    std::erase_if(ids, [](AcDbObjectId id) { return !liesInCurrentSpace(id); });
    return ids;
}

Ids named(AcDbObjectId id, const std::string& handle) {
    if (!liesInCurrentSpace(id)) {
        failCommand("No object of the current space has the handle \"" + handle + "\".");
    }
    return {id};
}

Ids inWindow(AreaMode mode) {
    const AcGePoint3d corner = askPoint("First corner: ");
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    const GraphicsView view = graphicsViewOf(currentViewport());
    return entitiesInArea(currentDrawing(), view, windowOutline(view, corner, opposite), mode);
}

Ids picked(const AcGePoint3d& point) {
    const AcDbObjectId id = pickInCurrentViewport(point);
    return id.isNull() ? Ids{} : Ids{id};
}

Ids byKeyword(const std::string& keyword) {
    if (keyword == "Window" || keyword == "Crossing") {
        return inWindow(keyword == "Window" ? AreaMode::kWindow : AreaMode::kCrossing);
    }
    if (keyword == "Handle") {
        const std::string handle = askWord("Handle: ");
        return named(currentDrawing().idOfHandle(AcDbHandle(handle)), handle);
    }
    if (keyword == "Last") {
        return lastThawed();
    }
    return keyword == "Previous" ? previous() : everythingThawed();
}

/// What one answer selects; nothing for Enter.
std::optional<Ids> askOnce(std::string_view prompt) {
    const auto answer =
        askPointOrKeyword(prompt, "Window Crossing Last Previous ALL Handle", nullptr, true);
    if (const auto* point = std::get_if<AcGePoint3d>(&answer)) {
        return picked(*point);
    }
    if (const auto* keyword = std::get_if<std::string>(&answer)) {
        return byKeyword(*keyword);
    }
    if (const auto* id = std::get_if<AcDbObjectId>(&answer)) {
        return named(*id, id->handle().ascii());
    }
    return std::nullopt;
}

}  // namespace

std::vector<AcDbObjectId> askSelection(LockedLayers locked, std::string_view prompt) {
    Ids selection;
    std::unordered_set<AcDbObjectId> seen;
    while (const std::optional<Ids> found = askOnce(prompt)) {
        if (found->empty()) {
            printLine("Nothing found.");
        }
        std::ranges::copy_if(*found, std::back_inserter(selection),
                             [&](AcDbObjectId id) { return seen.insert(id).second; });
    }
    if (!selection.empty()) {
        currentDrawing().attachment<PreviousSelection>().ids = selection;
    }
    return locked == LockedLayers::kLeaveOut ? withoutLocked(std::move(selection)) : selection;
}

std::vector<AcDbObjectId> withoutLocked(std::vector<AcDbObjectId> ids) {
    reportCount(std::erase_if(ids, isOnLockedLayer), "on a locked layer left out");
    return ids;
}
