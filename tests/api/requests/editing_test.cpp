/*
 * Moves, erases and selects parts by XML request, and checks that the network around them is
 * mended or else left exactly as it was. The neighbours of a changed part have to follow it, and
 * if they cannot, the request is refused with -1048 and taken back as a whole. Tests of a refusal
 * therefore compare a snapshot of the filed parts from before with one from after. Selections
 * answer handles in a form that a move takes as its part list.
 */
#include "annotations/dim_line/dim_line.h"
#include "api/value_text.h"
#include "connect/add_dim_line.h"
#include "drawing/appending.h"
#include "pathway/device/device.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/faults.h"
#include "platform/windows/modules.h"
#include "tests/api/requests/request_fixture.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/stream.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

using MoveRequest = RequestFixture;
using EditedSupplyAir = SupplyAirFixture;
using Selection = SupplyAirFixture;

// Both positions are the origin, so the request is a pure turn about the origin, from the default
// axes to targetAxes. With the direction (0, 1, 0) the point (1200, 0, 0) goes to (0, 1200, 0).
Xml moveOnto(const std::string& handles, const Xml& targetAxes) {
    return element("MovePart", element("PartList", handles) + wcs("FromPosition/Position", {}) +
                                   element("ToPosition", wcs("Position", {}) + targetAxes));
}

TEST_F(EditedSupplyAir, TheHostsCommandsKeepItConnected) {
    // These are plain commands of the host and not requests, so the network has to be mended
    // without the API. The tee goes along from x = 2000 to 3000, and main then ends at 3000 -
    // 112.5 = 2887.5.
    run("MOVE H " + branch + " H " + nearTerminal + " \"\" 0,0 1000,0");
    run("ERASE H " + inletDamper + " \"\"");

    EXPECT_EQ(read(endOf(main), "/part/position/wcs"), "3000.000000 4000.000000 2500.000000");
    EXPECT_THAT(id(main), RunsBetween(high(750, 4000), high(2887.5, 4000)));
    EXPECT_THAT(network::runs(), Contains(RunsBetween(high(3112.5, 4000), high(4955, 4000))));
    // Without the damper, the runs from 7500 to 6100 and from 5900 to 4250 have become one. That
    // brings the seven runs down to six.
    EXPECT_THAT(network::runs(), Contains(RunsBetween(high(500, 7500), high(500, 4250))));
    EXPECT_THAT(network::runs(), SizeIs(6));
}

TEST_F(EditedSupplyAir, AMovedBranchTakesItsTeeAlong) {
    // Extra blanks, a line break and a handle that belongs to no part do not make the list fail.
    EXPECT_EQ(tryMove(translation(branch + "  FFFFF\n" + nearTerminal, {1000, 0, 0})).code, 0);

    EXPECT_THAT(id(main), RunsBetween(high(750, 4000), high(2887.5, 4000)));
}

TEST_F(EditedSupplyAir, ARefusedMoveChangesNoByte) {
    const auto before = network::filedParts();

    // The branch runs along y. If its terminal alone went 300 along x, the branch would have to
    // slant between the tee and the port.
    const Answer answer = tryMove(translation(nearTerminal, {300, 0, 0}));

    EXPECT_EQ(answer.code, -1048);
    EXPECT_EQ(answer.parameter, "AfterMoveCheck() failed");
    EXPECT_TRUE(network::filedParts() == before);
}

TEST_F(EditedSupplyAir, AFaultHalfWayThroughAMoveChangesNoByte) {
    // Stands in the drawing like other entities and faults as soon as something tries to transform
    // it.
    struct Immovable : AcDbEntity {
        Acad::ErrorStatus transformBy(const AcGeMatrix3d&) override {
            win::provokeAccessViolation();
            return Acad::eOk;
        }
    };
    AcDbObjectId line;
    requireOk(appendToModelSpace(line, acdbNewObject<Immovable>().get()));
    const auto before = network::filedParts();

    // Branch and terminal can make this move without the line, as an earlier test shows. The
    // failure thus comes from the fault, and the equality below means that parts already moved
    // were put back.
    const std::string parts = branch + ' ' + nearTerminal + ' ' + line.handle().ascii();
    EXPECT_EQ(tryMove(translation(parts, {1000, 0, 0})).code, -1042);

    EXPECT_TRUE(network::filedParts() == before);
    EXPECT_EQ(curDoc()->lockCount(), 0);
    // An entity that the fault had left open could not be opened again to be erased.
    EXPECT_EQ(tryErase(erasure(parts)).code, 0);
}

