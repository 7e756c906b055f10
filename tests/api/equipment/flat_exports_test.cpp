/*
 * Tests the plain functions that the module exports. Usually a test goes through ITAV, which takes
 * the inputs as text and prints the return code followed by the output values; it calls an export
 * directly where a null pointer, raw bytes or a scope held by the test matters. Results are then
 * checked against what other paths show: attributes, label texts, the saved file, the catalogue or
 * the count of entities. The steps in a test build on one another, so an index has to be set
 * before it can be read, listed or cleared.
 */
#include <cstring>

#include "annotations/dim_line/property_line.h"
#include "annotations/section/section_part.h"
#include "api/flat/entity_exports.h"
#include "api/flat/index_exports.h"
#include "api/flat/project_exports.h"
#include "drawing/appending.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/extended_data.h"
#include "drawing/modules/index_notifications.h"
#include "drawing/user/command_environment.h"
#include "parts/running_index.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/text.h"
#include "project/command_scope.h"
#include "store/transaction.h"
#include "tests/api/equipment/equipment_fixture.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_devices.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class FlatExports : public EquipmentFixture {
protected:
    // A label shows this as "G1 TK-007": the first and fourth fields are texts, the fifth is the
    // description, the seventh the number and the eighth its digits. The tenth is sent as 0 but
    // read back as 1 from a duct in system 1.
    static constexpr char kFanIndex[] = "G1||1|TK|fan|1|7|3|0|0|0|0";

    /// As a script gives an object in a drawing.
    static std::string in(const Handle& part, const std::string& path = {}) {
        // The leading blank lets this follow an index record directly, and the quotes keep an
        // empty path as an input of its own, which stands for the current drawing.
        return ' ' + part + " \"" + path + '"';
    }

    static std::vector<std::string> propertyLineTexts() {
        AcDbObjectIdArray lines;
        collectModelSpaceIds(lines, ZIRNPropertyLine::desc());
        std::vector<std::string> texts;
        for (const AcDbObjectId line : lines) {
            // Takes one text per property line, so the size of the result is the number of lines.
            texts.push_back(textsOf(recordEntity(line)).at(0));
        }
        return texts;
    }

    static Handle roundVoid() {
        // 300 is the depth along x and 250 the diameter; tavVoidDimensions tells them as 250, 250,
        // 300.
        run("ZIRNADDVOID Round 2000,3200,2550 1,0,0 300 250 4");
        return last();
    }
};

