// A part as the libraries see it, in a part record, and as a section keeps it, in a store.

#include "parts/part.h"

#include <algorithm>

#include "drawing/text/text_conversion.h"
#include "parts/part_classify.h"
#include "platform/records/part_record.h"
#include "project/project.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

namespace {

constexpr std::int16_t kAllElements = -1;
constexpr std::size_t kLongestManualDeviceId = 99;

/// What a record brings back, unless that is only what its field could hold of the text.
template <class Text, class Field>
void takeUnlessCut(Text& text, const Field& field) {
    // If a field has room for five characters, the text ABCDEFG goes out as ABCDE. When ABCDE
    // comes back the full text is kept, but ABXDE replaces it.
    if (auto value = field.str(); value != Field::cutToFit(text)) {
        text = std::move(value);
    }
}

void fillProduct(const ZIRNPart& part, dwptype& record) {
    record.serieId = part.serieId();
    // This is the composed code, which need not equal the stored one; applyPartRecord compares
    // with the same composed form.
    record.productCode = part.composedProductCode();
    record.productKey = part.productKey();
    record.shownProductCode = part.shownProductCode();
}

void fillIdentity(const ZIRNPart& part, dwptype& record) {
    record.hasRunningIndex = part.getRunningIndex(record.runningIndex);
    record.deviceIdManual = part.isDeviceIdManual();
    // Kept in a named variable because the view taken below refers to its characters.
    const ustr deviceId = part.deviceId();
    record.deviceId = record.deviceIdManual ? cutAtCharacter(deviceId, kLongestManualDeviceId)
                                            : std::u16string_view(deviceId);
    record.roomCode = wideToAstr(part.roomCode());
    record.roomName = part.roomName();
    record.roomGuid = wideToAstr(part.roomGuid());
    record.statusId = part.statusId();
}

/// The record has room for the first values only, and for 16 bits of each.
void applyShape(ZIRNPart& part, const dwptype& record) {
    // A count outside the record's range leaves the part's shape as it is.
    if (record.shapeCount < 0 || record.shapeCount > kMaxShapeValues) {
        return;
    }
    const std::vector<std::int16_t> given = record.shape.first(record.shapeCount);
    std::int16_t own[kMaxShapeValues];
    // The part holds 32-bit values and may have more than kMaxShapeValues of them. Writing back an
    // unchanged shape would cut it down to what the record carries, so it is set only when the
    // values differ.
    if (!std::ranges::equal(given, std::span(own, part.getShape(own)))) {
        part.setShape(given);
    }
}

}  // namespace

// Starts from a cleared record, so that nothing remains of a part it held before, and answers the
// status id, which is known only once fillIdentity has run.
int ZIRNPart::fillPartRecord(dwptype& record, int mode) const {
    record.clear();
    record.typeCode = partType();
    // The record's pointer is not const, but the part may be open for read only, so whoever uses
    // it must not write through it on the strength of this call.
    record.object = const_cast<ZIRNPart*>(this);
    record.objectId = objectId();
    if (!handle().isNull()) {
        record.handle = handle().ascii();
    }
    record.position = position_;
    record.direction = direction_;
    record.elementNumber = kAllElements;
    if (const ZIRNProject* project = ZIRNProject::ofDatabase()) {
        record.floorId = project->drawingNumber();
    }
    if (mode == RecordMode::kReport) {
        record.storeyName = floorName();
    }

    // For geometry and picking the product fields stay cleared.
    if (mode != RecordMode::kGeometry && mode != RecordMode::kPicking) {
        fillProduct(*this, record);
    }
    // The field answers how many values it took, and that number becomes the count.
    record.shapeCount = static_cast<std::int16_t>(record.shape.assign(shape_));
    record.hasProductCode = hasProductCode();
    record.shapeOnly = !record.hasProductCode && !shape_.empty();
    record.isCustom = partType_ == PartType::kCustom;

    record.description = description_;
    record.userVariable1 = userVariable1_;
    record.userVariable2 = userVariable2_;
    fillIdentity(*this, record);
    return record.statusId;
}

