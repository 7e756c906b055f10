// ZIRNUCLEAN on the drawing of the tour, and on small ones.

#include <gmock/gmock.h>

#include <map>
#include <string>
#include <utility>

#include "cleanup/module_interfaces.h"
#include "cleanup/recolorer.h"
#include "drawing/product_entity.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/annotations/dimension.h"
#include "platform/host/database/entities/annotations/leader.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/tables/dim_style.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

namespace {

using namespace testing;

constexpr int kGreen = 3;
constexpr int kByBlock = AcDb::kColorByBlock;
constexpr int kByLayer = AcDb::kColorByLayer;

// Lines of the options dialog.
const std::string kInGreen = "check 121\npress 201\npress 103\npress 1\n";
// The `press 1` in kInGreen closes the colour dialog, so this line reaches the options dialog
// again. With 132 pressed the command asks for no selection; without it the tests append one.
const std::string kAllInGreen = kInGreen + "press 132\n";
const std::string kAudit = "check 122\n";
// Includes the audit because 124 stays disabled until 122 is checked.
const std::string kFix = kAudit + "check 124\n";
const std::string kPurge = "check 123\n";

// The last line confirms the options dialog. Confirmed options are kept for the next run, so
// `cleaning("")` repeats the choices made before it.
std::string cleaning(const std::string& options) {
    return "ZIRNUCLEAN\n" + options + "press 1\n";
}

int colorOf(AcDbObjectId id) {
    return openForRead(id)->colorIndex();
}

AcDbObjectId addLine(AcDbObjectId block = {}) {
    return appendEntity(std::make_unique<AcDbLine>(AcGePoint3d(), AcGePoint3d(1, 0, 0)), block);
}

AcDbObjectId addReference(AcDbObjectId block, AcDbObjectId owner = {}) {
    return appendEntity(std::make_unique<AcDbBlockReference>(AcGePoint3d(), block), owner);
}

// Compares an object by what it would file to a drawing, so a change of any filed property shows,
// not just one of colour.
std::string bytesOf(AcDbObjectId id) {
    AcDbMemoryFiler filer;
    requireOk(openForRead<AcDbObject>(id)->dwgOut(filer));
    return filer.bytes();
}

bool hasRecord(std::string_view table, std::string_view name) {
    return acdbTblSearch(table, name) != nullptr;
}

class Cleaning : public ProductFixture {
protected:
    Cleaning() { run("LOAD QMUtilities17.arx"); }

    // The tour is played by a host of its own, which saves into "out". The result has to be copied
    // before `folder` goes out of scope and takes the files with it.
    void openTour() const {
        const TemporaryFolder folder;
        create_directory(folder / "out");
        runHost({sourceFolder() / "examples/tour.scr"}, folder.path());
        copy(folder / "out", driveC() / "tour");
        run("OPEN C:\\tour\\tour.dwg");
    }

    // Keyed by id, so that comparing two of these maps also finds entities that were added or
    // erased. The contents of blocks are not in it.
    static std::map<AcDbObjectId, std::string> filedModelSpace() {
        std::map<AcDbObjectId, std::string> filed;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            filed[id] = bytesOf(id);
        }
        return filed;
    }

    // The module has to be loaded before its export can be looked up by name. The header supplies
    // just the type of the function, and the new entity comes back through `id`.
    static AcDbObjectId addTray() {
        run("ZIRNLOADE");
        AcDbObjectId id;
        win::findExport<decltype(qme_add_box)>(win::moduleByName("Qme17.arx"), "qme_add_box")(
            drawing(), QmeType::kCableTray, AcGeBoundBlock3d(AcDbExtents({}, {900, 200, 60})), id);
        return id;
    }
};

// Both kinds of code, `\C1;` and `\c255;`, become `\C3;`. In `D:\\Cad` the two backslashes are an
// escaped one, so the C after them is plain text, whereas the third backslash in `\\\C1;` does
// begin a code. A code without its semicolon and a lone backslash at the end stay as they are.
TEST(InlineColours, EveryCodeIsRewrittenAndNothingElse) {
    const std::pair<std::string, std::string> cases[] = {
        {R"({\C1;Hot} and \c255;cold)", R"({\C3;Hot} and \C3;cold)"},
        {R"(D:\\Cad; x)", R"(D:\\Cad; x)"},
        {R"(D:\\\C1;Cad\\)", R"(D:\\\C3;Cad\\)"},
        {R"(\H2;a\Pb; \C1 open\)", R"(\H2;a\Pb; \C1 open\)"},
        {"", ""},
    };
    for (const auto& [before, after] : cases) {
        EXPECT_EQ(withInlineColor(before, kGreen), after);
    }
}

