// An accessory's place on its host, its data, and how it answers the host's commands.

#include "pathway/accessory/accessory.h"

#include <numbers>

#include "drawing/text/messages.h"
#include "gs/explode/explode.h"
#include "parts/connection_info.h"
#include "parts/part_pick.h"
#include "pathway/base/part_listing.h"
#include "pathway/base/product_texts.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/records/part_record.h"
#include "project/database_record.h"
#include "store/filing.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNAccessory, ZIRNPart, "ZIRNACCESSORY", "\"Korvex\"");

namespace {

constexpr std::string_view kDxfMarker = "ZIRNAccessory";
constexpr std::u16string_view kKindName = u"Accessory";

/// The first shape value of a label that has no body to seat.
constexpr int kPlainLabel = 0;

using OpenHost = AcDbObjectPointer<ZIRNPathwayObject>;

/// One wall of a rectangular run.
struct Wall {
    AcGeVector3d outwards;
    double distance = 0;  ///< From the axis.
    double width = 0;
};

/// The wall that faces within 45 degrees of `facing`; else one as far out as the top that faces
/// exactly that way.
Wall wallFacing(const ZIRNPathwaySegment& run, const AcGeVector3d& facing) {
    const double width = run.getDuctSize().first;
    const double height = run.getDuctSize().second;
    const AcGeVector3d up = run.direction();
    const AcGeVector3d side = up.crossProduct(run.getXDirection()).normal();

    // Starting at 45 degrees makes the loop accept only walls strictly nearer than that. On a run
    // 400 wide and 200 high, facing 30 degrees from the top towards a side gives the top, 100 from
    // the axis and 400 wide; a facing along the run, at right angles to all four, keeps this
    // fallback.
    Wall nearest{facing, height / 2, width};
    double smallestAngle = std::numbers::pi / 4;
    for (const Wall& wall : {Wall{up, height / 2, width}, Wall{-up, height / 2, width},
                             Wall{side, width / 2, height}, Wall{-side, width / 2, height}}) {
        if (const double angle = wall.outwards.angleTo(facing); angle < smallestAngle) {
            smallestAngle = angle;
            nearest = wall;
        }
    }
    return nearest;
}

}  // namespace

// Calls the base version by name, because the accessory's own override returns xDirection_, which
// has no value yet.
ZIRNAccessory::ZIRNAccessory() : xDirection_(ZIRNPart::getReferenceDirection()) {}

ZIRNAccessory::ZIRNAccessory(const QVar2& variables) : ZIRNAccessory() {
    ZIRNAccessory::readVariables(variables);
}

AcDbObjectId ZIRNAccessory::hostId() const {
    assertReadEnabled();
    return hostId_;
}

void ZIRNAccessory::setHostId(AcDbObjectId id) {
    assertWriteEnabled();
    hostId_ = id;
}

AcGeVector3d ZIRNAccessory::getXDirection() const {
    assertReadEnabled();
    return xDirection_;
}

AcGeVector3d ZIRNAccessory::getReferenceDirection() const {
    return getXDirection();
}

void ZIRNAccessory::setXDirection(const AcGeVector3d& direction) {
    assertWriteEnabled();
    xDirection_ = direction;
}

// Following the host.

void ZIRNAccessory::updateFromHost() {
    // Does something only for a label whose host can be opened. A plain label just takes the
    // host's X direction; a round or rectangular one is seated on a run of the matching
    // cross-section, and on a mismatch it stays where it is, with its cached geometry kept.
    assertWriteEnabled();
    const OpenHost host{hostId_};
    if (partType() != PartType::kLabel || !host) {
        return;
    }
    const ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(host.get());
    // An empty shape reads as a plain label, which also keeps front() from being called on an
    // empty vector.
    const int shapeCode = shape().empty() ? kPlainLabel : shape().front();
    const bool isPlate =
        shapeCode == ShapeCode::kRectangularLabel || shapeCode == ShapeCode::kOtherRectangularLabel;

    if (shapeCode == kPlainLabel) {
        xDirection_ = host->getXDirection();
    } else if (run && shapeCode == ShapeCode::kRoundLabel && zpk_isRound(run->getDuctSize())) {
        seatOnRoundRun(*run);
    } else if (run && isPlate && zpk_isRectangular(run->getDuctSize())) {
        seatOnRectangularRun(*run);
    } else {
        return;
    }
    dropCachedGeometry();
}

