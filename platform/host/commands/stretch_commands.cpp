#include <algorithm>
#include <unordered_map>

#include "platform/host/barrier.h"
#include "platform/host/commands/copy_option.h"
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/picking.h"

// STRETCH and GRIP_STRETCH, which move some points of an entity and leave the others.

namespace {

/// Grips nearer to each other than this are one, and move together.
constexpr AcGeTol kSameGrip{1e-6};
constexpr int kGripPixels = 5;

/// Asks an entity that is open for read only: reactors take one that is opened for write as
/// changed.
void inspect(AcDbObjectId id, const char* call,
             const std::function<void(const AcDbEntity&)>& look) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    if (entity && !behindBarrier(Callee::of(*entity), call, [&] { look(*entity); })) {
        failCommand({});
    }
}

template <class Test>
AcDbIntArray indicesWhere(const AcGePoint3dArray& points, Test test) {
    AcDbIntArray indices;
    for (int index = 0; index < points.length(); ++index) {
        if (test(points[index])) {
            indices.append(index);
        }
    }
    return indices;
}

struct CaughtPoints {
    AcDbIntArray indices;
    bool areAll = false;
};

void stretch() {
    std::vector<AcDbObjectId> selection =
        askSelection(LockedLayers::kInclude, "Select objects or <those that the window crosses>: ");
    const AcGePoint3d corner = askPoint("First corner of the crossing window: ");
    const AcGePoint3d opposite = askPoint("Opposite corner: ", &corner);
    const GraphicsView view = graphicsViewOf(currentViewport());
    const std::vector<AcGePoint3d> window = windowOutline(view, corner, opposite);
    if (selection.empty()) {
        selection = entitiesInArea(currentDrawing(), view, window, AreaMode::kCrossing);
    }
    selection = withoutLocked(std::move(selection));
    const AcGePoint3d base = askPoint("Base point: ");
    const AcGeVector3d offset = askPoint("Target point: ", &base) - base;

    // All are looked at before the first moves, since one entity may carry another along.
    std::unordered_map<AcDbObjectId, CaughtPoints> caught;
    for (const AcDbObjectId id : selection) {
        AcGePoint3dArray points;
        inspect(id, "getStretchPoints",
                [&](const AcDbEntity& entity) { entity.getStretchPoints(points); });
        const AcDbIntArray inside = indicesWhere(
            points, [&](const AcGePoint3d& point) { return appearsInside(view, window, point); });
        caught[id] = {inside, inside.size() == points.size()};
    }
    std::erase_if(selection, [&](AcDbObjectId id) { return caught[id].indices.empty(); });

    editEach(selection, "moveStretchPointsAt", [&](AcDbEntity& entity) {
        // An entity whose every point moves it whole would otherwise go the way several times.
        const CaughtPoints& points = caught[entity.objectId()];
        return points.areAll ? entity.transformBy(AcGeMatrix3d::translation(offset))
                             : entity.moveStretchPointsAt(points.indices, offset);
    });
}

/// The grips of an entity in the point form, or when that gives none, in the grip-data form.
class Grips {
public:
    Grips(const AcDbEntity& entity, const GraphicsView& view) {
        AcDbIntArray snapModes;
        AcDbIntArray geometryIds;
        entity.getGripPoints(points_, snapModes, geometryIds);
        if (points_.empty()) {
            entity.getGripPoints(data_, view.pixelSize(), kGripPixels, view.direction, 0);
            for (const AcDbGripData& grip : data_) {
                points_.append(grip.gripPoint);
            }
        }
    }

    const AcGePoint3dArray& points() const { return points_; }

    Acad::ErrorStatus moveThoseAt(const AcGePoint3d& place, AcDbEntity& entity,
                                  const AcGeVector3d& offset) const {
        const AcDbIntArray indices = indicesWhere(
            points_, [&](const AcGePoint3d& point) { return point.isEqualTo(place, kSameGrip); });
        if (indices.empty()) {
            return Acad::eOk;
        }
        if (data_.empty()) {
            return entity.moveGripPointsAt(indices, offset);
        }
        AcDbVoidPtrArray appData;
        for (const int index : indices) {
            appData.append(data_[index].appData);
        }
        return entity.moveGripPointsAt(appData, offset, 0);
    }

private:
    AcGePoint3dArray points_;
    AcDbGripDataArray data_;
};

/// Where a click takes hold, and the entities that have a grip there.
struct HotGrip {
    AcGePoint3d place;
    std::vector<AcDbObjectId> entities;
};

HotGrip gripUnder(const AcGePoint3d& click, EntityIds selection, const GraphicsView& view) {
    const double reach = kGripPixels * view.pixelSize();
    std::vector<std::pair<AcDbObjectId, AcGePoint3d>> near;
    for (const AcDbObjectId id : selection) {
        inspect(id, "getGripPoints", [&](const AcDbEntity& entity) {
            const Grips grips(entity, view);
            for (const AcGePoint3d& point : grips.points()) {
                if ((point - click).orthoProject(view.direction.normal()).length() <= reach) {
                    near.emplace_back(id, point);
                }
            }
        });
    }

    HotGrip hot;
    if (!near.empty()) {
        hot.place = std::ranges::min_element(near, {}, [&](const auto& grip) {
                        return grip.second.distanceTo(click);
                    })->second;
    }
    for (const auto& [id, point] : near) {
        if (point.isEqualTo(hot.place, kSameGrip) &&
            (hot.entities.empty() || hot.entities.back() != id)) {
            hot.entities.push_back(id);
        }
    }
    return hot;
}

void stretchGrip() {
    const auto selection = askSelection();
    const AcGePoint3d click = askPoint("Grip point: ");
    CopyOption copy;
    const AcGeVector3d offset = copy.askPoint("Target point", click) - click;

    const GraphicsView view = graphicsViewOf(currentViewport());
    const HotGrip hot = gripUnder(click, selection, view);
    if (hot.entities.empty() && !selection.empty()) {
        failCommand("No selected object has a grip at that point.");
    }
    editEach(copy.targets(hot.entities), "moveGripPointsAt", [&](AcDbEntity& entity) {
        return Grips(entity, view).moveThoseAt(hot.place, entity, offset);
    });
}

const BuiltInCommands kCommands{{"STRETCH", stretch}, {"GRIP_STRETCH", stretchGrip}};

}  // namespace
