/*
 * Reads and writes the objects in which older drawings filed their project: general settings, an
 * option block, a system table, and systems with keyed values. The stream carries no field names,
 * so each reader must take its fields in the order in which the writer beside it puts them. In
 * ZIRNDWG the stamp comes first and decides how some later words are taken or whether they are
 * there at all. What was read stays in members, which the accessors hand out after asserting read
 * access. The writers put fixed stamps in front, so the layout they write has to fit those stamps.
 */
#include "project/legacy/legacy_objects.h"

#include <cmath>
#include <cstddef>

#include "project/dwg_project.h"
#include "store/filing.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNDWG, AcDbObject, "ZIRNDWG", "Korvex");
ACRX_DXF_DEFINE_MEMBERS(ZIRNDW2, AcDbObject, "ZIRNDW2", "Korvex");
ACRX_DXF_DEFINE_MEMBERS(ZIRNDWSYS, AcDbObject, "ZIRNDWSYS", "Korvex");
ACRX_DXF_DEFINE_MEMBERS(ZIRN2001, AcDbObject, "ZIRN2001", "Korvex");

namespace {

// Reader and writer of ZIRNDWG must agree on this width, or every field after the name would be
// read from the wrong place.
constexpr std::size_t kProjectNameWidth = 256;
// The option block is filed as raw bytes up to, but not including, derived1. The order and size of
// the members before it are therefore part of the file format.
constexpr std::size_t kFiledOptionBytes = offsetof(OptionBlock, derived1);
constexpr int kReservedIdCount = 2;

/// `openEndArrows` is filed as this bit of the display flags.
constexpr std::int16_t kOpenEndArrowsBit = 0x4000;
/// The display scale is filed in thousandths; less than a tenth stands for no scale.
constexpr double kScaleUnit = 0.001;
constexpr std::int16_t kSmallestFiledScale = 100;

/// The count of a system table, where a negative one means none.
std::size_t readSystemCount(AcDbDwgFiler& filer, std::size_t entrySize) {
    std::int16_t count = 0;
    filer.readInt16(count);
    // A count that is zero, negative or refused by checkCount gives 0, so that a damaged -1 cannot
    // turn into a huge unsigned size in the caller's resize.
    return count > 0 && filer.checkCount(count, entrySize) ? static_cast<std::size_t>(count) : 0;
}

/// Four numbers travel in what once were a point and a vector.
void readHeightsAndDisplayValues(AcDbDwgFiler& filer, LegacyProjectData& data) {
    AcGePoint3d point;
    AcGeVector3d vector;
    filer.readPoint3d(point);
    filer.readVector3d(vector);
    data.legacyHeight1 = static_cast<float>(point.x);
    data.legacyHeight2 = static_cast<float>(point.y);
    // Both triples are read in full before the stamp is asked, which keeps the stream in step.
    // Under an earlier stamp the two diameters keep the defaults of the freshly reset data.
    if (data.stamp >= ReleaseStamp::kKeyedValues) {
        data.centreLineMinDiameter = static_cast<float>(point.z);
        data.realDiameterAbove = static_cast<float>(vector.x);
    }
}

void readDisplayFlagsAndScale(AcDbDwgFiler& filer, LegacyProjectData& data) {
    std::int16_t flags = 0;
    std::int16_t scale = 0;
    filer.readInt16(flags);
    filer.readInt16(scale);
    if (data.stamp < ReleaseStamp::kSystemTableObject) {
        return;  // The two words meant something else then.
    }
    data.openEndArrows = (flags & kOpenEndArrowsBit) != 0;
    // The arrow bit is taken out of the word: a filed 0x4111 gives openEndArrows and display flags
    // of 0x0111.
    data.displayFlags = static_cast<std::int16_t>(flags & ~kOpenEndArrowsBit);
    // A filed 2500 becomes 2.5, while 99 or less leaves the default scale of 1.
    if (scale >= kSmallestFiledScale) {
        data.displayScale = static_cast<float>(scale * kScaleUnit);
    }
}

void writeDisplayFlagsAndScale(AcDbDwgFiler& filer, const LegacyProjectData& data) {
    const int flags = data.displayFlags | (data.openEndArrows ? kOpenEndArrowsBit : 0);
    filer.writeInt16(static_cast<std::int16_t>(flags));
    // Rounding is needed because a float is rarely exact: 0.7 is held as 0.69999999, and cutting
    // off the fraction would file 699 instead of 700.
    filer.writeInt16(static_cast<std::int16_t>(std::lround(data.displayScale / kScaleUnit)));
}

void readOwnSystems(AcDbDwgFiler& filer, LegacyProjectData& data) {
    // From this stamp on the systems are in an object of their own, but the count is still in the
    // stream and has to be consumed.
    if (data.stamp >= ReleaseStamp::kSystemTableObject) {
        std::int16_t unusedCount = 0;
        filer.readInt16(unusedCount);
        return;
    }
    const bool named = data.stamp >= ReleaseStamp::kNamedSystems;
    // The oldest entries end before the name and take 4 bytes, later ones 14. The bytes go
    // straight into the packed struct, so its layout is the filed one, and a short entry leaves
    // the name empty.
    const std::size_t entrySize = named ? sizeof(OneColorSystem) : offsetof(OneColorSystem, name);
    data.systems.resize(readCount<std::int16_t>(filer, entrySize));
    for (OneColorSystem& system : data.systems) {
        filer.readBytes(&system, entrySize);
    }
}

// ZIRNDW2 and ZIRNDWSYS are read in one layout whatever their stamp, so it is only passed over.
void skipStamp(AcDbDwgFiler& filer) {
    std::int32_t stamp = 0;
    filer.readInt32(stamp);
}

}  // namespace

