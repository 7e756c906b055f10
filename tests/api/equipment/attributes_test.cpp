/*
 * Runs the attribute paths of projects, drawings and parts against objects in a drawing and checks
 * values, error codes and what is drawn. Tests build ducts, stubs, terminals and custom parts,
 * keep them as handle texts, write by path and read back, in places after a save and restart. One
 * test walks through the whole path table to find the rows that no object serves. Geometry can
 * travel through the numbered buffers, which must be filled before a path that names them is
 * written. An expected failure stands in the lists as the word error and its code, just like a
 * value.
 */
#include <cmath>
#include <regex>
#include <set>

#include "api/attributes/attribute_context.h"
#include "api/last_error.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/block_record.h"
#include "platform/windows/files.h"
#include "project/working_drawing.h"
#include "tests/api/equipment/equipment_fixture.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/network_devices.h"

using testing::ElementsAre;

namespace {

using ProjectAttributes = EquipmentFixture;
using PartAttributes = EquipmentFixture;

// The node is filled in before it enters the drawing. Its handle is returned as text, so a test
// that needs the object itself must open it again by id.
Handle flowNodeDown() {
    auto node = std::make_unique<ZIRNPathwayFlowNode>();
    node->setPartType(PartType::kFlowNode);
    node->setFlowNodeType(FlowNodeType::kDown);
    node->setNodeId(5);
    network::putInSystem(*node, network::spiro(200));
    return network::add(std::move(node)).handle().ascii();
}

TEST_F(ProjectAttributes, ListAllThatTheProjectHolds) {
    run("LOAD Rod16.ude");
    // An index past the end answers -1006, a class, layer or part that is not found -1068, and a
    // value the entry does not have -1036. For example, ductwork/system[5] fails because the list
    // has five entries, 0 to 4, as the count below confirms.
    expectReadings(kNoPart,
                   {{"tav/name", "New project"},
                    {"floor[1]/position", "0.000000 0.000000 2800.000000"},
                    {"ductwork/system[2]/type/name", "OUTDOOR_AIR"},
                    {"ductwork/system[2]/type/id", "2"},
                    {"ductwork/system[5]/name", "error -1006"},
                    {"heating/system[1]/temp/supply", "7.000000"},
                    {"water/system[0]/temp/hot", "55.000000"},
                    {"heating/transfermedia[1]/viscosity", "2.100000"},
                    {"ductwork/ductserie[1]/size[2]/name", "400x200"},
                    {"ductwork/ductserie[1]/size[7]/name", "error -1006"},
                    {"ductwork/ductserie[0]/product[1]/productkey", "SPIRO-TEE"},
                    {"piping/pipeserie[0]/size[0]/name", "15"},
                    {"piping/pipeserie[0]/size[0]/dout", "21.30"},
                    {"ductwork/insulation[0]/rectangular[0]/hmax", "400"},
                    {"piping/insulation[0]/circular[2]/s", "60"},
                    {"zpkclass[Air terminals]/part[0]/size[1]/productkey", "ATD-R-125"},
                    {"zpkclass[Air terminals]/part[0]/size[1]/ductsize/width", "error -1036"},
                    {"zpkclass[Air terminals]/part[1]/name", "error -1068"},
                    {"zpkclass[Nothing]/part[0]/name", "error -1068"},
                    {"layer[ZIRN_DUCTWORK_DUCTS]/2d/details/color", "8"},
                    {"layer[Nothing]/name", "error -1068"},
                    {"status[2]/addtoreports", "0"},
                    {"variablesets/runningindex/textformat[0]/name", "TK"},
                    {"variablesets/deviceid[0]/format", "{SY}-{RI}"},
                    {"electric/system[0]/name", "Lighting"},
                    {"data/system[0]/name", "error -1006"}},
                   "/project/");
    // A count of nothing is 0 and not an error: Duct series has no parts and cableroute no
    // systems.
    expectReadings(kNoPart, {{"count(/project/ductwork/system)", "5"},
                             {"count(/project/ductwork/insulation[0]/circular)", "2"},
                             {"count(/project/zpkclass[Dampers]/part[0]/size)", "3"},
                             {"count(/project/zpkclass[Duct series]/part)", "0"},
                             {"count(/project/electric/system)", "1"},
                             {"count(/project/cableroute/system)", "0"}});

    // With 12 alone in this list, the first heating system counts as active in the drawing and the
    // second does not.
    project().options().table[3] = {12};
    EXPECT_EQ(get(kNoPart, "/project/heating/system[0]/isactiveincurdwg"), "1");
    EXPECT_EQ(get(kNoPart, "/project/heating/system[1]/isactiveincurdwg"), "0");
}

TEST_F(ProjectAttributes, OnlyTheElectricalModulesCanBeForced) {
    // The context is driven directly and not through an export, so the last error is cleared by
    // hand before each write.
    const auto force = [](std::u16string_view path) {
        AttributeAccessContext context;
        clearLastError();
        context.setPath(path);
        context.setValue(u"Twenty characters...");
        return context.setAttribute(/*force=*/true);
    };
    // Until the module is loaded the path is refused, even with force.
    EXPECT_EQ(force(u"/project/e/notes"), -3001);
    run("LOAD Rod16.ude");
    EXPECT_EQ(force(u"/project/e/notes"), 0);
    EXPECT_EQ(get(kNoPart, "/project/e/notes"), "Twenty characters...");
    // Force does not help outside the module: a floor that exists answers -1005. A floor that does
    // not exist is told apart from it by -1006.
    EXPECT_EQ(force(u"/project/floor[0]/name"), -1005);
    EXPECT_EQ(force(u"/project/floor[1000]/name"), -1006);
}

TEST_F(ProjectAttributes, DrawingTellsItsFloorAndKeepsItsGuid) {
    run("NEW");
    // A drawing that was never saved or connected still answers: its file name is empty, and what
    // needs a connection has an error code of its own.
    expectReadings(kNoPart, {{"/dwg/filename", ""},
                             {"/dwg/guid", "error -1043"},
                             {"/dwg/epjfilename", "error -1044"},
                             {"/project/status[0]/name", "error -1043"}});

    // The floor gets its origin at 500,0,0 and its X axis along the drawing's Y. Its Y axis, a
    // quarter turn further, therefore points along -X.
    connect("C:\\p\\b.dwg", {500, 0, 0}, AcGeVector3d::kYAxis);
    expectReadings(kNoPart, {{"/dwg/filename", "C:\\p\\b.dwg"},
                             {"/dwg/epjfilename", kProjectFile},
                             {"/dwg/floor/id", "1"},
                             {"/dwg/floor/name", "1st floor"},
                             {"/dwg/floor/position/wcs", "500.000000 0.000000 0.000000"},
                             {"/dwg/floor/ydirection/wcs", "-1.000000 0.000000 0.000000"}});
    const std::string guid = read(kNoPart, "/dwg/guid");
    // The guid is compared across a save and a restart, which shows that it is stored with the
    // drawing and not made anew on each start.
    run("QSAVE");
    restartAndOpen("C:\\p\\b.dwg");
    EXPECT_EQ(read(kNoPart, "/dwg/guid"), guid);
    // Two empty answers would also be equal, so the guid must be shown to hold something.
    EXPECT_NE(guid, "");

    write(kNoPart, "/dwg/flag/nomessageboxfornextopen", "1");
    EXPECT_TRUE(takeSkipOpenMessage());
}

/// A path is served when some object gives another answer than "nobody handles this".
TEST_F(PartAttributes, EveryPathHasItsCode) {
    run("LOAD Rod16.ude");
    const Handle custom = customPart();
    // The buffer has to be filled first, since the write below takes its geometry from variable 0.
    fillBuffer(0, kUnitModel);
    write(custom, "/part/geometry/source[0]/qmodel/binvar", "0");
    const Handle straight = loneDuct(1500);
    const Handle bend = endOf(straight);
    create(duct(spiro(200), to(bend), at(high(3000, 3000))));
    // The objects are of different kinds because a path may be known to only one class; it is
    // enough that one of them serves it.
    const Handle objects[] = {straight,
                              bend,
                              network::accessory(id(straight), high(500, 1500)).handle().ascii(),
                              radiatorStub(),
                              terminalStub(),
                              custom,
                              create(terminal(125, high(0, 0), {1, 0, 0})),
                              flowNodeDown()};
    write(objects[0], "/part/status/id", "1");

    std::set<int> notRead;
    std::set<int> notWritten;
    // A row added to the table or dropped from it stops the test here, before the lists of
    // unserved ids are compared.
    ASSERT_EQ(attributePathTable().size(), 457U);
    for (const AttributePathRow& row : attributePathTable()) {
        std::string path(row.path);
        // The named brackets must be filled before the general rule turns all that are still empty
        // into [0]. In the other order zpkclass[] would become zpkclass[0] and ask for a class
        // named 0.
        path = std::regex_replace(path, std::regex(R"(zpkclass\[\])"), "zpkclass[Dampers]");
        path = std::regex_replace(path, std::regex(R"(layer\[\])"), "layer[ZIRN_SEWER_PIPES]");
        path = std::regex_replace(path, std::regex(R"(\[\])"), "[0]");
        // Tries the objects in turn and stops at the first that serves the path. A refusal for
        // another reason, such as a value out of range, still counts as served, since somebody
        // handled the path. An internal error fails the test at once for that path but does not
        // end the loop.
        const auto isServed = [&](auto call) {
            return std::ranges::any_of(objects, [&](const Handle& object) {
                const int code = call(object).code;
                EXPECT_NE(code, ApiError::kInternal) << path;
                return code != ApiError::kUnhandledAttribute && code != ApiError::kWrongClass;
            });
        };
        // A row that can be both read and written passes through this check and the next; a row
        // with one direction only is skipped in the other.
        if (row.access != AttributeAccess::kWrite &&
            !isServed([&](const Handle& object) { return tryRead(object, path); })) {
            notRead.insert(static_cast<int>(row.id));
        }
        // An accepted 1 really changes the object, so later rows meet the objects as earlier rows
        // left them.
        if (row.access != AttributeAccess::kRead &&
            !isServed([&](const Handle& object) { return tryWrite(object, path, "1"); })) {
            notWritten.insert(static_cast<int>(row.id));
        }
    }
    // The electrical module's, user variables 3 and 4, a port in its own axes, the length of its
    // reduction, and what is only written of a symbol.
    EXPECT_THAT(notRead,
                ElementsAre(600150, 600151, 600163, 600164, 600181, 600182, 600183, 600184, 600210,
                            600220, 600230, 600262, 600520, 600901, 600902, 600903, 600904, 600905,
                            600906, 600907, 600908, 600910, 601502, 601503));
    // The sets sort the ids, so the order of the table does not matter. 600163 and 600164 are in
    // both lists, while 601321 is missing only when written.
    EXPECT_THAT(notWritten, ElementsAre(600163, 600164, 601321));
}

TEST_F(PartAttributes, FlowsAndSoundGoByTheStubsFunction) {
    const Handle run = loneDuct();
    const Handle root = fan();
    const Handle outlet = terminalStub();
    const Handle radiator = radiatorStub();
    const Handle device = create(terminal(125, high(0, 0), {1, 0, 0}));
    const Xml pipe = connection({0, 0, 700}, {1, 0, 0}, 15);
    const Handle tap = createStub(stub("WATERDEVICE", 21, pipe));
    const Handle pump = createStub(stub("PUMP", 11, pipe));
    // Eight bands are needed. The cases below refuse a list of seven, and also one of eight whose
    // last value is 151.
    const std::string bands = "1 2 3 4 5 6 7 8";
    // The cases run in order on shared parts and build on each other: device takes 2.5, then
    // refuses nan and must still read 2.500000. An empty value clears the entry, to 0.000000 for a
    // number, to an empty text for sound, and to 0 for a handle. The curve of run shows how state
    // grows: without one the reading is -1069, and once 0.5 is written for the flow, the pressure
    // already reads 1.000000.
    const struct {
        Handle part;
        std::string path;
        std::string value;
        // What the write must return, 0 when it is accepted.
        int code;
        // What a read must answer afterwards, also when the write was refused.
        std::string reading;
    } cases[] = {
        {run, "qv_set/ls", "1", -1004, "error -1049"},
        {root, "qv_set/ls", "1", -1049, "error -1049"},
        {device, "qv_set/ls", "2.5", 0, "2.500000"},
        {device, "qv_set/ls", "nan", -1048, "2.500000"},
        {outlet, "qv_set/ls", "", 0, "0.000000"},
        {tap, "qv_set/ls", "0.2", 0, "0.200000"},
        {outlet, "dp_set/pa", "1000001", -1048, "25.000000"},
        {outlet, "dp_set/pa", "", 0, "0.000000"},
        {radiator, "p_heating/w", "750", 0, "750.000000"},
        {outlet, "p_heating/w", "750", -1049, "error -1049"},
        {pump, "p_heating/w", "60", 0, "60.000000"},
        {pump, "p_heating/w", "", 0, "0.000000"},
        {run, "dpcurve/qv/ls", "0", -1048, "error -1069"},
        {run, "dpcurve/qv/ls", "0.5", 0, "0.500000"},
        {run, "dpcurve/dp/pa", "inf", -1048, "1.000000"},
        {run, "dp_sizingflow/limit/lower/pa", "12", 0, "12.000000"},
        {run, "dp_sizingflow/limit/lower/pa", "", 0, "0.000000"},
        {run, "dp_sizingflow/limit/upper/pa", "x", -1048, "0.000000"},
        {run, "qv_sizingflow/limit/message", "Too much", 0, "Too much"},
        {root, "sound/generation/db", "1 2 3 4 5 6 7", -1048, ""},
        {root, "sound/generation/db", "1 2 3 4 5 6 7 151", -1048, ""},
        {root, "sound/attenuation/db", bands, -1049, "error -1049"},
        {outlet, "sound/attenuation/db", bands, 0,
         "1.000000 2.000000 3.000000 4.000000 5.000000 6.000000 7.000000 8.000000"},
        {outlet, "sound/generation/db", "", 0, ""},
        {root, "externalpart/parentpart", run, 0, run},
        {root, "externalpart/parentpart", "FFFF", -1048, run},
        {root, "externalpart/parentpart", "", 0, "0"},
        {run, "externalpart/parentpart", root, -1049, "error -1049"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.path + " = " + each.value);
        EXPECT_EQ(set(each.part, "/part/" + each.path, each.value), each.code);
        EXPECT_EQ(get(each.part, "/part/" + each.path), each.reading);
    }
}

TEST_F(PartAttributes, FlowNodeTellsWhereItLeads) {
    const Handle node = flowNodeDown();
    // The destination is set on the object itself; direction and number come from flowNodeDown,
    // where kDown reads back as id 3.
    openForWrite<ZIRNPathwayFlowNode>(id(node))->setDestination(u"C:\\p\\cellar.dwg", 0);

    expectReadings(node,
                   {{"direction/name", "Down"},
                    {"direction/id", "3"},
                    {"id", "5"},
                    {"destinationdwgfilename", "C:\\p\\cellar.dwg"}},
                   "/part/flownode");
    ASSERT_EQ(set(node, "/part/dp_set/pa", "35"), 0);
    EXPECT_EQ(get(node, "/part/dp_set/pa"), "35.000000");
}

TEST_F(PartAttributes, RoomsAreFoundInFloorCoordinates) {
    // Runs with the floor's origin at 0 and again at 10000. The parts move by the same shift, so
    // the room answers must not change. If rooms were looked up in drawing coordinates, the second
    // pass would find none or the wrong ones.
    for (const double shift : {0, 10000}) {
        run("NEW");
        connect(formatText("C:\\p\\%d.dwg", shift), {shift, 0, 0});
        const Handle outlet = terminalStub(high(shift + 6500, 1500));
        // The duct runs 5500 from x = 1000 to x = 6500 and passes the wall at x = 4000, which
        // gives 3000 in room A and 2500 in room B.
        const Handle through = create(duct(spiro(200), at(high(shift + 1000, 1500)), to(outlet)));
        // Lies exactly on the wall at x = 4000, from y = 500 to y = 1000. Its length of 500 must
        // be counted once, for B, and not for both rooms.
        const Handle alongWall =
            create(duct(spiro(200), at(high(shift + 4000, 500)), at(high(shift + 4000, 1000))));
        const Handle outside = loneDuct(-1000);

        expectReadings(through,
                       {{"splitductroomlenlist", "A;3000.00;B;2500.00;"},
                        {"splitroomcount", "2"},
                        {"splitroomname[1]", "Office 2"},
                        {"splitroomusercode[2]", "error -1006"}},
                       "/internal/ilink/");
        // With a single room the name at [1] answers -1005, whereas the duct with two rooms
        // answers -1006 for its entry [2].
        expectReadings(alongWall, {{"/internal/ilink/splitductroomlenlist", "B;500.00;"},
                                   {"/internal/ilink/splitroomname[1]", "error -1005"}});
        expectReadings(
            outside, {{"/internal/ilink/splitroomcount", "0"}, {"/part/room/name", "error -1041"}});
        EXPECT_EQ(get(outlet, "/part/room/name"), "Office 2");
    }
}

TEST_F(PartAttributes, PackageMovesAsOneAndKeepsItsListWhenAnotherIsRefused) {
    const Handle main = create(terminal(125, high(0, 0), {1, 0, 0}));
    const Handle second = create(terminal(125, high(0, 1000), {1, 0, 0}));
    const Handle third = create(terminal(125, high(0, 2000), {1, 0, 0}));
    // The list reads back with one blank after each handle, the last included, although it is
    // written below with three blanks in one place and none at the end.
    const std::string members = main + ' ' + second + ' ' + third + ' ';
    write(main, "/part/package/partlist", main + "   " + second + ' ' + third);
    write(main, "/part/package/behaviour/hiding", "hide");
    // Upper and lower case do not matter, and the later write wins, so the behaviour reads back as
    // All.
    write(main, "/part/package/behaviour/move", "MAIN");
    write(main, "/part/package/behaviour/move", "all");

    // The command names only second. Since the package moves as one, third must follow by the same
    // 500 in x.
    run("MOVE H " + second + R"( "" 0,0,0 500,0,0)");

    EXPECT_EQ(get(third, "/part/position/wcs"), "500.000000 2000.000000 2500.000000");
    EXPECT_EQ(get(third, "/part/package/mainpart"), main);
    // The first handle is good but the label cannot be a member, so the whole list is refused. The
    // readings at the end must still show the three old members.
    EXPECT_EQ(set(main, "/part/package/partlist", second + ' ' + label(main, "x")), -1061);
    EXPECT_EQ(tryWrite(main, "/part/package/partlist", second + " FFFF").parameter, "FFFF");
    EXPECT_EQ(set(main, "/part/package/behaviour/bom", "none"), -1048);
    expectReadings(main,
                   {{"partlist", members},
                    {"behaviour/move", "All"},
                    {"behaviour/bom", "-"},
                    {"behaviour/dimensioning", "LockedSize"},
                    {"behaviour/hiding", "Hide"}},
                   "/part/package/");
}

TEST_F(PartAttributes, AnErasedPartIsInNoPackage) {
    const Handle main = create(terminal(125, high(0, 0), {1, 0, 0}));
    const Handle member = create(terminal(125, high(0, 1000), {1, 0, 0}));
    write(main, "/part/package/partlist", main + ' ' + member);

    // Without its main part the package is gone for the member, too: 0 is the answer for no part.
    run("ERASE H " + main + " \"\"");
    EXPECT_EQ(get(member, "/part/package/mainpart"), "0");

    // U brings the main part back before the member is erased in its place. The list then holds
    // main alone, and must still do so when read from the saved drawing.
    run("U ERASE H " + member + " \"\"");
    EXPECT_EQ(get(main, "/part/package/partlist"), main + ' ');
    saveAndRestart();
    EXPECT_EQ(get(main, "/part/package/partlist"), main + ' ');
}

TEST_F(PartAttributes, ALabelNamesTheNewSystemOfItsPart) {
    const Handle duct = loneDuct();
    const Handle text = label(duct, "{SN}");

    // Only the duct is written. The label has to pick up the new system name for {SN} without
    // being touched itself.
    write(duct, "/part/system/id", "2");

    EXPECT_THAT(textsOf(recordEntity(id(text))), ElementsAre("Extract air"));
}

TEST_F(PartAttributes, IndexFieldsAreKeptWithinTheirLimits) {
    const Handle run = loneDuct();
    EXPECT_EQ(get(run, "/part/runningindex/index"), "error -3013");
    EXPECT_EQ(set(run, "/part/runningindex/index", "-1"), -1048);
    // 31 characters are one too many, and the limit is told in the error's parameter.
    EXPECT_EQ(tryWrite(run, "/part/runningindex/text", std::string(31, 'x')).parameter,
              "max len = 30");
    // The write is accepted, but 300 reads back as 44, which is 300 - 256.
    write(run, "/part/runningindex/nrdigits", "300");
    EXPECT_EQ(get(run, "/part/runningindex/nrdigits"), "44");
    // An empty value takes the field away again, so it answers like one that was never written.
    write(run, "/part/runningindex/nrdigits", "");
    EXPECT_EQ(get(run, "/part/runningindex/nrdigits"), "error -3013");
    // The target is a plain line and not a part, which has a code of its own.
    EXPECT_EQ(set(line(), "/part/runningindex/index", "1"), -1051);
}

TEST_F(PartAttributes, EnteredDeviceIdOutlastsRefitAndSplit) {
    const Handle first = loneDuct();
    const Handle bend = endOf(first);
    const Handle second = create(duct(spiro(200), to(bend), at(high(3000, 7000))));
    write(bend, "/part/deviceid/deviceid", "B-1");
    write(first, "/part/deviceid/deviceid", "D-1");

    // Moving second, which hangs on the bend, makes the bend fit itself anew; its entered id must
    // stay.
    run("MOVE H " + second + R"( "" 0,0,0 500,0,0)");
    // The new duct starts on the side of first and splits it. The handle of first remains valid
    // and must still carry the entered id.
    create(duct(spiro(125), on(first, high(1000, 4000)), at(high(1000, 2000))));

    EXPECT_EQ(get(bend, "/part/deviceid/deviceid"), "B-1");
    EXPECT_EQ(get(first, "/part/deviceid/deviceid"), "D-1");
}

TEST_F(PartAttributes, JigglerMovesAPartAndKeepsItFromBeingDrawn) {
    const Handle device = create(terminal(125, high(0, 0), {1, 0, 0}));
    write(device, "/special/jiggler/position/wcs", "1 2 3");
    // From here on nothing of the part is drawn, though it stays in the drawing and can still be
    // read.
    write(device, "/special/jiggler/canceldraw", "1");

    EXPECT_EQ(get(device, "/part/position/wcs"), "1.000000 2.000000 3.000000");
    EXPECT_THAT(recordEntity(id(device)), testing::IsEmpty());
    // Without a part the same write is accepted with 0 and not refused.
    EXPECT_EQ(set(kNoPart, "/special/jiggler/canceldraw", "1"), 0);
}

// Gives each test a fresh custom part whose geometry is read from a model file. The unit is
// created by its member initializer, which runs before the constructor's body although it is
// declared last, so the body can already write to it.
class CustomPart : public EquipmentFixture {
protected:
    CustomPart() {
        // The file must be there before its path is written, since a missing file is refused.
        win::writeFile("C:\\unit.model", kUnitModel);
        write(unit, "/part/geometry/source[0]/qmodel/filename", "C:\\unit.model");
    }

