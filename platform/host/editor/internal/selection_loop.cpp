/*
 * Lets the user build up a selection answer by answer until Enter. Each answer is a point to pick
 * at, an entity, one of the host's own keywords or one of the caller's, and each becomes a list of
 * ids. These flow into one holder, which drops repeats and entities outside the space, keeps the
 * order and highlights what it accepts. A finished selection that is not empty is stored with the
 * drawing, where the keyword "Previous" finds it again.
 */
#include "platform/host/editor/internal/selection_loop.h"

#include <algorithm>
#include <unordered_set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/question.h"
#include "platform/host/editor/internal/typed_values.h"
#include "platform/host/editor/selection.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/picking.h"

namespace {

using Ids = SelectionLoop::Ids;

constexpr std::string_view kOwnKeywords = "Window Crossing Last Previous ALL Handle";
// Must match the number of words above: a higher place in the joined list is taken for a keyword
// of the caller.
constexpr int kOwnKeywordCount = 6;

// Attached to the database, so each drawing has its own.
struct PreviousSelection : DatabaseAttachment {
    explicit PreviousSelection(AcDbDatabase&) {}

    Ids ids;
};

// An id that does not open as an entity has no layer here, and the answer is false.
bool layerOfIs(AcDbObjectId id, bool (AcDbLayerTableRecord::*state)() const) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(entity ? entity->layerId()
                                                               : AcDbObjectId());
    return layer && (*layer.*state)();
}

bool isOnFrozenLayer(AcDbObjectId id) {
    return layerOfIs(id, &AcDbLayerTableRecord::isFrozen);
}

Ids everythingThawed() {
    Ids ids = AcDbObjectPointer<AcDbBlockTableRecord>(currentSpaceId())->memberIds();
    std::erase_if(ids, isOnFrozenLayer);
    return ids;
}

Ids lastThawed() {
    const Ids ids = AcDbObjectPointer<AcDbBlockTableRecord>(currentSpaceId())->memberIds();
    // Searches from the back, so if the newest entity is on a frozen layer the one before it is
    // taken.
    const auto last = std::find_if_not(ids.rbegin(), ids.rend(), isOnFrozenLayer);
    return last == ids.rend() ? Ids{} : Ids{*last};
}

Ids previous() {
    Ids ids = currentDrawing().attachment<PreviousSelection>().ids;
    // The space may have changed since the selection was stored, and entities may no longer open.
    // Only the copy is filtered; the stored list stays.
    std::erase_if(ids, [](AcDbObjectId id) { return !liesInCurrentSpace(id); });
    return ids;
}

Ids named(AcDbObjectId id, const std::string& handle) {
    // A null id lies in no space, so it fails the command here as well.
    if (!liesInCurrentSpace(id)) {
        failCommand("No object of the current space has the handle \"" + handle + "\".");
    }
    return {id};
}

Ids inWindow(AreaMode mode) {
    const AcGePoint3d corner = askPoint("First corner: ");
    // The first corner is the base of the second, so "@5,3" makes a window of 5 by 3. The keyword
    // alone sets the mode, not the direction of the corners.
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    const GraphicsView view = graphicsViewOf(currentViewport());
    return entitiesInArea(currentDrawing(), view, windowOutline(view, corner, opposite), mode);
}

Ids picked(const AcGePoint3d& userPoint) {
    AcGePoint3d point;
    acedTrans(userPoint, CoordinateSystem::kUser, CoordinateSystem::kWorld, point);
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
    // Whatever was not handled above is "Previous" or "ALL"; a new own keyword needs its branch
    // before this line.
    return keyword == "Previous" ? previous() : everythingThawed();
}

/// What an answer in the host's own words selects.
Ids selectedBy(const CommandItem& answer) {
    if (const auto* point = std::get_if<AcGePoint3d>(&answer)) {
        return picked(*point);
    }
    if (const auto* id = std::get_if<AcDbObjectId>(&answer)) {
        return named(*id, id->handle().ascii());
    }
    // With points and entities dealt with, the value can only be the text of a keyword.
    return byKeyword(std::get<std::string>(answer));
}

/// The entities that are selected so far, highlighted for as long as it lives.
class HeldEntities {
public:
    HeldEntities() = default;
    // A copy would take the highlight off when it ends, while the original still holds the
    // entities.
    HeldEntities(const HeldEntities&) = delete;
    HeldEntities& operator=(const HeldEntities&) = delete;

    ~HeldEntities() {
        for (const AcDbObjectId id : ids_) {
            // Erased entities are opened too, so that one erased during the selection also loses
            // its highlight.
            if (const AcDbObjectPointer<AcDbEntity> entity{id, AcDb::kForRead, true}) {
                entity->unhighlight();
            }
        }
    }

    void add(const Ids& found) {
        for (const AcDbObjectId id : found) {
            const AcDbObjectPointer<AcDbEntity> entity(id);
            // An id is marked as seen only after it has passed the other tests. The caller's
            // keywords are filtered here too.
            if (entity && entity->ownerId() == space_ && seen_.insert(id).second) {
                ids_.push_back(id);
                entity->highlight();
            }
        }
    }

    const Ids& ids() const { return ids_; }

private:
    // Fixed at the start, so all of one selection comes from one space.
    AcDbObjectId space_ = currentSpaceId();
    Ids ids_;
    std::unordered_set<AcDbObjectId> seen_;
};

}  // namespace

SelectionLoop::Ids SelectionLoop::run() const {
    // The question only views this string, so it has to outlive the loop.
    const std::string allKeywords = joinKeywords(kOwnKeywords, keywords);
    HeldEntities held;
    while (true) {
        const Reply reply = ask({.kind = Question::Kind::kPoint,
                                 .prompt = prompt,
                                 .keywords = allKeywords,
                                 .takesEntity = true});
        if (reply.code == RTCAN) {
            // Leaving by exception also ends the holder, which takes the highlights off.
            throw CommandCancelled();
        }
        if (reply.code == RTNONE) {
            rememberSelection(held.ids());
            return held.ids();
        }
        // Points and entities have place 0 and own keywords 1 to 6, so 7 is the first of the
        // caller's.
        if (reply.keywordPlace > kOwnKeywordCount) {
            held.add(onKeyword(std::get<std::string>(reply.value)));
        } else if (const Ids found = selectedBy(reply.value); !found.empty()) {
            held.add(found);
        } else {
            printLine("Nothing found.");
        }
    }
}

bool liesInCurrentSpace(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity && entity->ownerId() == currentSpaceId();
}

bool isOnLockedLayer(AcDbObjectId id) {
    return layerOfIs(id, &AcDbLayerTableRecord::isLocked);
}

void rememberSelection(const Ids& ids) {
    // Pressing Enter at once thus keeps the older "Previous" selection.
    if (!ids.empty()) {
        currentDrawing().attachment<PreviousSelection>().ids = ids;
    }
}