TEST_F(EditedSupplyAir, EachRequestIsOneStepOfUndoAndRedo) {
    // The requests build on one another, because REDO leaves the result of each in place. The
    // move, for example, meets a main duct that the damper at x = 1200 has already cut.
    const std::pair<std::string, Xml> requests[] = {
        {"ITAVCreatePart", duct(spiro(125), on(reduced, high(6000, 4000)), at(high(6000, 6000)))},
        {"ITAVCreatePart", duct(spiro(160), to(openEnd()), at(high(3000, 7500)))},
        {"ITAVCreatePart", damper(250, high(1200, 4000), main)},
        {"ITAVMovePart", translation(branch + ' ' + nearTerminal, {1000, 0, 0})},
        {"ITAVErasePart", erasure(branch + ' ' + inletDamper)},
    };
    for (const auto& [name, xml] : requests) {
        SCOPED_TRACE(xml);
        const auto before = network::filedParts();
        run("ITAV " + name + " <<END\n" + xml + "\nEND");
        const auto after = network::filedParts();
        // A request that changed nothing would make the comparisons after U and REDO meaningless.
        ASSERT_FALSE(after == before);

        // A single U has to take back the part together with the fittings and the cuts in its
        // neighbours. If a request were split into several steps, something would remain here.
        run("U");
        EXPECT_TRUE(network::filedParts() == before);
        run("REDO");
        EXPECT_TRUE(network::filedParts() == after);
    }
}

TEST_F(EditedSupplyAir, TheWholeNetworkCanBeTurned) {
    const Answer all = trySelect(
        element("SelectPart", element("Method", "ALL") + element("Filter/Class", "ZIRNPart")));

    // The normal leans, and is set upright.
    const Xml axes = wcs("Direction", {0, 2, 0}) + wcs("Normal", {0, 1, 1});
    EXPECT_EQ(tryMove(moveOnto(all.text, axes)).code, 0);

    // A quarter turn takes (x, y) to (-y, x). The branch from (2000, 3825) to (2000, 1750)
    // therefore lies between (-3825, 2000) and (-1750, 2000). The length 2 of the given direction
    // does not stretch anything.
    EXPECT_THAT(id(branch), RunsBetween(high(-3825, 2000), high(-1750, 2000)));
    EXPECT_EQ(fittings(), "EERT_");
}

TEST_F(EditedSupplyAir, AMalformedMoveTouchesNothing) {
    struct Case {
        Xml request;
        int code;
        std::string parameter;
    };
    const Xml parts = element("PartList", main);
    // An unknown element such as Speed is refused here, while a part to be created may contain
    // one. A target 2e9 away is answered like a missing position. A direction without length gives
    // no axis, and one that is almost vertical is refused with the same code.
    const Case cases[] = {
        {erasure(main), -1007, "&lt;MovePart&gt; missing"},
        {element("MovePart", parts + element("Speed", "1")), -1005, "/MovePart/Speed"},
        {translation("", {1, 0, 0}), -1009, "/MovePart/PartList"},
        {element("MovePart", parts), -1009, "/MovePart/FromPosition/Position/WCS"},
        {translation(main, {2e9, 0, 0}), -1009, "/MovePart/ToPosition/Position/WCS"},
        {moveOnto(main, wcs("Direction", {0, 0, 0})), -1014, "/MovePart/ToPosition"},
        {moveOnto(main, wcs("Direction", {0.01, 0, -1})), -1014, "/MovePart/ToPosition"},
    };
    const auto before = network::filedParts();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.request);
        const Answer answer = tryMove(each.request);
        EXPECT_EQ(answer.code, each.code);
        EXPECT_EQ(answer.parameter, each.parameter);
    }
    EXPECT_TRUE(network::filedParts() == before);
}

