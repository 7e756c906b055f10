#include "platform/host/editor/selection.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/documents.h"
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
    const auto* method = std::ranges::find(kAreaMethods, name, &AreaMethod::name);
    return method != std::end(kAreaMethods) ? entitiesInUserArea(database, *method, points)
                                            : std::nullopt;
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