TEST_F(FlatExports, IndexShowsInLabelDeviceIdAndPropertyLine) {
    win::writeFile("C:\\extra.zpk", readWholeFile(sourceFolder() / "examples/extra.zpk"));
    // The request names the file by its path, so the file has to be written first.
    tryManageProducts(element("ManageProductData", element("Function/Name", "add") +
                                                       element("ZPKClass/ID", "DSE") +
                                                       element("ZPK/Filename", "C:\\extra.zpk") +
                                                       element("Serie/ID", "12")));
    const Handle run = create(duct(inSystem(1) + element("Serie/ID", "000001") +
                                       element("Shape/ID", "0") + element("Diameter", "200"),
                                   at(high(0, 4000)), at(high(3000, 4000))));
    const Handle text = label(run, "{TC}");
    // Two numbers: the return code, then the answer. Asking a duct without an index succeeds with
    // the answer 0, whereas reading the index fails with -7.
    EXPECT_EQ(itav("ri_objHasRI", in(run)), "0 0");
    EXPECT_THAT(itav("ri_objGetRI", in(run)), StartsWith("-7"));

    ASSERT_EQ(itav("ri_objSetRI", kFanIndex + in(run)), "0");
    EXPECT_THAT(textsOf(recordEntity(id(text))), ElementsAre("G1 TK-007"));
    // The device id joins the short name of system 1, SUP, to the number padded to three digits.
    // Writing 12 through the attribute below changes label and record as well, without another
    // call of the export.
    EXPECT_EQ(get(run, "/part/deviceid/deviceid"), "SUP-007");
    write(run, "/part/runningindex/index", "12");
    EXPECT_THAT(textsOf(recordEntity(id(text))), ElementsAre("G1 TK-012"));
    EXPECT_EQ(itav("ri_objGetRI", in(run)), "0 G1||1|TK|fan|1|12|3|0|1|0|0");
    EXPECT_EQ(itav("ri_getInstalledIndexesInActiveDrawing"),
              "0 1 " + run + "|G1||1|TK|fan|1|12|3|0|1|0|0");

    EXPECT_EQ(itav("ri_objAddPPL", run), "0");
    // The second call succeeds but adds nothing: a single text follows.
    EXPECT_EQ(itav("ri_objAddPPL", run), "0");
    EXPECT_THAT(propertyLineTexts(), ElementsAre("G1 TK-012"));
    // Clearing removes the property line but not the index, which ri_objClearRI still finds below.
    EXPECT_EQ(itav("dwg_clearGarbage"), "0");
    EXPECT_THAT(propertyLineTexts(), IsEmpty());

    // While the format is in force, the id cannot be written. Format -1 makes it manual, and so it
    // still reads SUP-012 once the index is gone, while the product keeps its format name.
    EXPECT_EQ(set(run, "/part/deviceid/deviceid", "By hand"), -1049);
    write(run, "/part/deviceid/formatid", "-1");
    EXPECT_EQ(itav("ri_objClearRI", in(run)), "0");
    // Nothing is left to clear, which is an error and not a silent success.
    EXPECT_EQ(itav("ri_objClearRI", in(run)), "-14");
    expectReadings(run, {{"/part/deviceid/deviceid", "SUP-012"},
                         {"/part/deviceid/formatismanual", "1"},
                         {"/part/product/deviceid/formatname", "System and index"}});
}

TEST_F(FlatExports, IndexOfALabelledEntityNeedsADescription) {
    const Handle entity = line();
    setXDataInt(openForWrite<AcDbEntity>(id(entity)).get(), XDataKey::kSystemType, 20);
    ASSERT_EQ(itav("ri_objSetRI", kFanIndex + in(entity)), "0");

    // The fifth field, the description, is empty. The record is refused as a whole: the number
    // read below is still 7, not 8.
    EXPECT_EQ(itav("ri_objSetRI", "G1||1|TK||1|8|3|0|0|0|0" + in(entity)), "-14");
    write(entity, "/part/runningindex/text", "TF");

    // 41 is the type that ri_getComponentTypes lists as "Labelled object"; the record that was set
    // had 0 there.
    EXPECT_EQ(itav("ri_objGetRI", in(entity)), "0 G1||1|TF|fan|1|7|3|1|-1|41|0");
    EXPECT_EQ(get(entity, "/part/runningindex/index"), "7");
}

TEST_F(FlatExports, SectionPartTellsIndexAndValuesOfItsSource) {
    const Handle run = loneDuct();
    ASSERT_EQ(itav("ri_objSetRI", kFanIndex + in(run)), "0");
    SectionPartSource source;
    source.id = id(run);
    ASSERT_EQ(postToModelSpace(new ZIRNSectionPart(GeometryModel(), source, SectionPartCut())),
              Acad::eOk);
    const Handle cut = last();
    // Naming the source does not give the section part an index; it has one only after
    // setRunningIndex() below. Even then the attribute cannot be written, which gives -1050.
    EXPECT_EQ(get(cut, "/part/runningindex/index"), "error -3013");
    RunningIndexRecord index;
    getObjectRunningIndex(id(run), index);
    openForWrite<ZIRNSectionPart>(id(cut))->setRunningIndex(index);

    expectReadings(cut, {{"index", "7"}, {"nrdigits", "3"}}, "/part/runningindex/");
    EXPECT_EQ(set(cut, "/part/runningindex/index", "8"), -1050);
    // The part was made with an empty geometry model, so the diameter 200 is that of the source
    // duct.
    EXPECT_EQ(itav("tavGetDimValueU", cut + " DD 1 0 0 0,0,0 0"), "1 Ø200");
}

