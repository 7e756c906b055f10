/*
 * Reads and writes attributes of drawing objects by path, such as /part/diameter, and compares the
 * text or error code that comes back. Zero stands for success, and a negative code tells why a
 * call was refused. The last error keeps the details of the latest failure, so it is checked right
 * after the call that caused it. Most tests build a few parts, then go through get, set and
 * expectReadings. Values that an ordinary write refuses, such as a position, go through `force`,
 * which uses the access context directly.
 */
#include "annotations/dim_line/property_line.h"
#include "annotations/labels/label_data.h"
#include "annotations/void_provision/void_provision.h"
#include "api/attributes/attribute_context.h"
#include "api/electrical_api.h"
#include "drawing/appending.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "tests/api/attributes/call_fixture.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"

using testing::HasSubstr;

namespace {

// Every test gets a new fixture and so a new duct; changes made to it do not reach the next test.
class Attributes : public InterfaceCall {
protected:
    /// As a creation request writes.
    static std::int32_t force(AcDbObjectId part, std::u16string_view path,
                              std::u16string_view value) {
        // Clears what an earlier call reported, so that a later look at the last error concerns
        // this write.
        clearLastError();
        AttributeAccessContext context;
        context.openById(part, AcDb::kForWrite);
        context.setPath(path);
        context.setValue(value);
        // The flag opens attributes that an ordinary write treats as read-only. A position is
        // refused with -1028 without it and accepted with it, while ATT_QV_SIZING_LS stays refused
        // either way.
        return context.setAttribute(true);
    }

    // Appends an entity just as its constructor leaves it, without the values a command would fill
    // in.
    template <class Entity>
    static AcDbObjectId add() {
        AcDbObjectId id;
        requireOk(appendToModelSpace(id, acdbNewObject<Entity>().get()));
        return id;
    }

