/*
 * Builds small duct networks in a drawing, erases parts of them through commands or the erase
 * operation, and checks how what remains is repaired. A typical test keeps the ids of what it
 * made, may take a snapshot with filed(), erases, and then looks at the runs, their ends and the
 * lists of what they carry. Many also demand IsSoundNetwork() for the whole drawing. Comparing
 * snapshots shows that a refused or failed erase changes nothing and that a single U takes back
 * the erase together with its repairs. Ids stay usable across erase and undo, which lets a test go
 * on with the same parts.
 */
#include <random>

#include "annotations/void_provision/void_provision.h"
#include "drawing/drawing_state.h"
#include "drawing/user/command_environment.h"
#include "editing/repair/erase_operation.h"
#include "pathway/flow_node/flow_node.h"
#include "project/floor_origin.h"
#include "tests/editing/erase/erase_fixture.h"
#include "tests/support/product/network_office.h"
#include "tests/support/product/requests.h"

using namespace testing;
using network::runs;
using network::spiro;
using network::typeOf;

namespace {

class Erase : public EraseFixture {
protected:
    // Boxes left over from the setup are drained before the erase, so that what is read afterwards
    // stems from this erase alone. With a message, exactly one box has to have appeared; without,
    // none at all.
    static void expectRefused(const Ids& ids, bool withMessage = true) {
        const auto before = filed();
        takeBoxes();
        erase(ids);
        EXPECT_TRUE(filed() == before);
        if (withMessage) {
            EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("cannot be changed")));
        } else {
            EXPECT_THAT(takeBoxes(), IsEmpty());
        }
    }

    /// Three free terminals; the first is the main part.
    static Ids package(std::int32_t behaviour, double y = 0) {
        // The terminals stand 1000 apart along x. A caller that makes several packages in one test
        // passes a different y for each, so that they don't lie on one another.
        const Ids ids{network::terminal({0, y, 0}), network::terminal({1000, y, 0}),
                      network::terminal({2000, y, 0})};
        const auto mainPart = openForWrite<ZIRNPathwayObject>(ids[0]);
        mainPart->setPackageParts({ids[1], ids[2]});
        mainPart->setPackageBehaviour(behaviour);
        return ids;
    }

    // Wraps the member function so that Truly() can take it as a predicate over a list of ids.
    static bool isErased(AcDbObjectId id) { return id.isErased(); }
};

TEST_F(Erase, DamperBetweenEqualDuctsLeavesOneDuctThatCarriesEverything) {
    const network::Line made = line();
    // Things hang on both pieces, and the last dimension line measures both at once. Whichever
    // duct survives, it has to take over what hung on the other.
    const Ids carried{network::grille(made.before, {400, 125, 0}),
                      network::grille(made.after, {1500, 125, 0}),
                      network::accessory(made.before, {300, 0, 0}),
                      dimLine({made.before}),
                      dimLine({made.after}),
                      dimLine({made.before, made.after})};
    const AcDbObjectId damperLabel = dimLine({made.component});
    // Taken once the labels exist, as the undo at the end has to lead back to exactly this state.
    const auto before = filed();

    erase({made.component});

    ASSERT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {2000, 0, 0})));
    EXPECT_THAT(carriedBy(runs()[0]), UnorderedElementsAreArray(carried));
    EXPECT_THAT(carried, Each(Not(Truly(isErased))));
    EXPECT_EQ(openForRead<ZIRNAccessory>(carried[2])->hostId(), runs()[0]);
    // runs() holds one duct by now, so equality also means that the line which measured both
    // pieces names the joined duct once, not twice.
    for (const AcDbObjectId label : {carried[3], carried[4], carried[5]}) {
        EXPECT_EQ(measuredBy(label), runs());
    }
    EXPECT_TRUE(damperLabel.isErased());
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

    // One U has to be enough: erasing the damper, joining the ducts and moving over what they
    // carry form a single step.
    run("U");
    EXPECT_TRUE(filed() == before);
}

