/*
 * Works out which records of the given tables are in use, by whom, and by how many users. The
 * constructor goes through the live objects of the current drawing, gathers the ids each one
 * files, names in extended data or draws with, and books them under the record that holds the
 * object. Uses that belong to no such record, and those of objects that may be restored, go under
 * the null id. release() takes one user's share away again and reports what that leaves unused.
 * The two maps change together: the count of a record equals the number of sets in usedBy_ that
 * hold it.
 */
#include "platform/host/commands/upkeep/record_uses.h"

#include <algorithm>
#include <memory>

#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/property_prompts.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/stored_objects.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/editor/viewports.h"
#include "platform/host/graphics/internal/recorder.h"

namespace {

using Ids = std::vector<AcDbObjectId>;
using Views = std::span<const GraphicsView>;

// Groups of extended data that name a record.
constexpr int kLayerNameGroup = 1003;
constexpr int kHandleGroup = 1005;

/// Keeps the ids that are written, and nothing else.
class IdCollector final : public AcDbDwgFiler {
public:
    explicit IdCollector(Ids& ids) : ids_(ids) {}

    AcDb::FilerType filerType() const override { return AcDb::kIdFiler; }
    std::size_t bytesLeft() const override { return 0; }

private:
    // Only writing matters here. A read ends at once, while written bytes are accepted and
    // dropped, so that filing runs on to the next id.
    Acad::ErrorStatus getBytes(void*, std::size_t) override { return Acad::eEndOfFile; }
    Acad::ErrorStatus putBytes(const void*, std::size_t) override { return Acad::eOk; }
    // The kind of reference is ignored: a soft pointer counts as much as an owning one.
    Acad::ErrorStatus putId(AcDb::ReferenceType, AcDbObjectId id) override {
        ids_.push_back(id);
        return Acad::eOk;
    }

    Ids& ids_;
};

// Names and handles are looked up in the object's own database, and the ids join the same list as
// the filed ones.
void addNamedInExtendedData(const AcDbObject& object, Ids& used) {
    const AcDbDatabase& drawing = *object.database();
    const HostAccess access(object);
    const ResultChain data = object.xData();
    for (const resbuf* group = data.get(); group; group = group->rbnext) {
        if (group->restype == AcDb::kDxfRegAppName) {
            used.push_back(acdbSymbolId(drawing.regAppTableId(), group->resval.rstring));
        } else if (group->restype == kLayerNameGroup) {
            used.push_back(acdbSymbolId(drawing.layerTableId(), group->resval.rstring));
        } else if (group->restype == kHandleGroup) {
            used.push_back(drawing.idOfHandle(AcDbHandle(group->resval.rstring)));
        }
    }
}

/// Plan and model, and every viewport of the drawing, shown or not: an entity may draw in each with
/// other linetypes. None of them clips or freezes anything.
std::vector<GraphicsView> viewsOf(const AcDbDatabase& drawing) {
    std::vector<GraphicsView> views = {{}, {.direction = {1, 1, 1}}};
    const auto add = [&](int number, AcDbObjectId entity, const AcGeVector3d& direction) {
        // The same viewport can turn up both as an active one and as a stored object. Repeats are
        // dropped because each view is one more in which entities are drawn.
        if (std::ranges::none_of(views, [&](const GraphicsView& view) {
                return view.number == number && view.viewportId == entity &&
                       view.direction == direction;
            })) {
            views.push_back({.number = number, .viewportId = entity, .direction = direction});
        }
    };
    for (const EditorViewport& active : activeViewports()) {
        add(active.number, active.id, active.view.direction);
    }
    for (const AcDbObjectId id : drawing.objects().ids()) {
        if (const AcDbObjectPointer<AcDbViewport> viewport{id}) {
            add(viewport->number(), id, viewport->viewDirection());
        } else if (const AcDbObjectPointer<AcDbViewportTableRecord> tile{id}) {
            // A tile is a table record and not an entity, so its view carries a null viewport id.
            add(tile->number(), {}, tile->viewDirection());
        }
    }
    return views;
}

void addDrawnWith(AcDbEntity& entity, Views views, Ids& used) {
    std::vector<const GraphicsView*> all;
    for (const GraphicsView& view : views) {
        all.push_back(&view);
    }
    for (const DrawnPrimitive& drawn : recordInViews(entity, all, {}, LayerRules::kIgnore)) {
        used.insert(used.end(), {drawn.traits.layer, drawn.traits.linetype});
        used.insert(used.end(), drawn.path.begin(), drawn.path.end());
        // Text gives its style by name and not by id, so the name has to be looked up.
        if (drawn.kind == PrimitiveKind::kText) {
            used.push_back(acdbSymbolId(currentDrawing().textStyleTableId(), drawn.styleName));
        }
    }
}

/// The host's own entities file all that they draw with. Those of modules, and the pictures of
/// proxies, may know a record by its name alone.
void addDrawnWith(const AcDbObject& object, Views views, Ids& used) {
    if (!AcDbEntity::cast(&object) || (isHostClass(*object.isA()) && !object.isAProxy())) {
        return;
    }
    // Erased entities must open too, since keepRestorable() sends them through here.
    AcDbObjectPointer<AcDbEntity> entity(object.objectId(), AcDb::kForRead, /*openErased=*/true);
    if (entity && (entity->isErased() || entity->visibility() != AcDb::kVisible)) {
        // An erased or invisible entity is drawn through a visible clone, which leaves the entity
        // itself untouched. If no clone can be made, nothing is added.
        entity.acquire(AcDbEntity::cast(entity->clone()));
        if (entity) {
            entity->setVisibility(AcDb::kVisible);
        }
    }
    if (entity) {
        // The non-const entity selects the overload above. A const reference would select this
        // function again and never end.
        addDrawnWith(*entity, views, used);
    }
}

Ids idsUsedBy(const AcDbObject& object, Views views) {
    Ids used;
    IdCollector collector(used);
    require(fileFieldsOut(object, collector),
            "Cannot tell what object " + object.handle().ascii() + " uses");
    addNamedInExtendedData(object, used);
    addDrawnWith(object, views, used);
    return used;
}

}  // namespace