    // A round duct of 250 along the X axis. Its length is not a whole number, so readings show
    // whether decimals are kept.
    const AcDbObjectId duct = network::run({0, 0, 2500}, {2137.5, 0, 2500});
};

// Tries every path on every kind of object, including a plain line and a null id. The codes are
// not looked at; what is required is that nothing throws.
TEST_F(Attributes, EveryPathResolvesAndNoneFaultsOnAnyClass) {
    const AcDbObjectId parts[] = {
        duct,
        network::cap(duct, {0, 0, 2500}),
        network::terminal({0, 5000, 0}),
        network::damper({0, 6000, 0}),
        network::box({0, 8000, 0}, 600, 400, 300),
        network::accessory(duct, {1000, 0, 2500}),
        add<AcDbLine>(),
        {},
    };
    // A path added to the table or removed from it has to be counted here.
    EXPECT_EQ(attributePathTable().size(), 457U);
    AttributeAccessContext context;
    for (const AttributePathRow& row : attributePathTable()) {
        ustr path = narrowToUstr(row.path);
        // Fills each empty index with 0, so "/part/connection[]/connectedto" becomes
        // "/part/connection[0]/connectedto". The loop ends when no empty pair of brackets is left.
        for (std::size_t at; (at = path.find(u"[]")) != path.npos;) {
            path.insert(at + 1, u"0");
        }
        // The path is set once and stays in the context while one part after another is opened.
        context.setPath(path);
        EXPECT_EQ(context.id(), row.id) << row.path;
        for (const AcDbObjectId part : parts) {
            context.openByHandle(api::handleTextOfId(part), AcDb::kForWrite);
            EXPECT_NO_THROW(context.getAttribute()) << row.path;
            EXPECT_NO_THROW(context.setAttribute()) << row.path;
        }
    }
}

// An empty index, an unclosed bracket and an unknown name each have a code of their own. The first
// reading shows that upper and lower case make no difference.
TEST_F(Attributes, APathThatNamesNothingTellsWhy) {
    expectReadings(duct, {{"/Part/System/ID", "1"},
                          {"/part/connection[]/connectedto", "error -1001"},
                          {"/part/connection[1/connectedto", "error -1002"},
                          {"/part/uservar3", "error -1005"},
                          {"/part/connection[0]/position/ecs", "error -1005"},
                          {"ATT_NOTHING", "error -1005"},
                          {"/Part/Nonsense[7]", "error -1003"}});
    // The message gives the path in its table form, in lower case and with the index taken out. It
    // belongs to the last reading above, so that one must stay last.
    EXPECT_THAT(lastError(), HasSubstr("<Param>/part/nonsense[]</Param>"));
    // Null arguments are answered with a code instead of being followed, and a handle that cannot
    // be read is refused although there is nowhere to put a result.
    EXPECT_EQ(ITAVGetPartAtt(nullptr, nullptr, nullptr, nullptr), -1003);
    EXPECT_EQ(
        ITAVGetPartAttPoint(u"no handle", u"/part/length", nullptr, nullptr, nullptr, nullptr),
        -1004);
}

TEST_F(Attributes, ADuctTellsWhatItIs) {
    // The duct has two ports, so index 2 is already out of range. Index 4294967296 is 2 to the
    // power of 32 and would become port 0 if it were cut to 32 bits. Without an index the first
    // port answers, and its direction points out of the duct.
    expectReadings(duct, {{"/part/class/name", "ZIRNPathwaySegment"},
                          {"/part/class/id", "2406"},
                          {"/part/type/id", "68"},
                          {"/part/type/name", "Duct"},
                          {"/part/serie/id", "SPIRO"},
                          {"/part/system/name", "Supply air"},
                          {"/part/system/usercode", "SUP"},
                          {"/part/system/type/name", "SUPPLY_AIR"},
                          {"/part/shape/name", "Circular"},
                          {"/part/diameter", "250"},
                          {"/part/width", "error -1036"},
                          {"/part/length", "2137.500000"},
                          {"/part/endpoint/wcs", "2137.500000 0.000000 2500.000000"},
                          {"count(/part/connection)", "2"},
                          {"/part/connection/direction/wcs", "-1.000000 0.000000 0.000000"},
                          {"/part/connection[1]/connectedto", "0"},
                          {"/part/connection[1]/reduction/width", "error -1052"},
                          {"/part/connection[2]/connectedto", "error -1006"},
                          {"/part/connection[4294967296]/connectedto", "error -1006"},
                          {"/part/status/id", "error -1005"},
                          {"/part/collarlength", "error -1004"}});
    // The refused attribute belongs to devices. The message names the duct and the class that
    // would have been needed, and it comes from the last reading above.
    EXPECT_THAT(lastError(), HasSubstr("<ObjectsInvolved>" + handleOf(duct) +
                                       " </ObjectsInvolved><Param>ZIRNPathwayDevice</Param>"));
    EXPECT_EQ(get(duct, "/part/uniqueid").size(), 40U);

    // Sets the flow on the object itself and reads it through the attribute, so both must mean the
    // same value.
    openForWrite<ZIRNPathwayObject>(duct)->setSizingFlow(42);
    EXPECT_THAT(get(duct, "ATT_QV_SIZING_LS"), testing::StartsWith("42"));
}

// Takes one part of each shape or kind and reads the sizes that make sense for it. Nominal and
// inner size differ, as 15 and 16.1 do for the steel pipe, and a rectangular duct has no nominal
// size to give.
TEST_F(Attributes, SizesOfOtherParts) {
    expectReadings(network::run({0, 100, 700}, {900, 100, 700}, network::steelPipe(15)),
                   {{"/part/dn", "15"},
                    {"/part/diameter/inner", "16.100000"},
                    {"/part/system/type/id", "20"}});
    expectReadings(network::run({0, 2000, 0}, {900, 2000, 0}, network::rectangular(600, 300)),
                   {{"/part/width", "600"},
                    {"/part/shape/name", "Rectangular"},
                    {"/part/connection[1]/ductsize/height", "300"},
                    {"/part/dn", "error -1037"}});
    expectReadings(network::run({0, 4000, 0}, {900, 4000, 0}, network::spiro(250).insulated()),
                   {{"/part/insulation/thickness", "50"},
                    {"/part/insulation/serie/name", "Mineral wool"},
                    {"/part/insulation/serie/usercode", "MW"},
                    {"/part/insulation/serie/nationalcode", "I-100"},
                    {"/part/insulation/serie/material", "Stone wool"}});
    expectReadings(network::box({0, 8000, 0}, 600, 400, 300),
                   {{"/part/length", "600.000000"}, {"/part/height", "300.000000"}});
    expectReadings(network::damper({0, 6000, 0}),
                   {{"/part/length", "200.000000"}, {"/part/zpkclass/id", "DMP"}});
    // A cap answers one attribute with -1 and refuses the direction, although it is a part like
    // the others.
    expectReadings(network::cap(duct, {0, 0, 2500}), {{"/part/bend/rdcoefficient", "-1.000000"},
                                                      {"/part/direction/wcs", "error -1004"}});
}

TEST_F(Attributes, PortsNameTheirNeighbours) {
    const AcDbObjectId radiator = network::radiator({2000, 100, 500});
    // Both pipes are drawn towards the radiator, so they end at X = 2300, where its ports are.
    const AcDbObjectId flow =
        network::run({6000, 100, 700}, {2300, 100, 700}, network::steelPipe(15));
    const AcDbObjectId back =
        network::run({6000, 100, 300}, {2300, 100, 300},
                     network::steelPipe(15).ofType(SystemType::kHeatingReturn));
    network::linkToDevice(radiator, flow);
    network::linkToDevice(radiator, back);
    // Port 0 must name the flow pipe and port 1 the return pipe. The position of port 1 is where
    // the return pipe ends.
    expectReadings(radiator,
                   {{"/part/type/id", "114"},
                    {"count(/part/connection)", "2"},
                    {"/part/connection[0]/connectedto", handleOf(flow)},
                    {"/part/connection[1]/connectedto", handleOf(back)},
                    {"/part/connection[1]/position/wcs", "2300.000000 100.000000 300.000000"}});

    // The terminal measures 160 and the duct 250, so the port reports a reduction and gives the
    // duct's diameter as its other side.
    expectReadings(network::terminalOn(duct, {2137.5, 0, 2500}, 160),
                   {{"/part/productkey", "ATD-R-160"},
                    {"/part/connection[0]/connectedto", handleOf(duct)},
                    {"/part/connection[0]/ductsize/diameter", "160"},
                    {"/part/connection[0]/reduction/exists", "1"},
                    {"/part/connection[0]/reduction/diameter", "250"}});
    EXPECT_EQ(get(network::accessory(duct, {500, 0, 2500}), "/part/owner"), handleOf(duct));
}

// Dimension lines have class numbers of their own, while a void is named as a plain entity. A null
// id yields an empty class name and not an error.
TEST_F(Attributes, EntitiesThatAreNoParts) {
    EXPECT_EQ(get(add<ZIRNDimLine>(), "/part/class/id"), "2601");
    EXPECT_EQ(get(add<ZIRNPropertyLine>(), "/part/class/id"), "2602");
    expectReadings(add<ZIRNVoidProvision>(), {{"/part/class/name", "AcDbEntity"},
                                              {"/part/type/id", "error -1005"},
                                              {"/part/custom/Room", "error -1004"}});
    EXPECT_EQ(get({}, "/part/class/name"), "");

    // A line that carries label data can hold a status like a part, so the data has to be written
    // first.
    const AcDbObjectId line = add<AcDbLine>();
    CQmLabeledObject label;
    label.systemId = 1;
    label.systemTypeId = 0;
    ASSERT_TRUE(writeLabelDataById(line, label));
    EXPECT_EQ(set(line, "/part/status/id", "2"), 0);
    EXPECT_EQ(get(line, "/part/status/name"), "Existing");

    // Once the line is erased, reading and writing are both refused, each with its own code.
    openForWrite(line)->erase();
    EXPECT_EQ(get(line, "/part/class/name"), "error -1101");
    EXPECT_EQ(set(line, "/part/status/id", "1"), -1020);
}

// Each value is written, saved and read back in a restarted host from the same table. The texts of
// 799 and 31 characters are the longest accepted; one more is refused in
// AWriteThatIsRefusedChangesNoByte.
TEST_F(Attributes, WhatIsWrittenComesBackFromTheFile) {
    const AcDbObjectId terminal = network::terminal({0, 5000, 0});
    const std::initializer_list<Reading> values = {
        {"/part/description", "Büro Ω"},
        {"/part/uservar1", "one"},
        {"/part/uservar2", std::string(799, 'x')},
        {"/part/custom/Room", "A"},
        {"/part/ifcpropertyset/Room", "B"},
        {"/part/productcode", "Shown"},
        {"/part/nationalcode", std::string(31, 'n')},
        {"/part/pv1", "variable"},
        {"/part/ifcclasstype", "IfcFlowTerminal"},
        {"/part/customproperties/module", "module"},
        {"/part/collarlength", "120.00"},
        {"/part/isautozonevalve", "1"},
        {"/part/status/id", "3"},
    };
    for (const Reading& value : values) {
        EXPECT_EQ(set(terminal, value.path, value.value), 0) << value.path;
    }
    const AcDbHandle handle = terminal.handle();

    saveAndRestart();

    expectReadings(idOf(handle), values);
    // These were not written above: one follows from the status, and the others show what an
    // attribute gives when nothing was stored.
    expectReadings(idOf(handle), {{"/part/ispartnertoautozonevalve", "0"},
                                  {"/part/status/layervariable", "DEMO"},
                                  {"/part/custom/Absent", ""}});
}

// Writing an empty text takes the stored value away. The product code then falls back to the
// product's own key, and the status is absent again.
TEST_F(Attributes, ValuesAreBroughtIntoFormAndEmptyOnesRemove) {
    const AcDbObjectId terminal = network::terminal({0, 5000, 0});
    set(terminal, "/part/productcode", "Shown");
    set(terminal, "/part/status/id", "1");

    set(terminal, "/part/productcode", "");
    set(terminal, "/part/status/id", "");
    set(terminal, "/part/grilleangle", "-90");

    // An angle of -90 is stored as 270, whereas 400 is refused elsewhere in these tests.
    expectReadings(terminal, {{"/part/productcode", "ATD-R-125"},
                              {"/part/status/id", "error -1005"},
                              {"/part/grilleangle", "270.00"}});
}

// Every refused write must leave the filed data of all parts as it was, so the bytes are taken
// before the first attempt and compared after the last.
TEST_F(Attributes, AWriteThatIsRefusedChangesNoByte) {
    const AcDbObjectId terminal = network::terminal({0, 5000, 0});
    const auto before = network::filedParts();
    // Several numbers would pass if they were cut short: 65537 becomes 1 in 16 bits, which is an
    // existing system, and 256 becomes 0 in 8 bits. A NaN fails every comparison, so a range test
    // must be written to turn it away. Type 20 is known but belongs to heating pipes, not to an
    // air terminal.
    const struct {
        std::string_view path;
        std::string value;
        std::int32_t code;
    } cases[] = {
        {"/part/class/name", "x", -1028},
        {"/part/position/wcs", "1 2 3", -1028},
        {"/part/description", std::string(800, 'x'), -1046},
        {"/part/nationalcode", std::string(32, 'x'), -1046},
        {"/part/custom/a=b", "x", -1066},
        {"/part/collarlength", "100001", -1048},
        {"/part/collarlength", "nan", -1048},
        {"/part/grilleangle", "400", -1048},
        {"/part/grilleangle", "nan", -1048},
        {"/part/status/id", "77", -1048},
        {"/part/system/id", "65537", -1029},
        {"/part/system/type/id", "20", -1048},
        {"/part/system/type/id", "256", -1048},
        {"/part/system/type/name", "NOTHING", -1048},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(set(terminal, each.path, each.value), each.code) << each.path << each.value;
    }
    // The same attribute is accepted by a terminal; a duct does not have it.
    EXPECT_EQ(set(duct, "/part/nationalcode", "x"), -1004);
    EXPECT_EQ(force(terminal, u"ATT_QV_SIZING_LS", u"1"), -1028);
    // Two numbers are too few for a point. In the lines below the count is right, but the values
    // are out of range, not a number, or a direction without length.
    EXPECT_EQ(force(terminal, u"/part/position/wcs", u"1 2"), -1023);
    EXPECT_EQ(force(terminal, u"/part/position/wcs", u"1 2 1e10"), -1024);
    EXPECT_EQ(force(terminal, u"/part/normal/wcs", u"0 nan 1"), -1024);
    EXPECT_EQ(force(terminal, u"/part/direction/wcs", u"0 0 0"), -1024);
    // 65604 is 65536 + 68 and would become 68, the type of a duct, if it were cut to 16 bits.
    EXPECT_EQ(force(terminal, u"/part/type/id", u"65604"), -1026);
    EXPECT_EQ(force(terminal, u"/part/type/define", u"VYLPART_NOTHING"), -1026);

    EXPECT_TRUE(network::filedParts() == before);
}

TEST_F(Attributes, TheHundredAndFirstCustomAttributeIsRefused) {
    // N0 to N99 fill the hundred places a part has, so the next new name must be refused.
    for (int number = 0; number < 100; ++number) {
        ASSERT_EQ(set(duct, "/part/custom/N" + std::to_string(number), "x"), 0);
    }
    EXPECT_EQ(set(duct, "/part/custom/More", "x"), -1045);
    EXPECT_THAT(lastError(), HasSubstr("<Param>/part/custom/More</Param>"));
}

// Changing the system also moves the part to another layer and brings the type that goes with the
// system.
TEST_F(Attributes, AnotherSystemBringsItsTypeAndLayer) {
    const AcDbObjectId pipe = network::run({0, 900, 0}, {900, 900, 0}, network::steelPipe(15));
    const AcDbObjectId heatingLayer = openForRead<AcDbEntity>(pipe)->layerId();

    EXPECT_EQ(set(pipe, "/part/system/id", "21"), 0);
    EXPECT_EQ(set(duct, "/part/system/id", "3"), 0);

    expectReadings(duct, {{"/part/system/name", "Outdoor air"}, {"/part/system/type/id", "2"}});
    EXPECT_NE(openForRead<AcDbEntity>(pipe)->layerId(), heatingLayer);
    // The object's own number for the type is not the one the attribute shows: it holds 1 where
    // the attribute reads 2.
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(duct)->systemType(), 1);

