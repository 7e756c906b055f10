// The product that a part stands for, and what the catalogue knows of it.

#include "parts/part.h"

#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"

namespace {

/// Radiators in water systems, such as towel dryers, are listed apart from those of heating.
constexpr int kWaterRadiatorIndex = 12;

// For a product that is not in the list the entry is a default one, so the getters built on this
// need no check of their own. Each call looks the product up again.
ProductListEntry productEntryOf(const ZIRNPart& part) {
    ProductListEntry entry;
    part.findProductRecord(entry);
    return entry;
}

}  // namespace

// The reference is to the member itself, so a later `setSerieId` changes what it shows; copy the
// text to keep it.
const ustr& ZIRNPart::serieId() const {
    assertReadEnabled();
    return serieId_;
}

void ZIRNPart::getSerieId(std::span<char16_t> buffer) const {
    QM_wcscpy_s(buffer, serieId());
}

void ZIRNPart::setSerieId(ustr id) {
    assertWriteEnabled();
    serieId_ = std::move(id);
}

const astr& ZIRNPart::productKey() const {
    assertReadEnabled();
    return productKey_;
}

void ZIRNPart::getProductKey(std::span<char> buffer) const {
    QM_strcpy_s(buffer, productKey());
}

void ZIRNPart::setProductKey(astr key) {
    assertWriteEnabled();
    productKey_ = std::move(key);
}

const ustr& ZIRNPart::shownProductCode() const {
    assertReadEnabled();
    return shownProductCode_;
}

void ZIRNPart::setShownProductCode(ustr code) {
    assertWriteEnabled();
    shownProductCode_ = std::move(code);
}

// A code set explicitly wins. Otherwise one is composed from the product index, key and serie, and
// a part type with a negative index gets an empty code.
astr ZIRNPart::getProductCode() const {
    assertReadEnabled();
    if (!productCode_.empty()) {
        return productCode_;
    }
    const int index = productIndex();
    return index >= 0 ? ser_composeProductCode(index, productKey_, serieId_) : astr();
}

// Cut to the width of `familyKey`, as this is what the product list is searched with.
astr ZIRNPart::composedProductCode() const {
    return decltype(ProductListEntry::familyKey)::cutToFit(getProductCode());
}

// The code is stored before the updates run, so that reading it back during them gives the new
// one. Setting an empty code makes `getProductCode` compose one again.
void ZIRNPart::setProductCode(astr code) {
    assertWriteEnabled();
    productCode_ = std::move(code);
    updateProductVariable();
    updateProductRecord();
    updateProductText();
}

int ZIRNPart::productIndex() const {
    return duc_productIndex(partType());
}

// The entry is overwritten in either case: a failed search leaves a default entry, not the values
// of an earlier one. Callers that ignore the answer rely on this.
bool ZIRNPart::findProductRecord(ProductListEntry& entry) const {
    const bool isWaterRadiator =
        partType() == PartType::kRadiator && Classify::systypeIsWater(baseSystemType());
    const std::optional<ProductListEntry> found = ser_findProductListEntry(
        isWaterRadiator ? kWaterRadiatorIndex : productIndex(), composedProductCode(), serieId_);
    entry = found.value_or(ProductListEntry());
    return found.has_value();
}

// Despite the name, this is the first text of the list entry, not the code that `getProductCode`
// gives.
ustr ZIRNPart::projectProductCode() const {
    return productEntryOf(*this).text1.str();
}

ustr ZIRNPart::productVariable1() const {
    return productEntryOf(*this).productVariable1.str();
}

ustr ZIRNPart::manufacturer() const {
    return productEntryOf(*this).manufacturer.str();
}

// The text shown for a product is the national code of its list entry.
ustr ZIRNPart::getProductText() const {
    return productEntryOf(*this).nationalCode.str();
}

AcDbObjectId ZIRNPart::productDataRecordId() const {
    assertReadEnabled();
    return productDataRecord_;
}

bool ZIRNPart::setProductDataRecordId(AcDbObjectId record) {
    assertWriteEnabled();
    productDataRecord_ = record;
    return true;
}

AcDbObjectId ZIRNPart::productGeometryRecordId() const {
    assertReadEnabled();
    return productGeometryRecord_;
}

bool ZIRNPart::setProductGeometryRecordId(AcDbObjectId record) {
    assertWriteEnabled();
    productGeometryRecord_ = record;
    return true;
}
