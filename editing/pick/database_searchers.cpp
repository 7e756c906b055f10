/*
 * Walks a drawing's model space for what lies near a line of sight. One searcher collects entities
 * of the host, the other parts and objects of the electrical module. Both put the picked point
 * into `sight_`, ask whether an entity is wanted before they measure it, and gather results in
 * their own `hits_`, which `appendHits` copies out. The search for parts may thin out its segments
 * at the end. `chooseHit` takes such a list and leaves the decision to `SearchHitChooser`.
 */
#include "editing/pick/database_searchers.h"

#include <algorithm>
#include <unordered_set>

#include "drawing/database_queries.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/walkers.h"
#include "editing/pick/search_classifiers.h"
#include "parts/part_pick.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/solid.h"
#include "store/product_error.h"

namespace {

template <class Visit>
void forEachInModelSpace(const AcDbDatabase& database, Visit visit) {
    if (const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{database.modelSpaceId()}) {
        for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
            if (entity) {
                visit(*entity);
            }
        }
    }
}

// The answer is about `found` alone: it is false when nothing was found, even if `hits` already
// holds entries.
bool append(const SearchHits& found, SearchHits& hits) {
    hits.insert(hits.end(), found.begin(), found.end());
    return !found.empty();
}

AcGePoint3d hitPointOn(const AcDbEntity& entity, const AcGePoint3d& picked) {
    if (const auto* reference = AcDbBlockReference::cast(&entity)) {
        return reference->position();
    }
    // The closest point stays between the ends: for a line from (0,0,0) to (10,0,0) and a pick at
    // (12,3,0) it is (10,0,0).
    if (const auto* line = AcDbLine::cast(&entity)) {
        return AcGeLineSeg3d(line->startPoint(), line->endPoint()).closestPointTo(picked);
    }
    return picked;
}

}  // namespace

bool HostEntityCriteria::accepts(const AcDbEntity& entity) const {
    if (AcDbLine::cast(&entity) || AcDbPolyline::cast(&entity) || AcDb3dSolid::cast(&entity) ||
        AcDbBody::cast(&entity) || aecCollision().isAecEntity(entity.objectId())) {
        return true;
    }
    const auto* reference = AcDbBlockReference::cast(&entity);
    // Anything but a block reference gives a null id here, which opens no block, so the answer
    // below is false.
    const AcDbObjectPointer<AcDbBlockTableRecord> block{reference ? reference->blockTableRecord()
                                                                  : AcDbObjectId()};
    return block && !block->isFromExternalReference();
}

DatabaseAutocadSearcher::DatabaseAutocadSearcher(const AcDbDatabase* database,
                                                 const HostEntityCriteria* criteria, double radius,
                                                 const AcGeVector3d& direction)
    : database_(database), criteria_(criteria), sight_{{}, direction, radius} {
    bindAECCollision();
}

bool DatabaseAutocadSearcher::search(const AcGePoint3d& point) {
    if (!database_ || !criteria_) {
        throw ProductError("Invalid DatabaseAutocadSearcher in search");
    }
    sight_.point = point;
    forEachInModelSpace(*database_, [&](const AcDbEntity& entity) {
        if (criteria_->accepts(entity) && isNear(entity)) {
            hits_.push_back({.id = entity.objectId(), .point = hitPointOn(entity, point)});
        }
    });
    return !hits_.empty();
}

bool DatabaseAutocadSearcher::isNear(const AcDbEntity& entity) const {
    // Lines and polylines are measured themselves, as a box says little about them: the box of a
    // line from (0,0,0) to (10,10,0) contains (10,0,0), which is about 7.07 away from the line. A
    // distance equal to the radius is no longer near.
    if (AcDbLine::cast(&entity) || AcDbPolyline::cast(&entity)) {
        const std::optional<AcGeClosestPoints> nearest = sight_.nearestOn(entity);
        return nearest && nearest->distance() < sight_.radius;
    }
    AcDbExtents box;
    const AcDbObjectId id = entity.objectId();
    // A block reference is asked for its own extents even if the collision module counts it as
    // architecture. An entity without extents is not near.
    const bool hasBox = !AcDbBlockReference::cast(&entity) && aecCollision().isAecEntity(id)
                            ? aecCollision().getExtents(id, box)
                            : entity.getGeomExtents(box) == Acad::eOk;
    return hasBox && sight_.passesNear(box);
}