    // Writing type 0 succeeds and the object then holds 0, yet the attribute still answers with 2,
    // as it did for system 3.
    EXPECT_EQ(set(duct, "/part/system/type/id", "0"), 0);
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(duct)->systemType(), 0);
    EXPECT_EQ(get(duct, "/part/system/type/id"), "2");
}

// A pipe keeps its own type while the new system belongs to the same trade and takes the new
// system's type otherwise. A duct takes the type of each new system.
TEST_F(Attributes, APipeKeepsItsTypeWithinItsTradeAndADuctTakesThatOfTheSystem) {
    constexpr int kOtherWaterSystem = 22;
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        // Copies the row before the list grows, since push_back may move the rows. The copy gives
        // a second water system, so a change within that trade can be tried.
        SystemRow other =
            *std::ranges::find(content.systems, network::kWaterSystem, &SystemRow::id);
        other.id = kOtherWaterSystem;
        other.name = "Rain water";
        content.systems.push_back(other);
    }));
    const AcDbObjectId pipe = network::run({0, 900, 0}, {900, 900, 0}, network::steelPipe(15));
    // The first system in each list is also the one the part is placed in before its type is set.
    const struct {
        AcDbObjectId part;
        std::string type;
        std::vector<std::pair<int, std::string>> typeInSystem;
    } cases[] = {
        {pipe,
         "HEATING_RETURN",
         {{11, "HEATING_RETURN"}, {12, "HEATING_RETURN"}, {21, "COLD_WATER"}}},
        {pipe,
         "HOT_WATER",
         {{21, "HOT_WATER"}, {kOtherWaterSystem, "HOT_WATER"}, {13, "HEATING_RETURN"}}},
        {duct, "SUPPLY_AIR", {{1, "SUPPLY_AIR"}, {2, "EXTRACT_AIR"}, {11, "HEATING_FLOW"}}},
    };
    for (const auto& [part, type, typeInSystem] : cases) {
        for (const auto& [system, expected] : typeInSystem) {
            SCOPED_TRACE(type + " in " + std::to_string(system));
            // Every step starts again from the first system and the given type, so no step depends
            // on the one before. The system has to be set first, because setting it can change the
            // type.
            ASSERT_EQ(set(part, "/part/system/id", std::to_string(typeInSystem.front().first)), 0);
            ASSERT_EQ(set(part, "/part/system/type/name", type), 0);

            EXPECT_EQ(set(part, "/part/system/id", std::to_string(system)), 0);

            EXPECT_EQ(get(part, "/part/system/type/name"), expected);
        }
    }
}

