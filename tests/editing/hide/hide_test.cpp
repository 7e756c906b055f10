/*
 * Draws small networks of known size, runs ZIRNHID and compares the lines that come out with the
 * figures that follow from the geometry. Lines are read as text in which a tilde marks a dashed
 * stretch and a blank a gap, and hiddenParts() lists the parts with a hide model in the current
 * viewport. View, UCS and viewport therefore have to be set before the pass and still be current
 * when the lines are read. Later tests do the same through references, nested blocks, layout
 * viewports at saving, and section parts, and check that a cancel or a part that throws does no
 * lasting harm.
 */
#include "editing/hide/hide.h"

#include "annotations/section/section_part.h"
#include "drawing/appending.h"
#include "editing/pick/search_classifiers.h"
#include "editing/pick/xref_searchers.h"
#include "gs/filters/line_filter.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/qgeom/building.h"
#include "tests/editing/hide/hide_fixture.h"
#include "tests/support/folders.h"
#include "tests/support/host/host_process.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/network_office.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

using Hide = HideFixture;

// The upper duct is 400 wide around x = 1000 and covers 800 to 1200. A gap of 30 on each side
// makes the solid lines end at 770 and begin again at 1230. The pipe passes under the lower duct,
// from -125 to 125, with a gap of only 5.
TEST_F(Hide, LowerRunsOfACrossingAreDashed) {
    crossing();
    const DrawList before = drawn(lower);

    run("ZIRNHID A");

    for (const double y : {-125, 0, 125}) {
        EXPECT_EQ(linesOn(atY(y), drawn(lower)), kLowerHidden) << y;
    }
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), kPipeHidden);
    EXPECT_THAT(hiddenParts(), UnorderedElementsAre(lower, pipe));
    for (const DrawnPrimitive& piece : drawn(lower)) {
        // A solid piece must go back to a line that was there before the pass, with the same y,
        // layer and colour.
        const auto isItsLine = [&](const DrawnPrimitive& line) {
            return line.points.front().y == piece.points.front().y &&
                   line.traits.layer == piece.traits.layer &&
                   line.traits.color == piece.traits.color;
        };
        EXPECT_TRUE(isDashed(piece) || std::ranges::any_of(before, isItsLine)) << piece;
    }
}

TEST_F(Hide, LastsUntilItIsUndoneOrReset) {
    crossing();
    run("ZIRNHID A\nU");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerWhole);

    run("REDO");
    reopen();
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden);
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), kPipeHidden);

    // A cancelled command, hide or reset, must leave the existing lines in place.
    run("ZIRNHID ^C\nZIRNRHI ^C");
    EXPECT_THAT(hiddenParts(), Not(IsEmpty()));
    for (const std::string answer : {"\"\"", "C", "A"}) {
        run("MHIDE All\nZIRNRHI " + answer);
        EXPECT_THAT(hiddenParts(), IsEmpty()) << answer;
    }
}

// Neither the rotation nor the size of 315 is left in the drawing, and the hidden lines must
// survive both attempts.
TEST_F(Hide, OutlastsEditsThatAreTakenBack) {
    crossing();
    run("ZIRNHID A");
    for (const std::string& edit : {"ROTATE" + selection(lower) + "0,0 30",
                                    "SELECT" + selection(lower) +
                                        "\nZIRNPPX\nbutton Size\nfield size = 315\nbutton OK\n"
                                        "expect size = 315\nbutton Cancel"}) {
        run(edit);
        EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden) << edit;
    }

    // One undo reaches back to ZIRNHID itself, which it could not do if one of the edits had left
    // an undo step.
    run("U");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerWhole) << "none of them was a step";
}

// The window spans x 400 to 600 and holds the crossing of pipe and lower duct, but not that of the
// two ducts at 800 to 1200. The lower duct therefore loses the lines it had from the full pass.
// The answers before the window are not valid ones and must only be passed over.
TEST_F(Hide, WindowReplacesWhatTheViewportHadInAnyUcs) {
    crossing();
    run("ZIRNHID A\nZIRNHID nonsense \"\" 600,200 400,-200");
    EXPECT_THAT(hiddenParts(), ElementsAre(pipe));
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), kPipeHidden);

    // This UCS has its origin at 500,0 and its X along the world's Y, so the window is again x 400
    // to 600 and y -200 to 200.
    run("ZIRNRHI C\nUCS 3 500,0 500,1 0,0\nZIRNHID -200,-100 200,100");
    EXPECT_THAT(hiddenParts(), ElementsAre(pipe));
}

