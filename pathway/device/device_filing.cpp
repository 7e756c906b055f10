// A device in streams, in part records and in stores of exchange.

#include "drawing/text/text_conversion.h"
#include "parts/part_classify.h"
#include "pathway/base/unit_vector_filing.h"
#include "pathway/device/device.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"
#include "store/filing.h"

namespace {

// Written by dxfOutFields and looked for by dxfInFields, so a changed text would leave the X
// direction of existing files unread.
constexpr std::string_view kDxfMarker = "ZIRNPathwayDevice";

/// An X direction that is nearer to the direction gives no frame.
constexpr double kLeastAxisAngle = AcGe::toRadians(5);
// A setting below this counts as not set: -10000 leaves settingSet false and the record's value 0,
// while -9999 is passed on as a real setting.
constexpr float kLowestSetting = -9999.9F;

// When the source lacks the variable, the target keeps what it has instead of receiving a default.
void copyIfPresent(const QVar2& source, FloatVariable from, QVar2& target, FloatVariable to) {
    if (source.exists(from)) {
        target.set(to, source.get(from));
    }
}

/// What a record brings back, unless that is only what its field could hold of the text.
template <class Text, class Field>
Text takenBack(const Text& own, const Field& field) {
    // If a field had room for four characters, the text ABCDEF would come back as ABCD. That
    // equals the cut text, so the full one is kept; ABCX would count as an edit and replace it.
    return field.str() == Field::cutToFit(own) ? own : Text(field.str());
}

}  // namespace

// The order and widths here are the stream format: dwgInFields reads the same sequence, so a
// change on one side needs its counterpart, and a format version, on the other.
Acad::ErrorStatus ZIRNPathwayDevice::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    writeRaw(filer, setting_);
    writeRaw(filer, heatingPower_);
    writeRaw(filer, value4009_);
    filer.writeVector3d(xDirection_);
    writeRaw(filer, size_);
    writeShortString(filer, productId_, encodingOf(layout));
    writeShortString(filer, lookupCode_, encodingOf(layout));
    writeShortString(filer, thirdProductText_, encodingOf(layout));
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayDevice::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    readRaw(filer, setting_);
    readRaw(filer, heatingPower_);
    readRaw(filer, value4009_);
    readUnitVector(filer, xDirection_);
    readRaw(filer, size_);

    // An older stream does not bring these texts, so they are cleared first; otherwise an object
    // that is read again would keep its former ones.
    productId_.clear();
    lookupCode_.clear();
    thirdProductText_.clear();
    // The version decides what follows the size: the three texts in the encoding of that version,
    // or, in older streams, reductions. Taking the wrong branch would misplace whatever is read
    // next.
    if (formatVersion() >= FormatVersion::kProductCode) {
        const TextEncoding encoding = encodingOfVersion(formatVersion());
        readShortString(filer, productId_, encoding);
        readShortString(filer, lookupCode_, encoding);
        readShortString(filer, thirdProductText_, encoding);
    } else {
        readOldestReductions(filer);
    }
    // Connections are dropped only after a complete read, since a failed one may have left fields
    // half filled.
    if (filer.filerStatus() == Acad::eOk) {
        forgetDroppedConnections();
    }
    return filer.filerStatus();
}

void ZIRNPathwayDevice::saveToVariableStore(QVar2& filedStore) const {
    ZIRNPathwayObject::saveToVariableStore(filedStore);
    // These two values are not in the sequence of writeFields; they travel in the variable store,
    // and loadFromVariableStore takes them back under the same keys.
    filedStore.set(Var::kDeviceCarriedShort, carriedShort_);
    filedStore.set(Var::kDeviceCarriedWord, carriedWord_);
}

void ZIRNPathwayDevice::loadFromVariableStore() {
    ZIRNPathwayObject::loadFromVariableStore();
    carriedShort_ = variables().get(Var::kDeviceCarriedShort);
    carriedWord_ = variables().get(Var::kDeviceCarriedWord);
}

ZIRNPathwayObject::KeptPorts ZIRNPathwayDevice::presentPorts() const {
    KeptPorts kept = ZIRNPathwayObject::presentPorts();
    // Devices without bare ports, or with no reductions to keep, use the base class's answer
    // unchanged.
    if (!hasBarePorts() || kept.reductions.empty()) {
        return kept;
    }
    // A device that should have predefined ports but counts none is not asked for a reduction.
    // That case, and a reduction that cannot be made, give an empty result; otherwise the first
    // reduction is replaced by one made now for port 0.
    const bool lacksPorts = PartClassify::hasPredefinedPorts(*this) && getPortCount() == 0;
    const std::optional<PortReduction> made = lacksPorts ? std::nullopt : makePortReduction(0);
    if (!made) {
        return {};
    }
    kept.reductions.front() = *made;
    return kept;
}

Acad::ErrorStatus ZIRNPathwayDevice::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // The section takes a point, so the vector is added to the origin, which leaves its
    // coordinates unchanged.
    return dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin + xDirection_);
}

Acad::ErrorStatus ZIRNPathwayDevice::dxfInFields(AcDbDxfFiler& filer) {
    // The X direction is read only when the base class succeeded and the filer stands at this
    // class's section; otherwise the member keeps its value.
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInVector(filer, xDirection_);
}

// Part records.