void ZIRNAccessory::seatOnRoundRun(const ZIRNPathwaySegment& run) {
    const int diameterField = util_getShapeFieldIndex(ShapeCode::kRoundLabel, "D");
    // Index 0 holds the shape code, so a diameter field must lie after it and inside the values;
    // otherwise the shape stays as it is and the label is still seated.
    if (diameterField > 0 && diameterField < std::ssize(shape())) {
        std::vector<std::int32_t> values = shape();
        values[diameterField] = run.getDuctSize().first;
        setShape(std::move(values));
    }
    // The place is the nearest point of the axis between the ends: on a run from (0, 0, 0) to
    // (1000, 0, 0), a label at (1200, 50, 0) goes to (1000, 0, 0).
    setPosition(AcGeLineSeg3d(run.startPoint(), run.endPoint()).closestPointTo(position()));
    turnAlong(run);
}

void ZIRNAccessory::seatOnRectangularRun(const ZIRNPathwaySegment& run) {
    // Picks the wall by the label's present direction, so this must precede setDirection below.
    const Wall wall = wallFacing(run, direction());
    const AcGeVector3d along = run.getXDirection().normal();
    const AcGeVector3d across = wall.outwards.crossProduct(along).normal();
    const AcGePoint3d centre = run.position() + wall.outwards * wall.distance;
    const auto stepWithin = [&](const AcGeVector3d& axis, double size) {
        // Measures the label's offset from the wall's centre along one axis and holds it within
        // half the size either way. On a wall 2000 long and 400 wide, offsets of 1300 and 150
        // become 1000 and 150. The distance off the wall is measured by neither call, so the label
        // lands in the wall's plane.
        return axis * std::clamp((position() - centre).dotProduct(axis), -size / 2, size / 2);
    };

    setPosition(centre + stepWithin(along, run.startPoint().distanceTo(run.endPoint())) +
                stepWithin(across, wall.width));
    setDirection(wall.outwards);
    turnAlong(run);
}

void ZIRNAccessory::turnAlong(const ZIRNPathwaySegment& run) {
    const AcGeVector3d along = run.getXDirection();
    // An opposite direction is parallel as well and is left alone. Otherwise the run's direction
    // is taken in the sense nearer to the old one: with the run along (1, 0, 0), an old direction
    // of (-0.9, 0.1, 0) becomes (-1, 0, 0).
    if (!along.isParallelTo(xDirection_)) {
        xDirection_ = along.dotProduct(xDirection_) > 0 ? along : -along;
    }
}

// Picking.

bool ZIRNAccessory::isEditable(AcGePoint3d& point, double tolerance, const AcGeVector3d& direction,
                               PartPick& pick, bool takePosition, bool testDistance) const {
    if (!ZIRNPart::isEditable(point, tolerance, direction, pick, takePosition, testDistance)) {
        return false;
    }
    pick.parallel = false;
    pick.name = kKindName;
    // With takePosition, a pick that the base class accepts is a hit. Otherwise the pick line must
    // pass closer to the position than the tolerance. A miss leaves the point alone here, though
    // the pick has its name already.
    const bool isHit =
        takePosition ||
        (testDistance && AcGeLine3d(point, direction).distanceTo(position()) < tolerance);
    if (isHit) {
        point = position();
    }
    return isHit;
}

bool ZIRNAccessory::getConnectionInfo(const AcGePoint3d& point, const AcGeVector3d& direction,
                                      ConnectionInfoEx& info) const {
    // The base class's answer is not used: the result tells only whether there is a host. Without
    // one, the name is filled in but the system is not set here.
    ZIRNPart::getConnectionInfo(point, direction, info);
    info.setName(kKindName);
    const OpenHost host{hostId_};
    if (!host) {
        return false;
    }
    info.setSystemId(host->systemId());
    info.setSystemType(host->systemType());
    return true;
}

// Product and variables.

ustr ZIRNAccessory::getDescriptionText() const {
    return descriptionTextOf(*this);
}

ustr ZIRNAccessory::getProductVariable1() const {
    return productVariable1Of(*this);
}

const QVar2& ZIRNAccessory::variables() const {
    assertReadEnabled();
    return variables_;
}

