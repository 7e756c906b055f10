/*
 * Finds the floor origin of a drawing and converts points and vectors between world and floor
 * coordinates. A lookup goes from the database to its model space, then to an index kept in a map
 * shared by all callers, and the pose of the origin found there gives a FloorFrame its two
 * matrices. The free functions build a new frame on each call, so a moved origin counts at once,
 * while a FloorFrame that is kept holds its matrices until it is set again.
 */
#include "drawing/coordinates/floor_frame.h"

#include <map>
#include <optional>

#include "drawing/coordinates/geometry.h"
#include "drawing/product_entity.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"

namespace {

/// The floor origins of one model space, erased ones too, since undo may bring them back. A block's
/// list of members only grows, so the walk goes on where it stopped and meets each entity once.
class FloorOriginIndex {
public:
    explicit FloorOriginIndex(const AcDbBlockTableRecord& modelSpace)
        : unvisited_(modelSpace.newIterator(/*skipErased=*/false)) {}

    // First takes in the entities added since the last call, then returns the earliest origin that
    // is not erased. With several living origins the first in the block's order wins, and when it
    // is erased the next one takes over.
    AcDbObjectId firstLiving() {
        for (; !unvisited_.done(); unvisited_.step()) {
            // Erased entities are opened too, because the walk does not come back: an origin
            // skipped while erased would stay unknown after an undo.
            const AcDbObjectPointer<AcDbEntity> entity(*unvisited_, AcDb::kForRead,
                                                       /*openErased=*/true);
            if (entityKindOf(entity.get()) == EntityKind::kFloorOrigin) {
                origins_.push_back(*unvisited_);
            }
        }
        for (const AcDbObjectId origin : origins_) {
            // Asked anew on every call, since erasing and undo change the answer without changing
            // the list.
            if (!origin.isErased()) {
                return origin;
            }
        }
        return {};
    }

private:
    AcDbMemberIterator unvisited_;
    std::vector<AcDbObjectId> origins_;
};

/// By model space. Ids are never reused, so the entry of a closed drawing misleads nobody until the
/// next new one sweeps it out.
std::map<AcDbObjectId, FloorOriginIndex> indexes;

FloorOriginIndex* indexOf(AcDbObjectId modelSpaceId) {
    // A known index is returned as it stands, which preserves the position of its walk. Starting a
    // new one each time would open every entity again.
    if (const auto found = indexes.find(modelSpaceId); found != indexes.end()) {
        return &found->second;
    }
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(modelSpaceId);
    if (!modelSpace) {
        return nullptr;
    }
    // Swept only when another model space is about to be added, so the usual lookup does not pay
    // for it.
    std::erase_if(indexes, [](const auto& entry) { return !entry.first.isValid(); });
    // The map keeps its elements in place when others are added, so the pointer holds until this
    // entry is swept out or forgetFloorOrigins runs.
    return &indexes.try_emplace(modelSpaceId, *modelSpace).first->second;
}

// Empty when there is no living origin, or when the entity found is not one of the product's own.
std::optional<EntityPose> floorOriginPose(const AcDbDatabase* database) {
    const AcDbObjectPointer<AcDbEntity> entity(floorOriginId(database));
    const ProductEntity* origin = ProductEntity::of(entity.get());
    return origin ? std::optional(origin->pose()) : std::nullopt;
}

/// Not set, and so the identity, for a drawing without a floor origin.
FloorFrame frameOf(const AcDbDatabase* database) {
    FloorFrame frame;
    // A null database is replaced here because setFromModelSpace takes null as no drawing, whereas
    // floorOriginId takes it as the working one.
    frame.setFromModelSpace(database ? database : acdbWorkingDatabase());
    return frame;
}

}  // namespace

AcDbObjectId floorOriginId(const AcDbDatabase* database) {
    database = database ? database : acdbWorkingDatabase();
    FloorOriginIndex* index = database ? indexOf(database->modelSpaceId()) : nullptr;
    return index ? index->firstLiving() : AcDbObjectId();
}

// The next lookup walks the model space again from its first entity.
void forgetFloorOrigins() {
    indexes.clear();
}

bool findFloorOrigin(AcGePoint3d& origin, AcGeVector3d& xDirection, const AcDbDatabase* database) {
    const std::optional<EntityPose> pose = floorOriginPose(database);
    // Both results are filled even when the answer is false: the world origin and the X axis,
    // which describe the world frame itself.
    origin = pose ? pose->firstPoint : AcGePoint3d::kOrigin;
    xDirection = pose ? pose->firstVector : AcGeVector3d::kXAxis;
    return pose.has_value();
}

double floorElevationOf(const AcDbDatabase* database) {
    const std::optional<EntityPose> pose = floorOriginPose(database);
    return pose ? pose->firstPoint.z : 0;
}

void toFloorCoordinates(const AcGePoint3d& world, AcGePoint3d& floor,
                        const AcDbDatabase* database) {
    floor = frameOf(database).worldToFloor() * world;
}

