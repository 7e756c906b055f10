// The part dialog and its actions, on ducts and boxes.

#include <stdexcept>

#include "platform/host/editor/command_call.h"
#include "store/open_guards.h"
#include "tests/editing/properties/properties_fixture.h"
#include "tests/support/interruption.h"
#include "tests/support/product/network_boxes.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using RunProperties = PropertiesFixture;

// Leaves the part dialog open at its end, so that the caller decides between OK and Cancel. The
// bend takes as much of the duct as the duct is wide: 2000 - 250 = 1750 before, 2000 - 315 = 1685
// after. The position is the middle of the duct, with its height counted from the floor: 2500 -
// 1000 = 1500. The larger size also turns the insulation of 50 into 100, and the description typed
// before the inner dialogs must outlast them.
constexpr char kInsulateAndResize[] = R"(
    expect serie = SPIRO
    expect size = 250
    expect length = 1750
    expect insulation = none
    expect position = 875,0,1500
    field description = Büro Ω
    button Insulation
    field insulation = 1
    button OK
    expect insulation = Mineral wool 50
    button Size
    field size = 315
    field sizeLocked = 1
    button OK
    expect length = 1685
    expect insulation = Mineral wool 100
    expect description = Büro Ω
)";

TEST_F(RunProperties, FittingGrilleAndLabelFollowSizeAndInsulation) {
    Corner c = corner();
    // Handles are kept because the ids are looked up anew after each restart.
    const std::vector<AcDbHandle> handles = {c.a.handle(), c.bend.handle(), c.b.handle(),
                                             c.grille.handle(), c.label.handle()};

    run(std::string("ZIRNPPR 1000,0") + kInsulateAndResize + "button OK\n\"\"");

    // The first pass checks the drawing as edited, the second the same drawing after it was saved
    // and loaded again.
    for (int process = 0; process < 2; ++process) {
        EXPECT_EQ(part(c.a)->description(), u"Büro Ω");
        // The second duct stays at 250, so it starts after the bend's 315 and a further 315 - 250
        // = 65 for the step between the sizes: 380.
        EXPECT_THAT(c.b, RunsBetween({2000, 380, 2500}, {2000, 2000, 2500}));
        EXPECT_EQ(part(c.bend)->getDuctSize().first, 315);
        EXPECT_EQ(part(c.bend)->serieKey().thickness, 100);
        EXPECT_EQ(part(c.bend)->lockFlags(), LockFlag::kSize);
        // The grille sits on the duct's wall, at half of 315.
        EXPECT_THAT(network::portOf(c.grille), IsAt(500, 157.5, 2500));
        EXPECT_THAT(textsOfLabel(c.label), ElementsAre(HasSubstr("Ø315")));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        saveAndRestart();
        c = {idOf(handles[0]), idOf(handles[1]), idOf(handles[2]), idOf(handles[3]),
             idOf(handles[4])};
    }
}

TEST_F(RunProperties, AnotherSerieNeedsOneOfItsSizes) {
    const Corner c = corner();
    edit(c.a, "button Insulation\nfield insulation = 1\nbutton OK\nbutton OK");

    // The refused 317 leaves the size at 250, so changing only the serie fails on 250 with the
    // second message. The inner dialog stays open after both refusals, and 400x200 then goes
    // through.
    EXPECT_THAT(refusalsOf({"button Size", "field size = 317", "field serie = RECT", "button OK",
                            "field size = 400x200", "button OK", "expect serie = RECT",
                            "expect insulation = Mineral wool 50", "button OK"},
                           selecting(c.a)),
                ElementsAre(HasSubstr("one of 63, 80"), HasSubstr("RECT has no size 250")));

    // With a width of 400 the first duct ends at 2000 - 400 = 1600. The second starts at 400 +
    // (400 - 250) = 550.
    EXPECT_THAT(c.a, RunsBetween({0, 0, 2500}, {1600, 0, 2500}));
    EXPECT_THAT(c.b, RunsBetween({2000, 550, 2500}, {2000, 2000, 2500}));
}