TEST_F(FlatExports, IndexInsideACommandFallsWithItsTransaction) {
    const Handle run = loneDuct();
    RI_InfoC index{.groupId = 1, .textFormatId = 1, .number = 7, .digits = 3};
    // Fills the text to its last byte, leaving no terminating zero, so reading must stop at the
    // end of the buffer. In the Western ANSI code page 0xB0 is the degree sign, which is expected
    // 30 times.
    std::memset(index.text.bytes, '\xB0', sizeof index.text.bytes);
    {
        const CommandScope command({});
        // Declared after the command, so it is destroyed first: the uncommitted changes are
        // dropped while the command is still running. Inside the scope the index can be read;
        // after it the answer is -7, as for a duct that never had one.
        const Transaction aborted;
        ASSERT_TRUE(writeLive<ZIRNPart>(id(run)));
        ASSERT_EQ(ri_objSetRI(&index, run.c_str(), ""), 0);
        ASSERT_EQ(ri_objGetRI(&index, run.c_str(), ""), 0);
        EXPECT_EQ(index.text.str(), std::u16string(30, u'°'));
    }
    EXPECT_EQ(ri_objGetRI(&index, run.c_str(), ""), -7);
    EXPECT_EQ(riNotifyChange({}), -20);
}

TEST_F(FlatExports, IndexInAnotherOpenDrawingIsNotSaved) {
    const Handle duct = loneDuct();
    run("QSAVE");
    // Taken before NEW, which makes another document the current one.
    AcApDocument* first = curDoc();
    const auto saved = win::readFile(kDrawing);
    run("NEW");

    first->refuseLocks(true);
    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + in(duct, kDrawing)), "-14");
    first->refuseLocks(false);
    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + in(duct, kDrawing)), "0");

    EXPECT_EQ(itav("ri_objHasRI", in(duct, kDrawing)), "0 1");
    // The index is now in the open drawing, but the bytes on disk are those of the QSAVE: an open
    // drawing is left for its user to save.
    EXPECT_EQ(win::readFile(kDrawing), saved);
    // The refused attempt and the successful calls must all give back their document locks.
    EXPECT_EQ(acDocManager()->totalLockCount(), 0);
}

TEST_F(FlatExports, ClosedDrawingIsNumberedUnlessAnotherProcessHasItOpen) {
    const Handle duct = loneDuct();
    // Leaves two closed drawings: a.dwg, which belongs to the project, and plain.dwg, which was
    // never connected and gives -17 below.
    run("QSAVE CLOSE NEW SAVEAS C:\\p\\plain.dwg CLOSE NEW");
    connect("C:\\p\\b.dwg");
    const std::string closed = in(duct, kDrawing);

    ASSERT_EQ(itav("ri_objSetRI", kFanIndex + closed), "0");
    const std::string listed = "0 1 " + duct + "|G1||1|TK|fan|1|7|3|0|1|0|0";
    EXPECT_EQ(itav("ri_getInstalledIndexesInDrawing", ". a.dwg"), listed);
    // The first input is a folder. "." and "\p\x\.." both lead to C:\p, where a.dwg lies; the
    // three steps up in the next call lead elsewhere and give -6 with a count of 0.
    EXPECT_EQ(itav("ri_getInstalledIndexesInDrawing", "\\p\\x\\.. a.dwg"), listed);
    EXPECT_EQ(itav("ri_getInstalledIndexesInDrawing", "..\\..\\.. a.dwg"), "-6 0");
    {
        const TemporaryFolder folder;
        // Declared after the folder, so it ends before the folder is removed. Its end also
        // releases the drawing, which is why the same write succeeds after this block.
        HostTerminal other(folder.path());
        other.type("LOAD ZovazArorere17.arx\nLOAD ZirnConnect.arx\nOPEN " +
                       *win::nativePath(kDrawing) + "\nITAV ri_objGetRI" + in(duct) + '\n',
                   "ri_objGetRI 0 G1||1|TK|fan|1|7");
        // While another process has the drawing open, setting and clearing give -19, but reading
        // still works.
        EXPECT_EQ(itav("ri_objSetRI", kFanIndex + closed), "-19");
        EXPECT_EQ(itav("ri_objClearRI", closed), "-19");
        EXPECT_THAT(itav("ri_objGetRI", closed), StartsWith("0 G1"));
    }
    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + closed), "0");
    EXPECT_FALSE(win::fileExists("C:\\p\\a.dwg.lock"));

    // Each failure has its own code: -20 for an unknown handle, -3 for a missing file, -17 for a
    // drawing without a project.
    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + in("FFFF", kDrawing)), "-20");
    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + in(duct, "C:\\p\\missing.dwg")), "-3");
    EXPECT_EQ(itav("ri_objHasRI", in(duct, "C:\\p\\plain.dwg")), "-17 0");
    restartAndOpen();
    // Read after a restart, so the number must have reached the file.
    EXPECT_EQ(get(duct, "/part/runningindex/index"), "7");
}

