/*
 * Keeps the placement, size, texts and links of a void provision, and derives from them what
 * labels, picking, grips and listings ask for. The position lies at one end of the void, and the
 * direction runs from there along its length. Levels are not stored but worked out from the
 * position at each call, after its conversion to floor coordinates. Methods that read the members
 * assert read access, and those that change them assert write access, directly or through the
 * accessor or setter that they call.
 */
#include "annotations/void_provision/void_provision.h"

#include <cmath>
#include <limits>

#include "annotations/annotation_helpers.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "platform/host/database/database.h"
#include "platform/records/part_types.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNVoidProvision, AcDbEntity, "ZIRNVOIDPROVISION", "\"Korvex\"");

namespace {

/// A direction whose Z is larger than this gives the levels of the void's two ends.
constexpr double kSteepZ = 0.5;
constexpr double kMetresPerUnit = 0.001;
/// Just above the floor, so that no level text reads "-0".
constexpr double kLevelOutsideDrawing = 1e-9;

constexpr char16_t kDiameterSign[] = u"Ø";
/// Dimension lines draw a symbol in its place.
constexpr char16_t kDrawnDiameterSign[] = u"\u0098";

// Width and precision come from the format: 250 with width 8 and precision 1 becomes "250.0" with
// three blanks before it.
ustr numberText(double value, const PropertyFormat& format) {
    return formatText(u"%*.*f", format.width, format.precision, value);
}

// Cuts off decimals and keeps the result within 16 bits: 250.9 gives 250 and 70000 gives 65535.
// Zero, negative sizes and NaN fail the comparison and give 0.
std::uint16_t wholeSize(double size) {
    constexpr double kLargest = std::numeric_limits<std::uint16_t>::max();
    return size > 0 ? static_cast<std::uint16_t>(std::min(size, kLargest)) : 0;
}

// Takes the direction by value, because the conversion to user coordinates changes it in place.
void listDirection(std::string_view caption, AcGeVector3d direction) {
    wcsToUcsVector(direction);
    listVector(caption, direction);
}

void listLinks(const VoidProvisionLinks& links) {
    printMessage("       wall references:\n");
    links.walls.list();
    printMessage("     object references:\n");
    links.objects.list();
    printMessage("        wall xref name, %s\n", links.wallXrefName);
    printMessage("      wall xref handle, %s\n", links.wallXrefHandle);
    for (const ustr& name : links.ductXrefNames) {
        printMessage("        duct xref name, %s\n", name);
    }
    for (const ustr& handle : links.ductXrefHandles) {
        printMessage("                handle, %s\n", handle);
    }
}

}  // namespace

ZIRNVoidProvision::ZIRNVoidProvision() {
    variables_.set(Var::kVoidSetting, 1);
    // A new provision points along the X axis of the current user coordinates. Without a working
    // drawing the direction keeps its initial value.
    if (const AcDbDatabase* drawing = acdbWorkingDatabase()) {
        direction_ = drawing->ucsxdir().normal();
    }
}

AcGePoint3d ZIRNVoidProvision::position() const {
    assertReadEnabled();
    return position_;
}

AcGeVector3d ZIRNVoidProvision::direction() const {
    assertReadEnabled();
    return direction_;
}

AcGeVector3d ZIRNVoidProvision::normal() const {
    assertReadEnabled();
    return normal_;
}

// Both vectors are stored with length 1. labelLevels depends on this when it compares the Z of the
// direction with a fixed limit.
void ZIRNVoidProvision::setPlacement(const AcGePoint3d& position, const AcGeVector3d& direction,
                                     const AcGeVector3d& normal) {
    assertWriteEnabled();
    position_ = position;
    direction_ = direction.normal();
    normal_ = normal.normal();
}

ustr ZIRNVoidProvision::ownerText() const {
    assertReadEnabled();
    return ownerText_;
}

void ZIRNVoidProvision::getProvisionData(VoidProvisionData& data) const {
    assertReadEnabled();
    data.shape = shape_;
    data.length = length_;
    // The height as shown, which need not be the stored member that setProvisionData writes.
    data.height = shownHeight();
    data.diameterOrWidth = width_;
    data.disciplines = disciplines_;
    data.owner = formatVoidProvisionText(disciplines_, ownerText_);
    data.existing = existing_;
    data.note = note_;
    data.constructorStatus = constructorStatus_;
    data.constructorFeedback = constructorFeedback_;

    AcGePoint3d start;
    // The levels below count from the floor, so the position has to be converted first.
    toFloorCoordinates(position_, start, database());
    // A shape that is neither round nor rectangular keeps this value for top and bottom.
    data.topLevel = data.bottomLevel = VoidProvisionData::kNoLevel;
    if (isRound()) {
        // A round void is measured by half its diameter, for which the width member stands. The
        // normal plays no part.
        verticalRangeOfRectangle(start, direction_, width_ / 2, length_, data.topLevel,
                                 data.bottomLevel);
    } else if (shape_ == VoidShape::kRectangular) {
        verticalRangeOfBox(start, direction_, normal_, height_ / 2, width_ / 2, length_,
                           data.topLevel, data.bottomLevel);
    }
    data.centerLevel = (data.topLevel + data.bottomLevel) / 2;
}