const LegacyProjectData& ZIRNDWG::data() const {
    assertReadEnabled();
    return data_;
}

Acad::ErrorStatus ZIRNDWG::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    skipOwnerForWblock(filer);
    // Fields that the stamp does not provide must show their defaults, not values from an earlier
    // read into the same object.
    data_ = {};
    filer.readInt32(data_.stamp);
    // A failed read is not mistaken for an unknown stamp; it is reported by the status at the end.
    // For a stamp that is not understood, the answer makes the host keep the object as a proxy.
    if (filer.filerStatus() == Acad::eOk && !isUnderstoodProjectStamp(data_.stamp)) {
        return Acad::eMakeMeProxy;
    }
    readFixedString(filer, data_.projectName, kProjectNameWidth, TextEncoding::kAnsi);
    filer.readInt16(data_.drawingNumber);
    readHeightsAndDisplayValues(filer, data_);
    filer.readDouble(data_.searchCircleSize);
    readRaw(filer, data_.modeFlags);
    // These two ids have no field here. They are read to reach the next one, and dwgOutFields
    // writes null ids in their place.
    for (int index = 0; index < kReservedIdCount; ++index) {
        AcDbObjectId reserved;
        filer.readHardPointerId(reserved);
    }
    filer.readHardPointerId(data_.layerId);
    filer.readHardPointerId(data_.defaultLinetypeId);
    readDisplayFlagsAndScale(filer, data_);
    filer.readInt16(data_.settingWord);
    filer.readInt16(data_.defaultColor);
    readOwnSystems(filer, data_);
    filer.readHardPointerId(data_.textStyleId);
    filer.readDouble(data_.textHeight);
    // The test is strict, unlike the one in readOwnSystems: a drawing with exactly this stamp has
    // named systems but no selection.
    if (data_.stamp > ReleaseStamp::kNamedSystems) {
        readRaw(filer, data_.currentSelection);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNDWG::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    // Everything below has the layout that belongs to this stamp, so the two can only be changed
    // together.
    filer.writeInt32(ReleaseStamp::kProjectRecord);
    writeFixedString(filer, data_.projectName, kProjectNameWidth, TextEncoding::kAnsi);
    filer.writeInt16(data_.drawingNumber);
    // This mirrors readHeightsAndDisplayValues; the last two numbers of the vector are padding
    // that it ignores.
    filer.writePoint3d({data_.legacyHeight1, data_.legacyHeight2, data_.centreLineMinDiameter});
    filer.writeVector3d({data_.realDiameterAbove, 0, 0});
    filer.writeDouble(data_.searchCircleSize);
    writeRaw(filer, data_.modeFlags);
    for (int index = 0; index < kReservedIdCount; ++index) {
        filer.writeHardPointerId(AcDbObjectId::kNull);
    }
    filer.writeHardPointerId(data_.layerId);
    filer.writeHardPointerId(data_.defaultLinetypeId);
    writeDisplayFlagsAndScale(filer, data_);
    filer.writeInt16(data_.settingWord);
    filer.writeInt16(data_.defaultColor);
    filer.writeInt16(0);  // No systems of its own under this stamp.
    filer.writeHardPointerId(data_.textStyleId);
    filer.writeDouble(data_.textHeight);
    return writeRaw(filer, data_.currentSelection);
}

