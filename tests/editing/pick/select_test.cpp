/*
 * Runs the part selection with scripted picks and keywords and checks which objects it returns,
 * what is highlighted meanwhile and what remains afterwards. selected() uses the command
 * ZIRNSELECT and turns the printed handles back into ids; other tests create ZIRNSelect inside a
 * test command to choose the mask or read its result. Highlighting is shared state in the drawing,
 * and the fixture checks after every test that none is left.
 */
#include "editing/pick/select.h"

#include <stdexcept>

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "platform/windows/text.h"
#include "tests/editing/pick/pick_fixture.h"
#include "tests/support/interruption.h"

using namespace testing;

namespace {

class Select : public PickFixture {
protected:
    /// What the command prints, after a last Enter for the selection.
    static Ids selected(const std::string& answers) {
        // The added Enter ends the selection itself. A script that is still inside a keyword needs
        // an Enter of its own before it.
        const std::string line = linesOf(run("ZIRNSELECT " + answers + " \"\"")).back();
        Ids ids;
        for (const auto& handle :
             win::splitWords(line == "No parts." ? std::string_view() : line)) {
            ids.push_back(idOf(AcDbHandle(handle)));
        }
        return ids;
    }
};

TEST_F(Select, KeywordsAddPartsOfANetwork) {
    const Floor f;
    // Keyword 1 follows the network from a fitting in the direction of the second pick, 2 takes a
    // run with its ends, 3 the path between two parts, 4 a whole network and 5 single parts. The
    // picks at 1000,600 hit x, which is not connected to the others, so 1 and 3 pass over it and
    // wait for the next point. At 3740 the duct b and the bend are both in reach, and the bend
    // wins.
    const std::pair<std::string, Ids> cases[] = {
        {"1 2000,0 2000,-1000", {f.tee, f.d, f.terminal}},
        {"1 2000,0 4000,1000", {f.tee, f.b, f.bend, f.c, f.endOfC}},
        {"1 2000,0 ^C 2000,0 1000,600 500,0", {f.tee, f.a, f.endOfA}},
        {"2 1000,600", {f.x, f.startOfX, f.endOfX}},
        {"3 2000,-2400 1000,600 4000,1000", {f.terminal, f.d, f.tee, f.b, f.bend, f.c}},
        {"4 500,0 3000,0", f.supply()},
        {"5 3740,0 500,0", {f.bend, f.a}},
        {"5", {}},
    };
    for (const auto& [answers, parts] : cases) {
        EXPECT_THAT(selected(answers + " \"\""), UnorderedElementsAreArray(parts)) << answers;
    }
    // ^C ends the keyword but keeps a, and the pick that follows is an ordinary one.
    EXPECT_THAT(selected("5 500,0 ^C 4000,1000"), ElementsAre(f.a, f.c));
}

TEST_F(Select, OnlyPartsBecomeThePickfirstSet) {
    const Floor floor;
    run("LINE 0,3000 100,3000 \"\"");
    const AcDbObjectId line = modelSpaceEntities().last();
    labelOn(floor.a, {500, 0, 2500});

    // Nine parts of the supply plus x and its two ends make 12; the line and the label are left
    // out.
    EXPECT_THAT(selected("ALL"), SizeIs(12));
    run("ERASE Previous \"\"");
    EXPECT_THAT(network::partsOfClass(ZIRNPart::desc()), IsEmpty());
    EXPECT_FALSE(line.isErased());
}

TEST_F(Select, PicksAreHighlightedUntilTheSelectionEnds) {
    const Floor floor;
    static Ids seen;
    // A transparent command can run in the middle of the selection, the only time at which the
    // highlighting can be seen. The variable seen is static because a function without captures
    // has to write to it.
    acedRegCmds()->addCommand("Test", "PEEK", "PEEK", ACRX_CMD_TRANSPARENT,
                              [] { seen = highlighted(); });

    run("ZIRNSELECT 5 500,0 \"\" 5 500,0 3000,0 'PEEK ^C ^C");

    EXPECT_THAT(seen, UnorderedElementsAre(floor.a, floor.b));
}

TEST_F(Select, AnExceptionInAKeywordLeavesNothingHighlighted) {
    const Floor floor;
    // The function needs a name here because tried only points to it, and it must live until the
    // command has run.
    const std::function<void()> select = [] {
        const Interruption inTheChooser([] { throw std::runtime_error("Broken."); });
        ZIRNSelect(SelectMask::kParts).runSelection();
    };
    tried = &select;

    // c and a are already picked when 1000,0, where a and x cross, opens the chooser and the
    // exception is thrown. Both must lose their highlighting, and the next selection must work as
    // usual.
    EXPECT_THAT(runFailing("TRY 4000,1000 5 500,0 1000,0"), HasSubstr("Broken."));

    EXPECT_THAT(highlighted(), IsEmpty());
    EXPECT_THAT(selected("5 500,0 \"\""), ElementsAre(floor.a));
}

TEST_F(Select, SingleKeywordTakesAMarkAndWhatItsSectionShows) {
    network::run({0, 1000, 2500}, {3000, 1000, 2500});
    run("ZIRNADDMARK \"\"\nfield depth = 3000\nbutton OK\n-500,0 3500,0 \"\" 3500,500");
    run("ZIRNADDSECTION \"\" 1500,0\nbutton OK\n0,-9000");
    const auto only = [](const AcRxClass* kind) {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, kind);
        EXPECT_THAT(ids, SizeIs(1));
        return ids.at(0);
    };
    const AcDbObjectId shown = only(ZIRNSectionPart::desc());
    // The place of the part on the drawn section is asked for rather than assumed, and then
    // inserted into the script as a pick.
    const AcGePoint3d onShown = openForRead<ZIRNSectionPart>(shown)->closestPointTo({1500, 0, 0});
    AcDbObjectIdArray ids;