TEST_F(EditedSupplyAir, AnErasedBranchTakesItsTeeAlong) {
    // An unknown handle, a handle given twice and names in other letter case are all accepted.
    EXPECT_EQ(tryErase(element("erasepart/Partlist", "FFFFF  " + branch + ' ' + branch)).code, 0);

    // With the tee gone, the two runs beside it are joined again, from the elbow to the reducer.
    EXPECT_THAT(network::runs(), Contains(RunsBetween(high(750, 4000), high(4955, 4000))));
    EXPECT_EQ(fittings(), "EER_");
    // A port without a neighbour reads as 0. The terminal itself stays, as it was not listed.
    EXPECT_EQ(read(nearTerminal, "/part/connection[0]/connectedto"), "0");
}

TEST_F(EditedSupplyAir, AnEraseThatCannotBeRepairedChangesNoByte) {
    run("LAYER New Fixed LOck Fixed \"\"");
    // This is the tee, which has to go when the branch is erased. On a locked layer it cannot be
    // changed, so the erase of the branch must fail too.
    openForWrite<AcDbEntity>(id(endOf(main)))->setLayer("Fixed");
    const auto before = network::filedParts();

    const Answer answer = tryErase(erasure(branch));

    EXPECT_EQ(answer.code, -1048);
    EXPECT_EQ(answer.parameter, "AfterEraseCheck() failed");
    EXPECT_TRUE(network::filedParts() == before);
}

TEST_F(MoveRequest, APartListedTwiceMovesOnceAndOneUndoTakesItBack) {
    const Handle lone = straightDuct(high(0, 0), high(0, 3000));

    run("ITAV ITAVMovePart <<END\n" + translation(lone + ' ' + lone, {1000, 500, 0}) + "\nEND");
    // If the move were applied once for each mention, the start would be at (2000, 1000). The two
    // open ends are not listed and still come along, without new ones being made.
    EXPECT_THAT(id(lone), RunsBetween(high(1000, 500), high(1000, 3500)));
    EXPECT_EQ(fittings(), "__");
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

    run("U");
    EXPECT_THAT(id(lone), RunsBetween(high(0, 0), high(0, 3000)));
}

TEST_F(MoveRequest, ATurnThatWouldTearTheNetworkIsRefused) {
    const Xml quarterTurn = wcs("Direction", {0, 1, 0});
    // The duct lies evenly about the origin, so a quarter turn brings it onto the y axis.
    const Handle lone = straightDuct({-1000, 0, 0}, {1000, 0, 0});
    const std::string whole =
        lone + ' ' + endOf(lone) + ' ' + read(lone, "/part/connection[0]/connectedto");
    const AcDbObjectId grille = network::grille(id(lone), {600, 125, 0});
    const auto before = network::filedParts();

    // The first list lacks the two ends and the second lacks the grille. A duct that is shifted
    // brings them along by itself, but for this turn they have to be listed, or the request is
    // refused.
    for (const std::string& handles : {lone + ' ' + grille.handle().ascii(), whole}) {
        const Answer answer = tryMove(moveOnto(handles, quarterTurn));
        EXPECT_EQ(answer.code, -1048);
        EXPECT_EQ(answer.parameter, "AfterMoveCheck() failed");
        EXPECT_TRUE(network::filedParts() == before);
    }

    EXPECT_EQ(tryMove(moveOnto(whole + ' ' + grille.handle().ascii(), quarterTurn)).code, 0);
    EXPECT_THAT(id(lone), RunsBetween({0, -1000, 0}, {0, 1000, 0}));
}