TEST_F(Hide, DepthDecides) {
    crossing();
    // The move takes the upper duct from 2500 to 1700, below the lower one. The lines stay as they
    // were until the next pass, which then swaps cover and covered.
    run("ZIRNHID A\nMOVE" + selection(upper) + "0,0,0 0,0,-800");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden);

    run("ZIRNHID A");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerWhole);
    EXPECT_EQ(linesOn(atX(800), drawn(upper)), "-1000--155 -125~125 155-1000");

    // Now at 3000, the pipe lies over the lower duct. It is so thin that only a gap of 61 around x
    // = 500 is left, without a dash in it.
    run("MOVE" + selection(pipe) + "0,0,0 0,0,1500\nZIRNHID A");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), "0-469.5 530.5-2000");
}

// Same ends as with dashes, 770 and 1230, but nothing in between. The additional duct lies
// entirely under the upper one, so a plot of it must show nothing at all.
TEST_F(Hide, OptionsChooseInvisibleLines) {
    crossing();
    const AcDbObjectId wholly = network::run({1000, 300, 0}, {1000, 800, 0});

    run("ZIRNHID O\nexpect 101 selection = 2\npress 302\npress 322\npress 1\nA");

    EXPECT_EQ(linesOn(atY(125), drawn(lower)), "0-770 1230-2000");
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), "-1000--130 130-1000");
    EXPECT_THAT(recordEntity(wholly, {}, {.plotting = true}), IsEmpty());
}

// The lower duct lies under the upper one but gets no hide model while ducts are shown as solids.
// The pipe is still covered by it.
TEST_F(Hide, SolidsCoverButAreNotRecorded) {
    crossing();
    changeViewportOptions(
        [](auto& options) { options.main.ductPresentation = Presentation::kSolid; });

    run("ZIRNHID A");

    EXPECT_THAT(hiddenParts(), ElementsAre(pipe));
}

// The networks lie apart in plan, so a hide model could only come from parts that are joined to
// each other. Bends, tees, a change of size, a damper, a terminal, a valve and a drop from 700 to
// 100 are all there.
TEST_F(Hide, NetworkThatNothingCrossesStaysAsItIs) {
    corner();
    const network::Route main = network::route(
        {{0, 4000, 2000}, {6000, 4000, 2000}, {6000, 7000, 2000}}, network::rectangular(400, 200));
    network::tee(main.runs[0], {1000, 4000, 2000}, {1000, 6000, 2000}, network::spiro(160));
    const AcDbObjectId round =
        network::run({0, 9000, 2000}, {6000, 9000, 2000}, network::spiro(400).insulated());
    network::joint({6000, 9000, 2000},
                   {round, network::run({6000, 9000, 2000}, {8000, 9000, 2000})});
    network::tee(round, {4000, 9000, 2000}, {4000, 11000, 2000}, network::spiro(200));
    network::terminalOn(network::runWithDamper({0, -3000, 2000}, {3000, -3000, 2000}).after,
                        {3000, -3000, 2000}, 160);
    const network::Route pipes =
        network::route({{0, -5000, 0}, {3000, -5000, 0}, {3000, -7000, 0}}, network::steelPipe(15));
    network::insert(network::valve({1000, -5000, 0}), pipes.runs[0]);
    network::tee(pipes.runs[1], {3000, -6000, 0}, {5000, -6000, 0}, network::steelPipe(15));
    network::route({{2900, -9400, 700}, {4400, -9400, 700}, {4400, -9400, 100}, {9600, -9400, 100}},
                   network::steelPipe(15));

    run("ZIRNHID A");

    // Goes through the list instead of testing that it is empty, so that a failure names the part
    // and prints its lines.
    for (const AcDbObjectId id : hiddenParts()) {
        ADD_FAILURE() << network::typeOf(id) << testing::PrintToString(drawn(id));
    }
}

