/*
 * Tests small services that stand largely on their own: classification of systems and parts, file
 * names, room lookup, frames, record arrays, user settings and the version exports of the library.
 * The tests share no objects. Those that need surroundings set them up themselves, with a
 * MinimalProject for the catalogue or a temporary folder for the registry.
 */
#include "platform/libraries/util/zirn_util.h"
#include "platform/records/part_record.h"
#include "platform/windows/modules.h"
#include "platform/windows/registry.h"
#include "platform/windows/reset.h"
#include "tests/support/catalogue.h"

#include <gtest/gtest.h>

namespace {

TEST(Classify, SystemTypesCountWithTheirOffsetButNotBeyond) {
    EXPECT_TRUE(Classify::systypeIsDuctwork(119));
    EXPECT_TRUE(Classify::systypeIsHeat(121));
    EXPECT_TRUE(Classify::systypeIsPipe(150));
    // The offset of 100 is taken off once, so 119 counts as 19 but 220 does not count as 20. 65535
    // is what -1 becomes in 16 unsigned bits and must not match either.
    for (const int none : {-1, -100, 200, 220, 65535}) {
        EXPECT_FALSE(Classify::systypeIsDuctwork(none) || Classify::systypeIsPipe(none)) << none;
    }
}

TEST(Classify, SystemsGoByTheirSecondaryType) {
    const MinimalProject project;

    // These functions take the number of a system and look up its type, unlike the systype
    // functions above, which take the type itself.
    EXPECT_TRUE(Classify::sysIsOutdoor(3));
    EXPECT_FALSE(Classify::sysIsExtract(3));
    EXPECT_TRUE(Classify::sysIsExhaust(4));
    EXPECT_FALSE(Classify::sysIsDuctwork(11) || Classify::sysIsDuctwork(99));
}

TEST(Classify, TwoPortsAreStraightOrBent) {
    dwptype part;
    part.portCount = 2;
    // Directions that point away from each other make a straight part, and directions at a right
    // angle a bent one.
    part.ports[0].direction = AcGeVector3d(-1, 0, 0);
    part.ports[1].direction = AcGeVector3d(1, 0, 0);
    EXPECT_TRUE(Classify::partHasStraightPorts(part) && !Classify::partHasBendPorts(part));

    part.ports[1].direction = AcGeVector3d(0, 0, 1);
    EXPECT_TRUE(!Classify::partHasStraightPorts(part) && Classify::partHasBendPorts(part));

    // The first two ports still form a bend, but the test applies to parts with exactly two.
    part.portCount = 3;
    EXPECT_FALSE(Classify::partHasBendPorts(part));
}

TEST(FileNames, RelativePaths) {
    const struct {
        const char* from;
        const char* path;
        const char16_t* expected;
    } cases[] = {
        {R"(C:\a\b\one.dwg)", R"(c:\A\B\two.dwg)", u"two.dwg"},
        {R"(C:\a\b\one.dwg)", R"(C:\a\bc\d\two.dwg)", uR"(..\bc\d\two.dwg)"},
        {R"(C:\a\one.dwg)", R"(C:\a\one.dwg)", u"one.dwg"},
        {R"(C:\a\one.dwg)", R"(D:\a\two.dwg)", uR"(D:\a\two.dwg)"},
        {R"(\\s\plans\a\one.dwg)", R"(\\S\plans\two.dwg)", uR"(..\two.dwg)"},
        {R"(\\s\plans\one.dwg)", R"(\\s\old\two.dwg)", uR"(\\s\old\two.dwg)"},
        {"", R"(C:\two.dwg)", uR"(C:\two.dwg)"},
    };
    for (const auto& [from, path, expected] : cases) {
        EXPECT_EQ(GetFileRelativePath(from, path), expected) << from << " to " << path;
    }
}

TEST(FileNames, SplitAndCombine) {
    const FileNameParts parts = FileNameSplitLocal(R"(\\s\plans\a.b\first.floor.dwg)");

    EXPECT_EQ(parts.drive, uR"(\\s\plans)");
    // The extension starts at the last dot of the file name; the dots in the folder and within the
    // name stay.
    EXPECT_EQ(parts.name, u"first.floor");
    EXPECT_EQ(FileNameCombineLocal(parts), uR"(\\s\plans\a.b\first.floor.dwg)");
    // The backslash before the name and the dot before the extension are added where the parts
    // lack them.
    EXPECT_EQ(FileNameCombineLocal({u"C:", u"\\a", u"b", u"epj"}), uR"(C:\a\b.epj)");
}

TEST(RoomDb, FindsTheRoomOfAPoint) {
    RoomDb rooms;
    // Without a project there is nothing to read, so init() fails; the same object can be
    // initialised later.
    EXPECT_FALSE(rooms.init());
    const MinimalProject project;
    ASSERT_TRUE(rooms.init());
    ustr text;

    EXPECT_EQ(rooms.getRoomName(u"1st floor", {3999, 10, 2500}, text), 0);
    EXPECT_EQ(text, u"Office 1");
    EXPECT_EQ(rooms.getRoomCode(u"1st floor", {4000, 10, 0}, text), 0);
    EXPECT_EQ(text, u"B");
    EXPECT_NE(rooms.getRoomCode(u"1st floor", {100, 3001, 0}, text), 0);
    EXPECT_NE(rooms.getRoomCode(u"2nd floor", {100, 100, 0}, text), 0);
    // `text` still held B from the lookup above, so a failed lookup has to empty it.
    EXPECT_EQ(text, u"");
}

TEST(Frames, TheTransformIsRigidWhateverTheDirections) {
    // The directions need be neither of length 1 nor at right angles. Here (5, 0, 1) loses its
    // share along X, and Z remains.
    const UtilFrame from{{1, 2, 3}, {2, 0, 0}, {5, 0, 1}};

    const AcGeMatrix3d motion = util_transformOfFrames(from, {{10, 0, 0}, {0, 3, 0}, {1, 0, 0}});

    // Seen from the first frame the point lies 1 along its direction and 2 along its reference. In
    // the second frame that is (10, 0, 0) + 1 * Y + 2 * X = (12, 1, 0).
    EXPECT_TRUE((motion * AcGePoint3d(2, 2, 5)).isEqualTo({12, 1, 0}));
    EXPECT_NEAR(motion.det(), 1, 1e-12);
    // The two directions are parallel and fix no plane, but the result must still be a pure motion
    // with determinant 1.
    EXPECT_NEAR(util_transformOfFrames(from, {{}, {0, 0, 1}, {0, 0, 2}}).det(), 1, 1e-12);
}

TEST(RecordArray, CopiesAtTheElementSizeOfItsMaker) {
    gwarraytype array;
    // An array without an element size cannot take a record.
    EXPECT_FALSE(gwarray_append(array, 1));
    gwarray_init(array, 2);
    // Two bytes are stored for each element. Of 0x11223344 the low half is kept, since the low
    // bytes come first in memory, and the single byte 5 is filled up with zero.
    gwarray_append(array, 0x11223344);
    gwarray_append(array, char{5});
    // All bits are set beforehand, so a read that filled just two of the four bytes would show up
    // as a wrong value.
    int value = -1;

    EXPECT_TRUE(gwarray_get(array, 0, value));
    EXPECT_EQ(value, 0x3344);
    EXPECT_TRUE(gwarray_get(array, 1, value));
    EXPECT_EQ(value, 5);
    EXPECT_FALSE(gwarray_get(array, 2, value));
}

TEST(UserSettings, ComeFromTheRegistryWhereItHasThem) {
    const TemporaryFolder folder;
    // The registry starts out empty in a temporary folder, so the settings of the machine play no
    // part. The folder must outlive the calls below.
    win::reset(folder.path().string());
    const auto key =
        win::RegistryKey::create(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex");
    key->setDword("InterfaceLng", 1520);
    key->setText("SprinklerFall", "2.5");
    key->setText("SewerFall", "steep");

    EXPECT_EQ(Reg_GetActiveLanguageID(), 1520);
    EXPECT_EQ(Reg_GetSprinklerFall(), 2.5);
    // Text that is no number gives the default of 16, as if the setting were missing.
    EXPECT_EQ(Reg_GetSewerFall(), 16.0);
}

TEST(VersionProtocol, AnswersItsNumberNegatedWhenAnotherIsExpected) {
    for (const char* name : {"zirnutil_version_nmb", "zirnutilenabler_version_nmb"}) {
        // The functions are found by name at run time, so the exported names and the signature
        // int(int) are part of what is tested.
        const auto version = win::findExport<int(int)>(win::moduleByName("ZIRNUTIL.DLL"), name);
        ASSERT_NE(version, nullptr);
        EXPECT_EQ(version(20080500), 20080500);
        // The negative sign tells the caller that the numbers differ, and the value still says
        // which one is present.
        EXPECT_EQ(version(20080600), -20080500);
    }
}

}  // namespace
