/*
 * Gives a drawing part its guarded state, its local frame and its answers to level, room and pick
 * queries. Accessors such as position() assert that the object is open before they touch a field,
 * while the drag pair holdPosition and moveHeldPosition changes the position without asking for
 * write access. Both point conversions run through localToWorld to the virtual getLocalFrame, so
 * an override of the frame changes them together. updateRoom turns the position into floor
 * coordinates and looks up the room there.
 */
#include "parts/part.h"

#include <algorithm>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "platform/host/database/database.h"
#include "platform/host/geometry/line.h"
#include "platform/libraries/util/room_db.h"
#include "platform/libraries/zor/project_data.h"
#include "store/variable_store.h"

// The pure virtual methods make the class abstract, so it is registered for runtime type checks
// and cast() without a way to create an instance.
ACRX_NO_CONS_DEFINE_MEMBERS(ZIRNPart, AcDbEntity);

namespace {

AcGeVector3d userXAxis() {
    const AcDbDatabase* working = acdbWorkingDatabase();
    return working ? working->ucsxdir() : AcGeVector3d::kXAxis;
}

}  // namespace

ZIRNPart::ZIRNPart() : direction_(userXAxis()) {}

ZIRNPart::~ZIRNPart() = default;

QVar2* ZIRNPart::writableStore() {
    assertWriteEnabled();
    // variableStore hands the store out as const; dropping that is in order only because write
    // access to the part was asserted first.
    return const_cast<QVar2*>(variableStore());
}

char ZIRNPart::partType() const {
    assertReadEnabled();
    return partType_;
}

char ZIRNPart::setPartType(char type) {
    assertWriteEnabled();
    return partType_ = type;
}

AcGePoint3d ZIRNPart::position() const {
    assertReadEnabled();
    return position_;
}

void ZIRNPart::setPosition(const AcGePoint3d& position) {
    assertWriteEnabled();
    position_ = position;
}

AcGeVector3d ZIRNPart::direction() const {
    assertReadEnabled();
    return direction_;
}

void ZIRNPart::setDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    direction_ = direction.normal();
}

AcGeVector3d ZIRNPart::getXDirection() const {
    return AcGeVector3d::kXAxis;
}

AcGeVector3d ZIRNPart::getReferenceDirection() const {
    return userXAxis();
}

// Y is Z cross X, which makes the frame right-handed: Z (0,0,1) and X (1,0,0) give Y (0,1,0).
// Unless overridden, X follows the current UCS, so the frame can change while the part does not.
// The direction must be neither zero nor parallel to X, since Y would then vanish and the matrix
// could not be inverted.
void ZIRNPart::getLocalFrame(AcGePoint3d& origin, AcGeVector3d& xAxis, AcGeVector3d& yAxis,
                             AcGeVector3d& zAxis) const {
    origin = position();
    xAxis = getReferenceDirection().normal();
    zAxis = direction_.normal();
    yAxis = zAxis.crossProduct(xAxis).normal();
}

AcGeMatrix3d ZIRNPart::localToWorld() const {
    AcGePoint3d origin;
    AcGeVector3d xAxis;
    AcGeVector3d yAxis;
    AcGeVector3d zAxis;
    getLocalFrame(origin, xAxis, yAxis, zAxis);
    AcGeMatrix3d matrix;
    matrix.setCoordSystem(origin, xAxis, yAxis, zAxis);
    return matrix;
}

// With the origin at (100,0,0) and axes along the world's, world (130,0,0) becomes local (30,0,0).
AcGePoint3d ZIRNPart::toLocalPoint(const AcGePoint3d& worldPoint) const {
    return localToWorld().inverse() * worldPoint;
}

AcGePoint3d ZIRNPart::toWorldPoint(const AcGePoint3d& localPoint) const {
    return localToWorld() * localPoint;
}

// Call with true before false: releasing copies heldPosition_ back, whatever it holds, and so
// undoes the moves made since the hold.
void ZIRNPart::holdPosition(bool hold) {
    if (hold) {
        heldPosition_ = position_;
    } else {
        position_ = heldPosition_;
    }
    positionHeld_ = hold;
}

void ZIRNPart::moveHeldPosition(const AcGeVector3d& offset) {
    assertReadEnabled();
    // The offset counts from the held place, not from the last one, so drag steps do not add up:
    // held x 10 with offsets 5 and then 7 ends at 17, not 22.
    position_ = heldPosition_ + offset;
}

bool ZIRNPart::isElevationWithin(double low, double high) const {
    const double elevation = position().z;
    return low < elevation && elevation < high;
}

double ZIRNPart::getTopLevel(const AcGePoint3d& point,
                             const IViewTransformationHelper& view) const {
    // The qualified call keeps to the base's own centre level even where a subclass overrides
    // getCenterLevel; getConnectionLevel calls it virtually and so follows the override.
    return ZIRNPart::getCenterLevel(point, view);
}

double ZIRNPart::getCenterLevel(const AcGePoint3d& /*point*/,
                                const IViewTransformationHelper& view) const {
    AcGePoint3d centre = position();
    return view.pointToView(centre).z;
}

