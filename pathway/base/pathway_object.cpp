// What a pathway object holds, and how it answers the host's commands.

#include "pathway/base/pathway_object.h"

#include <cmath>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/messages.h"
#include "gs/explode/explode.h"
#include "gs/output/model_helpers.h"
#include "parts/part_system_data.h"
#include "pathway/base/part_listing.h"
#include "pathway/base/serie_parts.h"
#include "platform/host/database/database.h"
#include "platform/host/graphics/draw.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/project_data.h"
#include "project/database_record.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"
#include "store/product_error.h"

// Registers the class without a factory: the host cannot create a plain instance from the class
// descriptor.
ACRX_NO_CONS_DEFINE_MEMBERS(ZIRNPathwayObject, ZIRNPart);

namespace {

/// Section parts may hold it in place of an elevation.
constexpr double kNoElevation = -1e9;

}  // namespace

ZIRNPathwayObject::ZIRNPathwayObject() = default;

ZIRNPathwayObject::ZIRNPathwayObject(const AcGePoint3d& position, const AcGeVector3d& direction,
                                     char partType) {
    ZIRNPart::setPosition(position);
    setDirection(direction);
    setPartType(partType);
}

ZIRNPathwayObject::~ZIRNPathwayObject() = default;

EntityPose ZIRNPathwayObject::pose() const {
    return {partType(), position(), position(), getReferenceDirection(), direction()};
}

// Size and geometry.

bool ZIRNPathwayObject::getCenterPoint(AcGePoint3d& point) const {
    point = position();
    return true;
}

// At this level there is no size: the getter gives an empty one, and the setter drops its argument
// though it still demands write access. A type with a cross-section has to override both.
SizeTriple ZIRNPathwayObject::getDuctSize() const {
    return {};
}

void ZIRNPathwayObject::setDuctSize(SizeTriple /*size*/) {
    assertWriteEnabled();
}

SizeRecord ZIRNPathwayObject::getSizeRecord(const ZIRNProject* project) const {
    assertReadEnabled();
    // A record equal to a blank one counts as not set. The library's default replaces it only if a
    // project is passed; with null the caller sees the blank record as stored.
    return project && sizeRecord_ == SizeRecord() ? vyp_defaultSizeRecord() : sizeRecord_;
}

void ZIRNPathwayObject::setSizeRecord(const SizeRecord* record) {
    assertWriteEnabled();
    // Null resets the record, so that `getSizeRecord` falls back on the default again.
    sizeRecord_ = record ? *record : SizeRecord();
}

bool ZIRNPathwayObject::redimension(bool /*align*/) {
    dropCachedGeometry();
    return true;
}

// Nothing to snap to here: the result is false, yet `snapped` is filled with the point itself.
bool ZIRNPathwayObject::snapPoint(const AcGePoint3d& point, AcGePoint3d& snapped) const {
    assertReadEnabled();
    snapped = point;
    return false;
}

// System and insulation.

std::int16_t ZIRNPathwayObject::systemId() const {
    assertReadEnabled();
    return systemId_;
}

void ZIRNPathwayObject::setSystemId(int id) {
    assertWriteEnabled();
    // Kept in 16 bits, so an id must lie between -32768 and 32767 to come back unchanged.
    systemId_ = static_cast<std::int16_t>(id);
}

int ZIRNPathwayObject::systemType() const {
    assertReadEnabled();
    return systemType_;
}

void ZIRNPathwayObject::setSystemType(int type) {
    assertWriteEnabled();
    // Kept in one unsigned byte with its offset included; `baseSystemType` takes the offset off.
    systemType_ = static_cast<std::uint8_t>(type);
}

int ZIRNPathwayObject::baseSystemType() const {
    return SystemType::withoutOffset(systemType());
}

int ZIRNPathwayObject::secondarySystemType() const {
    assertReadEnabled();
    return secondarySystemType_;
}

void ZIRNPathwayObject::setSecondarySystemType(int type) {
    assertWriteEnabled();
    // Signed, unlike the main type, so small negative values survive.
    secondarySystemType_ = static_cast<std::int8_t>(type);
}

