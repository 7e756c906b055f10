#include "project/legacy/legacy_objects.h"

#include <gtest/gtest.h>

#include "tests/support/product/stream.h"

namespace {

const AcDbObjectId kLayer = AcDbObjectId::fromValue(11);
const AcDbObjectId kLinetype = AcDbObjectId::fromValue(12);
const AcDbObjectId kTextStyle = AcDbObjectId::fromValue(13);

/// The stream of a `ZIRNDWG` without the current selection at its end.
Stream projectData(int stamp, int flags, int scale, const Stream& systems) {
    Stream stream = Stream().i32(stamp).padded("Talo \xE4", 256).i16(7);
    stream.xyz(1, 2, 3).xyz(4, 0, 0).f64(150).raw("\2\1\3\4");
    stream.hardPointer().hardPointer().hardPointer(kLayer).hardPointer(kLinetype);
    stream.i16(flags).i16(scale).i16(5).i16(6).then(systems);
    return stream.hardPointer(kTextStyle).f64(2.5);
}

const Stream kSelection = Stream().i16(9).raw(std::string(58, 's'));

TEST(LegacyProjectData, OldestHasNamelessSystemsAndNoDisplaySettings) {
    ZIRNDWG object;
    const Stream systems = Stream().i16(2).i16(1).i16(30).i16(2).i16(40);
    ASSERT_EQ(projectData(19980330, 5, 2000, systems).readInto(object), Acad::eOk);

    const LegacyProjectData& data = object.data();
    EXPECT_EQ(data.projectName, u"Talo ä");
    ASSERT_EQ(data.systems.size(), 2U);
    EXPECT_EQ(data.systems[1].code, 2);
    EXPECT_EQ(data.systems[1].color, 40);
    EXPECT_TRUE(data.systems[1].name.empty());
    EXPECT_EQ(data.displayFlags, 273);
    EXPECT_TRUE(data.openEndArrows);
    EXPECT_EQ(data.displayScale, 1);
    EXPECT_EQ(data.legacyHeight2, 2);
    EXPECT_EQ(data.centreLineMinDiameter, 0);
    EXPECT_EQ(data.textStyleId, kTextStyle);
}

TEST(LegacyProjectData, NamesCameBeforeTheSelection) {
    const Stream systems = Stream().i16(1).i16(1).i16(30).raw("FULL WIDTH");
    ZIRNDWG object;

    ASSERT_EQ(projectData(19981028, 0, 0, systems).readInto(object), Acad::eOk);
    EXPECT_EQ(object.data().systems.at(0).name.str(), "FULL WIDTH");
    ASSERT_EQ(projectData(19981029, 0, 0, systems).then(kSelection).readInto(object), Acad::eOk);
    EXPECT_EQ(object.data().currentSelection.systemId, 9);
    EXPECT_EQ(projectData(19981028, 0, 0, Stream().i16(500)).readInto(object), Acad::eDamagedData);
}

TEST(LegacyProjectData, IsWrittenBackUnderAFixedStamp) {
    struct Case {
        int flags;
        bool flagged;
        int scale;
        int writtenScale;
    };
    for (const Case& given : {Case{0x4005, true, 1234, 1234}, Case{5, false, 50, 1000}}) {
        const auto stream = [&](int stamp, int scale) {
            return projectData(stamp, given.flags, scale, Stream().i16(0)).then(kSelection);
        };
        ZIRNDWG object;
        ASSERT_EQ(stream(20010100, given.scale).readInto(object), Acad::eOk);

        EXPECT_EQ(object.data().displayFlags, 5);
        EXPECT_EQ(object.data().openEndArrows, given.flagged);
        EXPECT_EQ(filedFields(object), stream(20050400, given.writtenScale).bytes());
    }
}

TEST(LegacyOptions, Keep145Bytes) {
    const Stream block = Stream().i16(3).raw(std::string(143, 'o'));
    ZIRNDW2 object;
    ASSERT_EQ(Stream().i32(19991100).then(block).readInto(object), Acad::eOk);

    OptionBlock options{.derived1 = 1};
    object.getData(options);
    EXPECT_EQ(options.first, 3);
    EXPECT_EQ(options.derived1, 0);
    EXPECT_EQ(filedFields(object), Stream().i32(20010100).then(block).bytes());
}

TEST(LegacySystems, ComeBackUnchanged) {
    const Stream stream =
        Stream().i32(19991100).i16(1).i16(4).i16(1).i16(2).i16(3).padded("T1", 10);
    ZIRNDWSYS object;
    ASSERT_EQ(stream.readInto(object), Acad::eOk);
    EXPECT_EQ(object.records().at(0).colors[2], 3);
    EXPECT_EQ(filedFields(object), stream.bytes());

    EXPECT_EQ(Stream().i32(19991100).i16(-1).readInto(object), Acad::eOk);
    EXPECT_TRUE(object.records().empty());
}

TEST(LegacyKeyedValues, KeepAllButTheirStamps) {
    Stream content = Stream().i16(1).i16(4).i16(1).i16(2).i16(3).padded("T1", 10);
    content.hardPointer().hardPointer(kLinetype).hardPointer().i16(5).i16(6).i16(7);
    content.f32(1).f32(2).f32(3).i16(2).i16(2026).i16(8).i16(9102).text16("DASH");
    const auto stamped = [&](int format, int saving) {
        return Stream().i32(format).i32(saving).i32(saving).then(content);
    };
    ZIRN2001 object;
    ASSERT_EQ(stamped(20010100, 20020100).readInto(object), Acad::eOk);

    std::int16_t word = 1;
    char name[5] = {};
    EXPECT_EQ(object.stamps().lastSaving, 20020100);
    EXPECT_EQ(object.systems().at(0).linetypes[1], kLinetype);
    EXPECT_EQ(object.systems().at(0).values[2], 3);
    EXPECT_FALSE(object.getShort(2025, word));
    EXPECT_TRUE(object.getShort(2026, word));
    EXPECT_EQ(word, 8);
    EXPECT_TRUE(object.getBinary(9102, name, sizeof name));
    EXPECT_STREQ(name, "DASH");

    EXPECT_EQ(filedFields(object), stamped(20080501, 20080500).bytes());
    const PreviousReleaseScope scope;
    EXPECT_EQ(filedFields(object), stamped(20050400, 20071100).bytes());
}

}  // namespace