// The layer name has to follow both the status and the type, each changed after the pipe was
// drawn.
TEST_F(Attributes, ThePartMovesToTheLayerOfItsNewStatusOrType) {
    // Layers and the rules that refer to them get the same ending, so the names still match. The
    // pipe is drawn afterwards, under the changed catalogue.
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        for (LayerRow& layer : content.layers) {
            layer.name += "_{ST}";
        }
        for (LayerRuleRow& rule : content.layerRules) {
            rule.layer += "_{ST}";
        }
    }));
    const AcDbObjectId pipe = network::run({0, 900, 0}, {900, 900, 0}, network::steelPipe(15));
    const auto layerOfPipe = [&] { return openForRead<AcDbEntity>(pipe)->layer(); };

    EXPECT_EQ(set(pipe, "/part/status/id", "3"), 0);
    EXPECT_EQ(layerOfPipe(), "ZIRN_HEATING_FLOW_PIPES_DEMO");

    // The status set before must still show in the name when the type changes.
    EXPECT_EQ(set(pipe, "/part/system/type/name", "HEATING_RETURN"), 0);
    EXPECT_EQ(layerOfPipe(), "ZIRN_HEATING_RETURN_PIPES_DEMO");
}

// The project file is deleted after the save, so the reopened drawing finds no project.
TEST_F(Attributes, WithoutItsProjectADrawingTellsWhatItKnows) {
    const AcDbHandle handle = duct.handle();
    run("QSAVE");
    std::filesystem::remove(driveC() / "p/office.epj");
    restartAndOpen();

    // Sizes and the floor come from the drawing itself and are still given. Room and project
    // status depend on the project and return errors.
    expectReadings(idOf(handle), {{"/part/dn", "250"},
                                  {"/part/diameter/outer", "250.000000"},
                                  {"/part/room/name", "error -1039"},
                                  {"/project/status[0]/name", "error -1044"},
                                  {"/dwg/floor/id", "1"}});
    // Without a project no system can be looked up, so the code is the one for an unknown system,
    // and the message tells the real reason.
    EXPECT_EQ(set(idOf(handle), "/part/system/id", "2"), -1029);
    EXPECT_THAT(lastError(), HasSubstr("The drawing belongs to no open project"));
}