TEST_F(Erase, TwoDampersInARowLeaveOneDuctInEitherOrder) {
    const network::Line first = network::runWithDamper({0, 0, 0}, {4000, 0, 0});
    // The second damper cuts the piece behind the first, which makes three pieces. The grille at
    // 2500 sits on the middle one, which has a damper at either end and so has to be joined twice.
    const network::Line second = network::insert(network::damper({3000, 0, 0}), first.after);
    const Ids grilles{network::grille(first.before, {500, 100, 0}),
                      network::grille(second.before, {2500, 100, 0})};

    // The U at the end of each pass brings both dampers back under their old ids, so the second
    // order starts from the same drawing.
    for (const Ids& order :
         {Ids{first.component, second.component}, Ids{second.component, first.component}}) {
        erase(order);
        ASSERT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {4000, 0, 0})));
        EXPECT_THAT(carriedBy(runs()[0]), UnorderedElementsAreArray(grilles));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        run("U");
    }
}

TEST_F(Erase, DuctTakesTheFlowNodeAtItsEndAlong) {
    const AcDbObjectId duct = network::office().extract.main;
    // The node is looked up before the erase because its id is needed afterwards, when it is to be
    // erased itself.
    const AcDbObjectId node = network::partsOfClass(ZIRNPathwayFlowNode::desc()).at(0);

    erase({duct});

    EXPECT_TRUE(node.isErased());
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Erase, TerminalBehindADamperStaysAtTheJoinedDuct) {
    const network::Line made = network::runWithDamper({0, 0, 0}, {2000, 0, 0});
    // A terminal at either end holds the run 50 short of its own position. The joined duct
    // therefore has to span 50 to 1950 and not 0 to 2000, and it must be connected to both
    // terminals, including the one that belonged to the piece that went.
    const Ids terminals{network::terminalOn(made.before, {0, 0, 0}, 160),
                        network::terminalOn(made.after, {2000, 0, 0}, 160)};

    erase({made.component});

    ASSERT_THAT(runs(), ElementsAre(RunsBetween({50, 0, 0}, {1950, 0, 0})));
    EXPECT_THAT(openForRead<ZIRNPathwayObject>(runs()[0])->connections().ids(),
                UnorderedElementsAreArray(terminals));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Erase, DamperBetweenUnequalDuctsLeavesOpenEnds) {
    const network::Line made = line();
    // Ducts of different size can't become one. Both then stay where the damper held them, at 900
    // and 1100, and each gets an open end there.
    openForWrite<ZIRNPathwaySegment>(made.after)->setDuctSize(spiro(200).size);

    erase({made.component});

    EXPECT_THAT(runs(), SizeIs(2));
    EXPECT_THAT(openEnds(), UnorderedElementsAre(IsAt(900, 0, 0), IsAt(1100, 0, 0)));
}

TEST_F(Erase, DuctTakesItsDamperAndAllThatItCarriesAlong) {
    const network::Line made = line();
    const AcDbObjectId grille = network::grille(made.before, {400, 125, 0});
    const AcDbObjectId accessory = network::accessory(made.before, {300, 0, 0});
    dimLine({grille});
    dimLine({accessory});
    dimLine({made.before, made.after});
    // The ten are two ducts, the damper, the two outer ends, the grille, the accessory and three
    // dimension lines. Subtracting them gives what the drawing held before the test, so the count
    // at the end doesn't depend on the fixture.
    const std::size_t others = filed().size() - 10;

    erase({made.before});

    EXPECT_THAT(openEnds(), ElementsAre(IsAt(1100, 0, 0)));
    EXPECT_THAT(carriedBy(made.after), IsEmpty());
    EXPECT_EQ(filed().size(), others + 3) << "the second duct and its two ends";
}

TEST_F(Erase, WhatSitsOnADuctLeavesItsLists) {
    const AcDbObjectId duct = line().before;

    // All three go in one erase while the duct stays, so it is the duct's own list that has to
    // lose each of them.
    erase({network::grille(duct, {400, 125, 0}), network::accessory(duct, {300, 0, 0}),
           dimLine({duct})});

    EXPECT_THAT(carriedBy(duct), IsEmpty());
}

