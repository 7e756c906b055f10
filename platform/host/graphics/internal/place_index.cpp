/*
 * Finds the entities that appear near a box of the picture without drawing them all again. For
 * each kind of view it draws every entity of the space once, keeps the box of what came out, and
 * puts the boxes in a tree. A change is merely noted when it happens; the next query for that view
 * redraws what was noted, or measures everything anew when a change reaches other entities, and
 * then asks the tree.
 */
#include "platform/host/graphics/internal/place_index.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/geometry/box_tree.h"
#include "platform/host/graphics/internal/outline.h"
#include "platform/host/graphics/internal/recorder.h"

namespace {

constexpr std::size_t kMostViews = 8;
constexpr double kEverywhere = 1e15;

bool isBlockDefinition(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbBlockTableRecord> block(id, AcDb::kForRead, true);
    return block && !block->isLayout();
}

/// Whether entities that have not changed themselves may draw differently after this one has.
bool shapesOthers(const AcDbObject& object) {
    // A line in a block definition has that block as its owner and counts, since references to the
    // block draw it. A line in model space is owned by a layout and does not.
    return AcDbTextStyleTableRecord::cast(&object) ||
           isBlockDefinition(AcDbEntity::cast(&object) ? object.ownerId() : object.objectId());
}

/// Places hold for every clip, which only ever takes away.
GraphicsView withoutClips(GraphicsView view) {
    view.frontClip.reset();
    view.backClip.reset();
    return view;
}

}  // namespace

class PlaceIndex::ViewPlaces {
public:
    ViewPlaces(const GraphicsView& view, AcDbObjectId space)
        : view_(withoutClips(view)),
          toPicture_(worldToPicture(view)),
          space_(space),
          tree_(measureAll(), BoxTree::Axes::kXY) {}

    // Centre, size and clips are not compared, so panning or zooming keeps the boxes. The zero
    // tolerance makes even a slight turn of the view need new ones.
    bool serves(const GraphicsView& view, AcDbObjectId space) const {
        return space == space_ && view.number == view_.number &&
               view.viewportId == view_.viewportId && view.twist == view_.twist &&
               view.direction.isCodirectionalTo(view_.direction, AcGeTol(0)) &&
               view.frozenLayers == view_.frozenLayers;
    }

    void noteChange(AcDbObjectId id) { changed_.insert(id); }

    /// False when the changes reach so far that the whole must be measured anew.
    bool catchUp() {
        // The set is emptied first because `measure` may note an id again during the loop. Such an
        // id waits for the next query instead of disturbing the iteration.
        for (const AcDbObjectId id : std::exchange(changed_, {})) {
            const AcDbObjectPointer<AcDbObject> object(id, AcDb::kForRead, true);
            if (object && shapesOthers(*object)) {
                return false;
            }
            renew(id);
        }
        return true;
    }

    std::vector<std::uint32_t> meeting(const AcDbExtents& box) const { return tree_.meeting(box); }

private:
    /// Empty for anything but an entity of the space that draws something.
    AcDbExtents measure(AcDbObjectId id) {
        const AcDbObjectPointer<AcDbEntity> entity(id);
        if (!entity || entity->blockId() != space_) {
            return {};
        }
        if (entity->isWriteEnabled()) {
            noteChange(id);  // Its holder may go on changing it.
        }
        const DrawList primitives = recordInView(*entity, view_, {}, LayerRules::kIgnore);
        if (std::ranges::any_of(primitives, isEndless)) {
            // Meets any box within these limits. Z can stay 0, as the tree is built on X and Y.
            return {{-kEverywhere, -kEverywhere, 0}, {kEverywhere, kEverywhere, 0}};
        }
        return extentsOf(primitives, toPicture_);
    }

    std::vector<BoxTree::Entry> measureAll() {
        std::vector<BoxTree::Entry> entries;
        for (const AcDbObjectId id : entitiesOf(space_)) {
            if (const AcDbExtents box = measure(id); !box.isEmpty()) {
                entries.push_back({box, id.value()});
                boxes_.emplace(id, box);
            }
        }
        return entries;
    }

    void renew(AcDbObjectId id) {
        // The tree is given the old box to find the entry, so `boxes_` must hold exactly what the
        // tree holds. An entity that no longer draws or has left the space is just taken out.
        if (const auto old = boxes_.extract(id)) {
            tree_.remove({old.mapped(), id.value()});
        }
        if (const AcDbExtents box = measure(id); !box.isEmpty()) {
            tree_.insert({box, id.value()});
            boxes_.emplace(id, box);
        }
    }

    GraphicsView view_;
    AcGeMatrix3d toPicture_;
    AcDbObjectId space_;
    std::unordered_set<AcDbObjectId> changed_;
    std::unordered_map<AcDbObjectId, AcDbExtents> boxes_;
    // Must stay the last member: its initializer runs `measureAll`, which uses all those above.
    BoxTree tree_;
};

void PlaceIndex::objectChanged(AcDbObjectId id) {
    try {
        for (const auto& places : views_) {
            places->noteChange(id);
        }
    } catch (const std::bad_alloc&) {
        forget();  // What is not known to have changed would be looked for in its old place.
    }
}

std::shared_ptr<PlaceIndex::ViewPlaces> PlaceIndex::placesIn(const GraphicsView& view) {
    const AcDbObjectId space = spaceShownBy(view, database_);
    const auto known = std::ranges::find_if(
        views_, [&](const auto& places) { return places->serves(view, space); });
    if (known != views_.end()) {
        const std::shared_ptr<ViewPlaces> places = *known;
        if (places->catchUp()) {
            return places;
        }
        // By value, because `known` may be stale: drawing in `catchUp` can have cleared the list.
        std::erase(views_, places);
    }
    if (views_.size() >= kMostViews) {
        views_.erase(views_.begin());
    }
    // The measuring is over before the list grows, so a `forget` during it does no harm.
    return views_.emplace_back(std::make_shared<ViewPlaces>(view, space));
}

std::vector<AcDbObjectId> PlaceIndex::entitiesNear(const GraphicsView& view,
                                                   const AcDbExtents& box) {
    std::vector<AcDbObjectId> ids;
    for (const std::uint32_t number : placesIn(view)->meeting(box)) {
        ids.push_back(AcDbObjectId::fromValue(number));
    }
    // A space only ever appends, so its order is that of the handles.
    std::ranges::sort(ids, {}, [](AcDbObjectId id) { return id.handle(); });
    return ids;
}
