/*
 * Checks what an update makes of a section that is already drawn. The tests draw a model, a mark
 * and a section, change the model, the mark or the files, run the update by command or by
 * function, and then look at the parts, labels and frame in the drawing. Where nothing may change,
 * or an undo has to restore everything, they compare two snapshots from filed(), the first taken
 * just before the step in question. Many expectations turn on the link between a label and its
 * part, which has to survive although an update may replace the parts.
 */
#include <fstream>

#include "api/flat/section_exports.h"
#include "parts/running_index.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/script.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/records/identity_records.h"
#include "sections/section_creation.h"
#include "tests/sections/section_fixture.h"
#include "tests/support/host/host_process.h"
#include "tests/support/memory/memory_shortage.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

// Copies the ids out while the label is open, so the caller holds nothing that depends on it.
std::vector<AcDbObjectId> attachedTo(AcDbObjectId label) {
    AcDbObjectIdArray ids;
    openForRead<ZIRNDimLine>(label)->getAttachedIds(ids);
    return {ids.begin(), ids.end()};
}

// The opposite direction of attachedTo. The two are stored separately, so tests check both to find
// a link that was cut on one side only.
std::vector<AcDbObjectId> labelsOf(AcDbObjectId part) {
    AcDbObjectIdArray ids;
    openForRead<ZIRNSectionPart>(part)->getReferences(ids);
    return {ids.begin(), ids.end()};
}

std::vector<AcGePoint3d> attachPointsOf(AcDbObjectId label) {
    return openForRead<ZIRNDimLine>(label)->attachPoints();
}

/// Section A of the office with labels on the cut branch and on the extract damper, after the one
/// has moved and the other has gone.
class OutdatedSection : public OfficeSectionFixture {
protected:
    // The labels must be added before the model changes, since they need the parts of the old
    // picture. The members then start from a section that shows the branch at x = 3000 and a
    // damper that no longer exists.
    OutdatedSection() {
        addSectionA();
        addLabel(partsOf(named("branch").handle()), "3000,-2500");
        addLabel(partsOf(named("extractDamper").handle()), "7500,-2800");
        moveBranchAndEraseDamper();
    }

    // Leaves the labels out, so that it also serves for a section that was moved without them. The
    // branch now has its circle at x = 3500, and 23 parts are left of the 25 before. The lock
    // count shows that the update has released each document it locked.
    static void expectNewPicture() {
        EXPECT_THAT(parts(), SizeIs(23));
        EXPECT_THAT(radiiAbout(picture(), {3500, -2500}), Contains(62.5));
        EXPECT_THAT(picture(), ShowsLine(9800, -5000, 9800, -2200));
        EXPECT_EQ(acDocManager()->totalLockCount(), 0);
    }

    // Of the two labels only the one on the branch may remain, moved with it from x = 3000 to
    // 3500. The last check goes from the label to its part and back, so a label tied to a part
    // that was replaced would fail.
    static void expectUpdated() {
        expectNewPicture();
        EXPECT_THAT(parts(),
                    Contains(testing::ResultOf([](AcDbObjectId part) { return recordEntity(part); },
                                               Spans(5612.5, -2900, 8600, -2700))));
        ASSERT_THAT(all<ZIRNDimLine>(), SizeIs(1));
        const AcDbObjectId label = all<ZIRNDimLine>().front();
        EXPECT_THAT(attachPointsOf(label), ElementsAre(IsAt(3500, -2500, 0)));
        EXPECT_THAT(textsOf(recordEntity(label)), ElementsAre("125"));
        EXPECT_THAT(labelsOf(attachedTo(label).at(0)), ElementsAre(label));
    }