// Where a branch, collar or box meets an insulated duct, the bodies overlap in plan. None of them
// may be dashed for that.
TEST_F(Hide, InsulationCollarsAndLabelsHideNothingOfTheirOwnNetwork) {
    const network::RunKind wide = network::spiro(400).insulated();
    const network::RunKind narrow = network::spiro(160).insulated();
    const AcDbObjectId main = openRun({0, 0, 0}, {4000, 0, 0}, wide);
    network::tee(main, {2000, 0, 0}, {2000, 2000, 0}, narrow);
    const AcDbObjectId bare = openRun({0, 5000, 0}, {4000, 5000, 0}, network::spiro(400));
    network::accessory(bare, {1000, 5000, 0});
    network::collar(bare, network::run({3000, 5000, 0}, {3000, 7000, 0}, network::spiro(160)));
    const AcDbObjectId whole = openRun({0, 9000, 0}, {4000, 9000, 0}, wide);
    network::collar(whole, network::run({2000, 9000, 0}, {2000, 11000, 0}, narrow));
    network::accessory(whole, {1000, 9000, 0});
    const AcDbObjectId box = network::box({6000, 0, 0}, 1000, 800, 600, wide);
    network::linkToBox(box, network::run({6500, 0, 0}, {9000, 0, 0}, wide));
    network::redimension(box);

    run("ZIRNHID A");

    for (const AcDbObjectId id : hiddenParts()) {
        ADD_FAILURE() << network::typeOf(id) << testing::PrintToString(drawn(id));
    }
}

// The grille sits at 1800, on the underside of a duct with its axis at 2000 and a radius of 200.
// Being joined does not exempt it when the duct really lies above it.
TEST_F(Hide, PartBelowWhatItIsJoinedToIsDashed) {
    const AcDbObjectId duct = openRun({0, 0, 2000}, {2000, 0, 2000}, network::spiro(400));
    const AcDbObjectId grille = network::grille(duct, {1000, 0, 1800});

    run("ZIRNHID A");

    EXPECT_THAT(hiddenParts(), ElementsAre(grille));
}

// The manifold links both ducts into one network. They still cross at different heights, so the
// picture must match that of separate ducts.
TEST_F(Hide, RunsOfOneFittingKeepTheGapWhereTheyCross) {
    crossing();
    const AcDbObjectId manifold = network::connector({0, 5000, 0}, lower, PartType::kManifold);
    network::link(manifold, lower);
    network::link(manifold, upper);

    run("ZIRNHID A");

    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden);
}

// The cover runs from 500 to 2500 directly above and parallel to the lower run. Dashes must reach
// exactly that far, with a gap of 30 for ducts and 5 for pipes, also where a line lies off the
// cover's axis.
TEST_F(Hide, RunAlongARoundDuctIsDashedAsFarAsThatReaches) {
    constexpr char kDuct[] = "0-470 500~2500 2530-3000";
    constexpr char kPipe[] = "0-495 500~2500 2505-3000";
    const struct {
        network::RunKind kind;
        int cover;
        double y;
        std::vector<double> lines;
        const char* picture;
    } cases[] = {
        {network::spiro(80), 160, 0, {-40, 0, 40}, kDuct},
        {network::spiro(100), 200, 0, {-50, 0, 50}, kDuct},
        {network::spiro(125), 250, 0, {-62.5, 0, 62.5}, kDuct},
        {network::spiro(200), 400, 0, {-100, 0, 100}, kDuct},
        {network::steelPipe(25), 250, 62.45, {62.45}, kPipe},
        {network::steelPipe(25), 250, 88.35, {88.35}, kPipe},
    };
    for (const auto& [kind, cover, y, lines, picture] : cases) {
        SCOPED_TRACE(testing::Message() << kind.size.first << " under " << cover << " at " << y);
        const AcDbObjectId below = openRun({0, y, 1000}, {3000, y, 1000}, kind);
        openRun({500, 0, 2000}, {2500, 0, 2000}, network::spiro(cover));

        run("ZIRNHID A");

        for (const double line : lines) {
            EXPECT_EQ(linesOn(atY(line), drawn(below)), picture) << line;
        }
        // Clears the case away, or its runs would cover those of the next one at the same place.
        run("ERASE All \"\"");
    }
}

// The terminal lies between two pipes, so at first it is covered by one and covers the other. Once
// it is shown by a block it has no hidden lines of its own, but the pipe below must look the same
// as before.
TEST_F(Hide, DeviceThatABlockShowsStillCovers) {
    run("LINE 0,0 200,0 \"\"\nBLOCK MARK 0,0 Last \"\" Erase");
    const AcDbObjectId terminal = network::terminal({1000, 0, 2000});
    pipe = openRun({1000, -1000, 1000}, {1000, 1000, 1000}, network::steelPipe(25));
    openRun({1000, -1000, 3000}, {1000, 1000, 3000}, network::steelPipe(25));
    run("ZIRNHID A");
    ASSERT_THAT(hiddenParts(), UnorderedElementsAre(terminal, pipe));
    const std::string dashed = linesOn(atX(1000), drawn(pipe));

    openForWrite<ZIRNPathwayDevice>(terminal)->setSymbolBlock(ZIRNPathwayDevice::kAllPresentations,
                                                              u"MARK", false);
    run("ZIRNHID A");

    EXPECT_THAT(hiddenParts(), ElementsAre(pipe));
    EXPECT_EQ(linesOn(atX(1000), drawn(pipe)), dashed);
}