TEST_F(Erase, GrilleTakesItsAccessoryAlong) {
    const AcDbObjectId duct = line().before;
    const AcDbObjectId grille = network::grille(duct, {400, 125, 0});
    // The accessory hangs on the grille, not on the duct, and the label on the accessory. Erasing
    // the grille has to follow this chain down to its end.
    const AcDbObjectId accessory = network::accessory(grille, {400, 0, 0});
    const AcDbObjectId label = dimLine({accessory});

    erase({grille});

    EXPECT_TRUE(accessory.isErased());
    EXPECT_TRUE(label.isErased());
}

TEST_F(Erase, BranchOfATeeLeavesTheMainInOnePiece) {
    const network::Tee tee = network::tee(network::run({0, 0, 0}, {3000, 0, 0}), {1500, 0, 0},
                                          {1500, 1000, 0}, spiro(160));

    // Without its branch the tee has nothing left to do: the fitting goes too and the two halves
    // of the main become one. No connectors remain, since this run was drawn without ends.
    erase({tee.branch});

    EXPECT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {3000, 0, 0})));
    EXPECT_THAT(network::connectors(), IsEmpty());
}

TEST_F(Erase, TeeThatBecomesABendPushesWhatSitsBesideItAlong) {
    // The branch is as wide as a bend needs here: once the piece before the tee has gone, the
    // fitting turns the run into the branch. A bend of this size reaches 250 from its corner, so
    // the run behind it starts at 1500 + 250 = 1750. The grille at 1700, the accessory at 1710 and
    // the collar at 1720 would then lie beside the run.
    const network::Tee branched = network::tee(network::run({0, 0, 0}, {4000, 0, 0}), {1500, 0, 0},
                                               {1500, 2000, 0}, network::spiro(250));
    const AcDbObjectId outlet = network::grille(branched.after, {1700, 0, 125});
    const AcDbObjectId sleeve = network::accessory(branched.after, {1710, 0, 0});
    const AcDbObjectId side = network::run({1720, -125, 0}, {1720, -2000, 0}, network::spiro(125));
    const AcDbObjectId seated = network::collar(branched.after, side);

    run("ERASE" + selection({branched.before}));

    EXPECT_THAT(branched.after, RunsBetween({1750, 0, 0}, {4000, 0, 0}));
    // What can slide is pushed to the new start of the run and keeps its offset from the axis: the
    // grille goes from 1700 to 1750 and stays at height 125.
    EXPECT_THAT(network::portOf(outlet), IsAt(1750, 0, 125));
    EXPECT_THAT(positionOf(sleeve), IsAt(1750, 0, 0));
    // The collar doesn't slide, because a duct of its own hangs on it. It lets go of the main and
    // closes that duct as an open end, which is why it is missing from the list below.
    EXPECT_EQ(typeOf(seated), PartType::kOpenEnd);
    EXPECT_THAT(carriedBy(branched.after), UnorderedElementsAre(outlet, sleeve));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Erase, CollarGoesWithItsBranchAndBecomesAnOpenEndWithoutItsMain) {
    const AcDbObjectId main = network::run({0, 0, 0}, {3000, 0, 0}, spiro(400));
    const AcDbObjectId branch = network::run({1500, 0, 0}, {1500, 1000, 0}, spiro(160));
    const AcDbObjectId collar = network::collar(main, branch);

    erase({branch});
    EXPECT_THAT(network::connectors(), IsEmpty());
    EXPECT_THAT(carriedBy(main), IsEmpty());

    // The undo brings back branch and collar, so that the opposite case can be tried on the same
    // parts.
    run("U");
    erase({main});
    EXPECT_EQ(typeOf(collar), PartType::kOpenEnd);
}

