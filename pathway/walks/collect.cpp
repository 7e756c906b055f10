/*
 * Answers which objects belong together, by walking the connections between them or by scanning
 * model space. A factory function stores the question, a collecting method gathers ids through
 * `collect` and closes with `finish`, and `result` then hands over the ids and the outcome.
 * Networks, branches and runs share `walk` and differ in the step they give it; `findPath` keeps
 * its own stack, since it has to take back objects that lead nowhere. Ids and outcome stay in the
 * collector, so a second question would skip what the first one collected.
 */
#include "pathway/walks/collect.h"

#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "pathway/classification.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"

namespace {

using Ids = std::vector<AcDbObjectId>;
using OpenObject = AcDbObjectPointer<ZIRNPathwayObject>;

constexpr bool kEachStartsWalk = true;
// Counts the distinct ids tried, `from` included. A search that reaches it answers as if there
// were no way.
constexpr int kMostPathSteps = 100'000;
const AcGeTol kInLine(1e-5, 1e-5);
const AcGeTol kPortsInLine(1e-4, 1e-4);

Ids connectionsOf(const ZIRNPathwayObject& object) {
    return {object.connections().begin(), object.connections().end()};
}

/// Its connections, then the collars that sit on it.
Ids neighboursOf(const ZIRNPathwayObject& object) {
    AcDbObjectIdArray ids = object.connections().ids();
    object.getAttachedConnectors(ids);
    return {ids.begin(), ids.end()};
}

bool contains(const Ids& ids, AcDbObjectId id) {
    return std::ranges::find(ids, id) != ids.end();
}

bool shareSystem(const ZIRNPathwayObject& first, const ZIRNPathwayObject& second) {
    return first.systemId() == second.systemId() && first.systemType() == second.systemType();
}

/// Of a run, and of a fitting or a component whose two ports are in line.
std::optional<AcGeVector3d> runDirection(const ZIRNPathwayObject& object) {
    if (const auto* run = ZIRNPathwaySegment::cast(&object)) {
        // Has the run's full length, whereas a fitting gives a unit vector, so only directions may
        // be compared.
        return run->endPoint() - run->startPoint();
    }
    const EntityKind kind = object.entityKind();
    if ((kind != EntityKind::kConnector && kind != EntityKind::kComponent) ||
        object.getPortCount() != 2) {
        return std::nullopt;
    }
    const AcGeVector3d first = object.getPort(0).direction;
    // Opposite directions count as parallel, as with the ports at both ends of a straight fitting.
    // An elbow of 90 degrees fails here.
    if (!first.isParallelTo(object.getPort(1).direction, kPortsInLine)) {
        return std::nullopt;
    }
    return first.normal();
}

// Changes its own copy of the vector: in view coordinates z is the depth, and clearing it leaves
// what the viewer sees. Where the view's axes are the world's, (3, 4, 5) becomes (3, 4, 0), and a
// vertical vector becomes zero.
AcGeVector3d flattenedIn(const IViewTransformationHelper& view, AcGeVector3d vector) {
    view.vectorToView(vector).z = 0;
    return view.vectorFromView(vector);
}

}  // namespace

std::unique_ptr<ZIRNCollect> ZIRNCollect::createForNetwork() {
    // `std::make_unique` cannot reach the private constructor.
    return std::unique_ptr<ZIRNCollect>(new ZIRNCollect);
}

std::unique_ptr<ZIRNCollect> ZIRNCollect::createForLayer(ustr layerName, int systemId) {
    auto collector = createForNetwork();
    collector->layerName_ = std::move(layerName);
    collector->systemId_ = systemId;
    // Otherwise `finish` would add mounted devices without regard to their layer or system.
    collector->includeAttachedDevices_ = false;
    return collector;
}

std::unique_ptr<ZIRNCollect> ZIRNCollect::createBranch(AcDbObjectId from, AcDbObjectId start) {
    auto collector = createForNetwork();
    collector->from_ = from;
    collector->start_ = start;
    return collector;
}

std::unique_ptr<ZIRNCollect> ZIRNCollect::createForRun(AcDbObjectId segment, bool flattened) {
    auto collector = createForNetwork();
    collector->start_ = segment;
    collector->flattened_ = flattened;
    return collector;
}

bool ZIRNCollect::result(AcDbObjectIdArray& ids) const {
    for (const AcDbObjectId id : inOrder_) {
        ids.append(id);
    }
    return success_;
}

// Does not look for duplicates: the walks ask `isCollected` first, and `addAttachedDevices` does
// without.
void ZIRNCollect::collect(AcDbObjectId id) {
    inOrder_.push_back(id);
    collected_.insert(id);
}