TEST_F(Hide, OfTheToursFloorOnlyTheReturnPipeIsCovered) {
    const TemporaryFolder folder;
    create_directory(folder / "out");
    std::string tour = readWholeFile(sourceFolder() / "examples/tour.scr");
    // The script is played up to its first MOVE, then hidden and saved by a separate host process.
    // The out folder must exist before that, and the drawing is copied to drive C, where this
    // process can open it.
    tour = tour.substr(0, tour.find("\nMOVE ")) + "\nZIRNHID A\nQSAVE\n";
    const HostRun played = runHostScript(tour, folder.path());
    ASSERT_EQ(played.exitCode, 0) << played.output;
    copy_file(folder / "out/tour.dwg", driveC() / "tour.dwg");

    run("OPEN C:\\tour.dwg");

    const Ids hidden = hiddenParts();
    ASSERT_EQ(hidden.size(), 1u);
    EXPECT_EQ(openForRead<ZIRNPathwaySegment>(hidden[0])->baseSystemType(),
              SystemType::kHeatingReturn);
}

// The bend turns about 1750,250 with radii of 125 and 375, and the duct above covers everything
// from x = 1900. The inner arc ends at 1875 and stays whole. On the outer arc cos a = (1900 -
// 1750) / 375 = 0.4, so 66.4 degrees are dashed. The gap of 30 takes another 4.6 degrees, which
// leaves 19.0 solid.
TEST_F(Hide, BendIsCutIntoArcs) {
    const AcDbObjectId bend = corner().joints[0];
    openRun({2100, -1000, 2500}, {2100, 3000, 2500}, network::rectangular(400, 200));

    run("ZIRNHID A");

    std::vector<std::string> arcs;
    for (const DrawnPrimitive& arc : only(PrimitiveKind::kArc, drawn(bend))) {
        arcs.push_back(formatText("%.0f %s %.1f", arc.radius, isDashed(arc) ? "dashed" : "solid",
                                  AcGe::toDegrees(arc.sweep)));
        if (isDashed(arc) && arc.radius > 300) {
            // The arc's first point is its centre, so this is where the dashes start: x = 1900 and
            // y = 250 - 375 * sin 66.4 = -93.7.
            EXPECT_LT((arc.points[0] + arc.direction * arc.radius).distanceTo({1900, -93.7, 2000}),
                      0.1);
        }
    }
    EXPECT_THAT(arcs,
                testing::IsSupersetOf({"125 solid 90.0", "375 solid 19.0", "375 dashed 66.4"}));
}

// No ZIRNHID runs here: setting the behaviour is enough to change the picture. The gap is 1
// instead of 30, and the pipe, which is no member, stays whole under the lower duct.
TEST_F(Hide, MembersOfAPackageThatHidesCoverEachOtherWithoutAPass) {
    crossing();
    ASSERT_EQ(openForWrite<ZIRNPathwayObject>(upper)->setPackageParts({lower, upper}), 0);
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), "0-2000");

    openForWrite<ZIRNPathwayObject>(upper)->setPackageBehaviour(
        PackageBehaviour::kHideWithMainPart);

    EXPECT_EQ(linesOn(atY(125), drawn(lower)), "0-799 800~1200 1201-2000");
    EXPECT_EQ(linesOn(atX(800), drawn(upper)), "-1000-1000");
    EXPECT_EQ(linesOn(atX(500), drawn(pipe)), "-1000-1000");
}

// The bodies of a tee's parts overlap where they meet, but inside such a package that must not
// dash any of them.
TEST_F(Hide, JoinedMembersOfSuchAPackageStayAsTheyAre) {
    const network::Tee tee = network::tee(network::run({0, 0, 0}, {4000, 0, 0}), {2000, 0, 0},
                                          {2000, 2000, 0}, network::spiro(160));
    const Ids members{tee.before, tee.after, tee.branch, tee.fitting};
    const auto mainPart = openForWrite<ZIRNPathwayObject>(tee.before);
    mainPart->setPackageBehaviour(PackageBehaviour::kHideWithMainPart);
    ASSERT_EQ(mainPart->setPackageParts(members), 0);

    for (const AcDbObjectId id : members) {
        EXPECT_TRUE(std::ranges::none_of(drawn(id), isDashed)) << network::typeOf(id);
    }
}