TEST_F(Erase, FittingThatARunNeedsComesBackAndSurvivesOops) {
    const network::Route made = corner();
    const AcDbObjectId plug = network::connectors().back();

    // Both fittings are picked, but the ducts that need them are not. They have to be there again
    // under the same ids, and OOPS, which brings back what was erased last, must find nothing to
    // add.
    erase({made.joints[0], plug});
    const auto repaired = filed();
    run("OOPS");

    EXPECT_TRUE(filed() == repaired);
    EXPECT_EQ(typeOf(made.joints[0]), PartType::kBend);
    EXPECT_EQ(typeOf(plug), PartType::kOpenEnd);
}

TEST_F(Erase, BendBecomesTheOpenEndOfTheOtherDuctAndOopsBringsNothingBack) {
    const network::Route made = corner();

    erase({made.runs[0]});

    // The bend had kept this run 250 away from the corner. As an open end it needs no such length,
    // so the run reaches back to the corner itself at (2000, 0, 0).
    EXPECT_THAT(runs(), ElementsAre(RunsBetween({2000, 0, 0}, {2000, 2000, 0})));
    // The two are the former bend and the end that was already at the far side of the remaining
    // duct.
    EXPECT_THAT(network::connectors(), SizeIs(2));
    EXPECT_EQ(typeOf(made.joints[0]), PartType::kOpenEnd);
    EXPECT_THAT(positionOf(made.joints[0]), IsAt(2000, 0, 0));

    const auto repaired = filed();
    run("OOPS");
    EXPECT_TRUE(filed() == repaired);
}

TEST_F(Erase, AngleComponentGivesWayToABend) {
    // Both ducts end 100 from the origin, one along x and one along z, and the component fills the
    // corner between them. Since they meet at a right angle, they can't be joined into one run and
    // need a bend.
    const AcDbObjectId level = network::run({2000, 0, 0}, {100, 0, 0}, spiro(200));
    const AcDbObjectId riser = network::run({0, 0, 100}, {0, 0, 2000}, spiro(200));
    const AcDbObjectId angle = network::damper({0, 0, 0});
    openForWrite<ZIRNPart>(angle)->setShape(std::vector<std::int32_t>{132, 200, 100, 100});
    for (const AcDbObjectId duct : {level, riser}) {
        // A connection has to be entered on both sides, as each object keeps its own list.
        openForWrite<ZIRNPathwayObject>(duct)->addConnection(angle);
        openForWrite<ZIRNPathwayObject>(angle)->addConnection(duct);
    }

    erase({angle});

    ASSERT_THAT(network::connectors(), SizeIs(1));
    EXPECT_EQ(typeOf(network::connectors()[0]), PartType::kBend);
    EXPECT_THAT(positionOf(network::connectors()[0]), IsAt(0, 0, 0));
}

TEST_F(Erase, EveryWayOfErasingRepairsAlike) {
    const AcDbObjectId damper = line().component;
    const std::string picked = selection({damper});
    const auto expectJoined = [] {
        EXPECT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {2000, 0, 0})));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    };

    // Answering No keeps the objects in the drawing, so nothing may be repaired: the two pieces
    // stay apart.
    run("WBLOCK C:\\p\\kept.dwg \"\" 0,0,0" + picked + " No");
    EXPECT_THAT(runs(), SizeIs(2));

    // Each of these commands removes the damper in its own way, and the U after each restores it
    // for the next.
    for (const std::string& command :
         {"WBLOCK C:\\p\\part.dwg \"\" 0,0,0" + picked + " Yes",
          "BLOCK Part 0,0,0" + picked + " Erase", "CUTCLIP" + picked}) {
        SCOPED_TRACE(command);
        run(command);
        expectJoined();
        run("U");
    }

    // The flag is raised by hand for this one command and lowered at once, so that neither the
    // undo nor the direct call below runs under it.
    setExplodeCommandRunning(true);
    run("EXPLODE" + picked);
    setExplodeCommandRunning(false);
    expectJoined();
    run("U");

    // Here the operation is called without a command around it and has to report success itself.
    EXPECT_TRUE(ZIRNErase({damper}).eraseObjects());
    expectJoined();
}