TEST_F(RunProperties, CancelAndUndoTakeEverythingBack) {
    const Corner c = corner();
    const auto before = filed();

    // The inner dialogs are closed with OK before the outer Cancel, so changes already made to the
    // parts have to be rolled back too. The expected 842.5 is half of the new length 1685.
    edit(c.a, std::string(kInsulateAndResize) + R"(
        button Index
        field index = 7
        button OK
        button Move
        field value = 1800
        button OK
        expect position = 842.5,0,1800
        button Cancel)");
    EXPECT_EQ(filed(), before);

    edit(c.a, std::string(kInsulateAndResize) + "button OK");
    // Shows that the edit does change the filed data; without this the comparison after U would
    // prove nothing.
    EXPECT_NE(filed(), before);
    run("U");
    EXPECT_EQ(filed(), before);
}

// Size and Index are completed before the throw, so there is work to take back. Afterwards no
// transaction, highlight or inner command may remain, and a second use of Index would show a box
// if one did.
TEST_F(RunProperties, AnExceptionInAnActionCountsAsCancel) {
    const Corner c = corner();
    const auto before = filed();
    win::queueScript({"button Size", "field size = 315", "button OK", "button Index", "button OK",
                      "button Move"});
    run("SELECT Handle " + c.a.handle().ascii() + " \"\"");
    bool hasThrown = false;
    {
        // The block limits the interruption to this one command, so the later edit runs
        // undisturbed.
        const Interruption inTheMove([&] {
            hasThrown = true;
            throw std::runtime_error("Broken.");
        });
        acedCommand("ZIRNPPX");
    }

    // Without this check the test would also pass if the interruption had never been reached.
    EXPECT_TRUE(hasThrown);
    EXPECT_EQ(filed(), before);
    EXPECT_EQ(currentTransactionManager()->numActiveTransactions(), 0);
    EXPECT_FALSE(part(c.a)->isHighlighted());
    edit(c.a, "button Index\nbutton OK\nbutton OK");
    EXPECT_THAT(takeBoxes(), IsEmpty()) << "no running-index command was left open";
}

TEST_F(RunProperties, MoveTakesTheWholeRunToTheEnteredLevel) {
    const Corner c = corner();

    // The entered value counts from the floor at 1000, so 1800 puts the axis at 2800. The bend and
    // the second duct rise with it, and the lengths in plan stay as they were.
    edit(c.a, "button Move\nfield value = 1800\nbutton OK\nbutton OK");

    EXPECT_THAT(c.a, RunsBetween({0, 0, 2800}, {1750, 0, 2800}));
    EXPECT_THAT(c.b, RunsBetween({2000, 250, 2800}, {2000, 2000, 2800}));
}

TEST_F(RunProperties, WhatDoesNotRiseByItselfSaysWhy) {
    const network::Line line =
        network::runWithDamper({0, 0, 2500}, {2000, 0, 2500}, network::spiro(200));
    const AcDbObjectId outlet = network::terminalOn(line.after, {2000, 0, 2500}, 160);
    const auto before = filed();
    const std::string raise = "button Move\nfield value = 1800\nbutton OK\nbutton OK";

    // The reason is read from the printed text, not from a box. Both edits end with OK, so
    // unchanged data means that the move itself was turned down.
    EXPECT_THAT(edit(line.component, raise), HasSubstr("stays on the line of its duct/pipe"));
    EXPECT_THAT(edit(outlet, raise), HasSubstr("would have come off its duct/pipe"));
    EXPECT_EQ(filed(), before);
}

TEST_F(RunProperties, OnALockedLayerItIsShownAndNothingIsWritten) {
    const Corner c = corner();
    lockLayerOf(c.a);
    const auto before = filed();

    // The size falls back to 250 within the open dialog, and the typed description is dropped as
    // well, although the dialog is closed with OK.
    run("ZIRNPPR 1000,0\nfield description = x\nbutton Size\nfield size = 315\nbutton OK\n"
        "expect size = 250\nbutton OK\n\"\"");

    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Failed to change the duct size")));
    EXPECT_EQ(filed(), before);
}