TEST_F(Hide, LabelUnderADuctIsDashedInItsOwnColour) {
    crossing();
    const AcDbObjectId accessory = network::accessory(lower, {1000, 0, 2000});
    // Taken before the pass, to compare with the dashed lines afterwards.
    const int colour = drawn(accessory).front().traits.color;

    run("ZIRNHID A");

    for (const DrawnPrimitive& line : drawn(accessory)) {
        EXPECT_TRUE(isDashed(line)) << line;
        EXPECT_EQ(line.traits.color, colour);
    }
}

TEST_F(Hide, WorksFromTheFrontAndFromACorner) {
    lower = openRun({0, 0, 2000}, {2000, 0, 2000});
    openRun({1000, -2000, 0}, {1000, -2000, 4000});

    // With the UCS upright, the window's second coordinate is a height. It holds just one corner
    // of the crossing, yet the dashes run the full width of the riser, 875 to 1125.
    run("VIEW Front\nUCS 3 0,0,0 1,0,0 0,0,1\nZIRNHID 800,2100 900,2200");
    EXPECT_EQ(linesOn(atZ(2125), drawn(lower)), "0-845 875~1125 1155-2000");

    run("UCS World\nVIEW -1,-4,1\nZIRNHID A");
    EXPECT_THAT(linesOn(atY(0), drawn(lower)), HasSubstr("~"));
    // Seen from the back the riser stands behind the duct and no longer covers it.
    run("VIEW BAck\nZIRNHID A");
    EXPECT_EQ(linesOn(atZ(2125), drawn(lower)), kLowerWhole);
}

// The duct in the block runs along Y, and the references turn it to run along X. The rectangular
// duct covers only the one at y = 0, so the two references of the same block must differ.
TEST_F(Hide, EachReferenceOfATurnedBlockHasItsOwnLines) {
    const AcDbObjectId duct = network::run({0, -1000, 1000}, {0, 1000, 1000});
    run("BLOCK Duct 0,0" + selection(duct) + "Erase");
    run("INSERT Duct 0,0 1 1 90\nINSERT Duct 0,5000 1 1 90");
    const Ids references = modelSpaceEntities();
    network::run({0, -1000, 1500}, {0, 1000, 1500}, network::rectangular(400, 200));
    network::run({500, -1000, 0}, {500, -1000, 2000});

    run("ZIRNHID A");
    EXPECT_EQ(linesOn(atY(125), drawn()), "-1000--230 -200~200 230-1000");
    EXPECT_EQ(linesOn(atY(5125), drawn()), "-1000-1000");

    run("VIEW Front");
    // The list was taken right after the two insertions, so this is the reference at y = 0. Lines
    // hidden in plan do not apply to the front view, where it is whole until a pass is made there.
    EXPECT_EQ(linesOn(atZ(1125), drawn(references.end()[-2])), "-1000-1000");
    run("ZIRNHID A");
    EXPECT_EQ(linesOn(atZ(1125), drawn(references.end()[-2])), "-1000-345 375~625 655-1000");
}

// The first drawing holds a duct at height 2500 and a thinner one at 1000. Attached at 5000,1000
// with a quarter turn, they run along X at y = 1000 and y = 1600, above and below the duct that is
// drawn here at 2000.
class HideWithReference : public HideFixture {
protected:
    HideWithReference() {
        network::run({0, -1000, 2500}, {0, 1000, 2500}, network::rectangular(400, 200));
        network::run({600, -1000, 1000}, {600, 1000, 1000}, network::spiro(160));
        run("QSAVE\nCLOSE\nNEW");
        connect("C:\\p\\b.dwg");
        run("XREF Attach C:\\p\\a.dwg 5000,1000,0 1 1 90");
        reference = modelSpaceEntities().back();
        lower = network::run({5000, 0, 2000}, {5000, 3000, 2000});
    }

    AcDbObjectId reference;
};

TEST_F(HideWithReference, ItsPartsCoverAndAreCovered) {
    run("ZIRNHID A");
    // The lines are checked before each command, so the first round sees the pass itself, the
    // second the reload and the third the reopened drawing.
    for (const char* then : {"XREF Reload a", "QSAVE\nCLOSE\nOPEN C:\\p\\b.dwg", "REGEN"}) {
        EXPECT_EQ(linesOn(atX(5125), drawn()), "0-770 800~1200 1230-3000") << then;
        EXPECT_EQ(linesOn(atY(1680), drawn()), "4000-4845 4875~5125 5155-6000") << then;
        run(then);
    }
}

