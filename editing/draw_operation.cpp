/*
 * Turns a point that the user has picked into an object and its reference point. `pickObject`
 * searches a circle around the point, for the first system type and then perhaps for the second,
 * has the hit described along the line of sight, and may ask for a level on a run. Derived
 * operations set the jig and the system types beforehand, as these decide the radius and what is
 * found.
 */
#include "editing/draw_operation.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/user/command_environment.h"
#include "editing/pick/abstract_jig.h"
#include "editing/pick/level_requests.h"
#include "editing/pick/search_area.h"
#include "editing/pick/search_context.h"
#include "project/vyl_glob.h"

namespace {

constexpr double kUsualPickRadius = 50;

/// Where on a run that is seen end-on the user means; nothing after a cancel. The level of the
/// picked point is offered if the run passes it.
std::optional<AcGePoint3d> askPlaceOnRun(const VylGlob& glob, const ConnectionInfoEx& run,
                                         const AcGePoint3d& picked) {
    const double first = toFloorPoint(run.firstEndPoint()).z;
    const double second = toFloorPoint(run.secondEndPoint()).z;
    AcGePoint3d place = toFloorPoint(run.position());
    // For a run from 0 to 3000, a picked level of 1200 is offered, but 3000 is not, as the ends do
    // not count; then the level of the run's own position stands.
    if (const double level = toFloorPoint(picked).z; first < level && level < second) {
        place.z = level;
    }
    if (!pickDistance(glob, place.z, first, second)) {
        return std::nullopt;
    }
    return fromFloorPoint(place);
}

}  // namespace

ZIRNDraw::ZIRNDraw() : glob_(sharedVylGlob()) {
    cmdEchoOff();
}

// Defined here, where the jig's type is complete; the header only declares it, and `unique_ptr`
// needs the full type to delete it.
ZIRNDraw::~ZIRNDraw() = default;

void ZIRNDraw::setJig(std::unique_ptr<ZIRNAbstractJig> jig) {
    jig_ = std::move(jig);
}

double ZIRNDraw::pickRadius() const {
    return jig_ ? jig_->pickRadius() : kUsualPickRadius;
}

void ZIRNDraw::setSystemTypes(int first, int second) {
    firstSystemType_ = first;
    secondSystemType_ = second;
}

PickResult ZIRNDraw::pickObject(AcGePoint3d& point, AcDbObjectId& id, ISearchContext& context,
                                bool useEndPoints) {
    const CircleSearchArea area(point, pickRadius());
    ObjectSearcher searcher(area, context);
    PickResult result = searcher.pick(firstSystemType_);
    // Only an empty first search leads to the second; any other result, a cancel included, stands.
    if (result == PickResult::kNothing && secondSystemType_ >= 0) {
        result = searcher.pick(secondSystemType_);
    }
    // Set whatever the result, so callers must go by the result and not by the id.
    id = searcher.resultId();
    if (result != PickResult::kFound) {
        return result;
    }

    const ReferenceLine sight = area.referenceLine();
    const auto object = describeAlong(sight, id, connectionMode(), context.optionFlag());
    if (!object) {
        return PickResult::kNothing;
    }
    const std::optional<AcGePoint3d> place = useEndPoints && object->hasEndPoints()
                                                 ? askPlaceOnRun(glob_, *object, point)
                                                 : object->position();
    // After a cancel the caller's point stays as it was.
    point = place.value_or(point);
    return place ? PickResult::kFound : PickResult::kCancelled;
}