TEST_F(FlatExports, ADrawingThatIsLoadedAsAReferenceCanBeNumbered) {
    const Handle duct = loneDuct();
    run("QSAVE CLOSE NEW");
    connect("C:\\p\\b.dwg");
    // The drawing is now loaded as a reference of b.dwg without being open as a document; its file
    // must still take changes and give them back.
    run("XREF Attach C:\\p\\a.dwg 0,0 1 1 0");

    EXPECT_EQ(itav("ri_objSetRI", kFanIndex + in(duct, kDrawing)), "0");
    EXPECT_EQ(itav("ri_objHasRI", in(duct, kDrawing)), "0 1");
    EXPECT_EQ(itav("ri_objClearRI", in(duct, kDrawing)), "0");
}

TEST_F(FlatExports, ExternalCommandKeepsOthersOutAndEndsOnlyItself) {
    // A first argument of 2 is refused and starts nothing, or the next call would give -21.
    EXPECT_EQ(itav("prj_startExternalCommand", "2 0"), "-5");
    ASSERT_EQ(itav("prj_startExternalCommand", "1 0"), "0");
    EXPECT_EQ(itav("prj_startExternalCommand", "1 0"), "-21");
    // While the external command runs, a request to create a part is refused.
    EXPECT_EQ(tryCreate(terminal(125, {}, {1, 0, 0})).code, -1018);
    EXPECT_EQ(itav("prj_endExternalCommand", "1 0"), "0");
    // Ending twice is allowed; without a running command the call does nothing and returns 0.
    EXPECT_EQ(itav("prj_endExternalCommand", "1 0"), "0");
    EXPECT_EQ(drawing().clayer(), drawing().layerZero());
    {
        // A command that the export did not start is not its to end: the call gives -6 and the
        // scope keeps running. Both calls are direct because the scope lives only in this block.
        const CommandScope other({});
        EXPECT_EQ(prj_endExternalCommand(1, 0), -6);
        EXPECT_TRUE(CommandScope::isAnyRunning());
    }
    // Bound before NEW, so that it still means the drawing in which the command started. Ending
    // the command from the new drawing has to reset the current layer of that first one.
    const AcDbDatabase& first = drawing();
    run("ITAV prj_startExternalCommand 1 0 NEW");
    EXPECT_EQ(itav("prj_endExternalCommand", "1 0"), "0");
    EXPECT_EQ(first.clayer(), first.layerZero());
    EXPECT_EQ(itav("prj_startExternalCommand", "1 0"), "-10");
}

TEST_F(FlatExports, ExternalCommandKeepsItsCallersProgressWindow) {
    vyldlg_progress_start(nullptr, u"Importing");
    ASSERT_EQ(prj_startExternalCommand(1, 0), 0);
    // The window was opened before the external command and must outlast its start; the test, as
    // the caller, closes it after the end.
    EXPECT_TRUE(vyldlg_progress_isRunning());
    EXPECT_EQ(prj_endExternalCommand(1, 0), 0);
    vyldlg_progress_end();
}

