/*
 * Checks the texts that can be set beside a part to show one of its properties. A test makes runs
 * that carry a running index, asks the display object for lines through add, and then reads the
 * resulting entities back from model space instead of relying on return values alone. One display
 * object serves a whole test, so a later call works on the lines that earlier ones left behind.
 */
#include "annotations/dim_line/property_line.h"
#include "drawing/database_queries.h"
#include "editing/properties/display_properties.h"
#include "parts/running_index.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kRunningIndexCode = 116;

class PropertyLines : public ProductFixture {
protected:
    // The fields combine into the text "G1 TK-007": group text, index text, and the number 7
    // filled up to 3 digits.
    static AcDbObjectId indexedRun(const AcGePoint3d& from, const AcGePoint3d& to,
                                   const network::RunKind& kind = network::spiro(250)) {
        const AcDbObjectId id = network::run(from, to, kind);
        RunningIndexRecord index{.number = 7, .textFormatId = 1, .digits = 3, .groupId = 1};
        index.text = u"TK";
        index.groupText = u"G1";
        EXPECT_TRUE(setObjectRunningIndex(id, index));
        return id;
    }

    bool add(AcDbObjectId part, int size, int code = kRunningIndexCode, bool clearFirst = false) {
        return properties.addLine(openForRead(part).get(), code, size, clearFirst);
    }

    // The places come in the order of collection, and the tests compare them in that order.
    static std::vector<AcGePoint3d> textPlaces() {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, ZIRNPropertyLine::desc());
        std::vector<AcGePoint3d> places;
        for (const AcDbObjectId id : ids) {
            const auto line = openForRead<ZIRNPropertyLine>(id);
            EXPECT_EQ(line->layer(), "ZIRN_GARBAGE");
            places.push_back(line->position());
        }
        return places;
    }

    ZIRNDisplayProperties properties;
};

TEST_F(PropertyLines, StandBesideTheirPartBySystemType) {
    const AcDbObjectId duct = indexedRun({0, 0, 2500}, {1750, 0, 2500});
    const auto returnPipe = network::steelPipe(15).ofType(SystemType::kHeatingReturn);

    EXPECT_TRUE(add(duct, 100));
    EXPECT_TRUE(add(duct, 0));
    EXPECT_TRUE(add(indexedRun({0, 0, 0}, {0, 1000, 0}), 100));
    EXPECT_TRUE(add(indexedRun({0, 0, 500}, {1000, 0, 500}, returnPipe), 100));
    EXPECT_TRUE(
        add(indexedRun({0, 0, 900}, {0, 1000, 900}, network::steelPipe(15).inSystem(41)), 100'000));

    // The duct's middle is 1750 / 2 = 875. Its second line stands 112.5 beyond the first, so the
    // two don't overlap. The heating return has its text on the other side, at -150, and the
    // requested size of 100'000 moves the last text by no more than 32767.
    EXPECT_THAT(textPlaces(),
                ElementsAre(IsAt(875, 150, 2500), IsAt(875, 262.5, 2500), IsAt(150, 500, 0),
                            IsAt(500, -150, 500), IsAt(-32767, 500 - 32767, 900)));
    EXPECT_THAT(run("DRAWLIST Plan"), testing::HasSubstr("G1 TK-007"));
}

TEST_F(PropertyLines, NeedACodeAndAValue) {
    EXPECT_FALSE(add(indexedRun({0, 0, 0}, {1000, 0, 0}), 100, 117));
    // A part without an index counts as success, yet no text appears.
    EXPECT_TRUE(add(network::run({0, 500, 0}, {1000, 500, 0}), 100));
    EXPECT_FALSE(properties.addLine(nullptr, kRunningIndexCode, 100, false));

    EXPECT_THAT(textPlaces(), IsEmpty());
}

TEST_F(PropertyLines, AreRemovedByPartOrAllAtOnce) {
    const AcDbObjectId duct = indexedRun({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId other = indexedRun({0, 500, 0}, {1000, 500, 0});
    add(duct, 100);
    add(duct, 0);
    add(other, 100);

    run("LAYER LOck ZIRN_GARBAGE \"\"");
    // A locked layer makes the removal fail with the lines still there, which is why the next call
    // can report kRemoved.
    EXPECT_EQ(properties.removeLines(duct), ZIRNDisplayProperties::kFailed);
    run("LAYER Unlock ZIRN_GARBAGE \"\"");
    EXPECT_EQ(properties.removeLines(duct), ZIRNDisplayProperties::kRemoved);
    EXPECT_EQ(properties.removeLines(duct), ZIRNDisplayProperties::kHadNone);
    EXPECT_THAT(textPlaces(), ElementsAre(IsAt(500, 650, 0)));

    // Clearing first also takes the line of the other part, so only the new one is left.
    add(duct, 100, kRunningIndexCode, true);
    EXPECT_THAT(textPlaces(), ElementsAre(IsAt(500, 150, 0)));
    properties.clearGarbage();
    EXPECT_THAT(textPlaces(), IsEmpty());
    EXPECT_EQ(network::runs().size(), 2u);
}

}  // namespace
