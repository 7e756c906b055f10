/*
 * Tests the lookups that answer from the project catalogue: systems and their types, series and
 * sizes, insulation, layers and products. The fixture creates a new MinimalProject for each test,
 * so tests may close or change the catalogue. Many cases ask for something that does not exist,
 * because the functions report this in different ways: null, -1, 0, an empty text or no value. The
 * last two tests, on dimension formats and size comparison, need no project.
 */
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/records/part_record.h"
#include "platform/records/style_records.h"
#include "tests/support/catalogue.h"

#include <gtest/gtest.h>

namespace {

using enum SerieKind;

// `second` is the other diameter of a round size, with 0 for one not given; ser_completeSize fills
// it in.
SizeTriple circular(std::uint16_t first, std::uint16_t second = 0) {
    return {SizeShape::kRound, first, second};
}

SizeTriple rectangular(std::uint16_t width, std::uint16_t height) {
    return {SizeShape::kRectangular, width, height};
}

class Ser : public testing::Test {
    MinimalProject project_;
};

TEST_F(Ser, ListsTheSystemsByDiscipline) {
    EXPECT_EQ(ser_systemCount(Discipline::kAll), 11);
    EXPECT_EQ(ser_systemAt(Discipline::kHeating, 2)->code, "HRC");
    // Positions count from 0 within the discipline, so null at 3 ends the list of heating systems.
    EXPECT_EQ(ser_systemAt(Discipline::kHeating, 3), nullptr);
    EXPECT_EQ(ser_defaultSystem(kDuct)->id, 1);
    EXPECT_EQ(ser_defaultSystem(kPipe)->id, 11);
    EXPECT_EQ(ser_serieIndexOfSystem(21), 1);
    EXPECT_EQ(ser_systemType(99), -1);

    // Without an open catalogue the lookups must answer with nothing instead of failing.
    Catalogue::close();
    EXPECT_EQ(ser_systemCount(Discipline::kAll), 0);
    EXPECT_EQ(ser_drawingDefaults(), nullptr);
}

TEST_F(Ser, DomesticWaterHasAColourForEachOfItsLines) {
    // Type 132 is type 32 with the offset of 100 and takes the same line and colour.
    for (const auto& [type, colour] : {std::pair(30, 5), {31, 1}, {32, 6}, {132, 6}}) {
        EXPECT_EQ(ser_findSystem(21)->colours[systemLineIndexOf(type)], colour);
        EXPECT_EQ(ser_baseSystemType(type), SystemType::kColdWater);
    }
}

TEST_F(Ser, TypesAndTheirNamesLeadToEachOther) {
    EXPECT_EQ(syli_typeID_to_szID_COM(1, 2), "OUTDOOR_AIR");
    // The offset does not survive the round trip: 121 goes out and 21 comes back.
    EXPECT_EQ(syli_typeID_from_szID(syli_typeID_to_szID_COM(121, 0)), 21);
    EXPECT_EQ(syli_typeID_from_szID("STEAM"), -1);
}

TEST_F(Ser, PowerIsCarriedBetweenTheTwoTemperatures) {
    EXPECT_NEAR(vyl_qvcalc_part_power(11, 0.01).value(), 1252.3, 0.1);
    EXPECT_GT(vyl_qvcalc_part_power(12, 0.01).value(), 0);
    // A system to which no power applies gives no value, which is different from a power of 0.
    EXPECT_EQ(vyl_qvcalc_part_power(1, 0.01), std::nullopt);
}

TEST_F(Ser, ASizeOutsideTheSeriesTakesTheNextLargerRowElseTheLast) {
    EXPECT_EQ(ser_innerDiameter(kPipe, "STEEL", 25), 27.3);
    // 26 is not in the series and takes the next larger row, while 25 above matches its own.
    // Beyond the end the last row, 100, is used.
    EXPECT_EQ(ser_outerDiameter(kPipe, "STEEL", 26), 42.4);
    EXPECT_EQ(ser_nominalSize(kPipe, "STEEL", 70000), 100);
    // SPIRO is a duct series, so asking for it among the pipes finds nothing.
    EXPECT_EQ(ser_nominalSize(kPipe, "SPIRO", 100), 0);
    // A size of 350 x 500 fits into 600 x 400 only when turned to 500 x 350.
    EXPECT_EQ(ser_findSerie(kDuct, "RECT")->sizeRow(rectangular(350, 500)).size,
              rectangular(600, 400));
    EXPECT_EQ(vyl_serie_get_min_len(kDuct, "SPIRO", circular(250), 0), 100);
    EXPECT_EQ(vyl_serie_get_min_len(kSewer, "PP", circular(110), 1), 20);
}

TEST_F(Ser, CompletesARoundSize) {
    EXPECT_EQ(ser_completeSize(kDuct, "SPIRO", circular(210)), circular(210, 210));
    EXPECT_EQ(ser_completeSize(kPipe, "STEEL", circular(20)), circular(20, 27));
    EXPECT_EQ(ser_completeSize(kPipe, "STEEL", circular(20, 30)), circular(20, 30));
    // Beyond the last row, and for an unknown series, the second diameter repeats the first.
    // Unlike the size lookups, this does not fall back to the last row. A second diameter that was
    // given, as the 30 above, is kept.
    EXPECT_EQ(ser_completeSize(kPipe, "STEEL", circular(150)), circular(150, 150));
    EXPECT_EQ(ser_completeSize(kPipe, "GLASS", circular(20)), circular(20, 20));
}

TEST_F(Ser, SeriesNameTheirRunsAndFittings) {
    EXPECT_EQ(ser_fittingText(kDuct, "SPIRO", 'E'), u"Bend, Spiral duct");
    EXPECT_EQ(ser_fittingText(kDuct, "SPIRO", 'K'), u"Spiral duct");
    EXPECT_EQ(ser_serieId(kDuct, "GLASS"), std::nullopt);
    EXPECT_EQ(ser_continuousFlag(kDuct, "FLEX"), 1);
    EXPECT_EQ(ser_continuousFlag(kDuct, "SPIRO"), 0);
}

TEST_F(Ser, InsulationThicknessFollowsTheSize) {
    const SerieKey wool = ser_insulationKey(kDuct, 1, circular(200, 200));
    // 400 x 600 gets the same 50 as 600 x 400, since the sides may be turned. 500 x 500 does not
    // fit into 600 x 400 either way and takes 100.
    const std::pair<SizeTriple, int> cases[] = {
        {circular(200), 50},         {circular(250), 50},         {circular(400), 100},
        {circular(2000), 100},       {rectangular(600, 400), 50}, {rectangular(400, 600), 50},
        {rectangular(500, 500), 100}};
    for (const auto& [size, thickness] : cases) {
        // The unary plus makes a plain value, so the macro is not handed a reference to the member
        // itself.
        EXPECT_EQ(+ser_completeInsulationKey(kDuct, size, wool).thickness, thickness);
    }
    EXPECT_EQ(wool.id.str(), "1");
    EXPECT_EQ(ser_insulationProductText(kDuct, wool), u"Mineral wool 50");
    EXPECT_EQ(zpinsu_find_STB(kDuct, wool)->linetype, u"DASHED");
}

TEST_F(Ser, NoInsulationWithoutThicknessOrForAnotherKind) {
    SerieKey wool = ser_insulationKey(kDuct, 1, circular(200));
    EXPECT_EQ(ser_insulationName(kPipe, wool), std::nullopt);
    // A key that does not belong to the kind comes back with an empty id, so it cannot pass for a
    // valid one.
    EXPECT_TRUE(ser_completeInsulationKey(kPipe, circular(20), wool).id.empty());

    // The id is still set here, but a thickness of 0 alone means no insulation.
    wool.thickness = 0;
    EXPECT_FALSE(zpinsu_find_STB(kDuct, wool));
}

TEST_F(Ser, EveryClassCodeThatCanBeAskedHasALayer) {
    vyllayerinfotype layer;
    for (const char code :
         std::string_view("DBFLMNQSHIG/Y+derzvftgabcjhiwkulmopq!#s%^$-12.y5309x")) {
        ASSERT_EQ(ser_layerOfClass(code, 0, 0, layer), 0) << code;
        const bool takesColourAsItStands =
            std::string_view("y5309x").find(code) != std::string::npos;
        EXPECT_EQ(+layer.colour, takesColourAsItStands ? 7 : 300) << code;
    }
    // `layer` is reused from the loop, so this also shows that a failed call leaves no name from
    // an earlier one.
    EXPECT_EQ(ser_layerOfClass('~', 0, 0, layer), -1);
    EXPECT_TRUE(layer.layerName.empty());
}

TEST_F(Ser, LayerNamesTakeSystemAndStatusButLeaveTheVoidOwner) {
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        content.systems[0].name = "Supply 1/2";
        // The lone brace at the end opens no field and must come through as plain text.
        content.layers[0].name = content.layerRules[0].layer = "{SN}-{ST}{VV}{";
    }));
    dwptype part;
    part.systemId = 1;
    part.statusId = 3;
    vyllayerinfotype layer;

    ASSERT_EQ(ser_layerOfPart('D', part, layer), 0);

    // The slash in the system name becomes an underscore, and {VV} stays for a later step to fill
    // in. In the insulation layer below, {VV} is dropped and _INS added.
    EXPECT_EQ(layer.layerName.str(), u"Supply 1_2-DEMO{VV}{");
    EXPECT_EQ(layer.layerName4.str(), u"Supply 1_2-DEMO{_INS");
}