// Moving the thin duct by 100 along X in its own drawing shifts it by 100 in y here, from 1680 to
// 1780 at its edge. The stored lines no longer fit and must not be drawn, neither at the old place
// nor as gaps at the new one.
TEST_F(HideWithReference, PartThatHasMovedInItsOwnDrawingIsShownWhereItIs) {
    run("ZIRNHID A\nQSAVE\nCLOSE\nOPEN C:\\p\\a.dwg\nMOVE Last \"\" 0,0 100,0\nQSAVE\nCLOSE\n"
        "OPEN C:\\p\\b.dwg");

    EXPECT_EQ(linesOn(atY(1680), drawn()), "");
    EXPECT_EQ(linesOn(atY(1780), drawn()), "4000-6000");
}

TEST_F(HideWithReference, ItsPartsAreFoundAlongTheViewAlsoWhenNested) {
    const auto heightsOfHits = [](const AcGePoint3d& point) {
        const PartProSearchClassifier parts;
        SearchHits hits;
        XRefSearcher(point, 10, parts).run(hits);
        std::vector<double> heights;
        for (const SearchHit& hit : hits) {
            heights.push_back(openForRead<ZIRNPart>(hit.id)->position().z);
        }
        return heights;
    };
    // The duct lies at y = 1000 and the search point at y = 0. From the front that difference is
    // depth and does not matter.
    run("VIEW Front");
    EXPECT_THAT(heightsOfHits({4500, 0, 2500}), ElementsAre(2500));

    run("QSAVE\nCLOSE\nNEW");
    connect("C:\\p\\c.dwg");
    // Everything shifts by 2000 in y: the duct to 3000 and the line at 1680 to 3680. The
    // references are now two deep.
    run("XREF Attach C:\\p\\b.dwg 0,2000,0 1 1 0\nZIRNHID A");
    EXPECT_THAT(heightsOfHits({4500, 3000, 0}), ElementsAre(2500));
    EXPECT_EQ(linesOn(atY(3680), drawn()), "4000-4845 4875~5125 5155-6000");
}

TEST_F(HideWithReference, InvisibleOneCoversNothing) {
    openForWrite<AcDbEntity>(reference)->setVisibility(AcDb::kInvisible);

    run("ZIRNHID A");

    EXPECT_THAT(hiddenParts(), IsEmpty());
}

// The full pass at the start of each round gives the cancelled one something to lose: a cancelled
// pass must leave neither old nor half-finished lines.
TEST_F(Hide, CancelLeavesTheViewportWithoutHiddenLines) {
    crossing();
    // Each window shows position 0 twice, and then every fifth object.
    for (const int positions : {0, 2, 6}) {
        run("ZIRNHID A");
        vyldlg_progress_cancelAfter(positions);

        run("ZIRNHID A");

        EXPECT_THAT(hiddenParts(), IsEmpty()) << positions;
        EXPECT_FALSE(vyldlg_progress_isRunning());
    }
}

// Plays the example in a host process of its own and looks only at what it writes: dashes in the
// plan, the duct layer in the slice, and no complaint about creating a part.
TEST(HiddenLinesExample, DrawsDashesInThePlanAndASlice) {
    const TemporaryFolder folder;
    create_directory(folder / "out");

    const HostRun run = runHost({sourceFolder() / "examples/hidden_lines.scr"}, folder.path());

    ASSERT_EQ(run.exitCode, 0) << run.output;
    EXPECT_THAT(run.output, Not(HasSubstr("ITAVCreatePart -")));
    EXPECT_THAT(readWholeFile(folder / "out/hidden_lines.svg"), HasSubstr("stroke-dasharray"));
    EXPECT_THAT(readWholeFile(folder / "out/hidden_lines_slice.svg"), HasSubstr("DUCTS"));
}

class DamagedRun : public ZIRNPathwaySegment {
    void buildViewModel(gm_model&, const ModelView&, const za2optionstype&) const override {
        throw std::runtime_error("damaged");
    }
};

// The damaged part is posted first, so the pass must get past it to reach the crossing.
TEST_F(Hide, PartThatThrowsIsLeftOut) {
    ASSERT_EQ(postToModelSpace(new DamagedRun), Acad::eOk);
    crossing();

    run("ZIRNHID A");

    EXPECT_THAT(hiddenParts(), UnorderedElementsAre(lower, pipe));
}