TEST_F(MoveRequest, LabelsGoWithWhatIsTurned) {
    const Handle outlet = create(terminal(125, {1000, 0, 0}, {1, 0, 0}));
    AcDbObjectId text;
    addDimLine({.attachments = {{id(outlet), {1200, 0, 0}}}, .position = {1200, -500, 0}}, text);
    const Handle label(text.handle().ascii());
    const auto line = [&] { return openForRead<ZIRNDimLine>(text); };
    const Xml quarterTurn = wcs("Direction", {0, 1, 0});

    // The label is not listed here, but its attachment sits on the outlet and follows the turn.
    EXPECT_EQ(tryMove(moveOnto(outlet, quarterTurn)).code, 0);
    EXPECT_THAT(line()->getAttachPoint(id(outlet)), IsAt(0, 1200, 0));
    // The text is shifted with the attachment and not turned about the origin. The attachment went
    // by (-1200, 1200), which takes the text from (1200, -500) to (0, 700).
    EXPECT_THAT(line()->position(), IsAt(0, 700, 0));

    // Now that the label is listed too, its text turns as well, from (0, 700) to (-700, 0).
    EXPECT_EQ(tryMove(moveOnto(outlet + ' ' + label, quarterTurn)).code, 0);
    EXPECT_THAT(line()->getAttachPoint(id(outlet)), IsAt(-1200, 0, 0));

    // The attachment belongs to the outlet, which is not listed this time, and stays. The text
    // turns on from (-700, 0) to (0, -700).
    EXPECT_EQ(tryMove(moveOnto(label, quarterTurn)).code, 0);
    EXPECT_THAT(line()->getAttachPoint(id(outlet)), IsAt(-1200, 0, 0));
    EXPECT_THAT(line()->position(), IsAt(0, -700, 0));
}

