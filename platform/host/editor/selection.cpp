#include "platform/host/editor/selection.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/host/editor/internal/selection_loop.h"
#include "platform/host/editor/selection_filter.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/picking.h"

namespace {

struct AreaMethod {
    std::string_view name;
    AreaMode mode;
    std::size_t fewestPoints;
    bool byCorners;
};

constexpr AreaMethod kAreaMethods[] = {
    {"W", AreaMode::kWindow, 2, true},   {"C", AreaMode::kCrossing, 2, true},
    {"WP", AreaMode::kWindow, 3, false}, {"CP", AreaMode::kCrossing, 3, false},
    {"F", AreaMode::kFence, 2, false},
};

constexpr std::string_view kWholeDrawing = "X";
constexpr std::string_view kPickfirst = "I";

using Ids = std::vector<AcDbObjectId>;

Ids entitiesOfAllLayouts(const AcDbDatabase& database) {
    Ids ids;
    const AcDbObjectPointer<AcDbBlockTable> blocks(database.blockTableId());
    for (const AcDbObjectId id : blocks->newIterator()) {
        if (const AcDbObjectPointer<AcDbBlockTableRecord> block{id}; block && block->isLayout()) {
            std::ranges::copy(block->memberIds(), std::back_inserter(ids));
        }
    }
    return ids;
}

/// Nothing when the points do not suit the method.
std::optional<Ids> entitiesInUserArea(AcDbDatabase& database, const AreaMethod& method,
                                      std::span<const AcGePoint3d> points) {
    if (points.size() < method.fewestPoints || (method.byCorners && points.size() != 2)) {
        return std::nullopt;
    }
    AcGeMatrix3d userToWorld;
    acdbUcsMatrix(userToWorld, &database);
    std::vector<AcGePoint3d> outline;
    for (const AcGePoint3d& point : points) {
        outline.push_back(userToWorld * point);
        if (!std::isfinite(outline.back().asVector().length())) {
            return std::nullopt;
        }
    }
    const GraphicsView view = graphicsViewOf(currentViewport());
    if (method.byCorners) {
        outline = windowOutline(view, outline.front(), outline.back());
    }
    return entitiesInArea(database, view, outline, method.mode);
}

std::optional<Ids> candidates(AcDbDatabase& database, std::string_view mode,
                              std::span<const AcGePoint3d> points) {
    const std::string name = acdbFoldedName(mode.substr(mode.starts_with('_') ? 1 : 0));
    if (name == kWholeDrawing) {
        return entitiesOfAllLayouts(database);
    }
    if (name == kPickfirst) {
        return curDoc()->state().pickfirst;
    }
    const auto* method = std::ranges::find(kAreaMethods, name, &AreaMethod::name);
    return method != std::end(kAreaMethods) ? entitiesInUserArea(database, *method, points)
                                            : std::nullopt;
}

/// Runs the module's callback. What is cancelled in there leaves the command as it was.
Ids selectedByCallback(const std::string& keyword) {
    const SelectionKeywordCallback callback = editorState().selectionCallback;
    if (!callback) {
        return {};
    }
    std::vector<RunningCommand>& running = editorState().running;
    const bool wasUndisturbed =
        !running.empty() && running.back().outcome == CommandOutcome::kEnded;
    ResultChain names;
    if (!behindBarrier(Callee::at(reinterpret_cast<const void*>(callback)), "selection keyword",
                       [&] { names = callback(keyword); })) {
        failCommand({});
    }
    if (wasUndisturbed && running.back().outcome == CommandOutcome::kCancelled) {
        running.back().outcome = CommandOutcome::kEnded;
    }
    Ids ids;
    for (const resbuf* name = names.get(); name; name = name->rbnext) {
        AcDbObjectId id;
        if (name->restype == RTENAME && acdbGetObjectId(id, name->resval.rlname) == Acad::eOk) {
            ids.push_back(id);
        }
    }
    return ids;
}

}  // namespace

int acedSSGet(std::string_view mode, std::span<const AcGePoint3d> points, const resbuf* filter,
              AcDbObjectIdArray& selected) {
    selected.clear();
    const std::optional<SelectionFilter> conditions = SelectionFilter::parse(filter);
    const std::optional<Ids> ids =
        conditions && curDoc() ? candidates(*curDoc()->database(), mode, points) : std::nullopt;
    if (!ids) {
        return RTERROR;
    }
    for (const AcDbObjectId id : *ids) {
        if (const AcDbObjectPointer<AcDbEntity> entity{id}; entity && conditions->admits(*entity)) {
            selected.append(id);
        }
    }
    return RTNORM;
}

int acedSSGet(const SelectionPrompt& prompt, AcDbObjectIdArray& selected) {
    selected.clear();
    if (!curDoc()) {
        return RTERROR;
    }
    try {
        selected.append(SelectionLoop{prompt.text, prompt.keywords, selectedByCallback}.run());
    } catch (const CommandCancelled&) {
        return RTCAN;
    } catch (const CommandFailure& failure) {
        acedFailCommand(failure.reason);
        return RTERROR;
    }
    return selected.empty() ? RTNONE : RTNORM;
}

int acedSSSetKwordCallbackPtr(SelectionKeywordCallback callback) {
    editorState().selectionCallback = callback;
    return RTNORM;
}

SelectionKeywordCallback acedSSGetKwordCallbackPtr() {
    return editorState().selectionCallback;
}

int acedSSSetFirst(const AcDbObjectIdArray& ids) {
    if (!curDoc() || !std::ranges::all_of(ids, liesInCurrentSpace)) {
        return RTERROR;
    }
    DocumentState& state = curDoc()->state();
    state.pickfirst.clear();
    std::unordered_set<AcDbObjectId> seen;
    std::ranges::copy_if(ids, std::back_inserter(state.pickfirst),
                         [&](AcDbObjectId id) { return seen.insert(id).second; });
    state.pickfirstIsNew = curDoc()->isInCommand();
    rememberSelection(state.pickfirst);
    return RTNORM;
}

AcDbObjectId pickInCurrentViewport(const AcGePoint3d& point) {
    return curDoc() ? pickEntity(*curDoc()->database(), graphicsViewOf(currentViewport()), point)
                    : AcDbObjectId();
}

Acad::ErrorStatus acdbGetAdsName(ads_name name, AcDbObjectId id) {
    name[0] = id.value();
    name[1] = 0;
    return id.isNull() ? Acad::eNullObjectId : Acad::eOk;
}

Acad::ErrorStatus acdbGetObjectId(AcDbObjectId& id, const ads_name name) {
    id = AcDbObjectId::fromValue(static_cast<std::uint32_t>(name[0]));
    if (name[0] != id.value() || name[1] != 0 || !id.isValid()) {
        id.setNull();
        return Acad::eInvalidObjectId;
    }
    return Acad::eOk;
}