    inCommand(formatText("5 1500,0 %f,%f 0,-9000 \"\" \"\"", onShown.x, onShown.y), [&] {
        ZIRNSelect selection(SelectMask::kUnfiltered);
        selection.runSelection();
        selection.getResult(ids);
    });

    EXPECT_THAT(ids, ElementsAre(only(ZIRNSectionMark::desc()), shown, only(ZIRNSection::desc())));
}

TEST_F(Select, AccessoryIsItsOwnNetworkAndALockedBranchEndsTheKeyword) {
    const Floor floor;
    const AcDbObjectId accessory = network::accessory(floor.c, {4000, 1000, 2500});
    // The accessory and the duct c lie on top of each other here, so the chooser opens and row 1
    // is the accessory. Its network is the accessory alone, without the duct that carries it.
    EXPECT_THAT(selected("4 4000,1000\nfield row = 1\nbutton OK\n\"\""), ElementsAre(accessory));

    lock(floor.d);
    // The second pick is on the edge of d, 80 from its axis. With that branch locked, not even the
    // tee is selected.
    EXPECT_THAT(selected("1 2000,0 2080,-1000"), IsEmpty());
}

TEST_F(Select, RiserSeenEndOnAsksForItsLevel) {
    const Upright upright;
    // The limits are heights above the floor at 1000: the riser runs from 0 to 2250, where the
    // bend begins, which gives -1000 and 1250. Without a typed height the middle, 125, is
    // proposed; a typed 400 gives 400 - 1000 = -600, and that value is still there after a
    // broken-off Pick.
    const std::string request = "3 -100,0\nexpect lowest = -1000\nexpect highest = 1250\n";

    EXPECT_THAT(selected(request + "expect value = 125\nbutton 0\n1500,0 \"\""),
                ElementsAre(upright.riser, upright.bend, upright.duct));
    EXPECT_THAT(selected("3 -100,0,400\nexpect value = -600\nbutton Pick\n^C\nexpect value = -600\n"
                         "button Cancel\n\"\""),
                IsEmpty());
}

TEST_F(Select, OptionsKeywordOpensTheDialog) {
    const Floor floor;
    // The two flags start out different: the first must reach the dialog as 1 and come back
    // unchanged, while the second must come back changed.
    bool ownLayers = true;
    bool flat = false;
    AcDbObjectIdArray ids;

    inCommand("Options\nexpect lineSpecificLayers = 1\nfield setZToZero = 1\nbutton OK\nALL \"\"",
              [&] {
                  ZIRNSelect selection(SelectMask::kDevices);
                  EXPECT_TRUE(selection.selectWithOptions(ownLayers, flat));
                  selection.getResult(ids);
              });

    EXPECT_TRUE(ownLayers && flat);
    EXPECT_THAT(ids, ElementsAre(floor.terminal));
}

}  // namespace
