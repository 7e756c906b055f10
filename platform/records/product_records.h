#pragma once

#include "platform/records/size_records.h"

/// A product family in the project's list of one class.
struct [[gnu::packed]] ProductListEntry {
    WideText<13> userCode;     ///< a part's serie id
    NarrowText<31> familyKey;  ///< key of the product table; a part's product code
    WideText<80> text1;        ///< project product code
    WideText<80> text2;
    WideText<32> productVariable1;  ///< variable 6040
    WideText<32> nationalCode;      ///< variable 6041
    WideText<32> manufacturer;
    NarrowText<32> symbolName;  ///< 2D symbol source
    int32_t deviceIdFormat = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(ProductListEntry) == 605);

/// One product of a family.
struct [[gnu::packed]] ProductRecord {
    NarrowText<30> productKey;  ///< blank-padded, perhaps without NUL
    WideText<160> shownCode;
    SizeTriple size;
    PackedArray<int16_t, 50> shape;
    int16_t shapeCount = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(ProductRecord) == 458);

/// A family as a source file describes it.
struct [[gnu::packed]] FamilyInformation {
    uint8_t reserved0[15] = {};
    NarrowText<30> familyKey;
    NarrowText<80> text1;  ///< perhaps without NUL
    NarrowText<80> text2;
    uint8_t reserved205[164] = {};
    int16_t sizingMode = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(FamilyInformation) == 371);