TEST_F(Cleaning, ColoursAllButTheProductsObjects) {
    openTour();
    const AcDbObjectId tray = addTray();
    // The line is drawn while Kept is current. Layer 0 is then made current, so what follows does
    // not land on the locked layer.
    run("LAYER Make Kept \"\" LINE 0,0 5,5 \"\" LAYER Set 0 LOck Kept \"\"");
    const AcDbObjectId onLockedLayer = modelSpaceEntities().back();

    const AcDbObjectId picture = makeBlock("*U");
    const AcDbObjectId ticks[] = {makeBlock("Tick"), makeBlock("Dot")};
    const AcDbObjectId inner = makeBlock("Inner");
    const AcDbObjectId outer = makeBlock("Outer");
    // These blocks are reached by different ways: the picture through the dimension, the ticks
    // through the arrowheads of the leader's style, Outer through a reference in model space, and
    // Inner through a reference within Outer.
    const AcDbObjectId inBlocks[] = {addLine(picture),  addLine(ticks[0]),
                                     addLine(ticks[1]), addLine(inner),
                                     addLine(outer),    addReference(inner, outer)};
    // A product's object must be spared inside a block too, although the line beside it is
    // recoloured.
    const AcDbObjectId ductInBlock = appendEntity(
        std::unique_ptr<AcDbEntity>(AcDbEntity::cast(openForRead(network::runs()[0])->clone())),
        outer);

    auto style = acdbNewObject<AcDbDimStyleTableRecord>();
    style->setName("Ticks");
    style->setArrowheads(ticks[0], ticks[1]);
    AcDbObjectId styleId;
    openForWrite<AcDbDimStyleTable>(ensureOptionalTable(drawing(), OptionalTable::kDimStyle))
        ->add(styleId, style.get());
    // The pointer would otherwise hold the record open until the end of the test, while the
    // command runs.
    style.close();
    const auto leader = appendNew<AcDbLeader>(std::vector<AcGePoint3d>{{}, {9, 9, 0}}, styleId);
    // A colour of its own for the leader's line, so that the later check for by-block proves a
    // change.
    openForWrite<AcDbLeader>(leader)->setDimclrd(AcCmColor(1));
    const auto dimension = appendNew<AcDbDimension>(AcGePoint3d(), AcGePoint3d(1, 0, 0), picture);
    const auto text = appendNew<AcDbMText>(AcGePoint3d(), R"({\C1;Hot} D:\\Cad; x)");
    const AcDbObjectId reference = addReference(outer);
    openForWrite<AcDbBlockReference>(reference)->appendAttribute(
        std::make_unique<AcDbAttribute>(AcGePoint3d(), "250", "SIZE"));

    // Taken before the command runs, and reduced to what it must not touch. The tray is named
    // separately because ProductEntity does not recognise it.
    auto spared = filedModelSpace();
    std::erase_if(spared, [&](const auto& entry) {
        return entry.first != tray && !ProductEntity::of(openForRead(entry.first).get());
    });
    // filedModelSpace does not look into blocks, so the duct in Outer is added by hand.
    spared[ductInBlock] = bytesOf(ductInBlock);
    // Without enough product objects in the tour the comparison below would prove little.
    ASSERT_GT(spared.size(), 30u);

    run(cleaning(kAllInGreen));

    for (const AcDbObjectId id : {onLockedLayer, leader, dimension, text, reference}) {
        EXPECT_EQ(colorOf(id), kGreen) << id.objectClass()->name();
    }
    // Entities in blocks become by-block, so that they take the green of the reference that shows
    // them.
    for (const AcDbObjectId id : inBlocks) {
        EXPECT_EQ(colorOf(id), kByBlock) << acdbSymbolName(openForRead(id)->blockId());
    }
    EXPECT_EQ(openForRead<AcDbBlockReference>(reference)->attributeAt(0).colorIndex(), kGreen);
    EXPECT_TRUE(openForRead<AcDbLeader>(leader)->dimclrd().isByBlock());
    EXPECT_EQ(openForRead<AcDbMText>(text)->contents(), R"({\C3;Hot} D:\\Cad; x)");
    for (const auto& [id, bytes] : spared) {
        EXPECT_EQ(bytesOf(id), bytes) << id.objectClass()->name();
    }
    // The line on this layer has turned green, yet the layer must end up locked as before.
    EXPECT_TRUE(
        openForRead<AcDbLayerTableRecord>(openForRead(onLockedLayer)->layerId())->isLocked());
}