    // Records the unit afresh on each call, so sizes before and after a write can be compared. The
    // result is the box around all recorded points, measured along the axes of the drawing and not
    // of the part.
    AcGeVector3d drawnSize() const {
        AcDbExtents extents;
        for (const DrawnPrimitive& primitive : recordEntity(id(unit))) {
            for (const AcGePoint3d& point : primitive.points) {
                extents.addPoint(point);
            }
        }
        return extents.maxPoint() - extents.minPoint();
    }

    // The id tells which line type of the geometry is meant; a definition without it is refused
    // with -1007.
    static Xml lineType(const std::string& number, const Xml& content) {
        return "<linetype id=\"" + number + "\">" + content + "</linetype>";
    }

    const Handle unit = customPart();
};

TEST_F(CustomPart, FollowsItsParametersAndLineTypes) {
    const std::string point = "/part/geometry/qmodel/connectionpoint";
    // The brackets take the number of a connection point as listed by ids, not a position in a
    // list. 7 is there, 8 is a possible number without a point, and 0 is no number at all.
    expectReadings(unit,
                   {{"/ids", "7"},
                    {"[7]/position/wcs", "2000.000000 5400.000000 1050.000000"},
                    {"[7]/direction/wcs", "0.000000 1.000000 0.000000"},
                    {"[7]/dim", "200.000000 200.000000 0.000000"},
                    {"[7]/typecode", "2"},
                    {"[8]/exists", "0"},
                    {"[8]/dim", "error -1069"},
                    {"[0]/exists", "error -1006"}},
                   point);
    EXPECT_NEAR(drawnSize().y, 800, 1e-6);

    // The length grows from 800 to 1200 around a centre that stays at y = 5000, so point 7 moves
    // from 5000 + 400 to 5000 + 600.
    write(unit, "/part/geometry/source[0]/qmodel/params", "L=1200;");
    write(unit, "/part/geometry/linetypedef[0]",
          element("linetypedef",
                  lineType("1", element("layer/name", "Units") + element("Color", "Green") +
                                    element("linetype/name", "DASHED"))));
    write(unit, "/part/geometry/layer/name", "Plant");
    // The checks below see the part as read back, so parameters, line types and layer must all
    // have been stored with it.
    saveAndRestart();

    EXPECT_EQ(get(unit, point + "[7]/position/wcs"), "2000.000000 5600.000000 1050.000000");
    EXPECT_NEAR(drawnSize().x, 400, 1e-6);
    EXPECT_NEAR(drawnSize().y, 1200, 1e-6);
    const DrawnTraits drawn = recordEntity(id(unit)).front().traits;
    // Green has the number 3 in AutoCAD's colour index.
    EXPECT_EQ(drawn.color, 3);
    EXPECT_EQ(drawn.linetype, acdbSymbolId(drawing().linetypeTableId(), "DASHED"));
    // Units is the layer of line type 1 only; the part itself lies on Plant.
    EXPECT_EQ(openForRead<AcDbEntity>(id(unit))->layer(), "Plant");

    // Clearing the parameters brings back the length of the model, and with it the first position
    // of point 7.
    write(unit, "/part/geometry/source[0]/qmodel/params", "");

    EXPECT_EQ(get(unit, point + "[7]/position/wcs"), "2000.000000 5400.000000 1050.000000");
}

TEST_F(CustomPart, StaysAsItIsWhenAValueIsRefused) {
    win::writeFile("C:\\letter.txt", "Dear Sir");
    fillBuffer(1, "Dear Sir");
    // These records can be read but hold a nan, which is refused as a value with -1048. Buffer 1
    // holds plain text and buffer 3 is not filled here, so neither gives any geometry and both
    // answer -1059.
    fillBuffer(2, lineRecords(NAN));
    // Line type 1 is valid in each document, so only the second one is at fault. If the first were
    // taken over before the second was checked, the comparison at the end would fail.
    const auto document = [](const Xml& second) {
        return element("linetypedef", lineType("1", element("layer/name", "0")) + second);
    };
    const Xml onLayer = element("layer/name", "0");
    // Taken before the cases and compared after the last, since no refused value may leave a trace
    // in the filed parts.
    const auto before = network::filedParts();
    const struct {
        std::string path;
        std::string value;
        int code;
    } cases[] = {
        {"source[0]/qmodel/filename", "C:\\letter.txt", -1059},
        {"source[0]/qmodel/filename", "C:\\missing.txt", -1059},
        {"source[0]/qmodel/binvar", "1", -1059},
        {"source[0]/gm_model/binvar", "2", -1048},
        {"source[0]/gm_model/binvar", "3", -1059},
        {"source[0]/block/name", "*Model_Space", -1059},
        {"source[4]/block/name", "x", -1057},
        {"source/block/name", "x", -1003},
        {"layer/name", "a*b", -1048},
        {"layer/name", "", -1048},
        {"shape", "1 65537", -1048},
        {"symbol/length", "100", -1049},
        {"linetypedef[0]", document(lineType("3", element("layer/name", "a*b"))), -1048},
        {"linetypedef[0]", document(lineType("3", onLayer + element("color", "257"))), -1048},
        {"linetypedef[0]", document(lineType("3", onLayer + element("linetype/name", "x"))), -1048},
        {"linetypedef[0]", document(lineType("3", onLayer + element("width", "1"))), -1005},
        {"linetypedef[0]", document(element("linetype", onLayer)), -1007},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(set(unit, "/part/geometry/" + each.path, each.value), each.code) << each.value;
    }
    EXPECT_EQ(network::filedParts(), before);
}

TEST_F(CustomPart, IsDrawnEvenWhenItsSymbolIsTheSpaceThatHoldsIt) {
    const Handle other = customPart();
    // Model space holds both parts, so each would draw a space that draws both of them again,
    // without end. The drawing has to break this circle for the test to finish.
    const AcDbObjectId space = drawing().modelSpaceId();
    for (const Handle& part : {unit, other}) {
        const auto device = openForWrite<ZIRNPathwayDevice>(id(part));
        for (int view = 0; view < 3; ++view) {
            // The block is set on the device directly, because writing *Model_Space as a block
            // name by path is refused. All three views get it, so no view escapes the circle.
            device->writableVariables().set(Var::kSymbolSources.plus(view), SymbolSource::kBlock);
            device->writableVariables().set(Var::kSymbolBlocks.plus(view), space);
        }
    }
    saveAndRestart();
    EXPECT_NEAR(drawnSize().x, 1000, 1e-6);
}

TEST_F(CustomPart, IsDrawnEvenWhenItsBlockHoldsAPartWithThatBlock) {
    // The line is drawn first so that Last can pick it up for the block Bar; it is erased from the
    // drawing afterwards.
    run(R"(LINE 0,0 700,0 "" BLOCK Bar 0,0 Last "" Erase)");
    write(unit, "/part/geometry/source[0]/block/name", "Bar");
    {
        // The copy is made after unit was given its block, so it refers to Bar as well. Once it is
        // appended, Bar holds a part that draws Bar.
        const AcDbObjectPointer<AcDbEntity> copy(
            AcDbEntity::cast(openForRead<AcDbEntity>(id(unit))->clone()));
        openForWrite<AcDbBlockTableRecord>(acdbSymbolId(drawing().blockTableId(), "Bar"))
            ->appendAcDbEntity(copy.get());
    }
    // The scope above has ended, so the block and the copy are closed before the command uses
    // them.
    run("INSERT Bar 0,0 1 1 0");

    // Drawn through the part or through the insert of Bar, the same number of primitives must come
    // out.
    EXPECT_THAT(recordEntity(id(unit)),
                testing::SizeIs(recordEntity(modelSpaceEntities().last()).size()));
}

TEST_F(CustomPart, TakesABlockOrAGeometryModel) {
    run(R"(LINE 0,0 700,0 "" BLOCK Bar 0,0 Last "" Erase)");
    write(unit, "/part/geometry/source[0]/block/name", "Bar");
    // The block's line runs along X, but the unit is turned, so its 700 shows along Y.
    EXPECT_NEAR(drawnSize().y, 700, 1e-6);

    fillBuffer(0, lineRecords(900));
    // Both writes go to source[0], so the model takes the place of the block.
    write(unit, "/part/geometry/source[0]/gm_model/binvar", "0");
    EXPECT_NEAR(drawnSize().y, 900, 1e-6);

    // Four numbers with a doubled blank are written; the first three come back, with single
    // blanks.
    write(unit, "/part/geometry/shape", "1 2 -3  4");
    EXPECT_EQ(get(unit, "/part/geometry/shape"), "1 2 -3");
}

TEST_F(PartAttributes, NewSymbolShowsAtOnceAndLeavesTheProduct) {
    const Handle device = create(terminal(125, high(0, 0), {1, 0, 0}));
    fillBuffer(0, lineRecords(50));
    write(device, "/part/geometry/symbol/gm_model/binvar", "0");
    write(device, "/part/geometry/symbol/scalemode/id", "3");
    // A length of 0.5 is refused, while 600 below is taken.
    EXPECT_EQ(set(device, "/part/geometry/symbol/length", "0.5"), -1048);
    write(device, "/part/geometry/symbol/length", "600");

    // The symbol's line of 50 is stretched to the length of 600, so it must reach from x = 0 to x
    // = 600 without any further command.
    EXPECT_THAT(recordEntity(id(device)), testing::Contains(DrawsLine(high(0, 0), high(600, 0))));
    // Replacing the symbol changes only how the terminal looks; it remains the same product.
    EXPECT_EQ(get(device, "/part/productkey"), "ATD-R-125");
}

}  // namespace