QVar2& ZIRNAccessory::writableVariables() {
    // The setters all come through here, which puts the write check before each change to the
    // store.
    assertWriteEnabled();
    return variables_;
}

bool ZIRNAccessory::getVariableByte(std::int32_t id, std::uint8_t& value) const {
    return variables().getByte(id, value);
}

bool ZIRNAccessory::getVariableInt16(std::int32_t id, std::int16_t& value) const {
    return variables().getInt16(id, value);
}

bool ZIRNAccessory::getVariableInt32(std::int32_t id, std::int32_t& value) const {
    return variables().getInt32(id, value);
}

bool ZIRNAccessory::getVariableText(std::int32_t id, std::span<char16_t> buffer) const {
    return variables().getStringBuffer(id, buffer);
}

bool ZIRNAccessory::getVariableText(std::int32_t id, ustr& text) const {
    return variables().getString(id, text);
}

bool ZIRNAccessory::setVariableByte(std::int32_t id, std::uint8_t value) {
    return writableVariables().setByte(id, value);
}

bool ZIRNAccessory::setVariableInt32(std::int32_t id, std::int32_t value) {
    return writableVariables().setInt32(id, value);
}

bool ZIRNAccessory::setVariableText(std::int32_t id, ustr text) {
    return writableVariables().setString(id, std::move(text));
}

void ZIRNAccessory::removeVariable(std::int32_t id) {
    writableVariables().erase(id);
}

// Exchange.

int ZIRNAccessory::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPart::fillPartRecord(record, mode);
    record.xDirection = xDirection_;
    record.partGuid = guidText();
    // The system comes from the host and replaces whatever the base class wrote there; without a
    // host, the record stays as the base class left it.
    if (const OpenHost host{hostId_}) {
        record.systemId = host->systemId();
        record.systemType = static_cast<std::int16_t>(host->baseSystemType());
    }
    return status;
}

bool ZIRNAccessory::writeVariables(QVar2& store, PartStyleRecord* style) const {
    ZIRNPart::writeVariables(store, style);
    store.set(Var::kClassCode, PartClassCode::kAccessory);
    store.set(Var::kAccessoryXDirection, xDirection_);
    store.set(Var::kAccessoryWord, accessoryWord_);

    const OpenHost host{hostId_};
    // The host writes into a store of its own, whose entries are then copied in. When there is no
    // host or it fails, the answer is false, but the accessory's own values are already in the
    // store.
    QVar2 ofHost;
    if (!host || !host->writeVariables(ofHost, style)) {
        return false;
    }
    store.insertCopies(ofHost);
    return true;
}

bool ZIRNAccessory::readVariables(const QVar2& store) {
    ZIRNPart::readVariables(store);
    // A store without the X direction keeps the present one. The host id is not among the values
    // read here.
    xDirection_ = store.get(Var::kAccessoryXDirection, xDirection_);
    accessoryWord_ = store.get(Var::kAccessoryWord);
    return true;
}

// The host's commands.