bool ZIRNCollect::finish(bool success) {
    if (success && includeAttachedDevices_) {
        addAttachedDevices();
    }
    return success_ = success;
}

// Gathers the devices first and collects them in a second loop, because `collect` grows `inOrder_`
// and would invalidate the iteration over it. An object that does not open is passed over here and
// does not change the outcome.
void ZIRNCollect::addAttachedDevices() {
    AcDbObjectIdArray attached;
    for (const AcDbObjectId id : inOrder_) {
        if (const OpenObject object{id}) {
            object->getAttachedDevices(attached);
        }
    }
    for (const AcDbObjectId id : attached) {
        if (const AcDbObjectPointer<ZIRNPathwayDevice> device{id};
            device && device->isSegmentMounted()) {
            collect(id);
        }
    }
}

bool ZIRNCollect::collectOnLayer() {
    const AcDbDatabase* database = acdbWorkingDatabase();
    // Without a working database the null id does not open either, so one test covers both
    // failures.
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{database ? database->modelSpaceId()
                                                                      : AcDbObjectId()};
    if (!modelSpace) {
        return finish(false);
    }
    const astr layer = wideToAstr(layerName_);
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        const EntityKind kind = entityKindOf(entity.get());
        if ((isPartKind(kind) || kind == EntityKind::kDimLine) &&
            (systemId_ == 0 || partSystemId(entity->objectId()) == systemId_) &&
            (layer.empty() || entity->layer() == layer)) {
            collect(entity->objectId());
        }
    }
    return finish(true);
}

// Networks and branches.

template <class Step>
bool ZIRNCollect::walk(AcDbObjectId start, Step step) {
    WalkStack stack;
    // The start is marked as starting a walk, so the step opens a new level for its neighbours.
    stack.push({&start, 1}, kEachStartsWalk);
    while (!stack.empty()) {
        const std::optional<AcDbObjectId> id = stack.next();
        if (!id) {
            stack.pop();
        } else if (!isCollected(*id) && !step(*id, stack)) {
            return false;
        }
    }
    return true;
}

// An object that starts a walk opens a plain level with its neighbours, whatever its kind. Within
// a plain level a connector opens a level whose ids each start a walk, a device ends the way, and
// other objects add their neighbours to the same level. So from run A over connector C to B1 and
// B2, all that is newly reached through B1 is collected before B2 is looked at.
bool ZIRNCollect::visit(AcDbObjectId start) {
    return walk(start, [this](AcDbObjectId id, WalkStack& stack) {
        // Comes before the opening, so an id that does not open is still in the result of the
        // failed walk.
        collect(id);
        const OpenObject object{id};
        if (!object) {
            return false;
        }
        if (stack.eachStartsWalk()) {
            stack.push(neighboursOf(*object));
        } else if (object->entityKind() == EntityKind::kConnector) {
            stack.push(neighboursOf(*object), kEachStartsWalk);
        } else if (object->entityKind() != EntityKind::kDevice) {
            stack.extend(neighboursOf(*object));
        }
        return true;
    });
}

bool ZIRNCollect::collectNetwork(AcDbObjectId start) {
    return finish(visit(start));
}

bool ZIRNCollect::collectBranch() {
    if (const OpenObject start{start_}; !start || !start->connections().contains(from_)) {
        return finish(false);
    }
    // Being collected, `from_` stops the walk from turning back through it.
    collect(from_);
    return finish(visit(start_));
}

// Paths.

bool ZIRNCollect::collectPath() {
    const OpenObject from{from_};
    const OpenObject target{start_};
    const std::optional<Ids> between =
        from && target && shareSystem(*from, *target) ? findPath(*from) : std::nullopt;
    if (!between) {
        return finish(false);
    }
    collect(from_);
    for (const AcDbObjectId id : *between) {
        collect(id);
    }
    collect(start_);
    return finish(true);
}