// Only a span is kept, and recordAround() reads it throughout the scan, so the caller's ids must
// last until the constructor is done.
RecordUses::RecordUses(std::span<const AcDbObjectId> tables) : tables_(tables) {
    AcDbDatabase& drawing = currentDrawing();
    // Drawing may bring records back and append objects; neither is a step for the user to undo.
    const UnaskedChange unasked(drawing);
    // The list is taken before anything is drawn, because drawing may append objects while the
    // loop runs.
    const Ids objects = drawing.objects().ids();
    const std::vector<GraphicsView> views = viewsOf(drawing);
    for (const AcDbObjectId id : objects) {
        const AcDbObject* object = ObjectTable::peek(id);
        // A symbol table refers to its own records, and counting that would make each of them look
        // used.
        if (object && !id.isEffectivelyErased() && !AcDbSymbolTable::cast(object)) {
            note(recordAround(id), idsUsedBy(*object, views));
        }
    }
    keepFixtures();
    keepRestorable(views);
}

bool RecordUses::isUsed(AcDbObjectId record) const {
    return userCounts_.contains(record);
}

// A layer used by blocks B and C has the count 2. Releasing B leaves 1 and answers nothing;
// releasing C removes the entry and answers the layer. A second release of the same record finds
// an empty set and changes nothing.
std::vector<AcDbObjectId> RecordUses::release(AcDbObjectId record) {
    Ids freed;
    for (const AcDbObjectId used : usedBy_[record]) {
        if (--userCounts_[used] == 0) {
            userCounts_.erase(used);
            freed.push_back(used);
        }
    }
    usedBy_.erase(record);
    return freed;
}

// Climbs from owner to owner until the next one is a wanted table. A line in a block goes to the
// block record, whose owner is the block table, so the block record is the answer. A record
// answers itself.
AcDbObjectId RecordUses::recordAround(AcDbObjectId id) const {
    // The owners in a damaged file may form a ring.
    constexpr int kDeepestOwnership = 64;
    const AcDbObject* object = ObjectTable::peek(id);
    for (int depth = 0; object && depth < kDeepestOwnership; ++depth) {
        const AcDbObject* owner = ObjectTable::peek(object->ownerId());
        if (owner && std::ranges::count(tables_, owner->objectId()) > 0) {
            return object->objectId();
        }
        object = owner;
    }
    return {};
}

/// What is current, what every drawing has, the layouts and the external references.
void RecordUses::keepFixtures() {
    const AcDbDatabase& drawing = currentDrawing();
    Ids kept = {acdbSymbolId(drawing.textStyleTableId(), "Standard")};
    IdCollector collector(kept);
    drawing.objects().dwgOutHeader(collector);
    for (const AcDbObjectId id : recordsOf(drawing.blockTableId())) {
        const AcDbObjectPointer<AcDbBlockTableRecord> block(id);
        if (block && (block->isLayout() || block->isFromExternalReference())) {
            kept.push_back(id);
        }
    }
    note({}, kept);
}

/// What OOPS would bring back needs its records, and so do the erased objects that it names: their
/// module may restore them along with it.
void RecordUses::keepRestorable(Views views) {
    Ids waiting = restorableEntities();
    // Starts with the ids already waiting, so that no object is queued twice and objects that name
    // each other do not keep the loop going.
    std::set<AcDbObjectId> seen(waiting.begin(), waiting.end());
    while (!waiting.empty()) {
        const AcDbObject* object = ObjectTable::peek(waiting.back());
        waiting.pop_back();
        if (!object) {
            continue;
        }
        const Ids used = idsUsedBy(*object, views);
        note({}, used);
        for (const AcDbObjectId id : used) {
            // Only erased objects of the same database are followed; the live ones were counted by
            // the constructor.
            if (id.isErased() && id.database() == object->database() && seen.insert(id).second) {
                waiting.push_back(id);
            }
        }
    }
}

// Each user counts once for a record: fifty lines of one block on one layer add 1. A record's use
// of itself is left out, or it could never become unused.
void RecordUses::note(AcDbObjectId user, std::span<const AcDbObjectId> used) {
    std::set<AcDbObjectId>& records = usedBy_[user];
    for (const AcDbObjectId id : used) {
        const AcDbObjectId record = recordAround(id);
        if (!record.isNull() && record != user && records.insert(record).second) {
            ++userCounts_[record];
        }
    }
}