    /// Frame and parts go into a drawing of the project of their own, which becomes current.
    static void moveSectionToAnotherDrawing() {
        // Picks frame and parts by handle and leaves out the labels and the mark. The mark stays
        // in a.dwg, so an update in b.dwg has to read that drawing.
        std::string entities = " H " + section().handle().ascii();
        for (const AcDbObjectId id : parts()) {
            entities += " H " + id.handle().ascii();
        }
        // The QSAVE comes before b.dwg is opened, so the changed model is in the file as well as
        // in the open a.dwg.
        run("WBLOCK C:\\p\\b.dwg \"\" 0,0" + entities + " \"\" No QSAVE OPEN C:\\p\\b.dwg");
        connect("C:\\p\\b.dwg");
    }
};

/// Ducts and blocks behind the X axis. Their section has height 0 at y = -5000.
class Labels : public SectionFixture {
protected:
    // Height z appears at y = z - 5000, so a duct at 1000 has its axis at y = -4000. With a
    // diameter of 250 it spans from -4125 to -3875, the numbers that the tests below expect.
    static void make() {
        addMark("lowerLevel = 0, depth = 2000", "0,0 9000,0 \"\" 9000,500");
        ASSERT_EQ(addSection("100,0", "0,-5000"), 1);
    }
};

}  // namespace

TEST_F(OutdatedSection, StaysUntilItIsUpdatedAndComesBackWithUndo) {
    EXPECT_THAT(radiiAbout(picture(), {3000, -2500}), Contains(62.5));
    const auto before = filed();
    const AcDbObjectId frame = section();

    EXPECT_EQ(update(), 1);
    expectUpdated();
    // The parts may be replaced, but the frame has to remain the same object, as whatever refers
    // to the section holds on to it.
    EXPECT_EQ(section(), frame);

    run("U");
    EXPECT_EQ(filed(), before);
}

TEST_F(OutdatedSection, IsUpdatedByAPick) {
    // The first point lies below the frame and meets nothing, so the command has to ask again and
    // take the second.
    EXPECT_EQ(answerOf("ZIRNUPDSECTION Pick 5000,-7000 5000,-5500" + dialog("")), 0);

    expectUpdated();
}

TEST_F(OutdatedSection, IsUpdatedByItsProperties) {
    run("SELECT" + selection(section()) + "ZIRNPPX" + dialog(""));

    expectUpdated();
}

TEST_F(OutdatedSection, IsUpdatedInANewProcess) {
    const std::string lines =
        "LOAD ZovazArorere17.arx LOAD ZirnConnect.arx OPEN a.dwg\n"
        "ZIRNUPDSECTION Select" +
        selection(section()) + dialog("") + "QSAVE";
    // The other process reads the file, so the outdated state must be saved first. After it has
    // saved in turn, the drawing is opened here again and checked from the file alone.
    run("QSAVE");
    restartWithoutProduct();

    const HostRun other = runHostScript(lines, driveC() / "p");

    ASSERT_THAT(other.output, HasSubstr("updateSection 1"));
    restartAndOpen();
    expectUpdated();
}

// Without a rebuild even the label of the erased damper stays, because the part it hangs on is
// kept.
TEST_F(OutdatedSection, KeepsHandlesAndGeometryWithoutARebuild) {
    const Ids before = parts();

    EXPECT_EQ(update("rebuildParts = 0"), 1);

    EXPECT_EQ(parts(), before);
    EXPECT_THAT(radiiAbout(picture(), {3000, -2500}), Contains(62.5));
    EXPECT_THAT(all<ZIRNDimLine>(), SizeIs(2));
}