TEST_F(Erase, OperationThatFailsBringsEverythingBack) {
    const network::Line made = line();
    // The provision has nothing to do with the ducts. That it is back as well shows that a failure
    // caused by the locked duct reverts the whole list and not just the part that could not be
    // changed.
    const AcDbObjectId provision = appendNew<ZIRNVoidProvision>();
    lock(made.after);
    const auto before = filed();

    EXPECT_FALSE(ZIRNErase({provision, made.before, made.after}).eraseObjects());
    EXPECT_FALSE(ZIRNErase({provision, made.component}).eraseObjects());

    EXPECT_TRUE(filed() == before);
}

TEST_F(Erase, OperationTurnsTheEchoOffAndKeepsTheSnapAngle) {
    cmdEchoOn();
    // The inner block ends the life of the operation, whose destructor has to put back the angle
    // of 0.5 that it found, although 1 was set in the meantime.
    SnapAngle::setSnapAngle(0.5);
    {
        const ZIRNErase operation({});
        SnapAngle::setSnapAngle(1);
    }
    // Starts as 1, so that a read that fails can't pass for an echo that is off.
    std::int16_t echo = 1;
    getShortVar(u"CMDECHO", echo);
    EXPECT_EQ(echo, 0);
    EXPECT_DOUBLE_EQ(SnapAngle::getSnapAngle(), 0.5);
}

TEST_F(Erase, WholeDrawingLeavesTheFloorOrigin) {
    corner();

    run("ERASE ALL \"\"");

    ASSERT_THAT(modelSpaceEntities(), SizeIs(1));
    EXPECT_TRUE(AcDbObjectPointer<ZIRNFloorOrigo>(modelSpaceEntities()[0]));
}

TEST_F(Erase, LockedObjectThatWouldHaveToChangeRefusesAll) {
    const network::Line made = line();
    // The older duct stays, and with it all that it carries: what hangs on the other has to change.
    const AcDbObjectId grille = network::grille(made.after, {1600, 125, 0});
    const AcDbObjectId ductLabel = dimLine({made.after});
    const AcDbObjectId damperLabel = dimLine({made.component});
    const AcDbObjectId farCap = network::connectors()[1];

    // The damper's label is met last of all, when the ducts are joined already.
    const std::pair<AcDbObjectId, AcDbObjectId> lockedAndErased[] = {
        {damperLabel, made.component}, {grille, made.component},     {ductLabel, made.component},
        {farCap, made.component},      {made.after, made.component}, {made.before, made.component},
        {made.after, grille},          {made.after, ductLabel}};
    for (const auto& [locked, erased] : lockedAndErased) {
        SCOPED_TRACE(locked.handle().ascii() + " locked, " + erased.handle().ascii() + " erased");
        lock(locked);
        expectRefused({erased});
        // The layer has to be unlocked first, or CHPROP could not move the object back to layer 0.
        // After that the next pair starts with nothing locked.
        run("LAYER Unlock Locked \"\"\nCHPROP" + selection({locked}) + " LAyer 0 \"\"");
    }

    // Without the duct its end would have to go as well. This refusal has to come without a box.
    lock(farCap);
    expectRefused({made.after}, false);
}

TEST_F(Erase, LockedBendRefusesToLoseItsDuct) {
    const network::Route made = corner();
    // Without the duct this bend would have to become an open end, which is a change that the lock
    // forbids.
    lock(made.joints[0]);
    expectRefused({made.runs[0]});
}

TEST_F(Erase, ARefusedOneIsNoStepOfUndoWhateverWasTakenBackBefore) {
    const network::Route made = corner();
    lock(made.joints[0]);
    run("LINE 0,900 900,900 \"\"");
    // Read before the duct is made, while the line is still the last entity.
    const AcDbObjectId line = modelSpaceEntities().last();
    const request::Xml duct =
        request::duct(request::spiro(160), request::at({0, 7000, 0}), request::at({900, 7000, 0}));
    // The duct is made and taken back in one script, which leaves the LINE as the latest step that
    // can be undone. If the refused erase below added a step, the U after it would be spent on
    // that and the line would stay.
    run("ITAV ITAVCreatePart <<END\n" + duct + "\nEND\nU");

    expectRefused({made.runs[0]});
    run("U");

    EXPECT_TRUE(line.isErased());
}