void ZIRNDW2::getData(OptionBlock& options) const {
    assertReadEnabled();
    options = options_;
}

Acad::ErrorStatus ZIRNDW2::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    skipOwnerForWblock(filer);
    skipStamp(filer);
    return filer.readBytes(&options_, kFiledOptionBytes);
}

Acad::ErrorStatus ZIRNDW2::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    filer.writeInt32(ReleaseStamp::kKeyedValues);
    return filer.writeBytes(&options_, kFiledOptionBytes);
}

const std::vector<ThreeColorSystem>& ZIRNDWSYS::records() const {
    assertReadEnabled();
    return records_;
}

Acad::ErrorStatus ZIRNDWSYS::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    skipOwnerForWblock(filer);
    skipStamp(filer);
    records_.resize(readSystemCount(filer, sizeof(ThreeColorSystem)));
    for (ThreeColorSystem& record : records_) {
        readRaw(filer, record);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNDWSYS::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    filer.writeInt32(ReleaseStamp::kSystemTableObject);
    return writeRawArray<std::int16_t>(filer, records_);
}

ZIRN2001::Stamps ZIRN2001::stamps() const {
    assertReadEnabled();
    return stamps_;
}

const std::vector<SystemRecord>& ZIRN2001::systems() const {
    assertReadEnabled();
    return systems_;
}

const CQvar& ZIRN2001::variables() const {
    assertReadEnabled();
    return variables_;
}

// The three look-ups go through variables() and not the member, so that they too assert read
// access.
bool ZIRN2001::getShort(std::int16_t key, std::int16_t& value) const {
    return variables().getShort(key, value);
}

bool ZIRN2001::getFloat(std::int16_t key, float& value) const {
    return variables().getFloat(key, value);
}

bool ZIRN2001::getBinary(std::int16_t key, void* buffer, std::size_t size) const {
    return variables().getBinary(key, buffer, size);
}

Acad::ErrorStatus ZIRN2001::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    skipOwnerForWblock(filer);
    filer.readInt32(stamps_.format);
    filer.readInt32(stamps_.highestSaving);
    filer.readInt32(stamps_.lastSaving);
    // A SystemRecord files itself, so the count is checked against the smallest size that a record
    // can take in the stream, not against its size in memory.
    systems_.resize(readSystemCount(filer, SystemRecord::kSmallestFiledSize));
    for (SystemRecord& system : systems_) {
        system.dwgInFields(filer);
    }
    return variables_.dwgInFields(filer);
}

Acad::ErrorStatus ZIRN2001::dwgOutFields(AcDbDwgFiler& filer) const {
    // The stamps that were read are not passed on in either case: the default Stamps name the
    // current release, the other branch the previous one.
    return savesPreviousRelease() ? dwgOutLegacyFields(filer) : writeFields(filer, Stamps());
}

Acad::ErrorStatus ZIRN2001::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return writeFields(filer, {.format = ReleaseStamp::kProjectRecord,
                               .highestSaving = ReleaseStamp::kPreviousRelease,
                               .lastSaving = ReleaseStamp::kPreviousRelease});
}

// Both kinds of save share this body, so they differ in nothing but the three stamps.
Acad::ErrorStatus ZIRN2001::writeFields(AcDbDwgFiler& filer, const Stamps& stamps) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    filer.writeInt32(stamps.format);
    filer.writeInt32(stamps.highestSaving);
    filer.writeInt32(stamps.lastSaving);
    writeCount<std::int16_t>(filer, systems_.size());
    for (const SystemRecord& system : systems_) {
        system.dwgOutFields(filer);
    }
    return variables_.dwgOutFields(filer);
}