/// Viewports 2 and 3 of a layout both ask to be hidden when saving; the ducts are frozen in 3.
class HideWhenSaving : public HideFixture {
protected:
    HideWhenSaving() {
        crossing();
        run("LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 0,0 100,100\nMVIEW 100,0 200,100\nMSPACE");
        for (const std::string number : {"2", "3"}) {
            run("SETVAR CVPORT " + number);
            changeViewportOptions([](auto& options) { options.hideWhenSaving = 1; });
        }
        // The loop leaves viewport 3 current, so the ducts are frozen there only. The drawing is
        // then left in paper space, which the tests start from.
        run("LAYER VPFreeze ZIRN_DUCTWORK_DUCTS \"\"\nPSPACE");
    }

    // Counts from 1, as viewport numbers do, with the paper's own viewport first.
    static DrawList drawnIn(int number, AcDbObjectId id) {
        return recordEntity(id, graphicsViewOf(activeViewports().at(number - 1)));
    }
};

// Viewport 3 does not show the ducts, so nothing covers the pipe there, while viewport 2 gets both
// sets of hidden lines. Saving must also return to the viewport and layout it began on and leave
// the drawing unmodified.
TEST_F(HideWhenSaving, EachViewportIsHiddenByWhatItShows) {
    project().setPreferences({.autoHide = true});

    run("QSAVE");

    EXPECT_EQ(currentViewport().number, kPaperViewportNumber);
    EXPECT_EQ(acLayoutManager()->currentLayoutId(), acLayoutManager()->findLayoutNamed("Sheet"));
    EXPECT_FALSE(drawing().isModified());
    // The second round reads the same lines from the saved file.
    for (int session = 0; session < 2; ++session) {
        EXPECT_EQ(linesOn(atY(125), drawnIn(2, lower)), kLowerHidden);
        EXPECT_EQ(linesOn(atX(500), drawnIn(2, pipe)), kPipeHidden);
        EXPECT_EQ(linesOn(atX(500), drawnIn(3, pipe)), kPipeWhole);
        reopen();
    }
}

// Hiding has to visit Sheet although the model tab is current and Layout1 was the last layout in
// use. Both must be restored, and the model tab itself gets no hidden lines.
TEST_F(HideWhenSaving, EndsOnTheTabAndLayoutWhereItBegan) {
    project().setPreferences({.autoHide = true});
    run("LAYOUT Set Layout1\nLAYOUT Set Model\nQSAVE");

    EXPECT_TRUE(drawing().tilemode());
    EXPECT_EQ(acLayoutManager()->currentLayoutId(), acLayoutManager()->findLayoutNamed("Layout1"));
    EXPECT_THAT(hiddenParts(), IsEmpty());
    run("LAYOUT Set Sheet");
    EXPECT_EQ(linesOn(atY(125), drawnIn(2, lower)), kLowerHidden);
}

// The first save runs without the preference. With it set, an autosave and a command given on the
// paper must still hide nothing.
TEST_F(HideWhenSaving, NotAtAnAutosaveNorWithoutAutoHideNorByCommandOnThePaper) {
    run("QSAVE");
    project().setPreferences({.autoHide = true});
    run("AUTOSAVE\nZIRNHID A");

    EXPECT_EQ(linesOn(atY(125), drawnIn(2, lower)), kLowerWhole);
}

TEST_F(HideWhenSaving, FollowerShowsTheLinesOfTheMainViewportAndRefusesItsOwn) {
    run("MSPACE\nSETVAR CVPORT 2");
    project().setMainViewportNumber(getCurrentViewportRecord(false, false));
    run("ZIRNHID A\nSETVAR CVPORT 3");
    changeViewportOptions([](auto& options) { options.followMain = 1; });
    // Empties the list of message boxes, so that the next look shows just the two refusals.
    takeBoxes();

    run("ZIRNHID\nZIRNRHI");

    const auto refusal = HasSubstr("Hide or reset hide is not possible in current viewport");
    EXPECT_THAT(takeBoxes(), ElementsAre(refusal, refusal));
    // The ducts are frozen here, yet the pipe is dashed, because the lines are those of viewport
    // 2.
    EXPECT_EQ(linesOn(atX(500), drawnIn(3, pipe)), kPipeHidden);

    // With the duct erased, the save hides viewport 2 anew, and its follower must lose the dashes
    // as well.
    run("ERASE" + selection(lower) + "\nSETVAR CVPORT 2");
    project().setPreferences({.autoHide = true});
    run("QSAVE");
    EXPECT_EQ(linesOn(atX(500), drawnIn(3, pipe)), kPipeWhole);
}