TEST_F(Attributes, PlacesAreGivenInWorldOrFloorCoordinates) {
    run("NEW");
    // The floor's origin lies at world X = 1000 and its X axis points along the world's Y axis.
    connect("C:\\p\\turned.dwg", {1000, 0, 0}, AcGeVector3d::kYAxis);
    const AcDbObjectId terminal = network::terminal({0, 0, 0});

    // 100 along the floor's X axis runs along the world's Y, so the point becomes 1000, 100, 30 in
    // world coordinates.
    EXPECT_EQ(force(terminal, u"/part/position/fcs", u"100 0 30"), 0);
    // Directions may have any length and are stored as unit vectors: 5 0 0 on the floor reads back
    // as 0 1 0 in the world.
    EXPECT_EQ(force(terminal, u"/part/direction/fcs", u"5 0 0"), 0);
    EXPECT_EQ(force(terminal, u"/part/normal/wcs", u"0 0 -2"), 0);

    expectReadings(terminal,
                   {{"/part/position/wcs", "1000.000000 100.000000 30.000000"},
                    {"/part/position/fcs", "100.000000 0.000000 30.000000"},
                    {"/part/direction/wcs", "0.000000 1.000000 0.000000"},
                    {"/part/normal/fcs", "0.000000 0.000000 -1.000000"},
                    {"/part/connection[0]/direction/fcs", "-1.000000 0.000000 0.000000"}});

    // A blank text puts the part at the world's origin, even on the floor path. The floor's own
    // origin would read 1000 0 0.
    EXPECT_EQ(force(terminal, u"/part/position/fcs", u" "), 0);
    EXPECT_EQ(get(terminal, "/part/position/wcs"), "0.000000 0.000000 0.000000");
}

