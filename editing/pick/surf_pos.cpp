/*
 * Asks for a point, finds the object there and works out its top, centre, bottom and connection
 * levels. `run` calls `pick`, which leaves the object in `object_` and the line of sight in
 * `sight_`, and then `measure`, which reads both. Keywords typed during the pick switch the search
 * from the product's parts to references or plain host entities. A hit from those searches passes
 * through `take`, which carries the sight over into the drawing that holds the object.
 */
#include "editing/pick/surf_pos.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/search_classifiers.h"
#include "editing/pick/xref_searchers.h"
#include "gs/output/model_helpers.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/database/database.h"

namespace {

constexpr int kReferencePrompt = 30097;
constexpr int kPartPrompt = 30098;
constexpr int kEntityPrompt = 30100;

constexpr int kXrefKeyword = 1;

Levels levelsOfPart(const ZIRNPart& part, const AcGePoint3d& point) {
    const ViewTransformationHelperDummy world;
    return {.top = part.getTopLevel(point, world),
            .centre = part.getCenterLevel(point, world),
            .bottom = part.getBottomLevel(point, world),
            .connection = part.getConnectionLevel(point, world)};
}

// For things without a connection level of their own, the centre serves: 2 and 3 give 2.5 for
// both. Equal arguments make all four levels the same.
Levels levelsBetween(double bottom, double top) {
    const double centre = (bottom + top) / 2;
    return {.top = top, .centre = centre, .bottom = bottom, .connection = centre};
}

/// Around the faces of its collision model; the origin when there are none.
AcDbExtents extentsOfElectrical(AcDbObjectId id) {
    GeometryModel model;
    qmeInterface().getCollisionModel(id, model);
    AcDbExtents box;
    for (const GeometryRecord& record : gm_records(model)) {
        // Records outside the face range are passed over, so they cannot enlarge the box.
        if (record.code >= ElementCode::kFaceStart && record.code <= ElementCode::kFaceEnd) {
            box.addPoint(record.point);
        }
    }
    // Without this, an empty box would hand on limits that no point has set. The origin makes all
    // four levels 0.
    return box.isEmpty() ? AcDbExtents(AcGePoint3d::kOrigin, AcGePoint3d::kOrigin) : box;
}

std::optional<AcDbExtents> extentsOf(const AcDbEntity& entity) {
    const AcDbObjectId id = entity.objectId();
    if (qmeInterface().isCarrierOrEquipment(id)) {
        return extentsOfElectrical(id);
    }
    AcDbExtents box;
    // An AEC entity whose extents cannot be had this way still falls through to its geometric
    // extents. Electrical objects have already returned above and never get here.
    if ((aecCollision().isAecEntity(id) && aecCollision().getExtents(id, box)) ||
        entity.getGeomExtents(box) == Acad::eOk) {
        return box;
    }
    return std::nullopt;
}

}  // namespace

ZIRNSurfPos::ZIRNSurfPos() {
    bindQmeInterface();
    setJig(std::make_unique<ZIRNCopyJig>());
}

bool ZIRNSurfPos::run() {
    // Assigned in every case, so a cancelled or failed run also discards the levels of an earlier
    // one.
    levels_ = pick() ? measure() : std::nullopt;
    return levels_.has_value();
}

std::optional<Levels> ZIRNSurfPos::getFloorLevels() const {
    if (!levels_) {
        return std::nullopt;
    }
    // Only z is of interest, so each level travels as a point at x 0 and y 0.
    const auto aboveFloor = [](double level) { return toFloorPoint({0, 0, level}).z; };
    return Levels{aboveFloor(levels_->top), aboveFloor(levels_->centre),
                  aboveFloor(levels_->bottom), aboveFloor(levels_->connection)};
}

bool ZIRNSurfPos::pick() {
    const SearchContextPtr parts = newPathwayAndModuleSearchContext();
    bool inReferences = false;
    bool hostEntities = false;
    jig().setPromptsFromText(kPartPrompt);
    while (true) {
        printText("\n");
        AcGePoint3d point;
        int keyword = ZIRNAbstractJig::kNoKeyword;
        const DragResult answer = jig().dragPoint(point, keyword);
        // Keyword 1 turns on references, any other turns on host entities. Neither flag is reset
        // during the pick, so giving both searches for host entities inside references, whichever
        // came first.
        if (answer == DragResult::kKeyword) {
            (keyword == kXrefKeyword ? inReferences : hostEntities) = true;
            jig().setPromptsFromText(keyword == kXrefKeyword ? kReferencePrompt : kEntityPrompt);
            continue;
        }
        if (answer != DragResult::kPoint) {
            return false;
        }
        // Set before the search, because the pick functions below read the point and radius from
        // it.
        sight_ = {point, viewDirection(), pickRadius()};
        // Host entities take precedence over references. The plain part pick writes `object_`
        // itself and bypasses `take`, so its sight stays as it was asked.
        if (hostEntities   ? pickHostEntity(inReferences)
            : inReferences ? pickInReferences()
                           : pickObject(sight_.point, object_, *parts) == PickResult::kFound) {
            return true;
        }
    }
}

bool ZIRNSurfPos::pickInReferences() {
    return take(XRefSearcher(sight_.point, sight_.radius, SurfPosSearchClassifier()).choose());
}

bool ZIRNSurfPos::pickHostEntity(bool inReferences) {
    const HostEntityCriteria criteria;
    if (inReferences) {
        return take(XRefAutocadSearcher(sight_.point, sight_.radius, criteria).choose());
    }
    // The searcher is given the address of `criteria`, which is therefore declared before it and
    // outlives it.
    DatabaseAutocadSearcher searcher(acdbWorkingDatabase(), &criteria, sight_.radius);
    searcher.search(sight_.point);
    SearchHits hits;
    searcher.appendHits(hits);
    return take(chooseHit(hits));
}

bool ZIRNSurfPos::take(const std::optional<SearchHit>& hit) {
    if (!hit) {
        return false;
    }
    object_ = hit->id;
    // Needs `object_` first, since its database names the target drawing. If there is no
    // conversion, the sight stays unchanged.
    sight_ = sightInDrawing(sight_, *object_.database()).value_or(sight_);
    // Must follow the conversion, which replaces the whole sight and would overwrite this point.
    if (hit->partType != 0) {
        sight_.point = hit->point;
    }
    return true;
}

std::optional<Levels> ZIRNSurfPos::measure() const {
    const AcDbObjectPointer<AcDbEntity> entity{object_};
    // Comes before the test for `ZIRNPart` below: pathway objects are parts too and would
    // otherwise be turned away with the rest.
    if (const auto* part = ZIRNPathwayObject::cast(entity.get())) {
        return levelsOfPart(*part, sight_.point);
    }
    if (!entity || ZIRNPart::cast(entity.get())) {
        return std::nullopt;
    }
    // A single height is known here, so a nearest point at z 2.7 gives 2.7 for all four levels.
    // The extents are used only when there is no such point.
    if (const std::optional<AcGeClosestPoints> nearest = sight_.nearestOn(*entity)) {
        return levelsBetween(nearest->onThis.z, nearest->onThis.z);
    }
    if (const std::optional<AcDbExtents> box = extentsOf(*entity)) {
        return levelsBetween(box->minPoint().z, box->maxPoint().z);
    }
    return std::nullopt;
}