TEST_F(FlatExports, ProjectIsListedAndItsFormatsReplaced) {
    EXPECT_EQ(itav("prj_getAppIcon"), "9");
    EXPECT_EQ(itav("prj_isActiveDrawingConnectedToProject"), "1");
    EXPECT_EQ(itav("prj_getPrjFilePath"), "0 C:\\p\\");
    EXPECT_EQ(itav("prj_getModelDrawingList"), "0 1 C:\\p\\a.dwg");
    // Lists print as return code, count and records, with semicolons between records and bars
    // between fields: here 0, then 11 systems.
    EXPECT_THAT(itav("prj_getSystemsInfo"),
                StartsWith("0 11 1|SUP|Supply air|Air into the rooms|0;2|"));
    EXPECT_EQ(itav("prj_getSystemGroupsInfo"),
              "0 5 0|Ductwork;1|Heating;2|Water;3|Sewer;5|Sprinkler");
    EXPECT_EQ(itav("prj_objGetSystemID", radiatorStub()), "0 11");
    const AcDbObjectId sleeve = network::accessory(id(loneDuct()), high(500, 4000));
    // The accessory reports system 1, that of the duct on which it sits.
    EXPECT_EQ(itav("prj_objGetSystemID", sleeve.handle().ascii()), "0 1");
    EXPECT_THAT(itav("prj_objGetSystemID", line()), StartsWith("-6"));
    EXPECT_THAT(itav("ri_getComponentTypes"),
                testing::AllOf(StartsWith("0 42 0|0|Duct;"), HasSubstr(";10|1|Radiator;"),
                               EndsWith(";40|5|Connection node;41|65535|Labelled object")));

    // The last field names the text group. Group 2 does not exist yet, hence -11; the same record
    // is accepted once the groups are set, so groups have to come before texts.
    EXPECT_EQ(itav("ri_setTextDefinitions", "2|LÄ|x|5|2|1|2"), "-11");
    EXPECT_EQ(itav("ri_setTextGroupDefinitions", R"("1|G1|;2|G2|second")"), "0");
    EXPECT_EQ(itav("ri_setTextDefinitions", "2|LÄ|x|5|2|1|2"), "0");
    // The code is 1 as long as no options were stored, and 0 afterwards.
    EXPECT_THAT(itav("dwg_getLatestRIOptions"), StartsWith("1 "));
    EXPECT_EQ(itav("dwg_setLatestRIOptions", "1|2|1|65535|4|5|0"), "0");
    EXPECT_EQ(project().variables().get(Int32Variable{3055}), 1);
    saveAndRestart();
    EXPECT_EQ(itav("ri_getTextGroupDefinitions"), "0 2 1|G1|;2|G2|second");
    // A count of 1 shows that the new list replaced the old one and was not added to it.
    EXPECT_EQ(itav("ri_getTextDefinitions"), "0 1 2|LÄ|x|5|2|1|2");
    // The 65535 that was set comes back as -1, the same 16 bits read as a signed number.
    EXPECT_EQ(itav("dwg_getLatestRIOptions"), "0 1|2|1|-1|4|5|0");
}

TEST_F(FlatExports, TextsThatTheCallerCannotHoldComeBackWhole) {
    const std::string text = "Główny wentylator, with more than thirty letters";
    ASSERT_TRUE(Catalogue::current().change(
        [&](CatalogueContent& content) { content.textFormats.front().text = text; }));
    // Drops the return code and the count, leaving the bare record so that it can be sent back as
    // it was told.
    const std::string told = itav("ri_getTextDefinitions").substr(std::string("0 1 ").size());
    EXPECT_THAT(told, HasSubstr("G?ówny wentylator"));

    EXPECT_EQ(itav("ri_setTextDefinitions", '"' + told + ";2|New|x|5|2|1|1\""), "0");

    // The record came back with the reduced text, "?" in place of a letter that the code page
    // lacks. Since the caller changed nothing in it, the stored text must stay whole while the
    // second record is added.
    EXPECT_EQ(Catalogue::current().content().textFormats.front().text, text);
    EXPECT_EQ(Catalogue::current().content().textFormats.size(), 2u);
}