void ZIRNPathwayObject::getSystemData(PartSystemData& data) const {
    data.systemId = systemId();
    // Derived from the key on each call, so the flag and the key cannot disagree.
    data.insulated = serieKey_.isInsulated();
    data.serieKey = serieKey_;
}

SerieKey ZIRNPathwayObject::serieKey() const {
    assertReadEnabled();
    return serieKey_;
}

// Besides changing the key this applies the insulation style. `setSerieSelection` goes through
// `changeInsulation` instead and leaves that step out.
void ZIRNPathwayObject::setSerieKey(const SerieKey& key) {
    changeInsulation(key);
    applyInsulationStyle();
}

void ZIRNPathwayObject::changeInsulation(const SerieKey& key) {
    assertWriteEnabled();
    // The name and the stored insulation text belong to the old key. They must go before the
    // refresh, which may leave the name as it is; with an equal key both are kept.
    if (key != serieKey_) {
        serieKey_ = key;
        serieName_.clear();
        variables_.erase(Var::kInsulationText);
    }
    // Runs for an unchanged key too, which lets a name that has changed in the library come
    // through.
    refreshSerieName();
    updateProductText();
}

const ustr& ZIRNPathwayObject::serieName() const {
    assertReadEnabled();
    return serieName_;
}

void ZIRNPathwayObject::setSerieName(ustr name) {
    assertWriteEnabled();
    serieName_ = std::move(name);
}

// The result is 0 in every case. An object without insulation keeps its name as it is.
int ZIRNPathwayObject::reloadSerieData() {
    assertWriteEnabled();
    if (serieKey_.isInsulated()) {
        refreshSerieName();
    }
    return 0;
}

void ZIRNPathwayObject::refreshSerieName() {
    // When the insulation is not known, the present name stays. When it is known but the library
    // has no name for the key, the name becomes empty.
    if (isInsulationKnown(*this)) {
        setSerieName(ser_insulationName(serieKindOf(systemType_), serieKey_).value_or(ustr()));
    }
}

void ZIRNPathwayObject::setSerieSelection(int systemId, int systemType, const SerieKey& key,
                                          int presentationMode, int insulationDisplayMode) {
    setSystemId(systemId);
    // Must precede `changeInsulation`, which looks up the name by the kind that `systemType_`
    // gives. In the other order the name would be sought under the old type.
    setSystemType(systemType);
    changeInsulation(key);
    setPresentationMode(presentationMode);
    setInsulationDisplayMode(insulationDisplayMode);
    // Last, so that the product record is updated with the whole selection in place.
    updateProductRecord();
}

void ZIRNPathwayObject::setSerieSelectionWithSecondary(int systemId, int systemType,
                                                       int secondarySystemType, const SerieKey& key,
                                                       int presentationMode,
                                                       int insulationDisplayMode) {
    // Set first, because `setSerieSelection` ends by updating the product record, which would
    // otherwise still meet the old secondary type.
    setSecondarySystemType(secondarySystemType);
    setSerieSelection(systemId, systemType, key, presentationMode, insulationDisplayMode);
}

// Takes over style, locks, system, insulation and status. Position, direction, size record and
// connections are not assigned here.
void ZIRNPathwayObject::copyProductFrom(const ZIRNPathwayObject& other) {
    assertWriteEnabled();
    styles_ = other.styles_;
    lockFlags_ = other.lockFlags_;
    // Cleared, not copied: the flags describe the state of the other object.
    flags_ = 0;
    setColorIndex(other.colorIndex());
    setLinetype(other.linetypeId());
    setLineWeight(other.lineWeight());
    setSerieSelectionWithSecondary(other.systemId_, other.systemType_, other.secondarySystemType_,
                                   other.serieKey_, other.presentationMode_,
                                   other.insulationDisplayMode_);
    // Has to follow the selection: a changed key makes `changeInsulation` clear the name and erase
    // the insulation text, which could wipe out what is taken here.
    takeInsulationData(*this, other);
    setStatusId(other.statusId());
}

// Flags.

std::uint8_t ZIRNPathwayObject::lockFlags() const {
    assertReadEnabled();
    return lockFlags_;
}

void ZIRNPathwayObject::setLockFlags(std::uint8_t flags) {
    assertWriteEnabled();
    lockFlags_ = flags;
}