TEST_F(Ser, LeadsFromAClassNameToAProduct) {
    const astr classId = zpkb_zpkclassfromclearname(u"Air terminals");
    const int index = ser_productClassNumber(classId);
    const ProductListEntry entry =
        ser_productListEntry(index, zppg_find_index_nmb(index, u"AT1", "ATD-R")).value();
    ZpkProductQuery query;

    ASSERT_TRUE(query.open(ser_productTableKey(classId, entry.familyKey.str())));

    // Rows count from 0, so this is the second product, and the row at count() is already past the
    // end.
    EXPECT_EQ(query.row(1)->productKey.str(), "ATD-R-125");
    EXPECT_EQ(query.row(1)->shape[6], 125);
    EXPECT_FALSE(query.row(query.count()));
    EXPECT_EQ(sym2D_getGmmodelFromZPK(entry.symbolName.str())->length, 140);
    // Opening again with a key that has no table must fail, even though the query was open before.
    EXPECT_FALSE(query.open(ser_productTableKey(classId, "RVK")));
}

TEST_F(Ser, FindsAProductOnlyUnderItsUserCode) {
    EXPECT_EQ(ser_composeProductCode(11, "RVK-20", u"RV1"), "RVK");
    // The user code has to match the product, otherwise the composed code is empty.
    EXPECT_EQ(ser_composeProductCode(11, "RVK-20", u"RA1"), "");
    EXPECT_EQ(ser_findProduct(11, "HVR", u"RV1", "RVK-20")->size, circular(20, 27));
    EXPECT_FALSE(ser_findProduct(11, "ATD", u"RV1", "RVK-20"));
    EXPECT_LT(zppg_find_index_nmb(11, u"RA1", "RVK"), 0);
    // The list entry is looked up less strictly: with an unknown user code the entry of the family
    // is still found, and it brings its own code RV1.
    EXPECT_EQ(ser_findProductListEntry(11, "RVK", u"OLD")->userCode.str(), u"RV1");
}