TEST_F(FlatExports, DrawingWithoutProjectAsksForOne) {
    run("NEW SAVEAS C:\\p\\b.dwg");
    EXPECT_EQ(itav("prj_isActiveDrawingConnectedToProject"), "0");
    EXPECT_EQ(itav("ri_getTextDefinitions"), "-12 0");
    // The lines after the name answer the dialog that asks for a project. Cancel gives -12;
    // choosing one returns the project's folder.
    EXPECT_EQ(itav("prj_getPrjFilePath", "\nbutton Cancel"), "-12");
    EXPECT_EQ(itav("prj_getPrjFilePath", "\nfield project = C:\\p\\office.epj\nbutton OK"),
              "0 C:\\p\\");
}

TEST_F(FlatExports, EntitiesTellTheirTypesAndValues) {
    const Handle run = loneDuct();
    const Handle opening = roundVoid();
    // The plain line and the unknown handle both give 0, so 0 does not tell whether an entity
    // exists.
    const std::pair<Handle, std::string> types[] = {{run, "6"},
                                                    {fan(), "3"},
                                                    {terminalStub(), "4"},
                                                    {label(run, "x"), "12"},
                                                    {opening, "16"},
                                                    {line(), "0"},
                                                    {"FFFF", "0"},
                                                    {floorOriginId().handle().ascii(), "11"}};
    for (const auto& [entity, type] : types) {
        EXPECT_EQ(itav("tavGetEntityType", entity), type);
        EXPECT_EQ(itav("tavGetEntityTypeById", entity), type);
    }
    EXPECT_EQ(itav("tavGetDimValueU", run + " DD 1 0 0 0,0,0 0"), "1 Ø200");
    EXPECT_EQ(itav("tavGetDimValueA", opening + " DD 1 0 0 0,0,0 0"), "1 Ø250");
    EXPECT_EQ(itav("tavGetDimValueU", line() + " DD 1 0 0 0,0,0 0"), "0");
    EXPECT_EQ(itav("tavVoidDimensions", opening), "1 2 250.000000 250.000000 300.000000");
    // The point lies halfway through the depth: 2000 + 300 / 2 = 2150.
    EXPECT_EQ(itav("tavDimlineDefaultRefPoint", opening + " 0,0,0"),
              "1 2150.000000 3200.000000 2550.000000");
    // The result is the button's Windows id, 1 for OK and 2 for Cancel.
    EXPECT_EQ(itav("showKTProperties", run + "\nexpect class = ZIRNPathwaySegment\nbutton OK"),
              "1");
    EXPECT_EQ(itav("showKTProperties", run + "\nbutton Cancel"), "2");
}

TEST_F(FlatExports, LabelIsErasedOrDisconnectedUnlessALayerIsLocked) {
    const Handle run = loneDuct();
    const Handle erased = label(run, "x");
    const Handle loose = label(run, "y");
    const Handle kept = label(run, "z");
    const auto references = [&] {
        AcDbObjectIdArray ids;
        openForRead<ZIRNPart>(id(run))->getReferenceIds(ids);
        return ids;
    };

    EXPECT_EQ(itav("tavEraseDimLine", erased), "0");
    EXPECT_EQ(itav("tavDisconnectDimLine", loose), "0");
    // A duct is not a dimension line, so it is refused and stays.
    EXPECT_EQ(itav("tavEraseDimLine", run), "-1");
    lockLayerOf(run);
    // The duct lists its labels as references, so with its layer locked a label can be neither
    // erased nor disconnected.
    EXPECT_EQ(itav("tavEraseDimLine", kept), "-1");
    EXPECT_EQ(itav("tavDisconnectDimLine", kept), "-1");
    lockLayerOf(loose);
    // This label no longer belongs to the duct, so here its own layer is what stops the erasing.
    EXPECT_EQ(itav("tavEraseDimLine", loose), "-1");

    EXPECT_TRUE(id(erased).isErased());
    EXPECT_FALSE(id(loose).isErased() || id(kept).isErased());
    EXPECT_THAT(references(), ElementsAre(id(kept)));
}