TEST_F(OutdatedSection, LosesNothingToACancelOrALock) {
    const auto before = filed();
    EXPECT_EQ(answerOf("ZIRNUPDSECTION Select" + selection(section()) + dialog("", "Cancel")), 1);
    EXPECT_EQ(filed(), before);

    // A window shows every fifth object, and two positions before the first.
    const int collecting = 2 + modelSpaceEntities().length() / 5;
    for (const auto& [positions, window] :
         {std::pair(2, u"Collecting"), {collecting + 3, u"Making"}}) {
        vyldlg_progress_cancelAfter(positions);
        // A cancelled update returns 1 too, so the title of the window and the comparison of the
        // snapshots are what show that it stopped and left nothing behind.
        EXPECT_EQ(update(), 1);
        EXPECT_TRUE(vyldlg_progress_display().title.starts_with(window));
        EXPECT_FALSE(vyldlg_progress_isRunning());
        EXPECT_EQ(filed(), before);
    }

    // Frame, part and label can lie on different layers, and each one locked must stop the whole
    // update. For the frame the refusal comes before the dialog, hence no answer for one; the
    // other two are found out later.
    for (const AcDbObjectId id : {section(), parts().back(), all<ZIRNDimLine>().front()}) {
        const std::string layer = acdbSymbolName(openForRead(id)->layerId());
        run("LAYER LOck " + layer + " \"\"");
        EXPECT_EQ(answerOf("ZIRNUPDSECTION Select" + selection(section()) +
                           (id == section() ? "" : dialog("option9 = 1"))),
                  0);
        EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("locked layer"))) << layer;
        EXPECT_EQ(filed(), before) << layer;
        // Unlocks before the next round, which would otherwise be refused because of the wrong
        // layer.
        run("LAYER Unlock " + layer + " \"\"");
    }
}

TEST_F(OutdatedSection, NeedsAMarkThatBoundsAVolume) {
    using Damage = void (*)(SectionMarkProperties&);
    const SectionMarkProperties sound = openForRead<ZIRNSectionMark>(mark())->getProperties();
    // Each damage is done to a fresh copy of the sound values, so they do not add up. They cover
    // no depth, a depth that is no number, no height, an endless height, and a line of two points
    // taken as a polygon.
    for (const Damage damage : std::initializer_list<Damage>{
             [](auto& mark) { mark.depth = 0; }, [](auto& mark) { mark.depth = std::nan(""); },
             [](auto& mark) { mark.upperLevel = mark.lowerLevel; },
             [](auto& mark) { mark.upperLevel = INFINITY; },
             [](auto& mark) { mark.isPolygon = true; }}) {
        SectionMarkProperties damaged = sound;
        damage(damaged);
        openForWrite<ZIRNSectionMark>(mark())->setProperties(damaged);
        // Taken after the damage is written, so the comparison is about the update alone.
        const auto before = filed();

        EXPECT_EQ(update("option9 = 1"), 0);
        EXPECT_EQ(ZIRNSectionDrawEx().create(mark()), SectionOutcome::kRefused);
        EXPECT_EQ(filed(), before);
    }

    // Each function gets the kind of object that the other one expects and has to decline it.
    EXPECT_FALSE(updateSection(mark()));
    EXPECT_FALSE(editSectionMark(section()));
    run("ERASE" + selection(mark()));
    const auto before = filed();
    EXPECT_EQ(update(), 0);
    EXPECT_EQ(filed(), before);
}

TEST_F(OfficeSectionFixture, UpdateTakesLevelsAndLabelOfTheEditedMark) {
    addSectionA();
    EXPECT_EQ(answerOf("ZIRNEDITMARK" + selection(mark()) + dialog("upperLevel = 2350, label = B")),
              1);

    // With updateFromMark off the old title must stay although the mark already says B. Only the
    // second update takes over the label and the upper level.
    update("updateFromMark = 0");
    EXPECT_THAT(textsOf(recordEntity(section())), ElementsAre("A - A"));
    update();

    EXPECT_THAT(parts(), SizeIs(15));
    EXPECT_THAT(partsOf(named("main").handle()), IsEmpty());
    // The top follows from the new level: -5000 + 2350 = -2650. The main duct lies above that, so
    // it has no part any more.
    EXPECT_THAT(recordEntity(section()), Spans(0, -5500, 10000, -2650));
    EXPECT_THAT(textsOf(recordEntity(section())), ElementsAre("B - B"));
}

// OPEN leaves a.dwg open beside b.dwg, so the source is read from the document in memory. The next
// test restarts first and thus has to read the file.
TEST_F(OutdatedSection, IsUpdatedFromADrawingThatIsOpen) {
    moveSectionToAnotherDrawing();

    EXPECT_EQ(update(), 1);

    expectNewPicture();
}