// Only the geometry and properties modes write back; any other mode changes nothing. The answer is
// 0 in every case.
int ZIRNPart::applyPartRecord(const dwptype& record, int mode) {
    assertWriteEnabled();
    if (mode != RecordMode::kGeometry && mode != RecordMode::kProperties) {
        return 0;
    }
    // Compared before any field changes, as the composed code could come out differently
    // afterwards. A match means that the code was not edited, and the stored code is then kept
    // instead of being replaced by its composed form.
    const bool keepsCode =
        !productCode_.empty() && record.productCode.str() == composedProductCode();

    partType_ = record.typeCode;
    setPosition(record.position);
    setDirection(record.direction);
    takeUnlessCut(productKey_, record.productKey);
    takeUnlessCut(serieId_, record.serieId);
    takeUnlessCut(shownProductCode_, record.shownProductCode);
    setProductCode(keepsCode ? productCode_ : astr(record.productCode.str()));
    // Once more, since it may depend on the text that was updated after it.
    updateProductRecord();

    // In geometry mode an air device keeps its own shape. The test uses the type that was taken
    // from the record above.
    if (mode == RecordMode::kProperties || !PartClassify::isAirDevice(*this)) {
        applyShape(*this, record);
    }
    if (mode == RecordMode::kProperties) {
        takeUnlessCut(description_, record.description);
        takeUnlessCut(userVariable1_, record.userVariable1);
        takeUnlessCut(userVariable2_, record.userVariable2);
    }
    return 0;
}

// Writes the shape with its full 32-bit values, and empty texts too, unlike savePartVariables. The
// variables and their types must agree with readVariables.
bool ZIRNPart::writeVariables(QVar2& store, PartStyleRecord* /*style*/) const {
    // Goes through an unsigned byte so that the sign of char has no effect: a signed -23 is stored
    // as 233 and is -23 again after the cast in readVariables.
    store.set(Var::kPartType, static_cast<std::uint8_t>(partType()));
    store.set(Var::kExtraWord, static_cast<std::int32_t>(extraWord_));
    store.set(Var::kPosition, position_);
    store.set(Var::kDirection, direction_);

    store.set(Var::kSerieId, serieId_);
    store.set(Var::kProductCode, narrowToUstr(productCode_));
    store.set(Var::kProductKey, narrowToUstr(productKey_));
    store.set(Var::kShownProductCode, shownProductCode_);
    store.setRecords(Var::kShape, shape_);

    store.set(Var::kDescription, description_);
    store.set(Var::kUserVariable1, userVariable1_);
    store.set(Var::kUserVariable2, userVariable2_);

    store.set(Var::kDeviceIdFormatId, deviceId_.formatId);
    store.set(Var::kDeviceIdFormatName, deviceId_.formatName);
    store.set(Var::kDeviceIdFormatText, deviceId_.format);
    store.set(Var::kDeviceId, deviceId_.text);
    return true;
}

// Type, position and direction fall back on the part's present values when the store lacks them;
// the other fields take whatever the store answers. The members are assigned directly, without
// going through setPosition, setDirection or setProductCode.
bool ZIRNPart::readVariables(const QVar2& store) {
    assertWriteEnabled();
    partType_ = static_cast<char>(store.get(Var::kPartType, static_cast<std::uint8_t>(partType_)));
    extraWord_ = static_cast<std::uint32_t>(store.get(Var::kExtraWord));
    position_ = store.get(Var::kPosition, position_);
    direction_ = store.get(Var::kDirection, direction_);

    serieId_ = store.get(Var::kSerieId);
    productCode_ = wideToAstr(store.get(Var::kProductCode));
    productKey_ = wideToAstr(store.get(Var::kProductKey));
    shownProductCode_ = store.get(Var::kShownProductCode);
    shape_ = store.getRecords<std::int32_t>(Var::kShape);

    description_ = store.get(Var::kDescription);
    userVariable1_ = store.get(Var::kUserVariable1);
    userVariable2_ = store.get(Var::kUserVariable2);
    loadDeviceId(store);
    return true;
}