double ZIRNPart::getBottomLevel(const AcGePoint3d& point,
                                const IViewTransformationHelper& view) const {
    return ZIRNPart::getCenterLevel(point, view);
}

double ZIRNPart::getConnectionLevel(const AcGePoint3d& point,
                                    const IViewTransformationHelper& view) const {
    return getCenterLevel(point, view);
}

EntityPose ZIRNPart::pose() const {
    return {partType(), position_, position_, getXDirection(), direction_};
}

const std::vector<std::int32_t>& ZIRNPart::shape() const {
    assertReadEnabled();
    return shape_;
}

int ZIRNPart::getShape(std::span<std::int16_t> values) const {
    // Calling shape() asserts read access for the direct use of shape_ below. Five stored codes
    // and room for three copy three, each narrowed from 32 to 16 bits.
    const std::size_t count = std::min(shape().size(), values.size());
    std::copy_n(shape_.begin(), count, values.begin());
    return static_cast<int>(count);
}

void ZIRNPart::setShape(std::span<const std::int16_t> values) {
    setShape(std::vector<std::int32_t>(values.begin(), values.end()));
}

void ZIRNPart::setShape(std::vector<std::int32_t> values) {
    assertWriteEnabled();
    shape_ = std::move(values);
}

const ustr& ZIRNPart::description() const {
    assertReadEnabled();
    return description_;
}

void ZIRNPart::setDescription(ustr text) {
    assertWriteEnabled();
    description_ = std::move(text);
}

const ustr& ZIRNPart::userVariable1() const {
    assertReadEnabled();
    return userVariable1_;
}

void ZIRNPart::setUserVariable1(ustr text) {
    assertWriteEnabled();
    userVariable1_ = std::move(text);
}

const ustr& ZIRNPart::userVariable2() const {
    assertReadEnabled();
    return userVariable2_;
}

void ZIRNPart::setUserVariable2(ustr text) {
    assertWriteEnabled();
    userVariable2_ = std::move(text);
}

bool ZIRNPart::addReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.append(id);
}

bool ZIRNPart::removeReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.remove(id);
}

void ZIRNPart::getReferenceIds(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    for (const AcDbObjectId id : references_) {
        ids.append(id);
    }
}

void ZIRNPart::clearRoom() {
    roomCode_.clear();
    roomName_.clear();
    roomGuid_.clear();
}

ustr ZIRNPart::floorName() {
    const std::optional<ProjectFloor> floor = vyp_floor(vyp_currentFloorId());
    return floor ? floor->name : ustr();
}

bool ZIRNPart::updateRoom(bool clearFirst, bool requireFloorAccess) {
    assertWriteEnabled();
    if (clearFirst) {
        // Clearing comes before the checks, so a failed lookup then leaves the room empty; without
        // clearFirst it leaves the former room in place.
        clearRoom();
    }
    RoomDb rooms;
    if (!isInModelSpace(*this) || !rooms.init() ||
        (requireFloorAccess && !RoomDb::canAccessFloor())) {
        return false;
    }

    const ustr floor = floorName();
    AcGePoint3d place;
    toFloorCoordinates(position_, place, database());
    ustr code;
    ustr name;
    ustr guid;
    // Zero means success. The texts go into locals first, so that a failure in a later lookup
    // cannot leave the code of one room beside the name of another.
    if (rooms.getRoomCode(floor, place, code) != 0 || rooms.getRoomName(floor, place, name) != 0 ||
        rooms.getRoomGUID(floor, place, guid) != 0) {
        return false;
    }
    roomCode_ = std::move(code);
    roomName_ = std::move(name);
    roomGuid_ = std::move(guid);
    return true;
}

void ZIRNPart::collectForSection(VolumeTotals& /*totals*/) const {
    assertReadEnabled();
}

bool ZIRNPart::getConnectionInfo(const AcGePoint3d& /*point*/, const AcGeVector3d& /*direction*/,
                                 ConnectionInfoEx& info) const {
    info.setPartType(partType());
    info.setPosition(position_);
    return true;
}

bool ZIRNPart::isVisibleAndUnlocked() const {
    return visibility() == AcDb::kVisible && isLayerEditable(layerId());
}

bool ZIRNPart::isEditable(AcGePoint3d& /*point*/, double /*tolerance*/,
                          const AcGeVector3d& /*direction*/, PartPick& /*pick*/,
                          bool /*takePosition*/, bool /*testDistance*/) const {
    return isVisibleAndUnlocked();
}

bool ZIRNPart::isNearLine(const AcGePoint3d& point, double tolerance,
                          const AcGeVector3d& direction) const {
    // The line runs without end both ways through the point, so a part behind it counts too. Only
    // position() is measured, not the extent of the body.
    return AcGeLine3d(point, direction).distanceTo(position()) < tolerance;
}

bool ZIRNPart::isNearLineIfEditable(const AcGePoint3d& point, double tolerance,
                                    const AcGeVector3d& direction) const {
    return isVisibleAndUnlocked() && isNearLine(point, tolerance, direction);
}

ustr ZIRNPart::layerName() const {
    return narrowToUstr(layer());
}

AcDbObjectId ZIRNPart::layerIdOfKind(int kind) const {
    return kind == LayerKind::kMain ? layerId() : getKindLayerId(kind);
}