TEST_F(Erase, OopsIsNoStepOfUndoWhateverWasTakenBackBefore) {
    const network::Route made = corner();
    erase({made.runs[0]});
    const request::Xml duct =
        request::duct(request::spiro(160), request::at({0, 7000, 0}), request::at({900, 7000, 0}));

    // OOPS follows an undone creation here. The last U has to reach past it to the erase and bring
    // the duct back.
    run("ITAV ITAVCreatePart <<END\n" + duct + "\nEND\nU\nOOPS\nU");

    EXPECT_FALSE(made.runs[0].isErased());
}

TEST_F(Erase, WhatAnOldDrawingHasBesideItsDuctHindersNobodyAndKeepsItsBranch) {
    constexpr AcGeVector3d kAside(0, 0, 8);
    struct Aside {
        const char* name;
        // Returns the part that is to be shifted off the axis, such as the fitting of a tee and
        // not its branch.
        AcDbObjectId (*putOn)(AcDbObjectId run, double x);
    };
    const Aside asides[] = {
        {"collar",
         [](AcDbObjectId run, double x) {
             return network::collar(run, network::run({x, 0, 0}, {x, 900, 0}, spiro(125)));
         }},
        {"damper",
         [](AcDbObjectId run, double x) {
             return network::insert(network::damper({x, 0, 0}, spiro(250)), run).component;
         }},
        {"grille",
         [](AcDbObjectId run, double x) {
             return network::grille(run, {x, 0, 125});
         }},
        {"tee",
         [](AcDbObjectId run, double x) {
             return network::tee(run, {x, 0, 0}, {x, 900, 0}, spiro(160)).fitting;
         }},
    };
    for (const auto& [name, putOn] : asides) {
        for (const int piece : {0, 1, 2}) {
            for (const bool erasesDamper : {true, false}) {
                SCOPED_TRACE(formatText("%s on piece %d, damper: %d", name, piece, erasesDamper));
                // The tee at 4000 and the damper at 2000 cut the run into three pieces. The branch
                // points towards negative y, away from the ducts that the table adds on the other
                // side.
                const network::Tee branched =
                    network::tee(network::run({0, 0, 0}, {6000, 0, 0}), {4000, 0, 0},
                                 {4000, -900, 0}, spiro(160));
                const network::Line damped =
                    network::insert(network::damper({2000, 0, 0}, spiro(250)), branched.before);
                const Ids pieces{damped.before, damped.after, branched.after};
                // Gives 1000, 3000 or 5000, which is the middle of the chosen piece.
                const AcDbObjectId id = putOn(pieces[piece], 1000 + 2000 * piece);
                // Only the position of the part changes, by 8 in height. Its connections stay as
                // they were, so the part is still linked to a duct on whose axis it no longer
                // lies.
                openForWrite<ZIRNPart>(id)->setPosition(positionOf(id) + kAside);
                const int neighbours = openForRead<ZIRNPathwayObject>(id)->connectionCount();
                const std::size_t count = runs().size();

                erase({erasesDamper ? damped.component : branched.branch});

                // Without the damper two pieces become one, which is one run less. Without the
                // branch that duct is gone too, which makes two.
                EXPECT_EQ(runs().size(), count - (erasesDamper ? 1 : 2));
                EXPECT_EQ(openForRead<ZIRNPathwayObject>(id)->connectionCount(), neighbours);
                run("ERASE ALL \"\"");
            }
        }
    }
}