// The second drawing opens another project and thereby becomes current. After switching back,
// readings must come from the first drawing's project and not from the one opened last.
TEST_F(Attributes, EachDrawingAnswersFromItsOwnProject) {
    AcApDocument* first = curDoc();
    run("NEW");
    connect("C:\\p\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\p\\other.epj");
    acDocManager()->activateDocument(first);

    EXPECT_EQ(get(duct, "/part/system/name"), "Supply air");
    EXPECT_EQ(vyp_projectBaseName(), project().projectName());
    EXPECT_THAT(vyp_projectFilePath().to8bit(), HasSubstr("office"));
}

// The new drawing has no project. Two readings in a row may ask for one a single time, so the
// refusal has to be remembered.
TEST_F(Attributes, WhoChoosesNoProjectIsAskedOnlyOnce) {
    run("NEW");
    // Emptied and switched on after NEW, so the count covers just the two readings.
    CallLog::clear();
    CallLog::enable(true);

    get({}, "/part/class/name");
    get({}, "/part/class/name");

    CallLog::enable(false);
    EXPECT_EQ(CallLog::count("vyp_selectProject"), 1);
}

// Looks up a function of the electrical module by its own name and gives it its declared type. The
// module has to be loaded by then, so this works only after ZIRNLOADE.
#define ELECTRICAL(name) win::findExport<decltype(name)>(win::moduleByName("ROD16.UDE"), #name)