TEST_F(OutdatedSection, IsUpdatedFromADrawingThatIsClosedUnlessThatIsDamaged) {
    moveSectionToAnotherDrawing();
    restartAndOpen("C:\\p\\b.dwg");

    // Without a rebuild the 25 old parts stay; the update after it brings the count to the 23 of
    // the changed model.
    EXPECT_EQ(update("rebuildParts = 0"), 1);
    EXPECT_THAT(parts(), SizeIs(25));
    EXPECT_EQ(update(), 1);
    expectNewPicture();

    // Overwrites the source with plain text. An update that cannot read it must return 0 and keep
    // the picture instead of emptying it.
    std::ofstream(driveC() / "p/a.dwg") << "no drawing";
    const auto before = filed();
    EXPECT_EQ(update(), 0);
    EXPECT_EQ(filed(), before);
}

TEST_F(OutdatedSection, AsksForThisDrawingWhenItsOwnIsGone) {
    openFileCopy();
    makeForeign();
    std::filesystem::remove(driveC() / "p/a.dwg");
    const auto before = filed();

    // The refusal comes first, because the accepted question changes the section. After a no, the
    // snapshot must be the same.
    EXPECT_EQ(update("", "answer no"), 0);
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Use this drawing?")));
    EXPECT_EQ(filed(), before);

    EXPECT_EQ(update("", "answer yes"), 1);
    expectUpdated();
}

TEST_F(OutdatedSection, AsksForThisDrawingWhenItsOwnLacksTheMark) {
    openFileCopy();
    // Here the source can be read but has no mark, unlike in the test before, where the file is
    // missing. Both must lead to the same question.
    run("OPEN C:\\p\\a.dwg ERASE" + selection(mark()) + "QSAVE OPEN C:\\p\\copy.dwg");
    makeForeign();

    EXPECT_EQ(update("", "answer yes"), 1);

    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Use this drawing?")));
    expectUpdated();

    // From now on it belongs to this drawing, whatever the name.
    const std::string lines = "ZIRNUPDSECTION Select" + selection(section()) + dialog("");
    EXPECT_THAT(run("SAVEAS C:\\p\\revision.dwg " + lines), Not(HasSubstr("Updated from")));
}

TEST_F(Labels, AnUpdateNamesAnotherDrawingThatItReads) {
    network::run({1000, 500, 1000}, {2000, 500, 1000});
    make();
    const std::string lines = "ZIRNUPDSECTION Select" + selection(section()) + dialog("");
    EXPECT_THAT(run(lines), Not(HasSubstr("Updated from")));

    openFileCopy();
    EXPECT_THAT(run(lines), Not(HasSubstr("Updated from")));
    // Undoes the update, so that the section is in its first state again before it is made
    // foreign.
    run("U");
    makeForeign();
    EXPECT_THAT(run(lines), HasSubstr("Updated from C:\\p\\a.dwg\n"));
}

// Both parts come from the one duct in the block, so its handle alone does not tell them apart;
// the insert has to count too. The duct from 0 to 1000 shows at 1000 to 2000 on the left and at
// 5000 to 6000 on the right.
TEST_F(Labels, StayOnTheirOwnInsertOfABlock) {
    const AcDbObjectId duct = network::run({0, 500, 1000}, {1000, 500, 1000});
    run("BLOCK Piece 0,0" + selection(duct) + "Erase");
    run("INSERT Piece 1000,0 1 1 0 INSERT Piece 5000,0 1 1 0");
    make();
    const AcDbObjectId left = addLabel({parts().at(0)}, "1500,-4000");
    const AcDbObjectId right = addLabel({parts().at(1)}, "5500,-4000");

    for (const char* fields : {"", "rebuildParts = 0"}) {
        update(fields);

        EXPECT_THAT(pictureOf(attachedTo(left)), Spans(1000, -4125, 2000, -3875));
        EXPECT_THAT(pictureOf(attachedTo(right)), Spans(5000, -4125, 6000, -3875));
        EXPECT_THAT(attachPointsOf(right), ElementsAre(IsAt(5500, -4000, 0)));
    }
}