TEST_F(Erase, PackagesGoByTheirBehaviour) {
    const Ids whole = package(PackageBehaviour::kMoveAll);
    // With this behaviour any part stands for the whole package, even one that is not the main
    // part.
    erase({whole[1]});
    EXPECT_THAT(whole, Each(Truly(isErased)));

    const Ids together = package(PackageBehaviour::kMoveNone, 2000);
    // Neither a part nor the main part may go alone here. Only a selection that holds the complete
    // package is accepted.
    expectRefused({together[1]});
    expectRefused({together[0]});
    erase(together);
    EXPECT_THAT(together, Each(Truly(isErased)));

    const Ids led = package(PackageBehaviour::kMoveMain, 4000);
    // A part can't go without the main part. Together with it, it can, and the third terminal,
    // which was not picked, stays.
    expectRefused({led[1]});
    erase({led[0], led[1]});
    EXPECT_TRUE(led[0].isErased());
    EXPECT_FALSE(led[2].isErased());
}

TEST_F(Erase, FittingThatGoesWithItsPackageLeavesItsRunsOpenEnds) {
    const network::Route made = corner();
    const AcDbObjectId mainPart = network::terminal({0, 5000, 0});
    // The bend belongs to the terminal's package, so it goes although its ducts still need it.
    // They are left as the bend held them, 250 short of the corner at (2000, 0, 0).
    openForWrite<ZIRNPathwayObject>(mainPart)->setPackageParts({made.joints[0]});
    openForWrite<ZIRNPathwayObject>(mainPart)->setPackageBehaviour(PackageBehaviour::kMoveAll);

    erase({mainPart});

    EXPECT_TRUE(made.joints[0].isErased());
    EXPECT_THAT(openEnds(), UnorderedElementsAre(IsAt(1750, 0, 0), IsAt(2000, 250, 0)));
}

TEST_F(Erase, AnySelectionLeavesNoDeadLinkAndIsUndoneWhole) {
    const network::Route main =
        network::route({{0, 0, 0}, {9000, 0, 0}, {9000, 4000, 0}, {9000, 4000, 3000}});
    network::cap(main.runs[0], {0, 0, 0});
    network::cap(main.runs[2], {9000, 4000, 3000});
    const network::Tee tee = network::tee(main.runs[0], {2000, 0, 0}, {2000, 2000, 0}, spiro(160));
    network::terminalOn(tee.branch, {2000, 2000, 0});
    const network::Line first =
        network::insert(network::damper({4000, 0, 0}, spiro(250)), tee.after);
    const network::Line second =
        network::insert(network::damper({7000, 0, 0}, spiro(250)), first.after);
    network::collar(second.before, network::run({5000, 0, 0}, {5000, -2000, 0}, spiro(160)));
    dimLine({network::grille(second.before, {6000, 125, 0}), tee.before});
    dimLine({network::accessory(first.before, {3000, 0, 0})});
    dimLine({tee.fitting, second.after});
    const auto before = filed();
    const AcDbObjectIdArray all = modelSpaceEntities();

    // The fixed seed gives the same numbers in each run of the test, and the trace names the
    // selection of a failing round.
    std::mt19937 random(1);
    // EXPECT does not end the test, so the loop stops at the first failure itself. Later rounds
    // would start from a drawing that is no longer the initial one.
    for (int round = 0; round < 150 && !HasFailure(); ++round) {
        Ids picked = all;
        std::ranges::shuffle(picked, random);
        // Between one and eight objects, taken from the front of the shuffled list.
        picked.resize(1 + random() % 8);
        SCOPED_TRACE("ERASE" + selection(picked));

        erase(picked);

        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
            EXPECT_THAT(carriedBy(id), Each(Not(Truly(isErased))));
        }
        for (const AcDbObjectId id : modelSpaceEntities()) {
            // Opening with this class fails for anything else, so the condition picks out the
            // dimension lines.
            if (AcDbObjectPointer<ZIRNDimLine>(id)) {
                EXPECT_THAT(measuredBy(id), Each(Not(Truly(isErased))));
            }
        }
        // A refused selection leaves no step behind. A U after it would take back part of the
        // setup instead.
        if (filed() != before) {
            run("U");
        }
        EXPECT_TRUE(filed() == before);
    }
}

}  // namespace