void ZIRNPathwayObject::addLockFlags(std::uint8_t flags) {
    // Goes through the setter for its write check. With locks 5, adding 2 gives 7, and clearing 4
    // from that gives 3.
    setLockFlags(lockFlags_ | flags);
}

void ZIRNPathwayObject::clearLockFlags(std::uint8_t flags) {
    setLockFlags(lockFlags_ & ~flags);
}

std::uint16_t ZIRNPathwayObject::flags() const {
    assertReadEnabled();
    return flags_;
}

void ZIRNPathwayObject::addFlags(std::uint16_t flags) {
    assertWriteEnabled();
    flags_ |= flags;
}

void ZIRNPathwayObject::clearFlags(std::uint16_t flags) {
    assertWriteEnabled();
    flags_ &= ~flags;
}

std::uint8_t ZIRNPathwayObject::fourthByte() const {
    assertReadEnabled();
    return fourthByte_;
}

// Flows and pressures.

const CalculatedValues& ZIRNPathwayObject::calculatedValues() const {
    assertReadEnabled();
    return calculated_;
}

float ZIRNPathwayObject::sizingFlow() const {
    return calculatedValues().sizingFlow;
}

void ZIRNPathwayObject::setSizingFlow(float flow) {
    assertWriteEnabled();
    calculated_.sizingFlow = flow;
}

float ZIRNPathwayObject::pressureDrop() const {
    return calculatedValues().pressureDrop;
}

void ZIRNPathwayObject::setPressureDrop(float drop) {
    assertWriteEnabled();
    calculated_.pressureDrop = drop;
}

double ZIRNPathwayObject::totalPressureDrop() const {
    // Widened before the sum, so the addition is done in double. The call to `pressureDrop` also
    // makes the read check that covers the second member.
    return double{pressureDrop()} + calculated_.secondPressureDrop;
}

double ZIRNPathwayObject::getUserPressureDrop(double whenAbsent) const {
    // Asks whether the variable exists and not whether it is zero, so a drop of 0 set by the user
    // counts as a value.
    return variables().exists(Var::kUserPressureDrop) ? variables_.get(Var::kUserPressureDrop)
                                                      : whenAbsent;
}

void ZIRNPathwayObject::setUserPressureDrop(double drop) {
    // Filed as a float, so only about seven significant digits come back.
    writableVariables().set(Var::kUserPressureDrop, static_cast<float>(drop));
}

// Ignored at this level, apart from the demand for write access.
void ZIRNPathwayObject::setPercentValue(float /*percent*/) {
    assertWriteEnabled();
}

// Gives 100 times the root of the ratio: 25 over 100 is 0.25, its root 0.5, the result 50. A
// denominator or a ratio next to zero gives 0, which also avoids the division by zero. A negative
// ratio has no real root and gives -1, which callers must tell apart from a result.
double ZIRNPathwayObject::valueRatioRoot(double numerator, double denominator) {
    constexpr double kNextToNothing = 1e-7;
    if (std::abs(denominator) < kNextToNothing) {
        return 0;
    }
    const double ratio = numerator / denominator;
    if (std::abs(ratio) < kNextToNothing) {
        return 0;
    }
    return ratio < 0 ? -1 : 100 * std::sqrt(ratio);
}

// Levels.

AcGePoint3d ZIRNPathwayObject::toFloorCoordinatesOfObject(const AcGePoint3d& point) const {
    AcGePoint3d onFloor;
    // An object outside a database has no drawing to ask for the floor, so it uses the frame
    // stored in its variables, with the world's X axis when no direction is stored.
    if (database()) {
        toFloorCoordinates(point, onFloor, database());
    } else {
        toFrameCoordinates(point, onFloor, variables_.get(Var::kFloorOrigin),
                           variables_.get(Var::kFloorXDirection, AcGeVector3d::kXAxis));
    }
    return onFloor;
}

std::optional<double> ZIRNPathwayObject::floorElevation() const {
    if (database()) {
        return floorElevationOf(database());
    }
    // Null when the variable is absent. The marker is compared exactly and counts as absent too,
    // so callers get no elevation instead of a huge negative one.
    const double* stored = variables_.find(Var::kFloorElevation);
    return stored && *stored != kNoElevation ? std::optional(*stored) : std::nullopt;
}