TEST_F(FlatExports, ObjectOfAComponentTypeIsPicked) {
    const Handle run = loneDuct();
    // The prompt, the keywords X and Y, and component type 0, which is the duct.
    const std::string prompt = R"("Pick: " "X Y" 0 )";

    // The first point hits nothing, and the export asks again instead of failing.
    EXPECT_THAT(itav("ri_selectObject", prompt + "9000,9000 1000,4000"),
                testing::AllOf(StartsWith("0 "), HasSubstr(' ' + run + ' '), EndsWith(" 0")));
    // The first 2 says that a keyword was typed, the second that it was Y, the second of the two.
    // A cancelled pick gives 1.
    EXPECT_THAT(itav("ri_selectObject", prompt + "Y"), StartsWith("2 2 "));
    EXPECT_THAT(itav("ri_selectObject", prompt + "^C"), StartsWith("1 "));

    // The local handle hides the inherited run(), hence the qualified name. Attaching at 0,500
    // moves the duct from y 4000 to 4500, where it is picked; the closing 1 marks an object in a
    // reference.
    EquipmentFixture::run(std::string("QSAVE CLOSE NEW XREF Attach ") + kDrawing + " 0,500 1 1 0");
    EXPECT_THAT(itav("ri_selectObject", prompt + "X 1000,4500"),
                testing::AllOf(StartsWith("0 "), HasSubstr(' ' + run + ' '), EndsWith(" 1")));
}

TEST_F(FlatExports, PickedDuctIsMeasuredLiftedAndSelected) {
    const Handle duct = loneDuct();

    // Centre, top and bottom: 2500, 2500 + 100 and 2500 - 100 for a diameter of 200. Lifting by
    // 100 then makes the centre 2600.
    EXPECT_EQ(itav("getCenterTopBottomWorld", "1000,4000"),
              "1 2500.000000 2600.000000 2400.000000");
    EXPECT_EQ(itav("changeObjZ", duct + " 100"), "1");
    EXPECT_THAT(itav("getCenterTopBottomFloor", "1000,4000"), StartsWith("1 2600.000000"));
    EXPECT_THAT(itav("getCenterTopBottomWorld", "^C"), StartsWith("0"));
    EXPECT_THAT(itav("getCenterTopBottomFloor", "^C"), StartsWith("0"));

    AcDbObjectIdArray selected;
    itav("selectQMObjects", "^C");
    // Reads the implied selection, which must stay empty after a cancelled call.
    acedSSGet("I", {}, nullptr, selected);
    EXPECT_THAT(selected, IsEmpty());
    itav("selectQMObjects", "H " + duct + " \"\"");
    EXPECT_EQ(acedSSGet("I", {}, nullptr, selected), RTNORM);
    EXPECT_THAT(selected, testing::Contains(id(duct)));
}

TEST_F(FlatExports, CollisionCheckIsAnsweredOrCancelled) {
    loneDuct();
    // Crosses the first duct at 1000,4000 at the same height, so there is one collision to find.
    create(duct(spiro(200), at(high(1000, 3000)), at(high(1000, 5000))));
    const int unmarked = modelSpaceEntities().length();

    // Cancelled at the selection after the dialog's OK: the result is 0 and no marks are drawn.
    // The second call gives two corners around both ducts and adds entities by MarkAll.
    EXPECT_EQ(itav("doCollisionCheckU", "\"\" 1\nbutton OK\n^C"), "0");
    EXPECT_EQ(modelSpaceEntities().length(), unmarked);
    EXPECT_EQ(itav("doCollisionCheckA", "\"\" 1 -9000,-9000 9000,9000\nbutton MarkAll"), "1");
    EXPECT_GT(modelSpaceEntities().length(), unmarked);
}