TEST_F(MoveRequest, ABoxIsTurnedBetweenItsDuctsButNotBelowThem) {
    const AcDbObjectId plenum = network::box({0, 0, 0}, 800, 400, 400);
    for (const double side : {-1, 1}) {
        // The box is 800 long, so its two ducts begin at x = -400 and x = 400 and run outwards.
        network::linkToBox(plenum, network::run({side * 400, 0, 0}, {side * 2000, 0, 0}));
    }
    network::redimension(plenum);
    const auto before = network::filedParts();
    const auto turnAt = [&](const AcGePoint3d& place) {
        return element(
            "MovePart",
            element("PartList", plenum.handle().ascii()) + wcs("FromPosition/Position", {}) +
                element("ToPosition", wcs("Position", place) + wcs("Direction", {0, 1, 0})));
    };

    // The box would come to lie 400 lower, while its ducts are at z = 0 and could no longer meet
    // its sides.
    EXPECT_EQ(tryMove(turnAt({0, 0, -400})).code, -1048);
    EXPECT_TRUE(network::filedParts() == before);

    EXPECT_EQ(tryMove(turnAt({})).code, 0);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(MoveRequest, ATurnedTerminalTakesItsDuctAlong) {
    const Handle outlet = create(terminal(125, {0, 0, 0}, {1, 0, 0}));
    const Handle feed = create(duct(spiro(125), at({-3000, 0, 0}), to(outlet)));

    EXPECT_EQ(tryMove(moveOnto(outlet, wcs("Direction", {4, 3, 0}))).code, 0);

    // The direction (4, 3, 0) has length 5, so the outlet points along (0.8, 0.6, 0). Its port is
    // 250 behind it, at (-200, -150, 0), and the duct has to end there.
    EXPECT_THAT(network::endNear(id(feed), {}), IsAt(-200, -150, 0));

    const AcGePoint3d middle = openForRead<ZIRNPart>(id(feed))->position();
    // 62.5 is half the diameter, so the grille sits on top of the duct. With it in place, a turn
    // that swings the duct is refused.
    network::grille(id(feed), middle + AcGeVector3d(0, 0, 62.5));
    EXPECT_EQ(tryMove(moveOnto(outlet, wcs("Direction", {0, -1, 0}))).code, -1048);
}

TEST_F(MoveRequest, ANewCollarTakesTheEndOfTheDuctAlong) {
    const Handle outlet = create(terminal(125, high(5000, 0), {1, 0, 0}));
    const Handle feed = create(duct(spiro(125), at(high(0, 0)), to(outlet)));
    const AcDbObjectId grille = network::grille(id(feed), high(1000, 62.5));

    write(outlet, "/part/collarlength", "120");
    write(grille.handle().ascii(), "/part/collarlength", "120");

    // The port of the outlet is 250 behind x = 5000, and the collar takes another 120, which
    // leaves 4630 for the end of the duct.
    EXPECT_THAT(id(feed), RunsBetween(high(0, 0), high(4630, 0)));
    // The collar of the grille does not shift the place where it meets the wall of the duct.
    EXPECT_THAT(network::portOf(grille), IsAt(1000, 62.5, 2500));
    const auto before = network::filedParts();
    // A collar of 5000 is longer than the whole duct, which could not be shortened that far.
    EXPECT_EQ(tryWrite(outlet, "/part/collarlength", "5000").code, -1048);
    EXPECT_TRUE(network::filedParts() == before);
    run("LAYER New Fixed LOck Fixed \"\"");
    openForWrite<AcDbEntity>(id(feed))->setLayer("Fixed");
    // The layer of the duct has been changed since the last snapshot, so a new one is needed for
    // the comparison. A longer collar would have to shorten the duct, which its locked layer
    // forbids.
    const auto locked = network::filedParts();
    EXPECT_EQ(tryWrite(outlet, "/part/collarlength", "200").code, -1048);
    EXPECT_TRUE(network::filedParts() == locked);
}

TEST_F(MoveRequest, ATurnedPartTakesItsPackageAlong) {
    const Handle main = create(terminal(125, {0, 0, 0}, {1, 0, 0}));
    const Handle member = create(terminal(125, {1000, 0, 0}, {1, 0, 0}));
    openForWrite<ZIRNPathwayObject>(id(main))->setPackageParts({id(member)});
    // The member is not in the part list and has no duct to main. This setting alone makes it go
    // along, and it turns about the same origin as main does.
    openForWrite<ZIRNPathwayObject>(id(main))->setPackageBehaviour(PackageBehaviour::kMoveAll);

    EXPECT_EQ(tryMove(moveOnto(main, wcs("Direction", {0, 1, 0}))).code, 0);

    EXPECT_THAT(openForRead<ZIRNPart>(id(member))->position(), IsAt(0, 1000, 0));
}

TEST_F(MoveRequest, ATurnedPartDoesNotTakeTheWrongEndOfItsDuct) {
    const Handle main = straightDuct(high(0, 0), high(6000, 0));
    const Handle outlet = create(terminal(125, high(3000, -1500), {0, -1, 0}));
    create(duct(spiro(125), on(main, high(3000, 0)), to(outlet)));
    const Handle lone = create(duct(spiro(125), at({0, 0, 0}), at({3000, 0, 0})));
    const auto before = network::filedParts();

    // In both requests the duct would still lie on its old line but run the wrong way. The outlet
    // would go to the other side of main, from y = -1500 to 1500. The end of lone would go from x
    // = 3000 to -5000 by a half turn about x = -1000, past the start at 0.
    const Xml requests[] = {
        element("MovePart", element("PartList", outlet) +
                                element("FromPosition", wcs("Position", high(3000, -1500)) +
                                                            wcs("Direction", {0, -1, 0})) +
                                element("ToPosition", wcs("Position", high(3000, 1500)) +
                                                          wcs("Direction", {0, 1, 0}))),
        element("MovePart",
                element("PartList", endOf(lone)) + wcs("FromPosition/Position", {-1000, 0, 0}) +
                    element("ToPosition",
                            wcs("Position", {-1000, 0, 0}) + wcs("Direction", {-1, 0, 0}))),
    };
    for (const Xml& request : requests) {
        EXPECT_EQ(tryMove(request).code, -1048) << request;
        EXPECT_TRUE(network::filedParts() == before);
    }
}

TEST_F(MoveRequest, WhatABlockIsMadeOfIsOutOfReach) {
    const Handle lone = straightDuct(high(0, 0), high(3000, 0));
    run("BLOCK Floor 0,0,0 H " + lone + " H " + endOf(lone) + R"( "" Replace)");
    // Replace has put a block reference in the place of the duct and its end. It is the newest
    // entity and therefore the last one in model space.
    const AcDbObjectPointer<AcDbBlockTableRecord> block{
        openForRead<AcDbBlockReference>(modelSpaceEntities().last())->blockTableRecord()};
    const AcDbObjectIdArray members = block->memberIds();
    std::string handles;
    for (const AcDbObjectId each : members) {
        handles += each.handle().ascii() + ' ';
    }
    const Handle member = members.first().handle().ascii();
    // Opens the member anew with each call, so that the comparison at the end sees its present
    // state.
    const auto fields = [&] { return filedFields(*openForRead(id(member))); };
    const std::string before = fields();

    // Erase and move pass over parts inside a block definition as they do over unknown handles:
    // they answer 0 and change nothing.
    EXPECT_EQ(tryErase(erasure(handles)).code, 0);
    EXPECT_EQ(tryMove(translation(handles, {0, 0, 100})).code, 0);
    // Connecting to such a duct does report an error, since the new part is then left without its
    // neighbour.
    EXPECT_EQ(
        tryCreate(duct(spiro(125), on(member, high(1500, 0)), at(high(1500, 2000)))).lastError,
        9999);
    EXPECT_EQ(tryCreate(damper(250, high(1500, 0), member)).lastError, -1004);

    EXPECT_EQ(fields(), before);
}

TEST_F(MoveRequest, AGrilleFollowsItsDuct) {
    const Handle lone = straightDuct(high(0, 0), high(0, 3000));
    const AcDbObjectId grille = network::grille(id(lone), high(125, 1000));
    const AcGePoint3d before = openForRead<ZIRNPart>(grille)->position();

    EXPECT_EQ(tryMove(translation(lone, {1000, 500, 0})).code, 0);

    EXPECT_EQ(openForRead<ZIRNPart>(grille)->position(), before + AcGeVector3d(1000, 500, 0));
}

Xml all(const Xml& filter, const Xml& more = {}) {
    // What is passed as more stands beside the filter and not inside it, as StartIndex and the
    // switches for layers do.
    return element("SelectPart", element("Method", "all") + element("Filter", filter) + more);
}

Xml picked(const std::string& method, const std::string& points) {
    return element("SelectPart", element("Method", "SSGET") + element("SSGetMethod", method) +
                                     element("Points", points));
}

TEST_F(Selection, ByClassAndAttributesInDrawingOrder) {
    create(duct(spiro(125, 2), at({0, 0, 0}), at({1000, 0, 0})));
    run("LINE 0,0 100,100 \"\"");
    const Xml supply = element("Class", "zirnpathwayobject") + element("Part/System/ID", "1");

    const std::vector<Handle> found = select(all(supply));

    // Seven runs, five fittings, two terminals and the damper make 15. The line and the duct of
    // system 2 with its two ends are left out.
    ASSERT_THAT(found, SizeIs(15));
    // Handles are hexadecimal and have to be compared as numbers. As text, 9F would come after
    // 100.
    EXPECT_TRUE(std::ranges::is_sorted(
        found, {}, [](const Handle& handle) { return std::stoi(handle, nullptr, 16); }));
    // StartIndex counts from 0, so 13 leaves the last two of the 15.
    EXPECT_THAT(select(all(supply, element("StartIndex", "13"))),
                ElementsAre(found[13], found[14]));
    // 69 is the code of 'E', the elbows at the start of main and at the end of reduced.
    EXPECT_THAT(select(all(element("Part/Type/ID", "69"))),
                ElementsAre(read(main, "/part/connection[0]/connectedto"), endOf(reduced)));
    EXPECT_THAT(select(all(element("Part/System/Name", "EXTRACT AIR"))), SizeIs(3));
    EXPECT_THAT(select(all(element("Class", "ZIRNPathwayDevice"))),
                ElementsAre(farTerminal, nearTerminal));
    EXPECT_THAT(select(all(element("Part/Serie/ID", "AT1"))),
                ElementsAre(farTerminal, nearTerminal));
    // The line drawn above is not found by its class, yet the empty filter below counts it along
    // with everything else.
    EXPECT_THAT(select(all(element("Class", "AcDbLine"))), IsEmpty());
    EXPECT_THAT(select(all("")), SizeIs(modelSpaceEntities().length()));
}

TEST_F(Selection, ANumberJustBelowZeroReadsLikeZero) {
    constexpr double kLeftByAMove = -4e-13;
    const Handle moved = network::terminal({0, kLeftByAMove, 0}).handle().ascii();

    // Printed with six places, the number would become -0.000000. The filter below finds the part
    // by the text of its position, so the sign has to go.
    EXPECT_EQ(api::realText(kLeftByAMove), u"0.000000");
    EXPECT_EQ(read(moved, "/part/position/wcs"), "0.000000 0.000000 0.000000");
    EXPECT_THAT(select(all(element("Part/Position/WCS", "0.000000 0.000000 0.000000"))),
                ElementsAre(moved));
}

TEST_F(Selection, ByPlace) {
    // The fence along y = 3000 crosses the branch, which runs from y = 3825 to 1750 at x = 2000.
    EXPECT_THAT(select(picked("F", "1000 3000 3000 3000")), ElementsAre(branch));
    // A window takes what lies wholly inside, here the terminal. The branch reaches in just from y
    // = 2000 to 1750, so it is found by the crossing window that follows.
    EXPECT_THAT(select(picked("w", "1500 1000 2500 2000")), ElementsAre(nearTerminal));
    EXPECT_THAT(select(picked("C", "1500 1000 2500 2000")), ElementsAre(nearTerminal, branch));
    EXPECT_THAT(select(picked("WP", "1000 1000  3000 1000\n2000 3000")), ElementsAre(nearTerminal));
    EXPECT_THAT(select(picked("CP", "3000 6000 4000 6000 4000 7000")), IsEmpty());
}

TEST_F(Selection, ByTheStateOfLayers) {
    run("LAYER New Dark,Cold OFF Dark Freeze Cold \"\"");
    openForWrite<AcDbEntity>(id(farTerminal))->setLayer("Dark");
    openForWrite<AcDbEntity>(id(nearTerminal))->setLayer("Cold");
    const Xml devices = element("Class", "ZIRNPathwayDevice");

    // Each switch covers one state: the terminal on the frozen layer is not hidden in this sense,
    // and the one on the layer that is off is not frozen.
    EXPECT_THAT(select(all(devices + element("SkipHidden", "True"))), ElementsAre(nearTerminal));
    EXPECT_THAT(select(all(devices + element("SkipFrozen", "true"))), ElementsAre(farTerminal));
}

TEST_F(Selection, ElectricalClassesAreFoundWhileTheirModuleAnswers) {
    const Xml electrical = all(element("Class", "CQeEntity"));
    EXPECT_THAT(select(electrical), IsEmpty());

    run("ZIRNLOADE");
    // The module has to be loaded by the command before it can be looked up. Its functions are
    // then found by name, and decltype gives them the types from the header.
    const HMODULE module = win::moduleByName("ROD16.UDE");
    AcDbObjectId box;
    win::findExport<decltype(qme_add_box)>(module, "qme_add_box")(drawing(), QmeType::kDevice,
                                                                  AcGeBoundBlock3d(), box);
    EXPECT_THAT(select(electrical), ElementsAre(box.handle().ascii()));
    EXPECT_THAT(select(all(element("Class", "cqedeviceentity"))), SizeIs(1));
    EXPECT_THAT(select(all(element("Class", "CQeCableEntity"))), IsEmpty());

    // The box is still in the drawing, but with version 0 the module no longer answers for its
    // classes. The search then finds nothing, while that for other parts goes on working.
    win::findExport<decltype(qme_set_interface_version)>(module, "qme_set_interface_version")(0);
    EXPECT_THAT(select(electrical), IsEmpty());
    EXPECT_THAT(select(all(element("Part/Type/ID", "69"))), SizeIs(2));
}

TEST_F(Selection, AMalformedRequestAnswersNothing) {
    // Points are pairs of numbers, so three values are refused, and so is nan. A polygon needs at
    // least three points: five values leave one incomplete, and four make just two points.
    const std::pair<Xml, int> cases[] = {
        {all(element("Part/Nonsense", "1")), -1003},
        {"<SelectPart/>", -1031},
        {picked("X", ""), -1032},
        {picked("C", "0 0 1"), -1033},
        {picked("W", "0 0 1 nan"), -1033},
        {picked("CP", "0 0 1 0 1"), -1035},
        {picked("CP", "0 0 1 0"), -1035},
    };
    for (const auto& [xml, code] : cases) {
        EXPECT_EQ(trySelect(xml).code, code) << xml;
    }
}

}  // namespace