void ZIRNVoidProvision::setProvisionData(const VoidProvisionData& data) {
    assertWriteEnabled();
    shape_ = data.shape;
    length_ = data.length;
    height_ = data.height;
    width_ = data.diameterOrWidth;
    // Must run before the new disciplines are stored, as it compares them with the old ones. If
    // they are the same, the present text goes into the formatting, otherwise an empty one. The
    // owner text in `data` is not used.
    ownerText_ = formatVoidProvisionText(data.disciplines,
                                         data.disciplines == disciplines_ ? ownerText_ : ustr());
    disciplines_ = data.disciplines;
    existing_ = data.existing;
    note_ = data.note;
    constructorStatus_ = data.constructorStatus;
    constructorFeedback_ = data.constructorFeedback;
}

const VoidProvisionLinks& ZIRNVoidProvision::links() const {
    assertReadEnabled();
    return links_;
}

const QVar2& ZIRNVoidProvision::variables() const {
    assertReadEnabled();
    return variables_;
}

QVar2& ZIRNVoidProvision::variablesForWrite() {
    assertWriteEnabled();
    return variables_;
}

astr ZIRNVoidProvision::getGuid() const {
    assertReadEnabled();
    return wideToAstr(guid_);
}

void ZIRNVoidProvision::setGuid(ustr guid) {
    assertWriteEnabled();
    guid_ = std::move(guid);
}

void ZIRNVoidProvision::clearGuid() {
    setGuid({});
}

bool ZIRNVoidProvision::addReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.append(id);
}

bool ZIRNVoidProvision::removeReference(AcDbObjectId id) {
    assertWriteEnabled();
    return references_.remove(id);
}

void ZIRNVoidProvision::getReferences(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    // Appends to the ids that the caller's array already holds.
    ids.append(references_.ids());
}

// Returns whether the code is known, which says nothing about the text: that can be empty for a
// known code.
bool ZIRNVoidProvision::formatField(PropertyCode code, ustr& text,
                                    const PropertyFormat& format) const {
    assertReadEnabled();
    text.clear();
    // These codes are answered for each shape, even for none. The three sizes are scaled first: a
    // length of 2500 with scale 0.001 and precision 2 reads "2.50".
    switch (code) {
        case propertyCode("L1"):
            text = numberText(length_ * format.scale, format);
            return true;
        case propertyCode("h$"):
            text = numberText(shownHeight() * format.scale, format);
            return true;
        case propertyCode("w$"):
            text = numberText(width_ * format.scale, format);
            return true;
        case propertyCode("V0"):
            text = ownerText_;
            return true;
        default:
            break;
    }
    const bool known = formatShapeField(code, text, format);
    // Without a shape, the fields for size and level are blank, but their codes still count as
    // known.
    if (shape_ == VoidShape::kNone) {
        text.clear();
    }
    return known;
}

bool ZIRNVoidProvision::formatShapeField(PropertyCode code, ustr& text,
                                         const PropertyFormat& format) const {
    // Unlike the single sizes in formatField, these are not scaled. With precision 0 and no
    // padding, a width of 300 and a height of 200 read "300x200"; a round void shows the sign and
    // the width alone.
    const auto size = [&](const ustr& sign) {
        const ustr width = numberText(width_, format);
        text = isRound() ? sign + width : width + u"x" + numberText(height_, format);
        return true;
    };
    // Rounded to whole drawing units.
    const auto aboveFloor = [&](double level) {
        text = formatText(u"%0.0f", level);
        return true;
    };
    // Adds the elevation of the floor and converts to metres: level 2500 on a floor at 3000 gives
    // 5500 units, or "5.50". Outside a drawing there is no floor to ask, so the text stays empty.
    const auto absolute = [&](double level) {
        if (database()) {
            const double metres = (level + floorElevationOf(database())) * kMetresPerUnit;
            text = formatText(u"%0.2f", metres);
        }
        return true;
    };
    switch (code) {
        case propertyCode("DC"):
            return size({});
        case propertyCode("DD"):
            return size(kDiameterSign);
        case propertyCode("Dd"):
            return size(kDrawnDiameterSign);
        case propertyCode("HT"):
            return aboveFloor(labelLevels().top);
        case propertyCode("HC"):
            return aboveFloor(labelLevels().centre);
        case propertyCode("HB"):
            return aboveFloor(labelLevels().bottom);
        case propertyCode("H1"):
            return absolute(labelLevels().top);
        case propertyCode("H2"):
            return absolute(labelLevels().centre);
        case propertyCode("H3"):
            return absolute(labelLevels().bottom);
        default:
            return false;
    }
}

