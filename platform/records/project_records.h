#pragma once

#include "platform/records/size_records.h"

/// The design options of one line kind. The system reads little of it and keeps the rest as read.
struct [[gnu::packed]] KindEntry {
    int16_t kindCode = 0;
    int16_t setting = 0;
    uint8_t data[30] = {};

    void clear() { *this = {}; }
};
static_assert(sizeof(KindEntry) == 34);
static_assert(offsetof(KindEntry, setting) == 2);
static_assert(offsetof(KindEntry, data) == 4);

/// The design options of one discipline.
struct [[gnu::packed]] OptionBlock {
    int16_t first = 0;
    int16_t kindCount = 0;
    KindEntry kinds[3];
    PackedArray<int16_t, 3> indexes;
    PackedArray<double, 3> values;  ///< the first is the fall of sewers and sprinklers
    uint8_t reserved136[9] = {};
    uint8_t derived1 = 0;  ///< heating and water only
    uint8_t derived2 = 0;  ///< heating and water only

    void clear() { *this = {}; }
};
static_assert(sizeof(OptionBlock) == 147);
static_assert(offsetof(OptionBlock, kindCount) == 2);
static_assert(offsetof(OptionBlock, kinds) == 4);
static_assert(offsetof(OptionBlock, indexes) == 106);
static_assert(offsetof(OptionBlock, values) == 112);
static_assert(offsetof(OptionBlock, derived1) == 145);
static_assert(offsetof(OptionBlock, derived2) == 146);

/// An option block as the libraries get it.
struct [[gnu::packed]] KindOptions {
    OptionBlock block;
    int32_t statusId = 0;
    int32_t integerSetting = 0;
    double realSetting = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(KindOptions) == 163);

/// The current selection: system, size, series and insulation of what is drawn next.
struct [[gnu::packed]] vyldesignoptionstype {
    int16_t systemId = 0;
    uint8_t reserved2[8] = {};
    SizeTriple size;
    uint16_t lockFlags = 0;
    NarrowText<10> serieCode;
    int16_t serieSet = 0;  ///< insulation id, 0 for none
    SerieKey serieKey;
    SizeRecord sizeRecord;

    void clear() { *this = {}; }
};
static_assert(sizeof(vyldesignoptionstype) == 60);
static_assert(offsetof(vyldesignoptionstype, size) == 10);
static_assert(offsetof(vyldesignoptionstype, lockFlags) == 16);
static_assert(offsetof(vyldesignoptionstype, serieCode) == 18);
static_assert(offsetof(vyldesignoptionstype, serieSet) == 28);
static_assert(offsetof(vyldesignoptionstype, serieKey) == 30);
static_assert(offsetof(vyldesignoptionstype, sizeRecord) == 42);

/// The active dimension text format of one kind of object.
struct [[gnu::packed]] DimensionTextFormat {
    uint8_t kind = 0;  ///< the key
    uint8_t reserved1[1] = {};
    uint16_t word = 0;
    uint8_t data[88] = {};  ///< as the series library gives it

    void clear() { *this = {}; }
};
static_assert(sizeof(DimensionTextFormat) == 92);
static_assert(offsetof(DimensionTextFormat, word) == 2);
static_assert(offsetof(DimensionTextFormat, data) == 4);

/// The project's options for provisions for voids.
struct [[gnu::packed]] vypvoidprovisiondatatype {
    PackedArray<int32_t, 8> values;
    WideText<30> ventilation;
    WideText<30> piping;
    WideText<30> plumbing;
    WideText<30> sprinkler;
    WideText<30> electrical;
    WideText<30> separator;

    void clear() { *this = {}; }
};
static_assert(sizeof(vypvoidprovisiondatatype) == 392);

/// The same as the electrical module keeps them.
struct [[gnu::packed]] ElectricalVoidOptions {
    PackedArray<float, 5> values;
    WideText<31> ventilation;
    WideText<31> piping;
    WideText<31> plumbing;
    WideText<31> sprinkler;
    WideText<31> electrical;
    uint8_t reserved330[410] = {};
    int32_t setting1 = 0;
    int32_t setting2 = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(ElectricalVoidOptions) == 748);