int ZIRNPathwayDevice::fillPartRecord(dwptype& record, int mode) const {
    const int status = ZIRNPathwayObject::fillPartRecord(record, mode);
    record.filledByDevice = 1;
    record.segmentMounted = isSegmentMounted();
    // An X direction 3 degrees off the direction is replaced by a perpendicular, one 10 degrees
    // off is kept. The replacement goes into the record, and the member is left as it is.
    record.xDirection = gm_isParallel(xDirection_, direction(), kLeastAxisAngle)
                            ? gm_perpendicular(direction())
                            : xDirection_;
    record.size = size_;
    record.sizeSet = 1;
    record.settingSet = setting_ >= kLowestSetting;
    record.settingValue = record.settingSet ? setting_ : 0;
    // This value goes out in reports alone, and only when positive; the flag tells applyPartRecord
    // that the field was filled.
    if (mode == RecordMode::kReport && value4009_ > 0) {
        record.deviceValue4009 = value4009_;
        record.deviceValue4009Set = 1;
    }

    fillRecordReductions(record, mode);

    // Drawing and picking do without power and product texts, so they are left out of records made
    // for those modes.
    if (isRadiator() && mode != RecordMode::kGeometry && mode != RecordMode::kPicking) {
        record.sizingFlowSet = 1;
        record.heatingPower = heatingPower_;
        record.heatingPowerSet = 1;
        record.productId = productId_;
        record.lookupCode = lookupCode_;
        record.thirdProductText = thirdProductText_;
    }
    if (PartClassify::isAirDevice(*this)) {
        record.collarLength = collarLength();
        record.collarDiameter = collarDiameter();
        record.grilleAngle = grilleAngle();
        record.userPressureDrop = static_cast<float>(getUserPressureDrop());
    }
    fillRecordPorts(record);  // Last, since the collar moves the port.
    return status;
}

// The mode limits what is taken back: properties take everything, geometry the reductions,
// calculation the setting and reports value 4009. A record filled for one purpose thus cannot
// overwrite fields that belong to another.
int ZIRNPathwayDevice::applyPartRecord(const dwptype& record, int mode) {
    const int status = ZIRNPathwayObject::applyPartRecord(record, mode);
    const bool takesAll = mode == RecordMode::kProperties;
    if (takesAll || mode == RecordMode::kGeometry) {
        applyRecordReductions(record);
    }
    // The flag matters because fillPartRecord writes 0 for a setting that is not set; without the
    // test, that 0 would become a real setting.
    if ((takesAll || mode == RecordMode::kCalculation) && record.settingSet) {
        setting_ = record.settingValue;
    }
    if ((takesAll || mode == RecordMode::kReport) && record.deviceValue4009Set) {
        value4009_ = record.deviceValue4009;
    }
    if (takesAll) {
        xDirection_ = record.xDirection;
        size_ = record.size;
    }
    if (takesAll && isRadiator()) {
        // The record's text fields may be shorter than the device's texts, so takenBack keeps the
        // full text when the field holds just its cut form.
        productId_ = takenBack(productId_, record.productId);
        setProductLookupCode(takenBack(lookupCode_, record.lookupCode));
        thirdProductText_ = takenBack(thirdProductText_, record.thirdProductText);
    }
    if (Classify::partIsAirDevice(record)) {
        setUserPressureDrop(record.userPressureDrop);
    }
    return status;
}

// Stores of exchange.

bool ZIRNPathwayDevice::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kClassCode, PartClassCode::kDevice);
    store.set(Var::kDeviceXDirection, xDirection_);
    store.setRecord(Var::kSizeTriple, size_);
    store.set(Var::kDeviceSetting, setting_);
    store.set(Var::kDeviceHeatingPower, heatingPower_);
    store.set(Var::kDeviceValue4009, value4009_);
    store.set(Var::kDeviceProductId, productId_);
    // The code is narrow text in the device and wide text in the store; readVariables converts it
    // back.
    store.set(Var::kDeviceLookupCode, narrowToUstr(lookupCode_));
    store.set(Var::kDeviceThirdText, thirdProductText_);
    // The sprinkler values are not members but live in the device's own variable store, so they
    // are copied from store to store, under other keys in the exchanged one.
    if (partType() == PartType::kSprinkler) {
        copyIfPresent(variables(), Var::kSprinklerValue1, store, Var::kExchangedSprinklerValue1);
        copyIfPresent(variables(), Var::kSprinklerValue2, store, Var::kExchangedSprinklerValue2);
    }
    return true;
}

bool ZIRNPathwayDevice::readVariables(const QVar2& store) {
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    xDirection_ = store.get(Var::kDeviceXDirection);
    size_ = store.getRecord<SizeTriple>(Var::kSizeTriple);
    setting_ = store.get(Var::kDeviceSetting);
    heatingPower_ = store.get(Var::kDeviceHeatingPower);
    value4009_ = store.get(Var::kDeviceValue4009);
    productId_ = store.get(Var::kDeviceProductId);
    // A store without a lookup code leaves the present one alone, unlike the neighbouring fields,
    // which are assigned whatever the store returns.
    if (const ustr* code = store.find(Var::kDeviceLookupCode)) {
        lookupCode_ = wideToAstr(*code);
    }
    thirdProductText_ = store.get(Var::kDeviceThirdText);
    if (partType() == PartType::kSprinkler) {
        QVar2& own = writableVariables();
        // The reverse of the copy in writeVariables: values missing from the exchanged store leave
        // the device's own untouched.
        copyIfPresent(store, Var::kExchangedSprinklerValue1, own, Var::kSprinklerValue1);
        copyIfPresent(store, Var::kExchangedSprinklerValue2, own, Var::kSprinklerValue2);
    }
    refreshProductValue();
    return true;
}