TEST_F(Cleaning, ASelectionChangesOnlyWhatIsSelected) {
    run("LAYER Make Kept \"\" LINE 0,0 5,5 \"\" LINE 0,9 5,9 \"\" LAYER LOck Kept \"\" SNAP ON");
    const AcDbObjectIdArray entities = modelSpaceEntities();
    auto expected = filedModelSpace();

    // The options are confirmed and then the selection is cancelled. Nothing may change, and the
    // undo group must be closed on this way out as well as after the failing handle below.
    run(cleaning(kInGreen) + "Last ^C");
    EXPECT_EQ(filedModelSpace(), expected);
    EXPECT_FALSE(drawing().undoHistory().isGroupOpen());
    runFailing(cleaning("") + "Handle FFFF \"\"");
    EXPECT_FALSE(drawing().undoHistory().isGroupOpen());

    // No options are given, yet the line turns green: the choices from the cancelled selection
    // were kept.
    run(cleaning("") + "Last \"\"");
    EXPECT_EQ(colorOf(entities.back()), kGreen);
    // Just this one entry is renewed, so the comparison still holds the other line to its old
    // bytes.
    expected[entities.back()] = bytesOf(entities.back());
    EXPECT_EQ(filedModelSpace(), expected);
    // Kept is still the current layer here, and the selected line lies on it.
    EXPECT_TRUE(openForRead<AcDbLayerTableRecord>(drawing().clayer())->isLocked());
}

TEST_F(Cleaning, LeavesProxiesAndReferencedDrawingsAloneAndWalksARingOfBlocksOnce) {
    run("NEW LINE 0,0 5,5 \"\" LOAD architecture/AecArchbase.dbx AECWALL 0,0 900,0 100 100\n"
        "SAVEAS C:\\wall.dwg SAVEAS C:\\other.dwg");
    // After the restart the module that defines the wall is not loaded, which makes the wall a
    // proxy.
    restartAndOpen("C:\\wall.dwg");
    const AcDbObjectId wall = modelSpaceEntities().back();
    ASSERT_TRUE(openForRead(wall)->isAProxy());
    // Loaded again, since the constructor did so before the restart.
    run("LOAD QMUtilities17.arx XREF Attach C:\\other.dwg 0,0 1 1 0");
    const AcDbObjectId xref = modelSpaceEntities().back();
    const AcDbObjectId ring = makeBlock("Ring");
    // The block contains a reference to itself, so a walk that did not remember the blocks it had
    // visited would not end. The reference in model space below makes the ring reachable and in
    // use.
    const AcDbObjectId inRing = addReference(ring, ring);
    addReference(ring);

    run(cleaning(kFix + kPurge + kAllInGreen));

    EXPECT_EQ(colorOf(wall), kByLayer);
    // The reference belongs to this drawing and is coloured; what it shows belongs to the other
    // drawing and is not.
    EXPECT_EQ(colorOf(xref), kGreen);
    EXPECT_EQ(colorOf(openForRead<AcDbBlockReference>(xref)->contentIds().at(0)), kByLayer);
    EXPECT_EQ(colorOf(inRing), kByBlock);
}

TEST_F(Cleaning, APurgedTourLooksTheSameAndCanBeWorkedOn) {
    openTour();
    run("ZIRNHID All");
    // Ends in the top view, where the next call has to start for two results to be comparable.
    const auto look = [] { return run("DRAWLIST Plan VIEW SWiso DRAWLIST Current VIEW Top"); };
    const std::string before = look();
    ASSERT_THAT(before, HasSubstr("HIDDEN"));
    makeLayer("Unused");
    // Nothing refers to Outer, and Inner is used by Outer alone, so Inner becomes free for the
    // purge once Outer has gone.
    addReference(makeBlock("Inner"), makeBlock("Outer"));

    run(cleaning(kPurge));

    EXPECT_FALSE(hasRecord("LAYER", "Unused"));
    EXPECT_FALSE(hasRecord("BLOCK", "Outer") || hasRecord("BLOCK", "Inner"));
    run("QSAVE");
    EXPECT_EQ(look(), before);
    // Looks again after a save and a restart, to show that the purged file is complete without
    // anything left in memory.
    restartAndOpen("C:\\tour\\tour.dwg");
    EXPECT_EQ(look(), before);
}

