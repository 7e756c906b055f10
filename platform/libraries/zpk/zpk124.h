#pragma once

// Zpk124, the product database: cross-sections and product tables. Numbers are the ordinals.

#include <optional>
#include <string>
#include <string_view>

#include "platform/records/port_records.h"
#include "platform/records/product_records.h"

/// Whether a size has that shape and dimensions of at least 1. While all its dimensions are 0 the
/// shape alone decides.
bool zpk_isRound(SizeTriple size);        // 97
bool zpk_isRectangular(SizeTriple size);  // 98

/// 0 when `second` has the larger cross-section, else 1.
int zpk_compareSizes(SizeTriple first, SizeTriple second);  // 100

/// The size after a quarter turn about its axis. A round one stays as it is.
SizeTriple zpk_turnedQuarter(SizeTriple size);  // 107

/// Derives an air device's shape values from its size: the collar takes a round size's diameter.
void zpk_shapeFromSize(PackedArray<int16_t, kMaxShapeValues>& shape, int count, SizeTriple size);

void zpk_setMarketArea(std::string_view code);  // 63
std::string zpk_marketArea();

/// The products of one family of the open project.
class ZpkProductQuery {
public:
    /// `tableKey` comes from `ser_productTableKey`. False, and no rows, for an unknown one.
    bool open(std::string_view tableKey);
    void close();

    int count() const;
    /// From 0; nothing behind the last.
    std::optional<ProductRecord> row(int index) const;

private:
    std::string tableKey_;
};

struct ProductRow;

/// For the libraries themselves: a family's table key, and a catalogue row as a record.
std::string zpk_tableKey(std::string_view classId, std::string_view familyKey);
ProductRecord zpk_productRecord(const ProductRow& product);