TEST_F(Labels, StayOnADuctOfANestedReferenceUntilThatIsUnloaded) {
    network::run({1000, 500, 1000}, {2000, 500, 1000});
    run(R"(QSAVE CLOSE NEW XREF Attach C:\p\a.dwg 0,0 1 1 0 SAVEAS C:\p\middle.dwg CLOSE NEW)");
    connect("C:\\p\\b.dwg");
    // The path is spelled with other capitals than the file was saved with, which must not cut the
    // link between label and duct.
    run("XREF Attach C:\\P\\MIDDLE.dwg 0,0 1 1 0");
    make();
    const AcDbObjectId label = addLabel(parts(), "1500,-4000");

    update();
    EXPECT_EQ(attachedTo(label), parts());

    // With the reference unloaded the duct is out of reach. The update still succeeds, with an
    // empty picture, and takes the label along.
    run("XREF Unload middle");
    EXPECT_EQ(update(), 1);
    EXPECT_THAT(parts(), IsEmpty());
    EXPECT_TRUE(label.isErased());
}

// The wall shows as a line from y = -5000 to -3000, and its label sits off the middle at -3500,
// where it has to stay. A label across two parts needs both, and when it goes, the remaining part
// must no longer list it.
TEST_F(Labels, OnAWallKeepTheirPointAndAcrossPartsGoWithEither) {
    const AcDbObjectId staying = network::run({1000, 500, 1000}, {2000, 500, 1000});
    const AcDbObjectId going = network::run({1000, 500, 2000}, {2000, 500, 2000});
    run("LINE 4000,500,0 4000,500,2000 \"\"");
    const AcDbHandle wall = modelSpaceEntities().last().handle();
    make();
    const AcDbObjectId onWall = addLabel(partsOf(wall), "4000,-3500");
    const AcDbObjectId across = addLabel(
        {partsOf(staying.handle()).at(0), partsOf(going.handle()).at(0)}, "1500,-4000 1500,-3000");
    update();
    EXPECT_THAT(attachedTo(across),
                ElementsAre(partsOf(staying.handle()).at(0), partsOf(going.handle()).at(0)));

    run("ERASE" + selection(going));
    update();

    EXPECT_TRUE(across.isErased());
    EXPECT_THAT(labelsOf(partsOf(staying.handle()).at(0)), IsEmpty());
    EXPECT_EQ(attachedTo(onWall), partsOf(wall));
    EXPECT_THAT(attachPointsOf(onWall), ElementsAre(IsAt(4000, -3500, 0)));
}

// Shape and values are taken over separately. The first update draws the duct with 400, from -4200
// to -3800, yet leaves 250 in the label; the second leaves the parts and changes only the text.
TEST_F(Labels, ShowNewValuesUnlessTheOldOnesAreToStay) {
    const AcDbObjectId duct = network::run({1000, 500, 1000}, {2000, 500, 1000});
    make();
    const AcDbObjectId label = addLabel(parts(), "1500,-4000");
    openForWrite<ZIRNPathwaySegment>(duct)->setDuctSize(network::spiro(400).size);

    update("takeNewSourceData = 0");
    EXPECT_THAT(picture(), Spans(1000, -4200, 2000, -3800));
    EXPECT_THAT(textsOf(recordEntity(label)), ElementsAre("250"));

    update("rebuildParts = 0");
    EXPECT_THAT(textsOf(recordEntity(label)), ElementsAre("400"));
}

TEST_F(Labels, PartsTakeTheRunningIndexOfTheirSources) {
    run("LINE 4000,500,0 4000,500,2000 \"\"");
    const AcDbObjectId wall = modelSpaceEntities().last();
    const auto giveIndex = [&](int number) {
        RunningIndexRecord index;
        index.number = number;
        index.text = u"W";
        index.description = u"Walls";
        index.digits = 2;
        ASSERT_TRUE(setObjectRunningIndex(wall, index));
    };
    const auto shownIndex = [] {
        RunningIndexRecord index;
        // Gives 0 for a part without an index, which differs from both numbers that the test hands
        // out.
        return openForRead<ZIRNSectionPart>(parts().at(0))->getRunningIndex(index) ? +index.number
                                                                                   : 0;
    };

    giveIndex(7);
    make();
    EXPECT_EQ(shownIndex(), 7);
    giveIndex(8);
    update("rebuildParts = 0");
    EXPECT_EQ(shownIndex(), 8);
}