// Gives top, centre and bottom of the void for labels. Lying flat, it reaches half its shown
// height above and below the position.
ZIRNVoidProvision::Levels ZIRNVoidProvision::labelLevels() const {
    AcGePoint3d start(0, 0, kLevelOutsideDrawing);
    if (database()) {
        toFloorCoordinates(position_, start, database());
    }
    double half = shownHeight() / 2;
    double middle = start.z;
    // The limit 0.5 is reached at 30 degrees from the horizontal. Beyond it the whole length
    // counts as vertical, from the position onwards: at level 1000 with length 400 and pointing
    // down, the centre is 800, the top 1000 and the bottom 600.
    if (std::abs(direction_.z) > kSteepZ) {
        half = length_ / 2;
        middle += direction_.z > 0 ? half : -half;
    }
    return {middle + half, middle, middle - half};
}

bool ZIRNVoidProvision::crossesLine(const AcGePoint3d& point, double distance,
                                    const AcGeVector3d& direction) const {
    assertReadEnabled();
    AcGePoint3d entry;
    AcGePoint3d exit;
    // Tests the box around the void, for a round one too. Where the line enters and leaves the box
    // is not passed on.
    return lineBoxHits(centre(), direction_, normal_, length_, width_, shownHeight(),
                       AcGeLine3d(point, direction), distance, entry, exit);
}

bool ZIRNVoidProvision::getConnectionInfo(const AcGePoint3d&, const AcGeVector3d&,
                                          ConnectionInfoEx& info) const {
    assertReadEnabled();
    info.setPartType(PartType::kVoidProvision);
    info.setName(u"Provision for void");
    info.setPosition(centre());
    // Without a round or rectangular shape, the size is passed on as it is constructed here.
    SizeTriple size;
    if (isRound() || shape_ == VoidShape::kRectangular) {
        size = {isRound() ? SizeShape::kRound : SizeShape::kRectangular, wholeSize(width_),
                wholeSize(height_)};
    }
    info.setDuctSize(size);
    return true;
}

bool ZIRNVoidProvision::isWithinLevels(double bottom, double top) const {
    assertReadEnabled();
    // Only the position counts, not how far the void extends. Both limits are excluded, so a void
    // exactly on one belongs to neither of two adjoining ranges. The position is not converted to
    // floor coordinates here, so the limits must be in its coordinates.
    return bottom < position_.z && position_.z < top;
}

EntityPose ZIRNVoidProvision::pose() const {
    return {EntityPose::kVoidProvisionCode, position(), position()};
}

Acad::ErrorStatus ZIRNVoidProvision::transformBy(const AcGeMatrix3d& matrix) {
    // The sizes stay as they are, and setPlacement normalises the vectors, so a scale in the
    // matrix affects only the position.
    setPlacement(matrix * position_, matrix * direction_, matrix * normal_);
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNVoidProvision::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                                   AcDbIntArray&) const {
    // There is a single grip, so moveGripPointsAt needs no indices and moves the whole void.
    gripPoints.append(position());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNVoidProvision::moveGripPointsAt(const AcDbIntArray&,
                                                      const AcGeVector3d& offset) {
    assertWriteEnabled();
    position_ += offset;
    return Acad::eOk;
}

void ZIRNVoidProvision::list() const {
    assertReadEnabled();
    AcDbEntity::list();
    printMessage("              Layer       : %s\n", layer());
    // An entity that is not yet in a database has no object id.
    printMessage("              Handle      : %s\n",
                 objectId().isNull() ? "(null)" : handle().ascii());
    // Directions are converted to user coordinates by listDirection, whereas the position is
    // handed over as stored.
    listPoint("              position,", position_);
    listDirection("             direction,", direction_);
    listDirection("                normal,", normal_);
    printMessage("                 owner, %s\n", ownerText_);
    printMessage(" building service note, %s\n", note_);
    printMessage("      constructor note, %s\n", constructorFeedback_);
    printMessage("              ifc guid, %s\n", guid_);
    printMessage("                length, %9.4f\n", length_);
    printMessage("                 width, %9.4f\n", width_);
    printMessage("                height, %9.4f\n", height_);
    listLinks(links_);
}