TEST_F(RunProperties, WhatTheCatalogueLacksIsShownByItsCodeAndKept) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    SerieKey unknown{.thickness = 35};
    unknown.id = "OLD";
    openForWrite<ZIRNPathwayObject>(duct)->setProductCode("NINECHARS");
    openForWrite<ZIRNPathwayObject>(duct)->setSerieKey(unknown);
    const auto before = filed();

    // Both inner dialogs are confirmed without a change, and that must not replace the unknown
    // codes with a known choice. The insulation dialog shows the bare id, while the part dialog
    // adds the thickness of 35.
    edit(duct, R"(button Size
                  button OK
                  button Insulation
                  expect insulation = OLD
                  button OK
                  expect serie = NINECHARS
                  expect insulation = OLD 35
                  button OK)");

    EXPECT_EQ(filed(), before);
}

TEST_F(RunProperties, ACollarFollowsItsMain) {
    const AcDbObjectId main = network::run({0, 0, 2500}, {3000, 0, 2500});
    const AcDbObjectId branch =
        network::run({1500, 175, 2500}, {1500, 2000, 2500}, network::spiro(125));
    network::collar(main, branch);

    edit(main, "button Size\nfield size = 500\nbutton OK\nbutton OK");

    // The branch keeps its distance of 50 from the wall of the main: 175 - 125 before, and 500 / 2
    // + 50 = 300 after. Its far end doesn't move.
    EXPECT_THAT(branch, RunsBetween({1500, 300, 2500}, {1500, 2000, 2500}));
}

TEST_F(RunProperties, ABoxTakesOnlyDimensionsThatItsDuctsFit) {
    const AcDbObjectId box = network::box({0, 0, 2500}, 1000, 600, 400);
    const AcDbObjectId duct = network::run({500, 0, 2500}, {2000, 0, 2500});
    network::linkToBox(box, duct);
    network::redimension(box);

    // The 0 is refused as it is typed. The first OK is refused because 1400 has been entered but
    // not applied; after Apply the second OK closes the dialog.
    EXPECT_THAT(refusalsOf({"field length = 0", "field length = 1400", "button OK", "button Apply",
                            "button OK"},
                           selecting(box)),
                ElementsAre(HasSubstr("from 1 up to 99999"), HasSubstr("not applied")));
    // Half the new length and a gap of 0.5 give 1400 / 2 + 0.5 = 700.5.
    EXPECT_THAT(duct, RunsBetween({700.5, 0, 2500}, {2000, 0, 2500}));

    const auto before = filed();
    // A side of 200 has no room for a duct of 250, so Apply restores the shown width of 600.
    edit(box, "field width = 200\nbutton Apply\nexpect width = 600\nbutton OK");
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("New dimensions can't fit correctly!")));
    EXPECT_EQ(filed(), before);
}

/// Makes a part whose edit has no room, and answers it.
struct Tight {
    const char* name;
    // A plain function pointer, so the lambdas in the table can't capture anything. It builds into
    // an empty drawing and returns the part to be edited.
    AcDbObjectId (*make)();
    // Ends by expecting the old value in the dialog and closing it with OK.
    const char* edit;
};

// The returned duct lies between a bend and a terminal, so it has to make room at both of its
// ends.
AcDbObjectId branchTo(const AcGePoint3d& port) {
    const network::Route route =
        network::route({{0, 0, 2500}, {2000, 0, 2500}, port}, network::spiro(160));
    network::terminalOn(route.runs[1], port);
    return route.runs[1];
}

AcDbObjectId teeBranchTo(const AcGePoint3d& port) {
    const AcDbObjectId main = network::run({0, 0, 2500}, {4000, 0, 2500});
    const network::Tee tee = network::tee(main, {2000, 0, 2500}, port, network::spiro(160));
    network::terminalOn(tee.branch, port);
    return tee.branch;
}