TEST_F(Labels, FollowASectionThatWasMoved) {
    network::run({1000, 500, 1000}, {2000, 500, 1000});
    make();
    const AcDbObjectId label = addLabel(parts(), "1500,-4000");
    // The window holds frame, part and label, but neither the mark at y = 0 nor the duct at y =
    // 500. So the section is drawn from the same place in the model and must appear 20000 further
    // to the right.
    run("MOVE Window -100,-6000 9100,-1000 \"\" 0,0 20000,0");

    update();

    EXPECT_THAT(picture(), Spans(21000, -4125, 22000, -3875));
    EXPECT_THAT(attachPointsOf(label), ElementsAre(IsAt(21500, -4000, 0)));
}

TEST_F(SectionFixture, PolygonSectionTakesTheCornersOfItsMark) {
    network::run({500, 500, 1000}, {1500, 500, 1000});
    addMark("isPolygon = 1", "0,0 2000,0 2000,1000 0,1000 \"\"");
    addSection("100,0", "10000,0");
    // Moves the corner at 2000,1000 to 3000,2000. With the section placed at x = 10000 its frame
    // must then reach to 13000,2000.
    ASSERT_EQ(openForWrite(mark())->moveGripPointsAt({2}, {1000, 1000, 0}), Acad::eOk);

    update();

    EXPECT_THAT(recordEntity(section()), Spans(10000, 0, 13000, 2000));
}

// The edits add up on one mark. The duct from 500 to 4500 lies symmetrically about the point
// 2500,500, so the picture is the same from either side, and any difference comes from a frame
// that has moved or turned.
TEST_F(SectionFixture, StaysInPlaceWhateverBecomesOfItsMark) {
    network::run({500, 500, 1000}, {4500, 500, 1000});
    addMark("lowerLevel = 0, upperLevel = 3000, depth = 2000", "0,0 5000,0 \"\" 5000,500");
    addSection("100,0", "20000,0");

    for (const std::string edit : {"MOVE* 0,0,2500 0,0,0", "MIRROR* 2500,0 2500,900 Yes",
                                   "MIRROR* 0,500 5000,500 Yes", "ROTATE* 2500,500 180"}) {
        // The asterisk marks the place of the selection, which is made anew in each round because
        // the mark may have been replaced by its mirror image.
        const std::size_t end = edit.find('*');
        run(edit.substr(0, end) + selection(mark()) + edit.substr(end + 1));
        update();

        EXPECT_THAT(recordEntity(section()), Spans(20000, 0, 25000, 3000)) << edit;
        EXPECT_THAT(picture(), Spans(20500, 875, 24500, 1125)) << edit;
    }
}

TEST_F(SectionFixture, FrameBoundsWhatWasCut) {
    network::run({500, 500, 1000}, {4500, 500, 1000});
    addMark("lowerLevel = 0", "0,0 2000,0 2000,-500 4000,-500 \"\" 4000,500");
    addSection("100,0", "20000,0");
    // Moves the last point from x = 4000 to 5000, so the frame grows to 5000 wide. The picture
    // still ends at 24500, since the duct ends at 4500.
    openForWrite(mark())->moveGripPointsAt({3}, {1000, 0, 0});
    update();
    EXPECT_THAT(recordEntity(section()), Spans(20000, 0, 25000, 3000));
    EXPECT_THAT(picture(), Spans(20500, 875, 24500, 1125));

    run("ERASE" + selection(section()) + "ERASE" + selection(mark()));
    addMark("isPolygon = 1", "0,0 5000,0 5000,1000 0,1000 \"\"");
    addSection("100,0", "20000,0");
    network::run({-500, 500, 1000}, {-500, 4500, 1000});
    // Turns the area of 5000 by 1000 upright, onto the second duct at x = -500. The frame becomes
    // 1000 wide and 5000 high, and the middle of the mark's first edge keeps its place at 22500,0.
    run("ROTATE" + selection(mark()) + "0,0 90");
    update();
    EXPECT_THAT(recordEntity(section()), Spans(21500, -2500, 22500, 2500));
}

