/*
 * Compares and turns cross-sections, and reads product rows from the current project's catalogue.
 * A query keeps only its table key, not the family, and looks the family up again for each count
 * or row. An index is therefore good only until the project changes. The market area is one value
 * for the whole process.
 */
#include "platform/libraries/zpk/zpk124.h"

#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/windows/code_pages.h"

#include <numbers>

namespace {

constexpr char kTableKeySeparator = '/';

std::string marketArea;

bool isBlank(SizeTriple size) {
    return size.first == 0 && size.second == 0;
}

double areaOf(SizeTriple size) {
    const double first = size.first;
    // With `first` as a double, the product of two large dimensions cannot overflow an integer.
    return size.isRectangular() ? first * size.second : first * first * std::numbers::pi / 4;
}

/// Looked up at each use, since the project may change while a query is open.
const FamilyRow* familyOf(std::string_view tableKey) {
    // The first separator splits the key: "A/B/C" means class "A" and family "B/C". A class id
    // must therefore contain none.
    const std::size_t separator = tableKey.find(kTableKeySeparator);
    return separator == std::string_view::npos
               ? nullptr
               : Catalogue::current().family(tableKey.substr(0, separator),
                                             tableKey.substr(separator + 1));
}

}  // namespace

bool zpk_isRound(SizeTriple size) {
    return size.shape == SizeShape::kRound && (size.first >= 1 || isBlank(size));
}

bool zpk_isRectangular(SizeTriple size) {
    return size.isRectangular() && ((size.first >= 1 && size.second >= 1) || isBlank(size));
}

int zpk_compareSizes(SizeTriple first, SizeTriple second) {
    // Equal areas give 1. A round 200 has about 31416 and a rectangle of 200 x 150 has 30000, so
    // round before rectangle gives 1 and the reverse 0.
    return areaOf(second) > areaOf(first) ? 0 : 1;
}

SizeTriple zpk_turnedQuarter(SizeTriple size) {
    return size.isRectangular() ? SizeTriple{size.shape, size.second, size.first} : size;
}

void zpk_shapeFromSize(PackedArray<int16_t, kMaxShapeValues>& shape, int count, SizeTriple size) {
    constexpr int kCollarDiameterIndex = 6;
    // The diameter is the seventh value, so a shape with fewer than seven stays as it is.
    if (count > kCollarDiameterIndex && shape[0] == ShapeCode::kAirTerminal &&
        !size.isRectangular() && size.first > 0) {
        shape.set(kCollarDiameterIndex, static_cast<int16_t>(size.first));
    }
}

void zpk_setMarketArea(std::string_view code) {
    CallLog::enter("Zpk124", __func__, 63);
    marketArea = code;
}

std::string zpk_marketArea() {
    return marketArea;
}

bool ZpkProductQuery::open(std::string_view tableKey) {
    // The key is kept even when the family is unknown; the query gives rows as soon as the project
    // has that family.
    tableKey_ = tableKey;
    return familyOf(tableKey_) != nullptr;
}

void ZpkProductQuery::close() {
    // An empty key has no separator, so the lookup finds no family and the query has no rows.
    tableKey_.clear();
}

int ZpkProductQuery::count() const {
    const FamilyRow* family = familyOf(tableKey_);
    return family ? static_cast<int>(family->products.size()) : 0;
}

std::optional<ProductRecord> ZpkProductQuery::row(int index) const {
    const FamilyRow* family = familyOf(tableKey_);
    if (!family || index < 0 || index >= std::ssize(family->products)) {
        return std::nullopt;
    }
    return zpk_productRecord(family->products[index]);
}

// `familyOf` takes this key apart again, so both must use the same separator.
std::string zpk_tableKey(std::string_view classId, std::string_view familyKey) {
    return std::string(classId) + kTableKeySeparator + std::string(familyKey);
}

ProductRecord zpk_productRecord(const ProductRow& product) {
    ProductRecord record;
    record.productKey = product.key;
    record.shownCode = win::toUtf16(product.shownCode);
    record.size = product.size;
    record.shapeCount = static_cast<std::int16_t>(record.shape.assign(product.shape));
    return record;
}