TEST_F(FlatExports, OnlyAVoidHasAPropertiesDialog) {
    const Handle opening = roundVoid();

    EXPECT_EQ(itav("tavPartProperties", loneDuct()), "0");
    // Button 2 is Cancel and returns 0 in spite of the typed 400; button 1 is OK, and its 160
    // becomes the diameter.
    EXPECT_EQ(itav("tavPartProperties", opening + "\ntext 100 = 400\npress 2"), "0");
    EXPECT_EQ(itav("tavPartProperties", opening + "\ntext 100 = 160\npress 1"), "1");
    EXPECT_THAT(itav("tavVoidDimensions", opening), StartsWith("1 2 160.000000"));
}

TEST_F(FlatExports, CommandListsTheExportsAndTheModuleHasThemAll) {
    const std::string refusal = runFailing("ITAV Nothing");
    // The refusal of an unknown name lists the known exports, from ITAVGetVersion up to the next
    // full stop.
    const std::size_t start = refusal.find("ITAVGetVersion");
    const std::string list = refusal.substr(start, refusal.find('.', start) - start);
    const HMODULE module = win::moduleByName(kMainModule);

    // 70 names in all; a new export has to be counted here too.
    EXPECT_THAT(win::splitWords(list), testing::SizeIs(17 + 16 + 11 + 26));
    for (const std::string_view name : win::splitWords(list)) {
        EXPECT_TRUE(win::procAddress(module, std::string(name).c_str())) << name;
    }
}

TEST_F(FlatExports, NullPointersAreRefused) {
    const Handle run = loneDuct();
    RI_InfoC index;
    gwarraytype neverSetUp;
    EXPECT_EQ(tavGetEntityType(nullptr), 0);
    EXPECT_FALSE(tavGetDimValueU(id(run), propertyCode("DD"), nullptr, 1, 0, 0, {}, 0));
    EXPECT_FALSE(tavVoidDimensions(id(roundVoid()), nullptr, nullptr, nullptr, nullptr));
    EXPECT_EQ(ri_objGetRI(&index, nullptr, ""), -6);
    EXPECT_EQ(ri_objSetRI(nullptr, run.c_str(), ""), -6);
    EXPECT_EQ(prj_getPrjFilePath(nullptr), -6);
    EXPECT_EQ(dwg_setLatestRIOptions(nullptr), -6);
    // An array that was never set up gives -4 where the export would fill it, and -6 below where
    // it would read it.
    EXPECT_EQ(prj_getSystemsInfo(&neverSetUp), -4);
    EXPECT_EQ(ri_setTextDefinitions(&neverSetUp), -6);
}

TEST_F(FlatExports, CommandExplainsAnErrorAndLeavesItForTheCaller) {
    EXPECT_THAT(linesOf(run("ITAV ITAVCreatePart nonsense")),
                ElementsAre("ITAVCreatePart -1007", "Error parsing XML"));
    // The error text outlives the command that caused it, so a later ITAV call can still fetch it.
    EXPECT_THAT(itav("ITAVGetLastError"), HasSubstr("XML not wellformed"));
    // Two fields where a record such as kFanIndex has twelve: the command itself fails, with no
    // return code printed.
    EXPECT_THAT(runFailing("ITAV ri_objSetRI G1|1 2F \"\""), HasSubstr("no such record"));
}

TEST_F(FlatExports, VariableComesBackAtTheEndOfItsHelpersScope) {
    std::int16_t follows = -1;
    {
        VariableHelper helper(u"UCSFOLLOW");
        EXPECT_TRUE(helper.set(1));
        // A helper sets its variable once; the second call is refused and the value stays 1.
        // DWGNAME is read-only, so setting it fails at the first try.
        EXPECT_FALSE(helper.set(0));
        EXPECT_FALSE(VariableHelper(u"DWGNAME").set(1));
        EXPECT_TRUE(getShortVar(u"UCSFOLLOW", follows) && follows == 1);
    }
    EXPECT_TRUE(getShortVar(u"UCSFOLLOW", follows) && follows == 0);
}

}  // namespace