/// The first or the second of two ducts, with a collar near the end of the first.
AcDbObjectId ductOfCollar(int index) {
    // The collar stands at 1650. At size 400 the first duct would end at 2000 - 400 = 1600 if it
    // is edited itself, and at 1600 - 150 = 1450 if only the second one grows, so either edit
    // would leave the collar beyond the end.
    const network::Route route =
        network::route({{0, 0, 2500}, {2000, 0, 2500}, {2000, 4000, 2500}});
    network::collar(route.runs[0],
                    network::run({1650, -125, 2500}, {1650, -2000, 2500}, network::spiro(125)));
    return route.runs[index];
}

/// 1000 long, with a duct of 1250 that ends at a bend, and a collar on that duct if asked for.
AcDbObjectId boxBeforeBend(bool hasCollar) {
    // The duct runs from 500.5 to 1500, because the bend takes 250. A box 4000 long would reach
    // 2000 and swallow it; one of 1600 would reach 800, past the collar at 700.
    const AcDbObjectId box = network::box({0, 0, 2500}, 1000, 600, 400);
    const network::Route route =
        network::route({{500.5, 0, 2500}, {1750, 0, 2500}, {1750, 2000, 2500}});
    network::linkToBox(box, route.runs[0]);
    network::redimension(box);
    if (hasCollar) {
        network::collar(route.runs[0],
                        network::run({700, -125, 2500}, {700, -2000, 2500}, network::spiro(125)));
    }
    return box;
}

/// 20 long, with an open end.
AcDbObjectId shortDuctOfTerminal() {
    // A step from 160 to 250 needs 90 by the measure of the other tests, and the duct has only 20.
    const AcDbObjectId duct = network::run({330, 0, 2500}, {350, 0, 2500}, network::spiro(160));
    network::cap(duct, {330, 0, 2500}, PartType::kOpenEnd);
    network::terminalOn(duct, {350, 0, 2500});
    return duct;
}

constexpr Tight kTightEdits[] = {
    {"bend and reduction",
     [] {
         return branchTo({2000, 400, 2500});
     },
     "button Size\nfield size = 315\nbutton OK\nexpect size = 160\nbutton OK"},
    {"tee and reduction",
     [] {
         return teeBranchTo({2000, -400, 2500});
     },
     "button Size\nfield serie = RECT\nfield size = 400x200\nbutton OK\nexpect size = 160\n"
     "button OK"},
    {"reduction at a terminal", shortDuctOfTerminal,
     "button Size\nfield size = 250\nbutton OK\nexpect size = 160\nbutton OK"},
    {"collar on the duct", [] { return ductOfCollar(0); },
     "button Size\nfield size = 400\nbutton OK\nexpect size = 250\nbutton OK"},
    {"collar on the next duct", [] { return ductOfCollar(1); },
     "button Size\nfield size = 400\nbutton OK\nexpect size = 250\nbutton OK"},
    {"duct inside its box", [] { return boxBeforeBend(false); },
     "field length = 4000\nbutton Apply\nexpect length = 1000\nbutton OK"},
    {"collar inside its box", [] { return boxBeforeBend(true); },
     "field length = 1600\nbutton Apply\nexpect length = 1000\nbutton OK"},
};

TEST_F(RunProperties, WhatHasNoRoomIsRefusedAndChangesNoByte) {
    for (const auto& [name, make, script] : kTightEdits) {
        SCOPED_TRACE(name);
        const AcDbObjectId id = make();
        const auto before = filed();

        edit(id, script);

        // Ducts and boxes report with different words, so either text will do, but exactly one box
        // must have appeared.
        EXPECT_THAT(takeBoxes(), ElementsAre(testing::AnyOf(
                                     HasSubstr("Failed to change the duct size / series."),
                                     HasSubstr("New dimensions can't fit correctly!"))));
        EXPECT_EQ(filed(), before);
        // Each maker places its parts around the same origin, so the drawing is emptied between
        // cases.
        run("ERASE ALL \"\"");
    }
}