bool DatabaseAutocadSearcher::appendHits(SearchHits& hits) const {
    return append(hits_, hits);
}

DatabaseSearcher::DatabaseSearcher(const AcDbDatabase* database,
                                   const ISearchClassifier* classifier, double radius,
                                   const AcGeVector3d& direction)
    : database_(database), classifier_(classifier), sight_{{}, direction, radius} {}

bool DatabaseSearcher::search(const AcGePoint3d& point) {
    if (!database_ || !classifier_) {
        throw ProductError("Invalid DatabaseSearcher in search");
    }
    sight_.point = point;
    forEachInModelSpace(*database_, [this](const AcDbEntity& entity) {
        const AcDbObjectId id = entity.objectId();
        // A part is judged by `tryPart` alone; if refused there, it does not get a second chance
        // as an outside object.
        if (const ZIRNPart* part = ZIRNPart::cast(&entity)) {
            tryPart(*part);
        } else if (classifier_->acceptsOutsideObject(id) &&
                   qmeInterface().entityInside(id, sight_.searchBox())) {
            hits_.push_back({.id = id, .point = entityBasePoint(entity)});
        }
    });
    if (classifier_->dropsAttachedSegments()) {
        dropAttachedSegments();
    }
    return !hits_.empty();
}

void DatabaseSearcher::tryPart(const ZIRNPart& part) {
    // `isEditable` gets this copy, so the line of sight keeps the picked point for the next part.
    AcGePoint3d point = sight_.point;
    PartPick pick;
    if (!classifier_->acceptsOwnPart(&part) ||
        !part.isEditable(point, sight_.radius, sight_.direction, pick, false,
                         classifier_->testFlag())) {
        return;
    }
    // The end nearest to the viewer is the last one of a pick, and the first one of a hit.
    SearchHit hit{.partType = part.partType(),
                  .id = part.objectId(),
                  .point = point,
                  .endOn = pick.parallel,
                  .firstEndPoint = pick.second,
                  .secondEndPoint = pick.first,
                  .kindText = pick.name};
    if (const auto* object = ZIRNPathwayObject::cast(&part)) {
        hit.systemId = object->systemId();
    }
    hits_.push_back(std::move(hit));
}

// Drops a segment with exactly two connections if at least one of them leads to another kind of
// part among the hits. A segment between a found valve and a part that was not found goes; one
// with a single connection stays, even if that is the valve. Hits of earlier searches are judged
// again too.
void DatabaseSearcher::dropAttachedSegments() {
    std::unordered_set<AcDbObjectId> otherParts;
    // The set must be complete before anything is erased, because a segment may come ahead of the
    // part it is attached to.
    for (const SearchHit& hit : hits_) {
        if (const AcDbObjectPointer<ZIRNPart> part{hit.id};
            part && part->entityKind() != EntityKind::kSegment) {
            otherParts.insert(hit.id);
        }
    }
    std::erase_if(hits_, [&](const SearchHit& hit) {
        const AcDbObjectPointer<ZIRNPathwaySegment> run{hit.id};
        return run && run->connectionCount() == 2 &&
               std::ranges::any_of(run->connections(),
                                   [&](AcDbObjectId id) { return otherParts.contains(id); });
    });
}

bool DatabaseSearcher::appendHits(SearchHits& hits) const {
    return append(hits_, hits);
}

std::optional<SearchHit> chooseHit(const SearchHits& hits) {
    SearchHitChooser chooser;
    chooser.setHits(&hits);
    AcDbObjectId id;
    if (chooser.choose(id) != SearchHitChooser::kChosen) {
        return std::nullopt;
    }
    // Several searches can leave the same id more than once; the first such hit is returned.
    return *std::ranges::find(hits, id, &SearchHit::id);
}