// Searches depth first and answers the first way found, which need not be the shortest. The stack
// has one level more than `path` has objects, so both shrink together. Say `from` has the
// neighbours A and B, A leads only to a dead end D, and B touches the target: A enters the path, D
// is dropped, A's level runs out and A is taken back, then B is entered and {B} is the answer.
std::optional<Ids> ZIRNCollect::findPath(const ZIRNPathwayObject& from) const {
    Ids path;
    if (contains(neighboursOf(from), start_)) {
        // An empty path means that the two touch; no path at all is `nullopt`.
        return path;
    }

    // The stack has the neighbours of `from`, then those of each object on the path.
    WalkStack stack;
    stack.push(neighboursOf(from));
    VisitedIds tried;
    tried.insert(from_);
    while (tried.size() < kMostPathSteps) {
        const std::optional<AcDbObjectId> id = stack.next();
        if (!id) {
            if (path.empty()) {
                break;
            }
            stack.pop();
            path.pop_back();
            continue;
        }
        // An id tried before is replaced by the null id, so it ends up without neighbours, as does
        // an object that does not open or is of another system.
        const OpenObject object{tried.insert(*id) ? *id : AcDbObjectId()};
        const Ids neighbours = object && shareSystem(from, *object) ? neighboursOf(*object) : Ids();
        // A single neighbour is taken to be the way by which the object was reached, hence a dead
        // end.
        if (neighbours.size() < 2) {
            continue;
        }
        path.push_back(*id);
        if (contains(neighbours, start_)) {
            return path;
        }
        stack.push(neighbours);
    }
    return std::nullopt;
}

// Straight runs.

bool ZIRNCollect::collectRunInPlan() {
    return collectRunInView(ViewTransformationHelperDummy());
}

bool ZIRNCollect::collectRunInCurrentView() {
    return collectRunInView(currentViewTransformation());
}

bool ZIRNCollect::collectRunInView(const IViewTransformationHelper& view) {
    const AcDbObjectPointer<ZIRNPathwaySegment> run{start_};
    if (!run) {
        return finish(false);
    }
    // Direction and plane must be set before the walk, since `continuesRun` reads them.
    runDirection_ = flattenedIn(view, run->endPoint() - run->startPoint());
    viewPlane_ = AcGePlane(run->endPoint(), view.zAxis());
    // The plane goes through the end point, so only the start point can lie off it.
    if ((!flattened_ && !viewPlane_.isOn(run->startPoint())) || !walkRun(view)) {
        return finish(false);
    }
    // Boxes are collected during the walk so that they are met once, and leave before `finish`
    // asks the rest for devices. After a failed walk they stay in.
    std::erase_if(inOrder_, [](AcDbObjectId id) {
        return entityKindOf(OpenObject(id).get()) == EntityKind::kBox;
    });
    return finish(true);
}

// What starts a walk is collected untested; in a plain level a segment must continue the run. With
// S1, an elbow and S2 at a right angle in a flattened plan, S1 opens a plain level with the elbow,
// the elbow adds S2 to it, and S2 is turned away: the walk yields S1 and the elbow.
bool ZIRNCollect::walkRun(const IViewTransformationHelper& view) {
    return walk(start_, [&](AcDbObjectId id, WalkStack& stack) {
        const OpenObject object{id};
        if (!object) {
            return false;
        }
        const bool startsWalk = stack.eachStartsWalk();
        const EntityKind kind = object->entityKind();
        // `continuesRun` is asked before the kind is tested, since even a fitting may supply the
        // missing direction. A segment turned away is not marked, so it may be tried again from
        // elsewhere.
        if (!startsWalk && !continuesRun(*object, view) && kind == EntityKind::kSegment) {
            return true;
        }
        collect(id);
        if (kind == EntityKind::kDevice || kind == EntityKind::kBox) {
            return true;
        }
        if (startsWalk || kind == EntityKind::kSegment) {
            stack.push(connectionsOf(*object), !startsWalk);
        } else {
            stack.extend(connectionsOf(*object));
        }
        return true;
    });
}

/// A run that is seen end-on has no direction in the view; it takes that of the first object here
/// that has one.
bool ZIRNCollect::continuesRun(const ZIRNPathwayObject& object,
                               const IViewTransformationHelper& view) {
    if (!flattened_) {
        const auto* run = ZIRNPathwaySegment::cast(&object);
        // Only the plane counts here, not the direction. In plan at height 3, a level run at 3
        // continues whichever way it points, but one that rises to 5 does not.
        return viewPlane_.isOn(object.position(), kInLine) &&
               (!run || viewPlane_.isOn(run->endPoint(), kInLine));
    }
    const std::optional<AcGeVector3d> own = runDirection(object);
    if (!own) {
        return false;
    }
    // A straight fitting keeps its true direction: a riser that has one takes in nothing level.
    const AcGeVector3d direction =
        object.entityKind() == EntityKind::kConnector ? *own : flattenedIn(view, *own);
    if (direction.isZeroLength(kInLine)) {
        return true;
    }
    if (runDirection_.isZeroLength(kInLine)) {
        runDirection_ = direction;
    }
    return direction.isParallelTo(runDirection_, kInLine);
}