TEST_F(RunProperties, WhatSitsOnADuctComesOntoItsNewEnd) {
    const network::Route route =
        network::route({{0, 0, 2500}, {2000, 0, 2500}, {2000, 4000, 2500}});
    const AcDbObjectId outlet = network::grille(route.runs[0], {1650, 125, 2500});
    const AcDbObjectId accessory = network::accessory(route.runs[0], {1700, 0, 2500});

    // The second duct is edited, yet the first gets shorter, as the bend and the step in size come
    // off its end. The test reads that end from the drawing and needs it to lie before 1650, or
    // neither attached part would have to move.
    edit(route.runs[1], "button Size\nfield size = 400\nbutton OK\nbutton OK");

    const AcGePoint3d end = network::endNear(route.runs[0], {2000, 0, 2500});
    EXPECT_LT(end.x, 1650);
    // The first duct keeps its size of 250, so the grille stays 125 from the axis and only slides
    // along.
    EXPECT_THAT(network::portOf(outlet), IsAt(end.x, 125, 2500));
    EXPECT_THAT(openForRead<ZIRNPart>(accessory)->position(), IsAt(end.x, 0, 2500));
}

TEST_F(RunProperties, WhatIsLockedOnADuctIsNotLeftBeyondItsEnd) {
    const network::Route route =
        network::route({{0, 0, 2500}, {2000, 0, 2500}, {2000, 4000, 2500}});
    run("LAYER New Kept LOck Kept \"\"");
    // Both parts are made before the first pass. Each is moved to the locked layer in its own turn
    // and erased afterwards, so the second pass can't fail because of the first part.
    for (const AcDbObjectId locked : {network::grille(route.runs[0], {1650, 125, 2500}),
                                      network::accessory(route.runs[0], {1700, 0, 2500})}) {
        openForWrite<AcDbEntity>(locked)->setLayer("Kept");
        const auto before = filed();

        edit(route.runs[1], "button Size\nfield size = 400\nbutton OK\nbutton OK");

        EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Failed to change the duct size")));
        EXPECT_EQ(filed(), before);
        // The layer has to be unlocked for the erasing, then locked again for the next part.
        run("LAYER Unlock Kept \"\"\nERASE H " + locked.handle().ascii() +
            " \"\"\nLAYER LOck Kept \"\"");
    }
}

TEST_F(RunProperties, ABoxThatGrowsPushesTheGrillesOfItsDuctsAlong) {
    const AcDbObjectId box = boxBeforeBend(/*hasCollar=*/false);
    // The first duct of the helper's route, whose grille at 650 would end up inside a box that
    // reaches 900.
    const AcDbObjectId outlet = network::grille(network::runs().front(), {650, 125, 2500});

    edit(box, "field length = 1800\nbutton Apply\nbutton OK");

    // The grille is pushed to the start of its duct: 1800 / 2 + 0.5 = 900.5.
    EXPECT_THAT(network::portOf(outlet), IsAt(900.5, 125, 2500));
}

TEST_F(RunProperties, EachKindOffersItsOwnActions) {
    const Corner c = corner();
    // A line break at the end of a text pins the last button of the row. The box's text has none,
    // so further buttons may follow there.
    const std::pair<AcDbObjectId, const char*> cases[] = {
        {c.a, "OK, Cancel, Size, Insulation, Move, Index, Custom\n"},
        {c.bend, "OK, Cancel, Move, Index, Custom\n"},
        {network::box({0, 3000, 0}, 100, 100, 100), "Cancel, Insulation, Move, Apply, Index,"},
        {network::accessory(c.b, {2000, 1000, 2500}), "OK, Cancel, Index\n"},
    };
    for (const auto& [id, buttons] : cases) {
        EXPECT_THAT(edit(id, "look\nbutton Cancel"), HasSubstr(buttons));
    }
    EXPECT_THAT(takeBoxes(), IsEmpty());
}

}  // namespace