double ZIRNPathwayObject::levelAboveFloor(const AcGePoint3d& point) const {
    // From `kOffset` upwards the stored value answers and the point is not looked at.
    return systemType() < SystemType::kOffset ? toFloorCoordinatesOfObject(point).z
                                              : calculated_.value7;
}

// Hide models of older drawings.

const std::vector<CachedShapeRecord>& ZIRNPathwayObject::cachedShapes() const {
    assertReadEnabled();
    return cachedShapes_;
}

void ZIRNPathwayObject::dropCachedShapes() {
    assertWriteEnabled();
    clearCachedShapes();
}

// Does the same as `dropCachedShapes` but without the check for write access.
void ZIRNPathwayObject::clearCachedShapes() {
    cachedShapes_.clear();
}

// The host's commands.

bool ZIRNPathwayObject::isDrawingScaling() const {
    const DatabaseRecord* record = findDatabaseRecord(database());
    // Without a record for the database the answer is false; the mirroring query below works
    // alike.
    return record && record->isScaling();
}

bool ZIRNPathwayObject::isDrawingMirroring() const {
    const DatabaseRecord* record = findDatabaseRecord(database());
    return record && record->isMirroring();
}

Acad::ErrorStatus ZIRNPathwayObject::explode(AcDbEntitySet& pieces) const {
    return explodeOwnEntity(*this, pieces);
}

// Passes the matrix on to the cloned package members that the database's record keeps track of.
// The object's own position and direction are not touched here.
Acad::ErrorStatus ZIRNPathwayObject::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    if (DatabaseRecord* record = findDatabaseRecord(database())) {
        record->transformClonedPackageMembers(matrix);
    }
    return Acad::eOk;
}

// Collects points from three sources: the ports, the type's own additions, and the lines of a
// model built for the current view. The first are offered whatever the snap mode.
Acad::ErrorStatus ZIRNPathwayObject::getOsnapPoints(AcDb::OsnapMode mode, int marker,
                                                    const AcGePoint3d& pickPoint,
                                                    const AcGePoint3d& lastPoint,
                                                    const AcGeMatrix3d& viewTransform,
                                                    AcGePoint3dArray& snapPoints,
                                                    AcDbIntArray& geometryIds) const {
    assertReadEnabled();
    PortArray ports;
    try {
        getConnectionInfos(ports);
    } catch (const BoundsError&) {
        // A damaged file has a reduction on a port that is not there. The ports are listed by now,
        // and the bounds error must not reach the host.
    }
    for (const PortRecord& port : ports) {
        // Port offsets are relative to the position, so it is added to get a world point.
        snapPoints.append(position() + port.offset.get());
    }
    addOwnSnapPoints(mode, marker, pickPoint, lastPoint, viewTransform, snapPoints, geometryIds);

    // The rows of the view transform's rotation are the view's axes in world coordinates.
    const auto row = [&](int index) {
        return AcGeVector3d(viewTransform(index, 0), viewTransform(index, 1),
                            viewTransform(index, 2));
    };
    ViewportOptions options;
    getCurrentViewportOptions(options, true);
    GeometryModel model;
    // Row 2 points towards the viewer, so it is negated to look into the drawing; row 1 is the
    // upward direction. An identity transform gives (0,0,-1) and (0,1,0). The model is built
    // afresh, as its lines depend on the view.
    buildDrawModel(gm_makeView(-row(2), row(1)), RegenType::kDisplay, model, options.main, false);
    return osnapPointsOfModel(model, mode, marker, pickPoint, lastPoint, viewTransform, snapPoints,
                              geometryIds);
}

void ZIRNPathwayObject::list() const {
    assertReadEnabled();
    printMessage("              Layer       : %s\n", layerName());
    // An object that is not yet in a database has no handle to show.
    if (!objectId().isNull()) {
        printMessage("              Handle      : %s", handle().ascii());
    }
    connections_.list();
    if (const std::optional<ustr> index = listedRunningIndex(*this)) {
        printMessage("\nRunning index: %s\n\n", *index);
    }
    listDeviceId(*this);
}

void ZIRNPathwayObject::listPosition() const {
    listPositionOf(*this);
}