Acad::ErrorStatus ZIRNAccessory::transformBy(const AcGeMatrix3d& matrix) {
    // While the database is being scaled, the accessory answers success without moving.
    if (const DatabaseRecord* record = findDatabaseRecord(database());
        record && record->isScaling()) {
        return Acad::eOk;
    }
    setPosition(matrix * position());
    // Normalised, since a matrix that scales would change the length; a translation does not
    // affect a direction.
    setXDirection((matrix * xDirection_).normal());
    setDirection(matrix * direction());
    dropCachedGeometry();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNAccessory::getOsnapPoints(AcDb::OsnapMode mode, int /*marker*/,
                                                const AcGePoint3d& /*pickPoint*/,
                                                const AcGePoint3d& /*lastPoint*/,
                                                const AcGeMatrix3d& /*viewTransform*/,
                                                AcGePoint3dArray& snapPoints,
                                                AcDbIntArray& /*geometryIds*/) const {
    // All four modes give the same point, the accessory's position; other modes add nothing.
    if (mode == AcDb::kOsModeMid || mode == AcDb::kOsModeCen || mode == AcDb::kOsModeIns ||
        mode == AcDb::kOsModeNear) {
        snapPoints.append(position());
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNAccessory::getGripPoints(AcGePoint3dArray& gripPoints,
                                               AcDbIntArray& /*snapModes*/,
                                               AcDbIntArray& /*geometryIds*/) const {
    gripPoints.append(position());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNAccessory::moveGripPointsAt(const AcDbIntArray& /*indices*/,
                                                  const AcGeVector3d& offset) {
    setPosition(position() + offset);
    dropCachedGeometry();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNAccessory::explode(AcDbEntitySet& pieces) const {
    return explodeOwnEntity(*this, pieces);
}

void ZIRNAccessory::list() const {
    printMessage("ZIRNAccessory\n");
    printMessage("  Layer         : %s\n", layerName());
    if (!objectId().isNull()) {
        printMessage("  Handle        : %s", handle().ascii());
    }
    printMessage("\n");
    printMessage("  Owner         : %s\n", hostId_.isNull() ? "0" : hostId_.handle().ascii());
    if (const std::optional<ustr> index = listedRunningIndex(*this)) {
        printMessage("  Running index : %s\n", *index);
    }
    listDeviceId(*this);
    listPositionOf(*this);
    printMessage("\n");
}

// Filing.

Acad::ErrorStatus ZIRNAccessory::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const Acad::ErrorStatus status = ZIRNPart::writeFields(filer, layout);
        status != Acad::eOk) {
        return status;
    }
    // From here the order is word, X direction, host, direction, variables; dwgInFields must read
    // in the same order, or what follows is misread.
    filer.writeInt16(accessoryWord_);
    filer.writeVector3d(xDirection_);
    filer.writeSoftPointerId(hostId_);
    filer.writeVector3d(direction());

    // Filed from a copy, because this method is const and the members added for the file must not
    // enter variables_.
    QVar2 filedStore = variables_;
    saveToVariableStore(filedStore);
    return filedStore.dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus ZIRNAccessory::dwgInFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = ZIRNPart::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.readInt16(accessoryWord_);
    filer.readVector3d(xDirection_);
    filer.readSoftPointerId(hostId_);
    // The direction stands in the stream twice, and this one counts. When they agree it is left
    // alone: to normalise it again could change its last bit.
    AcGeVector3d filedDirection;
    filer.readVector3d(filedDirection);
    if (filedDirection != direction() || !filedDirection.isUnitLength()) {
        setDirection(filedDirection);
    }

    // Cleared first, so that reading into an object that already has variables leaves none of the
    // old ones. For formats before kVariableStore no store is read, and the members loaded below
    // then come from an empty one.
    variables_.clear();
    if (formatVersion() >= FormatVersion::kVariableStore) {
        variables_.dwgInFields(filer, encodingOfVersion(formatVersion()));
    }
    // The members kept in the store are taken from it only when reading went well; after an error
    // they keep their values.
    if (filer.filerStatus() == Acad::eOk) {
        loadFromVariableStore();
        loadGuidFromVariable();
    }
    return filer.filerStatus();
}

void ZIRNAccessory::saveToVariableStore(QVar2& filedStore) const {
    assertReadEnabled();
    savePartVariables(filedStore);
    filedStore.set(Var::kLayerKind1, lineLayer_);
    // The layer is filed every time, but blank extras are left out, and loadFromVariableStore then
    // gets the store's default for them.
    filedStore.setUnlessBlank(Var::kExtraShort1, extraShorts_[0]);
    filedStore.setUnlessBlank(Var::kExtraShort2, extraShorts_[1]);
}

void ZIRNAccessory::loadFromVariableStore() {
    loadPartVariables(variables_);
    lineLayer_ = variables_.get(Var::kLayerKind1);
    extraShorts_ = {variables_.get(Var::kExtraShort1), variables_.get(Var::kExtraShort2)};
}

Acad::ErrorStatus ZIRNAccessory::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const Acad::ErrorStatus status = ZIRNPart::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // Only the marker is written; the accessory's own fields do not go into this section.
    filer.writeSubclassMarker(kDxfMarker);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNAccessory::dxfInFields(AcDbDxfFiler& filer) {
    const bool lacksPartSection =
        ZIRNPart::dxfInFields(filer) == Acad::eOk && filer.atSubclassData(kDxfMarker);
    return lacksPartSection ? Acad::eInvalidResBuf : filer.filerStatus();
}
