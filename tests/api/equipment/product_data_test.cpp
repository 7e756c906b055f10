/*
 * Sends requests that add, modify and delete product entries and duct series, and checks the
 * outcome from a second side: queries, drawn parts, the loaded catalogue or the files on disk. The
 * products come from a source named in the request, either a file or a numbered buffer that has to
 * be filled beforehand. The current drawing decides which project is changed, so tests with two
 * drawings depend on the order of opening, connecting and activating them.
 */
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/ser/product_database.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "tests/api/equipment/equipment_fixture.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_process.h"

using testing::ElementsAre;

namespace {

class ProductData : public EquipmentFixture {
protected:
    // Members are initialised before this body runs, so source is already read although it is
    // declared further down. GoogleTest builds a new fixture for each test, so a test may
    // overwrite the file without disturbing the next one.
    ProductData() { win::writeFile("C:\\extra.zpk", source); }

    static Answer manage(const std::string& function, const Xml& content) {
        return tryManageProducts(
            element("ManageProductData", element("Function/Name", function) + content));
    }
    // Class, user code and family together form the key of an entry. In an add the user code is
    // the one the entry gets in the project: AT3 is added below from a project that holds the
    // family under AT2.
    static Xml entry(const std::string& userCode, const std::string& family) {
        return element("ZPKClass/ID", "ATD") + element("UserCode", userCode) +
               element("ProductFamilyKey", family);
    }
    static Xml serie(const std::string& number) {
        return element("ZPKClass/Name", "Duct series") + element("Serie/ID", number);
    }
    // A file that can't be read stays in the list as an empty optional, so comparing two results
    // also notices a file that appears or vanishes.
    static std::vector<std::optional<std::string>> filesOf(const std::string& stem) {
        return {win::readFile(stem + ".epj"), win::readFile(stem + ".lin"),
                win::readFile(stem + ".zpk")};
    }
    static std::vector<std::string> symbols() {
        std::vector<std::string> names;
        for (const SymbolRow& symbol : Catalogue::current().content().symbols) {
            names.push_back(symbol.name);
        }
        return names;
    }