void toFloorVector(const AcGeVector3d& world, AcGeVector3d& floor, const AcDbDatabase* database) {
    // The matrix applies only its rotation to a vector, so moving the floor origin does not change
    // the result.
    floor = frameOf(database).worldToFloor() * world;
}

void fromFloorCoordinates(const AcGePoint3d& floor, AcGePoint3d& world) {
    world = fromFloorPoint(floor);
}

void fromFloorVector(const AcGeVector3d& floor, AcGeVector3d& world) {
    world = fromFloorVector(floor);
}

AcGePoint3d toFloorPoint(const AcGePoint3d& world) {
    return frameOf(nullptr).worldToFloor() * world;
}

AcGeVector3d toFloorVector(const AcGeVector3d& world) {
    return frameOf(nullptr).worldToFloor() * world;
}

AcGePoint3d fromFloorPoint(const AcGePoint3d& floor) {
    return frameOf(nullptr).floorToWorld() * floor;
}

AcGeVector3d fromFloorVector(const AcGeVector3d& floor) {
    return frameOf(nullptr).floorToWorld() * floor;
}

double worldLevelOf(double floorLevel) {
    // With the floor origin at a Z of 2800, a floor level of 100 gives 2900. The direction of the
    // origin has no influence, as X and Y are zero.
    return fromFloorPoint({0, 0, floorLevel}).z;
}

// Works from the given origin and direction alone, without any drawing. The frame is always set
// here, so the status of the conversion needs no check.
void toFrameCoordinates(const AcGePoint3d& world, AcGePoint3d& local, const AcGePoint3d& origin,
                        const AcGeVector3d& xDirection) {
    FloorFrame frame;
    frame.setFromDirection(origin, xDirection);
    frame.toFloorPoint(world, local);
}

// The axes must be linearly independent, or the matrix has no inverse. Both directions are
// computed together so that they cannot drift apart.
void FloorFrame::set(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                     const AcGeVector3d& yAxis, const AcGeVector3d& zAxis) {
    floorToWorld_ = AcGeMatrix3d::coordSystem(origin, xAxis, yAxis, zAxis);
    worldToFloor_ = floorToWorld_.inverse();
    set_ = true;
}

void FloorFrame::setFromDirection(const AcGePoint3d& origin, const AcGeVector3d& xDirection) {
    const AcGeVector3d& up = AcGeVector3d::kZAxis;
    // A new floor origin has no direction, and an upright one would give a singular frame too.
    const bool hasHorizontalPart = !up.crossProduct(xDirection).isZeroLength();
    const AcGeVector3d xAxis = hasHorizontalPart ? xDirection.normal() : AcGeVector3d::kXAxis;
    set(origin, xAxis, up.crossProduct(xAxis).normal(), up);
}

// With kNotSet the frame keeps whatever it held before, so a frame that was already set goes on
// converting with its old matrices.
int FloorFrame::setFromModelSpace(const AcDbDatabase* database) {
    const std::optional<EntityPose> pose = database ? floorOriginPose(database) : std::nullopt;
    if (!pose) {
        return kNotSet;
    }
    floorId_ = pose->kindCode;
    setFromDirection(pose->firstPoint, pose->firstVector);
    return kOk;
}

// An unset frame leaves the result untouched and returns kNotSet, so callers must look at the
// status before they use the result.
template <class Value>
int FloorFrame::convert(const AcGeMatrix3d& matrix, const Value& value, Value& result) const {
    if (!set_) {
        return kNotSet;
    }
    result = matrix * value;
    return kOk;
}

int FloorFrame::toFloorPoint(const AcGePoint3d& world, AcGePoint3d& floor) const {
    return convert(worldToFloor_, world, floor);
}

int FloorFrame::toWorldPoint(const AcGePoint3d& floor, AcGePoint3d& world) const {
    return convert(floorToWorld_, floor, world);
}

int FloorFrame::toFloorVector(const AcGeVector3d& world, AcGeVector3d& floor) const {
    return convert(worldToFloor_, world, floor);
}

int FloorFrame::toWorldVector(const AcGeVector3d& floor, AcGeVector3d& world) const {
    return convert(floorToWorld_, floor, world);
}

// There is no status to return, so set_ is not consulted, and an unset frame gives the coordinates
// back unchanged. The array is read completely before it is overwritten.
void FloorFrame::convertPointXYZ(double xyz[3], bool toWorld) const {
    AcGePoint3d point;
    xyzToPoint(xyz, point);
    pointToXYZ((toWorld ? floorToWorld_ : worldToFloor_) * point, xyz);
}

void FloorFrame::convertVectorXYZ(double xyz[3], bool toWorld) const {
    AcGeVector3d vector;
    xyzToVector(xyz, vector);
    vectorToXYZ((toWorld ? floorToWorld_ : worldToFloor_) * vector, xyz);
}