TEST_F(Ser, DeletesTheCurrentDrawingFromTheFile) {
    Catalogue& catalogue = Catalogue::current();
    catalogue.change([](CatalogueContent& content) {
        content.drawings.push_back({4, 1, "a.dwg"});
    });
    catalogue.setCurrentDrawing(4);

    EXPECT_TRUE(ser_deleteDrawing(ser_currentDrawingId()));

    // The project file is read afresh, which shows that the deletion was saved and not just made
    // in memory.
    EXPECT_EQ(Catalogue::read(catalogue.projectFile())->drawing(4), nullptr);
    EXPECT_FALSE(ser_deleteDrawing(ser_currentDrawingId()));
}

TEST(DimensionFormats, OnlyTheFirstFieldCounts) {
    EXPECT_TRUE(ser_isFlowBalanceFormat(u"{Q8};{SY}") && ser_isCubicMetresPerHourFormat(u"{Q8}"));
    // A semicolon ends the first field, so neither the {Q1} nor the slash behind it counts.
    EXPECT_FALSE(ser_isFlowBalanceFormat(u"{SY};{Q1}") || ser_isSlashFormat(u"{Q1};a/b"));
    EXPECT_TRUE(ser_isSignedFormat(u"+{Q1}"));
    EXPECT_FALSE(ser_isSignedFormat(u"{Q1}+"));
}

TEST(Zpk, JudgesSizes) {
    EXPECT_TRUE(zpk_isRound(circular(0)) && zpk_isRectangular(rectangular(0, 0)));
    // One side of 0 next to a real one is no rectangle, while 0 x 0 above still is.
    EXPECT_FALSE(zpk_isRectangular(rectangular(200, 0)) || zpk_isRound(rectangular(200, 200)));
    // Comparing looks at the numbers and not at the shape; the first number decides before the
    // second.
    EXPECT_EQ(zpk_compareSizes(circular(200, 200), rectangular(200, 200)), 0);
    EXPECT_EQ(zpk_compareSizes(rectangular(300, 200), rectangular(200, 300)), 1);
    EXPECT_EQ(zpk_turnedQuarter(rectangular(300, 200)), rectangular(200, 300));
    // The two numbers of a round size are diameters, not sides, so a quarter turn leaves them in
    // place.
    EXPECT_EQ(zpk_turnedQuarter(circular(15, 21)), circular(15, 21));
}

}  // namespace