// A polygon mark that turns into a line would need another kind of picture in the old frame. The
// update is refused both with a rebuild and without.
TEST_F(SectionFixture, StaysAsItIsWhenItsMarkChangesItsKind) {
    network::run({500, 500, 1000}, {1500, 500, 1000});
    addMark("isPolygon = 1, lowerLevel = 0, upperLevel = 2000", "0,0 5000,0 5000,1000 0,1000 \"\"");
    addSection("100,0", "10000,0");
    run("ZIRNEDITMARK" + selection(mark()) + dialog("isPolygon = 0"));
    const auto before = filed();

    EXPECT_EQ(update(), 0);
    EXPECT_EQ(update("rebuildParts = 0"), 0);

    EXPECT_EQ(filed(), before);
}

// Counts the allocations of a whole update, then repeats it with a growing share of that number.
// Each run must either not report success or leave a complete picture, and one undo must lead back
// to the start in both cases.
TEST_F(SectionFixture, UpdateThatLacksMemoryIsNotCalledDone) {
    constexpr int kTries = 60;
    network::run({500, 1500, 2000}, {4500, 1500, 2000});
    for (const double x : {1000, 2500, 4000}) {
        network::run({x, 500, 500}, {x, 500, 2500});
    }
    addMark("lowerLevel = 0, depth = 2000", "0,0 5000,0 \"\" 5000,500");
    addSection("100,0", "20000,0", "option8 = 1");
    const std::string lines = "ZIRNUPDSECTION Select" + selection(section()) + dialog("");
    const auto before = filed();
    const std::int64_t atStart = allocations::count();
    run(lines);
    const std::int64_t needed = allocations::count() - atStart;
    const std::size_t whole = picture().size();
    run("U");

    int failed = 0;
    for (int attempt = 5; attempt < kTries; ++attempt) {
        {
            // With 6000 allocations needed, attempt 5 is given 500 and attempt 59 is given 5900,
            // so none gets the full number.
            const MemoryShortage shortage(needed * attempt / kTries);
            runScriptText(lines);
        }
        if (takePrintedText().find("updateSection 1") == std::string::npos) {
            ++failed;
        } else {
            EXPECT_THAT(picture(), SizeIs(whole)) << attempt;
        }
        // An undo is due only if something was changed; otherwise it would take back the making of
        // the section.
        if (filed() != before) {
            run("U");
        }
        ASSERT_EQ(filed(), before) << attempt;
    }
    // Guards the test itself: of the 55 attempts more than 30 must fail, or the shortage has not
    // reached the update.
    EXPECT_GT(failed, kTries / 2);
}

TEST(SectionsExample, DrawsTheSectionBeforeAndAfterItsUpdate) {
    const TemporaryFolder folder;
    create_directory(folder / "out");
    // The script is run through a link in a temporary folder, so what it writes to out lands there
    // and not among the sources.
    create_directory_symlink(sourceFolder() / "examples", folder / "examples");

    const HostRun run = runHost({"examples/sections.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    // The numbers are label texts in the SVG: 200 before the update and 125 after it. The old one
    // must be gone from the second picture, not merely joined by the new one.
    EXPECT_THAT(readWholeFile(folder / "out/section-before.svg"), HasSubstr(">200<"));
    const std::string after = readWholeFile(folder / "out/section-after.svg");
    EXPECT_THAT(after, testing::AllOf(HasSubstr("A - A"), HasSubstr(">125<")));
    EXPECT_THAT(after, testing::Not(HasSubstr(">200<")));
}