// Follows the link to the electrical module through its states: not loaded, bound, and turned away
// for its version.
TEST_F(Attributes, TheElectricalModuleAnswersForItsOwnWhileItIsBound) {
    EXPECT_EQ(ElectricalApi().connect(), -3001);
    run("ZIRNLOADE");
    AcDbObjectId box;
    ELECTRICAL(qme_add_box)(drawing(), QmeType::kDevice, AcGeBoundBlock3d(), box);

    // While the module is bound, it answers for its own box, and its errors come through with the
    // box's handle. The duct is still answered by this product.
    EXPECT_EQ(set(box, "/part/installationcode", "Ω1"), 0);
    expectReadings(box, {{"/part/installationcode", "Ω1"}, {"/part/class/name", "error -3013"}});
    EXPECT_THAT(lastError(),
                HasSubstr(handleOf(box) + " </ObjectsInvolved><Param>/part/class/name"));
    expectReadings(duct, {{"/part/diameter", "250"}, {"/part/installationcode", "error -1005"}});

    constexpr std::int32_t kProjectName = 700032;
    ustr name;
    EXPECT_EQ(ElectricalApi().setProjectData(drawing(), kProjectName, u"Lighting"), 0);
    EXPECT_EQ(ElectricalApi().getProjectData(drawing(), kProjectName, name), 0);
    EXPECT_EQ(name, u"Lighting");

    // Raising the version by one makes the module's interface unusable. Project data is then
    // refused, the box is treated as a plain entity, and the duct reads as before.
    ELECTRICAL(qme_set_interface_version)(kElectricalInterfaceVersion + 1);

    EXPECT_EQ(ElectricalApi().getProjectData(drawing(), kProjectName, name), -3002);
    EXPECT_EQ(get(box, "/part/class/name"), "AcDbEntity");
    EXPECT_EQ(get(duct, "/part/diameter"), "250");
}

}  // namespace