    const std::string source = readWholeFile(sourceFolder() / "examples/extra.zpk");
    const Xml fromFile = element("ZPK/Filename", "C:\\extra.zpk");
    const Xml square = entry("AT2", "ATD-S");
    // Has no index of its own, so that callers can append one or count the whole list. Index 0 is
    // the project's own AT1, and an entry added by a test follows at index 1.
    const std::string terminals = "/project/zpkclass[Air terminals]/part";
};

TEST_F(ProductData, AddedProductIsListedPlacedModifiedAndDeletedByANewProcess) {
    ASSERT_EQ(manage("add", fromFile + square + element("ProductKey", "ATD-S-200") +
                                element("NationalCode", "T-7"))
                  .code,
              0);
    // The source holds two products of this family, but naming a product key brings only that one.
    EXPECT_EQ(get(kNoPart, "count(" + terminals + "[1]/size)"), "1");
    fillBuffer(4, source);
    // The same entry key with another product key extends the existing entry: its sizes go from 1
    // to 2 and no second entry is needed. The source is now buffer 4, and the element name is
    // spelled Productkey on purpose of covering a different letter case.
    ASSERT_EQ(manage("AddWithDialog",
                     element("ZPK/binvar", "4") + square + element("Productkey", "ATD-S-250"))
                  .code,
              0);
    EXPECT_EQ(get(kNoPart, "count(" + terminals + "[1]/size)"), "2");

    // The second process can only know what has been written to disk, so saving has to come before
    // the script that opens the drawing.
    saveAndRestart();
    const TemporaryFolder folder;
    const HostRun other = runHostScript(
        "LOAD ZovazArorere17.arx\nLOAD ZirnConnect.arx\nOPEN " + *win::nativePath(kDrawing) +
            "\nITAV ITAVGetPartAtt 0 \"" + terminals + "[1]/size[1]/productkey\"\n",
        folder.path());
    EXPECT_THAT(other.output, testing::HasSubstr("ITAVGetPartAtt 0 ATD-S-250"));

    const Handle placed =
        create(part({PartType::kSupplyAirDevice}, wcs("Position", high(2000, 5000)),
                    product("ATD", "AT2", "ATD-S", "ATD-S-200")));
    // The port lies 300 to the left of the requested position: 2000 - 300 = 1700.
    EXPECT_EQ(get(placed, "/part/connection[0]/position/wcs"),
              "1700.000000 5000.000000 2500.000000");
    EXPECT_FALSE(
        openForRead<ZIRNPathwayObject>(id(placed))->variables().exists(Var::kSymbolLength));

    ASSERT_EQ(manage("modify", square + element("PV1", "White")).code, 0);
    // Only pv1 was in the modify request. The national code given with the first add and the name
    // from the source have to survive it.
    expectReadings(kNoPart,
                   {{"pv1", "White"},
                    {"nationalcode", "T-7"},
                    {"name", "Square air terminal"},
                    {"deviceid/formatid", "0"}},
                   terminals + "[1]/");
    ASSERT_EQ(manage("delete", square).code, 0);
    EXPECT_EQ(get(kNoPart, "count(" + terminals + ")"), "1");
    // A second delete finds nothing, and the answer spells out the key it looked for.
    EXPECT_EQ(manage("delete", square).parameter, "class=ATD, usercode=AT2, productkey=ATD-S");
}

TEST_F(ProductData, SymbolOfTheRequestGoesWithItsEntry) {
    fillBuffer(0, lineRecords(50));
    const Xml symbol =
        element("symbol", element("source/gm_model/binvar", "0") + element("Length", "600") +
                              element("ScalingMethod", "ScaleByX"));
    ASSERT_EQ(manage("add", fromFile + square + symbol).code, 0);
    // Sends the same symbol again for the same entry. The catalogue must still hold two symbols
    // afterwards, TERMINAL and the one from the request, and not a third.
    ASSERT_EQ(manage("add", fromFile + square + symbol + element("Serie/ID", "SPIRO")).code, 0);

    const Handle placed = create(part({PartType::kSupplyAirDevice}, wcs("Position", high(0, 0)),
                                      product("ATD", "AT2", "ATD-S", "ATD-S-250")));
    // The symbol is scaled along x to the requested Length, so its line ends at 600.
    EXPECT_THAT(recordEntity(id(placed)), testing::Contains(DrawsLine(high(0, 0), high(600, 0))));
    EXPECT_THAT(symbols(), testing::SizeIs(2));
    ASSERT_EQ(manage("delete", square).code, 0);
    ASSERT_EQ(manage("delete", entry("AT1", "ATD-R")).code, 0);
    // Deleting the entries removes the symbol that came with the request, while TERMINAL stays
    // although both entries are gone.
    EXPECT_THAT(symbols(), ElementsAre("TERMINAL"));

    // Without one in the request, the entry gets the source's.
    win::writeFile("C:\\extra.zpk", readWholeFile(binaryFolder() / "catalogue/minimal.zpk"));
    ASSERT_EQ(manage("add", fromFile + entry("AT3", "ATD-R")).code, 0);
    EXPECT_EQ(Catalogue::current().listEntry(1, "AT3", "ATD-R")->symbol, "TERMINAL");
    // AT1 and AT2 have been deleted, so the new AT3 is now at index 0.
    EXPECT_EQ(get(kNoPart, terminals + "[0]/manufacturer"), "Generic");
}

TEST_F(ProductData, AFamilyThatIsSizedAsAWholeComesWithAllItsProducts) {
    std::string whole = source;
    const std::string name = "Square air terminal|";
    // Overwrites the single character after the name's separator, which is the start of the next
    // field. The search text must therefore occur in the source exactly as written, separator
    // included.
    whole.replace(whole.find(name) + name.size(), 1, "0");
    fillBuffer(0, whole);

    ASSERT_EQ(
        manage("add", element("ZPK/binvar", "0") + square + element("ProductKey", "ATD-S-200"))
            .code,
        0);

    // The request names one product key, yet both products arrive. With the unchanged source the
    // same key brings one, as the first test shows.
    EXPECT_EQ(get(kNoPart, "count(" + terminals + "[1]/size)"), "2");
}

TEST_F(ProductData, SymbolFromAnotherProjectReplacesNoneOfThisOne) {
    const auto addWithSymbol = [&](const std::string& length) {
        const Xml symbol = element("source/gm_model/binvar", "0") + element("Length", length) +
                           element("ScalingMethod", "ScaleByX");
        return manage("add", fromFile + square + element("symbol", symbol)).code;
    };
    fillBuffer(0, lineRecords(50));
    ASSERT_EQ(addWithSymbol("600"), 0);
    run("NEW");
    // From here on requests go to the school project. The office project keeps its symbol of
    // length 600 on disk, where the add below reads it.
    connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");
    ASSERT_EQ(addWithSymbol("300"), 0);

    const Xml fromOffice = element("ZPK/Filename", "C:\\p\\office.zpk");
    // Brings the family in under a new user code, together with the office symbol. AT2 here
    // already has a symbol made by the same kind of request, so the two must be kept apart.
    ASSERT_EQ(manage("add", fromOffice + entry("AT3", "ATD-S")).code, 0);

    // Both lengths are checked after the last add: 300 shows that the school's symbol was not
    // overwritten, 600 that the office's was not swapped for it.
    for (const auto& [userCode, length] : {std::pair("AT2", 300), std::pair("AT3", 600)}) {
        const Handle placed = create(part({PartType::kSupplyAirDevice}, wcs("Position", high(0, 0)),
                                          product("ATD", userCode, "ATD-S", "ATD-S-250")));
        EXPECT_THAT(recordEntity(id(placed)),
                    testing::Contains(DrawsLine(high(0, 0), high(length, 0))));
    }
}

TEST_F(ProductData, FullListTakesNoMore) {
    ASSERT_TRUE(ProductDatabase::change([](ProductDatabase& project) {
        ProductListRow copy = *project.findEntry(1, "AT1", "ATD-R");
        // Adds 498 copies, numbered 2 to 499, each with its own user code to keep the keys
        // distinct. With AT1 that makes 499 entries, so the next add fills place 500 and the one
        // after it is refused.
        for (int number = 2; number < 500; ++number) {
            copy.userCode = std::to_string(number);
            project.addEntry(1, copy);
        }
    }));

    EXPECT_EQ(manage("add", fromFile + square).code, 0);
    EXPECT_EQ(manage("add", fromFile + entry("AT3", "ATD-S")).code, -1070);
}

TEST_F(ProductData, SerieArrivesUnderTheFirstFreeNumber) {
    ASSERT_EQ(manage("add", fromFile + serie("12")).code, 0);
    // The series was number 12 in its source but is used here as 000001, the number it received in
    // the project.
    const Xml stainless = inSystem(1) + element("Serie/ID", "000001") + element("Shape/ID", "0") +
                          element("Diameter", "200");
    const Handle first = create(duct(stainless, at(high(0, 7000)), at(high(3000, 7000))));
    create(duct(stainless, to(endOf(first)), at(high(3000, 9000))));
    // The second duct turns off at a right angle, so the first one gives up 300 of its 3000 for
    // the bend and ends at 2700.
    EXPECT_THAT(id(first), RunsBetween(high(0, 7000), high(2700, 7000)));

    ASSERT_EQ(manage("add", fromFile + serie("000012")).code, 0);
    ASSERT_EQ(manage("delete", serie("1")).code, 0);
    // Number 1 was still taken when the series was added again, so it became 000002, and it keeps
    // that number after 000001 is deleted. The requests also show that 12 and 000012, or 1 and
    // 000001, are the same number.
    EXPECT_EQ(get(kNoPart, "/project/ductwork/ductserie[3]/id"), "000002");
}

TEST_F(ProductData, RefusedRequestLeavesTheFilesAsTheyWere) {
    win::writeFile("C:\\cut.zpk", source.substr(0, source.size() / 2));
    // Buffer 0 has a stray character after its records and buffer 1 has not. The symbol request
    // with buffer 1 is thus refused for what it leaves out, with -1009 instead of -1048.
    fillBuffer(0, lineRecords(50) + 'x');
    fillBuffer(1, lineRecords(50));
    const struct {
        std::string function;
        Xml content;
        int code;
    } cases[] = {
        {"add", fromFile + entry("AT1", "ATD-R"), -1067},
        {"add", fromFile + square + element("ProductKey", "ATD-S-999"), -1067},
        {"add", fromFile + square + element("DeviceID/FormatID", "9"), -1067},
        {"add", fromFile + serie("13"), -1067},
        {"delete", serie("SPIRO"), -1067},
        {"add", square, -1062},
        {"add", element("ZPK", element("Filename", "a") + element("binvar", "0")) + square, -1062},
        {"add", element("ZPK/Filename", "C:\\cut.zpk") + square, -1064},
        {"add", element("ZPK/Filename", "C:\\missing.zpk") + square, -1064},
        {"add", element("ZPK/binvar", "5") + square, -1063},
        {"add", fromFile + entry("", "ATD-S"), -1009},
        {"add", fromFile + entry("1234567890123", "ATD-S"), -1046},
        {"add", fromFile + square + element("symbol/source/gm_model/binvar", "0"), -1048},
        {"add", fromFile + square + element("symbol/source/gm_model/binvar", "1"), -1009},
        {"add", fromFile + square + element("symbol/ScalingMethod", "sideways"), -1048},
        {"add", fromFile + square + element("Colour", "red"), -1005},
        {"modify", entry("AT1", "ATD-R") + element("PV1", std::string(32, 'x')), -1046},
        {"modify", square, -1065},
        {"copy", square, -1048},
    };
    // Taken once, before the first case, and compared after the last, so a change by any one of
    // them shows up, though not which one made it.
    const auto before = filesOf("C:\\p\\office");
    for (const auto& each : cases) {
        EXPECT_EQ(manage(each.function, each.content).code, each.code) << each.content;
    }
    EXPECT_EQ(filesOf("C:\\p\\office"), before);
    EXPECT_EQ(get(kNoPart, terminals + "[0]/usercode"), "AT1");
}

TEST_F(ProductData, OnlyTheCurrentDrawingsProjectChanges) {
    AcApDocument* office = curDoc();
    run("NEW");
    // The new drawing has no project until connect is called, so the add has nothing to change.
    EXPECT_EQ(manage("add", fromFile + square).code, -1044);
    connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");
    const auto school = filesOf("C:\\q\\school");

    // The school drawing was connected last and is current. Without this switch the add would go
    // to its project.
    acDocManager()->activateDocument(office);
    ASSERT_EQ(manage("add", fromFile + square).code, 0);

    EXPECT_EQ(filesOf("C:\\q\\school"), school);
    // No save is requested in between: the add itself has to write the project's file.
    EXPECT_THAT(*win::readFile("C:\\p\\office.zpk"), testing::HasSubstr("AT2|ATD-S"));
}

}  // namespace