/// A line of a vertical section, behind a face in the shape of an L.
class HideSectionParts : public HideFixture {
protected:
    // The face lies at height 100 and the line at 0. At the line's y of 700 only the upright arm
    // of the L is there, from x = 0 to 400, so that is the stretch to be dashed.
    HideSectionParts() {
        GeometryModel model;
        gm_addFace(model, std::vector<AcGePoint3d>{{1000, 0, 100},
                                                   {1000, 400, 100},
                                                   {400, 400, 100},
                                                   {400, 1000, 100},
                                                   {0, 1000, 100},
                                                   {0, 0, 100}});
        face = add(model);
        model.clear();
        gm_addLine(model, LineKind::kOutline, {-500, 700, 0}, {1500, 700, 0});
        line = add(model);
    }

    static AcDbObjectId add(const gm_model& model) {
        SectionPartSource source;
        source.vertical = true;
        AcDbObjectId id;
        appendToModelSpaceAndClose(new ZIRNSectionPart(model, source, SectionPartCut()), id);
        return id;
    }

    std::string picture() const { return linesOn(atY(700), drawn(line)); }

    AcDbObjectId face;
    AcDbObjectId line;
};

TEST_F(HideSectionParts, KeepTheLinesOfThePlanUntilTheirCoverIsKnownToBeGone) {
    EXPECT_EQ(QMHide().hideObjects({face, line}), HideResult::kDone);
    const std::string hidden = picture();
    EXPECT_THAT(hidden, HasSubstr(" 0~400 "));

    // A pass in another view and a reset of everything must both leave the plan's lines of section
    // parts in place.
    run("VIEW SWiso\nZIRNHID A\nVIEW Top\nZIRNRHI A");
    EXPECT_EQ(picture(), hidden);

    // The window touches the line's end at 1500 but not the dashed stretch, so it does not show
    // that the face is gone. The full pass does.
    run("ERASE" + selection(face) + "\nZIRNHID 1400,600 1600,800");
    EXPECT_EQ(picture(), hidden);
    run("ZIRNHID A");
    EXPECT_EQ(picture(), "-500-1500");
}

// The window reaches only from x = -100 to 100, but the line is hidden along the whole face, to
// 400.
TEST_F(HideSectionParts, AreTakenByAWindow) {
    run("ZIRNHID -100,600 100,800");

    EXPECT_THAT(picture(), HasSubstr(" 0~400 "));
}

// Each level inserts the one before it twice, so Pair4 holds 2 * 2 * 2 * 2 = 16 copies of the
// duct. With the low limit handed to the pass it must give up on that reference, say so, and still
// finish the crossing.
TEST_F(Hide, BlocksThatNestWithoutEndEndAndCostOthersNothing) {
    crossing();
    run("BLOCK Pair0 0,0" + selection(openRun({0, 5000, 0}, {1000, 5000, 0})) + "Erase");
    for (int level = 0; level < 4; ++level) {
        const std::string insert = "INSERT Pair" + std::to_string(level);
        run(insert + " 0,0 1 1 0\nSELECT Last \"\"\n" + insert + " 100,0 1 1 0\nBLOCK Pair" +
            std::to_string(level + 1) + " 0,0 Last Previous \"\" Erase");
    }
    run("INSERT Pair4 0,0 1 1 0");
    std::vector<SectionDrawItem> items;
    // Collects the parts at any height, from -1e9 to 1e9, so that the pass can be called directly
    // with a limit of its own.
    GS::LineFilterEx filter({{0, 0, 0}, {1, 0, 0}}, -1e9, 1e9, &drawing(), GS::FilterFlag::kParts,
                            {},
                            /*testVolume=*/false);
    filter.run(items);
    // Drops what was printed so far, since the whole text is compared below.
    takePrintedText();

    constexpr std::int64_t kFew = 100;
    EXPECT_EQ(runHidePass(project(), items, HideReach::kAllObjects, kFew), HideResult::kDone);

    EXPECT_EQ(takePrintedText(), "\nObject " + modelSpaceEntities().last().handle().ascii() +
                                     " nests too much to have its lines hidden in full.\n");
    EXPECT_EQ(linesOn(atY(125), drawn(lower)), kLowerHidden);
}

}  // namespace
