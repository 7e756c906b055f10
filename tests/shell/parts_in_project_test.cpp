// Where the rooms meet: real parts in a connected drawing, under its preferences and in a section.

#include <gmock/gmock.h>

#include <set>

#include "drawing/styles/symbol_tables.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/line_filter.h"
#include "gs/filters/section_drawer.h"
#include "platform/libraries/frame/library_dialog.h"
#include "tests/gs/cut/shapes.h"
#include "tests/shell/test_duct.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/product_fixture.h"

using namespace testing;

namespace {

using PartsInProject = LoadedProductFixture;

// A set, so a part drawn in one colour gives one element however many primitives it has.
// ElementsAre(3) therefore demands that nothing of it is drawn in another colour.
std::set<int> coloursOf(AcDbObjectId id) {
    std::set<int> colours;
    for (const DrawnPrimitive& primitive : recordEntity(id)) {
        colours.insert(primitive.traits.color);
    }
    return colours;
}

// Turns the linetype ids of the primitives into names, which can be compared with the name chosen
// in the dialog.
std::set<ustr> linetypesOf(AcDbObjectId id) {
    std::set<ustr> names;
    for (const DrawnPrimitive& primitive : recordEntity(id)) {
        ustr name;
        getLinetypeName(primitive.traits.linetype, name);
        names.insert(name);
    }
    return names;
}

TEST_F(PartsInProject, TakeTheColourOfThePreferencesUntilThatIsUndone) {
    connect();
    const AcDbObjectId duct = appendDuct();
    // Recorded before the preference is set, so that the undo is measured against what this duct
    // really showed.
    const std::set<int> own = coloursOf(duct);

    // The answer must be waiting before the command runs, because the dialog opens in the middle
    // of it.
    LibraryDialogScript::push({{{"colour", "3"}}, IDOK});
    run("ZIRNDWGPREF\npress 205\npress 1");
    EXPECT_THAT(coloursOf(duct), ElementsAre(3));

    run("U");
    EXPECT_EQ(coloursOf(duct), own);
}

TEST_F(PartsInProject, TakeTheLinetypeOfThePreferencesUntilThatIsUndone) {
    connect();
    const AcDbObjectId duct = appendDuct();
    const std::set<ustr> own = linetypesOf(duct);

    LibraryDialogScript::push({{{"linetypeName", "DASHED"}}, IDOK});
    run("ZIRNDWGPREF\npress 204\npress 1");
    EXPECT_THAT(linetypesOf(duct), ElementsAre(u"DASHED"));

    // One U has to take back the whole preference command and bring the drawn linetypes back, not
    // just the stored option.
    run("U");
    EXPECT_EQ(linetypesOf(duct), own);
}

TEST_F(PartsInProject, ValvesAmongDoubleLinesAreSymbolsOrBodies) {
    connect();
    const AcDbObjectId valve = network::valve({0, 0, 0});
    // Draws the valve anew at each call, so the two counts below belong to the presentation set
    // just before them.
    const auto strokes = [&] { return only(PrimitiveKind::kPolyline, recordEntity(valve)).size(); };

    run("ZIRNCHVM On P 2D_2D");
    const std::size_t withSymbol = strokes();

    run("ZIRNCHVM On P 2D_3D");
    EXPECT_EQ(strokes(), withSymbol - 1) << "the two triangles are one stroke";
}

TEST_F(PartsInProject, FindTheirRoomInFloorCoordinates) {
    // The origin lies at x = 50000 and the floor's x axis points along the drawing's y. The duct
    // at (48000, 1000) is thus at (1000, 2000) on the floor, while the one at (1000, 1000) is at
    // (1000, 49000), far from the rooms. Read as drawing coordinates, the results would be
    // different.
    connect(kDrawing, {50000, 0, 0}, AcGeVector3d::kYAxis);
    const auto inside = openForWrite<ZIRNPart>(appendDuct({48000, 1000, 2400}));
    const auto outside = openForWrite<ZIRNPart>(appendDuct({1000, 1000, 2400}));

    EXPECT_TRUE(inside->updateRoom(/*clearFirst=*/true, /*requireFloorAccess=*/true));
    EXPECT_EQ(inside->roomName(), u"Office 1");
    EXPECT_FALSE(outside->updateRoom(/*clearFirst=*/true, /*requireFloorAccess=*/true));
}

TEST_F(PartsInProject, KnowTheRoomIntoWhichTheyAreTurned) {
    connect();
    const AcDbObjectId duct = appendDuct({1000, 1000, 2400});
    const auto roomAfter = [&](const std::string& command, const std::string& answers) {
        run(command + selecting(duct) + answers);
        return openForRead<ZIRNPart>(duct)->roomName();
    };
    // The half turn about x = 4000 takes the duct's start from 1000 to 7000, into the other room.
    // The mirror line at x = 4000 then takes it back to 1000. The second step works on the result
    // of the first, so their order matters.
    EXPECT_EQ(roomAfter("ROTATE", "4000,1000 180"), u"Office 2");
    EXPECT_EQ(roomAfter("GRIP_MIRROR", "4000,0 4000,1000"), u"Office 1");
}

TEST_F(PartsInProject, AreCutAsSeenFromTheSideWhateverThePlanShows) {
    connect(kDrawing, {5000, 5000, 1000});
    // The plan shows ducts as single lines from here on, but the section must still draw the body.
    run("ZIRNCHVM on d 1d");
    const AcDbObjectId crossing = appendDuct({9600, 5000, 1000});
    // Lies higher than the other duct and must not appear among the models below.
    appendDuct({9600, 5000, 3200});

    std::vector<SectionDrawItem> items;
    GS::LineFilter(kSquare, kBottom, kTop, &drawing(),
                   GS::FilterFlag::kParts | GS::FilterFlag::kOtherEntities, /*testVolume=*/true)
        .run(items);
    VolumeBreaker breaker(kSquare, kBottom, kTop);
    SectionDrawer drawer(items, &drawing(), AcGeVector3d::kYAxis, breaker, nullptr);
    const SectionDrawer::Models& models = drawer.drawItems();

    ASSERT_THAT(models, ElementsAre(Key(crossing)));
    const AcDbExtents extents = gm_extents(models.begin()->second).value();
    // The height from 900 to 1100 is the duct's full diameter around its axis at 1000, so this is
    // no single line. Both y values are 5000 because the view along y flattens it, and at x =
    // 10000 the cut ends it.
    EXPECT_THAT(extents.minPoint(), IsAt(9600, 5000, 900));
    EXPECT_THAT(extents.maxPoint(), IsAt(10000, 5000, 1100));
}

}  // namespace