TEST_F(Cleaning, ThePurgeOfAnEmptyProjectDrawingTakesNothingThatANewPartNeeds) {
    using namespace request;
    run(cleaning(kPurge));
    // Nothing in an empty drawing uses this record, so the purge takes it. The part created next
    // has to manage without finding it there.
    EXPECT_FALSE(hasRecord("APPID", "ZIRN"));

    const Handle main = create(duct(spiro(200), at({0, 0, 0}), at({2000, 0, 0})));
    write(main, "/part/runningindex/text", "kept");

    EXPECT_THAT(run("AUDIT No"), HasSubstr("0 faults found"));
}

TEST_F(Cleaning, AuditFixesOnlyWhenAskedAndOneUTakesARunBack) {
    const AcDbObjectId line = addLine();
    const AcDbObjectId gone = makeLayer("Gone");
    // The layer must still exist when it is assigned. Erasing it afterwards leaves the line with a
    // reference to an erased record, the one fault that the audit is to find.
    openForWrite(line)->setLayer(gone);
    openForWrite<AcDbObject>(gone)->erase();
    makeLayer("Unused");
    const auto before = filedModelSpace();

    // Cancelled, so nothing runs and the options are dropped. Had they been kept, the audit below
    // would also fix and purge.
    EXPECT_THAT(run("ZIRNUCLEAN\n" + kFix + kPurge + kAllInGreen + "press 2"),
                Not(HasSubstr("fault")));
    EXPECT_THAT(run(cleaning(kAudit)), HasSubstr("1 fault found, 0 fixed."));
    EXPECT_EQ(filedModelSpace(), before);
    EXPECT_TRUE(hasRecord("LAYER", "Unused"));

    EXPECT_THAT(run(cleaning(kFix + kPurge + kAllInGreen)), HasSubstr("1 fault found, 1 fixed."));
    EXPECT_EQ(openForRead(line)->layer(), "0");
    EXPECT_FALSE(hasRecord("LAYER", "Unused"));

    // One U reverts the fix, the purge and the colouring together. `before` was taken with the
    // fault in place, so the fault comes back as well.
    run("U");
    EXPECT_EQ(filedModelSpace(), before);
    EXPECT_TRUE(hasRecord("LAYER", "Unused"));
}

TEST_F(Cleaning, TheCallersUndoGroupStaysOpen) {
    const auto before = filedModelSpace();
    // The command runs inside a group that the caller has opened, and may not close that group
    // with its own.
    run("UNDO BEgin LINE 0,0 1,1 \"\"\n" + cleaning(kAllInGreen));
    EXPECT_TRUE(drawing().undoHistory().isGroupOpen());

    // After End the whole group is one step: U removes both lines along with the cleaning between
    // them.
    run("LINE 0,0 2,2 \"\" UNDO End U");
    EXPECT_EQ(filedModelSpace(), before);
}

TEST_F(Cleaning, AModuleThatCannotBeBoundIsNamedAndClaimsNothing) {
    const AcDbObjectId duct = network::run({}, {1000, 0, 0});
    CTavInterface missing("QmTav15.arx");
    EXPECT_FALSE(missing.bind());
    EXPECT_THAT(takePrintedText(), HasSubstr("Can not load \"QmTav15.arx\" to identify Korvex"));

    CTavInterface other("QMCommon17.arx");
    // Discards earlier boxes, so that the list below holds what this bind shows.
    takeBoxes();
    EXPECT_FALSE(other.bind());
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Version conflict with QMCommon17.arx")));
    // An interface that failed to bind must answer no even for a real duct.
    EXPECT_FALSE(other.isProductEntity(*openForRead(duct)));
}

// In a process of its own, where a module that is unloaded really goes.
TEST(CleaningWithTheLoader, EachLoaderBringsItsOwnWhichOutlivesTheModulesThatItAsks) {
    // The second cleaning runs on a new drawing after two modules have been unloaded, and relies
    // on the options kept from the first. The plan is listed after the first drawing was closed,
    // so the colour 3 in it comes from that second run.
    for (const std::string release : {"16", "17"}) {
        const TemporaryFolder folder;
        const HostRun run = runHostScript(
            "LOAD Korvex" + release + ".arx\npress 200\n" + cleaning(kAllInGreen) +
                "CLOSE UNLOAD ZovazArorere17.arx UNLOAD Qme17.arx NEW LINE 0,0 1,1 \"\"\n" +
                cleaning("") + "DRAWLIST Plan ZIRNVER UNLOAD QMUtilities" + release + ".arx\n",
            folder.path());
        EXPECT_EQ(run.exitCode, 0) << run.output;
        EXPECT_THAT(run.output, AllOf(HasSubstr("colour=3"), Not(HasSubstr("Can not load"))));
    }
}

}  // namespace
