// What hangs on the parts follows them; rotations, mirrors and packages.

#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "editing/repair/move_information.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/support/product/network_office.h"
#include "tests/support/product/requests.h"

using namespace network;

namespace {

using Attachments = MoveFixture;

// The duct grows from 2000 to 3000 at its far end. The grille is seated by its distance from the
// end that stays and remains at 500, while the dimension line keeps its share of the length: a
// quarter of 2000 becomes a quarter of 3000, so 750.
TEST_F(Attachments, StretchLeavesTheGrilleAndSpreadsTheDimensionLine) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    cap(duct, {0, 0, 0});
    cap(duct, {2000, 0, 0});
    const AcDbObjectId outlet = grille(duct, {500, 125, 0});
    const AcDbObjectId line = labelOn(duct, {500, 0, 0});
    const AcDbObjectId outletLabel = labelOn(outlet, {500, 125, 0});

    stretch("1800,-200 2200,200", "1000,0,0");

    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {3000, 0, 0}));
    EXPECT_THAT(portOf(outlet), IsAt(500, 125, 0));
    EXPECT_THAT(attachPoint(line, duct), IsAt(750, 0, 0));

    // 500 + 5000 would lie far beyond the duct, so the grille stops at the end of its run, at
    // 3000, and its label with it.
    move({outlet}, "5000,0,0");

    EXPECT_THAT(portOf(outlet), IsAt(3000, 125, 0));
    EXPECT_THAT(attachPoint(outletLabel, outlet), IsAt(3000, 125, 0));
}

TEST_F(Attachments, GrilleAndAccessoryKeepTheirDistanceFromTheEndThatStays) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {3000, 0, 0}, spiro(160));
    const AcDbObjectId outlet = terminalOn(duct, {3000, 0, 0});
    const AcDbObjectId sleeve = accessory(duct, {500, 0, 0});
    const AcDbObjectId mounted = grille(duct, {700, 80, 0});

    // The terminal drags the far end to 4000, then 5000, then 4999.6. The offsets add up without
    // an undo, so a seat recomputed with even a small error in one pass would show in a later one.
    for (const char* offset : {"1000,0,0", "1000,0,0", "-0.4,0,0"}) {
        move({outlet}, offset);
        EXPECT_THAT(placeOf(sleeve), IsAt(500, 0, 0)) << offset;
        EXPECT_THAT(portOf(mounted), IsAt(700, 80, 0)) << offset;
    }
}

// A grille on the end itself is the borderline case of staying on the duct. When the start moves
// to 81.7 it must not shift, though its distance from the start changes; when the end draws back
// by 0.4 it has to follow, as 2000 would then lie off the run.
TEST_F(Attachments, GrilleAtTheVeryEndStaysThere) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId outlet = grille(duct, {2000, 125, 0});

    stretch("-200,-200 200,200", "81.7,0,0");
    EXPECT_THAT(duct, RunsBetween({81.7, 0, 0}, {2000, 0, 0}));
    EXPECT_THAT(portOf(outlet), IsAt(2000, 125, 0));

    stretch("1900,-100 2200,100", "-0.4,0,0");
    EXPECT_THAT(duct, RunsBetween({81.7, 0, 0}, {1999.6, 0, 0}));
    EXPECT_THAT(portOf(outlet), IsAt(1999.6, 125, 0));
}

// The offset cancels the y of the port, which puts the grille on the axis as an object snap would.
// Only the 100 along the duct may remain of it: the port returns to the same side, and in the last
// case also keeps its height of 40 off the centre.
TEST_F(Attachments, GrilleThatSnapsToTheAxisGoesBackToItsWall) {
    const std::pair<RunKind, AcGePoint3d> cases[] = {
        {spiro(250), {1000, 125, 0}},
        {rectangular(400, 200), {1000, 200, 0}},
        {rectangular(400, 200), {1000, -200, 40}},
    };
    for (const auto& [kind, port] : cases) {
        const AcDbObjectId outlet = grille(network::run({0, 0, 0}, {2000, 0, 0}, kind), port);
        move({outlet}, "100," + std::to_string(-port.y));
        EXPECT_THAT(portOf(outlet), IsAt(port.x + 100, port.y, port.z));
    }
}

// The window holds both the start of the duct and the grille, so the grille takes the full offset:
// 300 - 1000 = -700. Had it been outside the window, it would have kept its place.
TEST_F(Attachments, GrilleInsideTheWindowGoesWithTheStretchedEnd) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId outlet = grille(duct, {300, 125, 0});

    stretch("-200,-800 800,800", "-1000,0,0");

    EXPECT_THAT(portOf(outlet), IsAt(-700, 125, 0));
}

// The stretch would bring the corner from x 2000 to 1500, right onto the grille, and the bend
// needs some length of the run before that. No seat is left, so the whole stretch is refused
// instead of moving the grille elsewhere.
TEST_F(Attachments, GrilleThatWouldLeaveItsDuctTakesBackEveryRepair) {
    const Route turns = route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}, {0, 2000, 0}});
    cap(turns.runs[0], {0, 0, 0});
    cap(turns.runs[2], {0, 2000, 0});
    grille(turns.runs[0], {1500, 125, 0});

    EXPECT_THAT(refused([] { stretch("1700,-300 2300,300", "-500,0,0"); }),
                because(TextId::kGrilleLeavesRun));
}

// Each leader end follows its own duct. The text belongs to both ducts, so moving one of them
// leaves it where it was, 500 below the point given to dimLine.
TEST_F(Attachments, DimensionLineOfTwoDuctsKeepsItsPlaceOnTheMovedOne) {
    const AcDbObjectId near = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId far = network::run({0, 1000, 0}, {2000, 1000, 0});
    const AcDbObjectId line = dimLine({{near, {500, 0, 0}}, {far, {500, 1000, 0}}}, {500, 0, 0});

    move({far}, "100,200,0");

    EXPECT_THAT(attachPoint(line, far), IsAt(600, 1200, 0));
    EXPECT_THAT(attachPoint(line, near), IsAt(500, 0, 0));
    EXPECT_THAT(openForRead<ZIRNDimLine>(line)->position(), IsAt(500, -500, 0));
}

// Of the offset only the sideways part reaches the grille: 125 + 1239 = 1364, while x stays 600 in
// spite of the -1368 along the duct. The label has to follow where the grille ended up, not the
// offset that was typed.
TEST_F(Attachments, LabelGoesWhereverItsGrilleHasGone) {
    const Tee branched =
        tee(network::run({0, 0, 0}, {3000, 0, 0}), {1500, 0, 0}, {1500, -1500, 0}, spiro(160));
    const AcDbObjectId outlet = grille(branched.before, {600, 125, 0});
    const AcDbObjectId text = labelOn(outlet, {600, 125, 0});

    move({branched.before}, "-1368,1239,0");

    EXPECT_THAT(portOf(outlet), IsAt(600, 1364, 0));
    EXPECT_THAT(attachPoint(text, outlet), IsAt(600, 1364, 0));
}

/// Where a grille or a sleeve gets another seat without having been moved.
struct Reseating {
    // Goes into the trace of a failing case, together with the kind of part.
    const char* reason;
    // Changes the network around the part; it receives the ducts and the id of the grille or
    // sleeve under test, and uses whichever of the two it needs.
    std::function<void(const network::Route&, AcDbObjectId)> edit;
    bool isGrille;
    // Where the part sits on the first run, as x, before the edit.
    double along;
    // The displacement expected of the part, and equally of the leader ends that start on it.
    AcGeVector3d way;
};

// None of these edits moves the part directly; each takes away its seat. A wider duct pushes the
// grille out by 75, from 125 to 200. A branch of 160 at 3000 needs 80 to either side, and the part
// at 3050 ends at 3130. A damper at the same spot sends it to 3100, and a collar of 120 moves the
// port that far from the wall.
TEST_F(Attachments, LabelGoesWithAGrilleOrSleeveThatMakesRoom) {
    const auto itself = [](const Route& ducts, AcDbObjectId) { enlarge(ducts.runs[0]); };
    // Enlarging the second run makes the bend between the two runs larger, which shortens the
    // first run from its far end. That is why these cases place the part at 7700, close to the
    // corner at 8000.
    const auto neighbour = [](const Route& ducts, AcDbObjectId) { enlarge(ducts.runs[1]); };
    const auto branch = [](const Route& ducts, AcDbObjectId) {
        const request::Handle main(ducts.runs[0].handle().ascii());
        request::create(request::duct(request::spiro(160), request::on(main, {3000, 0, 0}),
                                      request::at({3000, 2000, 0})));
    };
    const auto damper = [](const Route& ducts, AcDbObjectId) {
        request::create(request::damper(250, {3000, 0, 0}, ducts.runs[0].handle().ascii()));
    };
    const auto collar = [](const Route&, AcDbObjectId outlet) {
        request::write(outlet.handle().ascii(), "/part/collarlength", "120");
    };
    const Reseating cases[] = {
        {"another size", itself, true, 3050, {0, 75, 0}},
        {"a larger bend", neighbour, true, 7700, {-250, 0, 0}},
        {"a larger bend", neighbour, false, 7700, {-250, 0, 0}},
        {"a branch", branch, true, 3050, {80, 0, 0}},
        {"a branch", branch, false, 3050, {80, 0, 0}},
        {"a damper", damper, false, 3050, {50, 0, 0}},
        {"a collar", collar, true, 3050, {0, 120, 0}},
    };
    for (const auto& [reason, edit, isGrille, along, way] : cases) {
        SCOPED_TRACE(std::string(reason) + (isGrille ? " and a grille" : " and a sleeve"));
        const Route ducts = route({{0, 0, 0}, {8000, 0, 0}, {8000, 4000, 0}});
        const AcDbObjectId end = cap(ducts.runs[0], {0, 0, 0});
        cap(ducts.runs[1], {8000, 4000, 0});
        const AcDbObjectId part = isGrille ? grille(ducts.runs[0], {along, 125, 0})
                                           : accessory(ducts.runs[0], {along, 0, 0});
        // Taken before the edit, since everything below is compared as a difference from it.
        const AcGePoint3d place = placeOf(part);
        // Both labels have their text 500 below the point they are created at.
        const AcGePoint3d text = place + AcGeVector3d(0, -500, 0);
        const AcDbObjectId own = labelOn(part, place);
        // This line also measures the cap at the start, which does not move. Its leader end must
        // follow the part, but its text must stay, whereas the text of a label with a single
        // object goes along.
        const AcDbObjectId shared = dimLine({{part, place}, {end, {0, 0, 0}}}, place);

        edit(ducts, part);

        EXPECT_THAT(placeOf(part) - place, IsAt(way.x, way.y, way.z));
        EXPECT_THAT(attachPoint(own, part) - place, IsAt(way.x, way.y, way.z));
        EXPECT_THAT(attachPoint(shared, part) - place, IsAt(way.x, way.y, way.z));
        EXPECT_THAT(openForRead<ZIRNDimLine>(own)->position() - text, IsAt(way.x, way.y, way.z));
        EXPECT_THAT(openForRead<ZIRNDimLine>(shared)->position(), IsAt(text.x, text.y, text.z));
        // The next case builds its route at the same coordinates, so the drawing has to be empty
        // again.
        run("ERASE ALL \"\"");
    }
}

// The wider duct needs the grille to move, and the grille needs its label to move. As the label is
// locked, the change of size fails as a whole, and comparing all filed entities shows that neither
// duct nor grille was left half changed.
TEST_F(Attachments, LockedLabelOfAGrilleThatMustMakeRoomRefuses) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {4000, 0, 0});
    const AcDbObjectId outlet = grille(duct, {1050, 125, 0});
    lock(labelOn(outlet, {1050, 125, 0}));
    const Bytes before = filedEntities();

    enlarge(duct);

    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("Failed to change the duct size")));
    EXPECT_TRUE(filedEntities() == before);
}

// Only the duct before the damper is selected. The damper is carried along by it, and the label
// must notice a move that reached its object indirectly.
TEST_F(Attachments, LabelGoesWithADamperThatItsDuctTakesAlong) {
    const network::Line line = damperLine();
    const AcDbObjectId text = labelOn(line.component, {1000, 0, 0});

    move({line.before}, "0,4,0");

    EXPECT_THAT(placeOf(line.component), IsAt(1000, 4, 0));
    EXPECT_THAT(attachPoint(text, line.component), IsAt(1000, 4, 0));
}

// The label is moved by the command and would also follow its duct. It must end at 100, not at
// 200.
TEST_F(Attachments, LabelThatWasSelectedTooMovesOnce) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId line = labelOn(duct, {500, 0, 0});

    move({duct, line}, "0,100,0");

    EXPECT_THAT(attachPoint(line, duct), IsAt(500, 100, 0));
}

// The far end swings by 60 over a length of 4000. At x 1000, a quarter of the way, that makes 15,
// so the marked spot goes from y 125 to 140.
TEST_F(Attachments, LabelGoesWithTheSpotThatItMarksWhenItsDuctSwingsALittle) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {4000, 0, 0});
    const AcDbObjectId text = labelOn(duct, {1000, 125, 0});

    stretch("3900,-100 4100,100", "0,60,0");

    EXPECT_THAT(duct, RunsBetween({0, 0, 0}, {4000, 60, 0}));
    EXPECT_THAT(attachPoint(text, duct), IsAt(1000, 140, 0));
}

// A sideways move cannot take a damper, grille or sleeve off its duct, so the part ends where it
// began although the text was selected with it. Repeating the move three times would let a leader
// drift away if it took over even a part of the offset.
TEST_F(Attachments, LeaderEndsOnItsPartWhereverTheTextIsMoved) {
    const network::Line line = damperLine();
    const AcDbObjectId outlet = grille(line.before, {500, 125, 0});
    const AcDbObjectId sleeve = accessory(line.after, {1500, 0, 0});
    for (const AcDbObjectId part : {line.component, outlet, sleeve}) {
        const AcGePoint3d place = placeOf(part);
        const AcDbObjectId text = labelOn(part, place);
        for (int time = 0; time < 3; ++time) {
            move({part, text}, "0,300,0");
        }
        EXPECT_THAT(placeOf(part), IsAt(place.x, place.y, place.z));
        EXPECT_THAT(attachPoint(text, part), IsAt(place.x, place.y, place.z));
    }
}

// The damper sits at 1000 and the duct before it ends at 900. A start picked at 1500 is therefore
// pulled back to 900 and keeps its 30 beside the axis; one at 600 is on the duct already and is
// left alone.
TEST_F(Attachments, LeaderThatIsToStartBeyondACutStartsAtIt) {
    const network::Line line = damperLine();

    EXPECT_THAT(attachPoint(labelOn(line.before, {1500, 30, 0}), line.before), IsAt(900, 30, 0));
    EXPECT_THAT(attachPoint(labelOn(line.before, {600, 30, 0}), line.before), IsAt(600, 30, 0));
}

TEST_F(Attachments, LeaderOfALabelThatMovesAloneStaysOnWhatItMeasures) {
    const network::Line line = damperLine();
    run("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6");
    const AcDbObjectId opening = modelSpaceEntities().last();
    // On a duct the leader slides along with the text, but no further than the cut: 500 + 300 =
    // 800, while 800 + 300 stops at 900. On a damper or a void there is nothing to slide along, so
    // the start stays. The offset of 700 across the duct is ignored.
    const std::tuple<AcDbObjectId, AcGePoint3d, AcGePoint3d> cases[] = {
        {line.before, {500, 0, 0}, {800, 0, 0}},
        {line.before, {800, 125, 0}, {900, 125, 0}},
        {line.component, {1000, 0, 0}, {1000, 0, 0}},
        {opening, {0, 0, 1000}, {0, 0, 1000}},
    };
    for (const auto& [measured, start, moved] : cases) {
        const AcDbObjectId text = labelOn(measured, start);
        move({text}, "300,700,0");
        EXPECT_THAT(attachPoint(text, measured), IsAt(moved.x, moved.y, moved.z));
        // The text itself takes the whole offset. It began 500 below the start, so it ends at -500
        // + 700 = 200 above it.
        EXPECT_THAT(openForRead<ZIRNDimLine>(text)->position(),
                    IsAt(start.x + 300, start.y + 200, start.z));
    }

    // Void and label are selected together, once in either order. Two moves of 300 must give 600
    // whichever object the command treats first; moving the label twice would give more.
    const AcDbObjectId text = labelOn(opening, {0, 0, 1000});
    move({opening, text}, "0,300,0");
    move({text, opening}, "0,300,0");
    EXPECT_THAT(attachPoint(text, opening), IsAt(0, 600, 1000));
}

// The window reaches from y -700 to -120. It holds the text at y -500 but not the centre of the
// fitting at y 0, so the command edits the text while the fitting is moved only by the repair. The
// leader must still follow the fitting to 1700.
TEST_F(Attachments, LeaderFollowsWhatThePassMovesAlsoWhenItsTextWasEdited) {
    const Tee branched =
        tee(network::run({0, 0, 0}, {3000, 0, 0}), {1500, 0, 0}, {1500, -1200, 0}, spiro(160));
    const AcDbObjectId text = labelOn(branched.fitting, {1500, 0, 0});

    stretch("1200,-120 2000,-700", "200,0,0");

    EXPECT_THAT(placeOf(branched.fitting), IsAt(1700, 0, 0));
    EXPECT_THAT(attachPoint(text, branched.fitting), IsAt(1700, 0, 0));
}

// A sleeve goes wherever its duct goes, but its own moves count only along the axis: 5000 stops at
// the end of the duct, at 2000, and of "-300,400" only the -300 is kept. Once the host is erased
// there is no axis to hold it to, and the move is refused.
TEST_F(Attachments, AccessoryGoesWithItsHostAndDoesNotLeaveIt) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId sleeve = accessory(duct, {500, 0, 0});
    const AcDbObjectId line = labelOn(sleeve, {500, 0, 0});

    move({duct}, "0,100,50");
    EXPECT_THAT(placeOf(sleeve), IsAt(500, 100, 50));
    EXPECT_THAT(attachPoint(line, sleeve), IsAt(500, 100, 50));

    move({sleeve}, "5000,0,0");
    EXPECT_THAT(placeOf(sleeve), IsAt(2000, 100, 50));

    move({sleeve}, "-300,400,0");
    EXPECT_THAT(placeOf(sleeve), IsAt(1700, 100, 50));
    EXPECT_THAT(attachPoint(line, sleeve), IsAt(1700, 100, 50));

    openForWrite(duct)->erase();
    EXPECT_THAT(refusedMove({sleeve}, "10,0,0"), because(TextId::kCannotOpenAccessoryHost));
    EXPECT_THAT(takeBoxes(), testing::Contains(HasSubstr("carries an accessory")));
}

TEST_F(Attachments, AccessoryOfAFittingGoesWithIt) {
    const Corner corner;
    const AcDbObjectId sleeve = accessory(corner.bend, {2000, 0, 0});

    move({corner.a}, "0,100,50");
    EXPECT_THAT(placeOf(sleeve), IsAt(2000, 100, 50));

    // A bend offers no length to slide along, so the sleeve goes back to its centre, compared here
    // without a tolerance of its own.
    move({sleeve}, "700,0,0");
    AcGePoint3d centre;
    openForRead<ZIRNPathwayObject>(corner.bend)->getCenterPoint(centre);
    EXPECT_EQ(placeOf(sleeve), centre);
}

// The move of the duct is refused and it keeps its ends, but the void is no part of the network
// and keeps its 1700. Its label must stay with the void and not be restored along with the duct.
TEST_F(Attachments, VoidAndItsLabelStayMovedAfterARefusal) {
    const Corner corner;
    run("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6");
    const AcDbObjectId opening = modelSpaceEntities().last();
    const AcDbObjectId line = labelOn(opening, {0, 0, 1000});

    move({corner.a, opening}, "0,1700,0");

    EXPECT_THAT(corner.a, RunsBetween({0, 0, 0}, {1750, 0, 0}));
    EXPECT_THAT(openForRead<ZIRNVoidProvision>(opening)->position(), IsAt(0, 1700, 1000));
    EXPECT_THAT(attachPoint(line, opening), IsAt(0, 1700, 1000));
}

/// One label for a damper, a grille, a sleeve, a terminal and a void.
class SharedLabel : public MoveFixture {
protected:
    // The id is read straight after the command, as the void is the last entity in model space
    // only until something else is added.
    static AcDbObjectId opening() {
        run("ZIRNADDVOID ROund 0,-3000,0 0,0,1 300 200 6");
        return modelSpaceEntities().last();
    }
    // Goes through the pose, which parts and voids both have, so that one function serves all five
    // objects.
    static AcGePoint3d poseOf(AcDbObjectId id) {
        const auto object = openForRead<AcDbObject>(id);
        return ProductEntity::of(object.get())->pose().firstPoint;
    }
    AcDbObjectId makeText() const {
        std::vector<DimAttachment> attachments;
        for (const AcDbObjectId id : measured) {
            attachments.push_back({id, poseOf(id)});
        }
        return dimLine(attachments, {500, 0, 0});
    }

    /// By how far the text has moved, while the leader starts on each object.
    AcGeVector3d textMove() const {
        for (const AcDbObjectId id : measured) {
            const AcGePoint3d place = poseOf(id);
            EXPECT_THAT(attachPoint(text, id), IsAt(place.x, place.y, place.z));
        }
        return openForRead<ZIRNDimLine>(text)->position() - AcGePoint3d(500, -500, 0);
    }

    // The order of these three members matters: the parts are placed on the ducts of the line, and
    // the text is attached to the finished list. Members are initialised in the order of their
    // declaration.
    network::Line line = damperLine();
    Ids measured{line.component, grille(line.before, {500, 125, 0}),
                 accessory(line.after, {1500, 0, 0}), terminal({0, 3000, 0}), opening()};
    AcDbObjectId text = makeText();
};

TEST_F(SharedLabel, StartsOnEachObjectWhereverThatIsMoved) {
    const Bytes before = filedEntities();
    std::vector<Ids> selections{measured};
    for (const AcDbObjectId id : measured) {
        selections.push_back({id});
    }
    // Copied, since the text is appended for the second half. First the objects move without the
    // text, which stays because it belongs to several objects; then it is selected too and must
    // move by 150 exactly once.
    for (Ids selected : selections) {
        const AcGePoint3d place = poseOf(selected[0]);
        move(selected, "150,0,0");
        EXPECT_THAT(poseOf(selected[0]), IsAt(place.x + 150, place.y, place.z));
        EXPECT_THAT(textMove(), IsAt(0, 0, 0));
        run("U");
        // One undo has to bring back the leaders as well as the parts, or the next selection would
        // start from a changed drawing.
        EXPECT_TRUE(filedEntities() == before);

        selected.push_back(text);
        move(selected, "150,0,0");
        EXPECT_THAT(textMove(), IsAt(150, 0, 0));
        run("U");
    }

    // The window encloses nothing but the terminal at 0,3000.
    stretch("-100,2900 100,3100", "150,0,0");
    EXPECT_THAT(poseOf(measured[3]), IsAt(150, 3000, 0));
    EXPECT_THAT(textMove(), IsAt(0, 0, 0));
}

// The duct cannot make this move, so the void is the only object that gets its 70. The text stays
// even when it was selected. Nothing is undone between the passes, which is why the place is read
// anew: the void goes from -3000 to -2930 and then to -2860.
TEST_F(SharedLabel, StartsOnAVoidThatARefusedMoveLeavesMoved) {
    for (const Ids& withVoid : {Ids{measured[4]}, Ids{measured[4], text}}) {
        Ids selected = withVoid;
        selected.push_back(line.before);
        const AcGePoint3d place = poseOf(measured[4]);
        move(selected, "0,70,0");
        EXPECT_THAT(poseOf(measured[4]), IsAt(place.x, place.y + 70, place.z));
        EXPECT_THAT(textMove(), IsAt(0, 0, 0));
    }
}

// A quarter turn takes x,y to -y,x, so the marked spot 300,125 becomes -125,300. The text of the
// single label is carried along without being turned: it is still 500 below its spot, at -200. The
// shared text does not move at all.
TEST_F(SharedLabel, GoesAlongWhenAllIsTurnedWithoutIt) {
    const AcDbObjectId own = labelOn(line.before, {300, 125, 0});
    Ids selected = partsOfClass(ZIRNPathwayObject::desc());
    selected.insert(selected.end(), measured.begin(), measured.end());

    run("ROTATE" + selection(selected) + "0,0 90");

    EXPECT_THAT(poseOf(line.component), IsAt(0, 1000, 0));
    EXPECT_THAT(textMove(), IsAt(0, 0, 0));
    EXPECT_THAT(attachPoint(own, line.before), IsAt(-125, 300, 0));
    EXPECT_THAT(openForRead<ZIRNDimLine>(own)->position(), IsAt(-125, -200, 0));
}

using Turn = MoveFixture;

TEST_F(Turn, WholeNetworkRotatesAndPartOfOneDoesNot) {
    const Corner corner;

    EXPECT_THAT(refused([&] { run("ROTATE" + selection({corner.a}) + "0,0 90"); }),
                because(TextId::kNetworkTurnsAsAWhole));
    run("ROTATE" + selection(corner.all()) + "0,0 90");

    EXPECT_THAT(placeOf(corner.bend), IsAt(0, 2000, 0));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

// The grille is not selected at first, and the turn is refused instead of taking it along. With
// the grille in the selection its port goes from 500,125 to -125,500.
TEST_F(Turn, NetworkDoesNotRotateAwayFromItsGrille) {
    const Corner corner;
    Ids ids = corner.all();
    const AcDbObjectId outlet = network::grille(corner.a, {500, 125, 0});

    refused([&] { run("ROTATE" + selection(ids) + "0,0 90"); });

    ids.push_back(outlet);
    run("ROTATE" + selection(ids) + "0,0 90");
    EXPECT_THAT(network::portOf(outlet), IsAt(-125, 500, 0));
}

// The network does not turn without its sleeve. The sleeve alone does not leave the duct either:
// turning it by 45 degrees about 500,-200 would put it at about 358.6,58.6, and it is set back on
// the axis at x 358.6.
TEST_F(Turn, AccessoryAndNetworkDoNotRotateWithoutEachOther) {
    const Corner corner;
    const AcDbObjectId sleeve = accessory(corner.a, {500, 0, 0});
    const AcDbObjectId text = labelOn(sleeve, {500, 0, 0});

    refused([&] { run("ROTATE" + selection(corner.all()) + "0,0 90"); });
    run("ROTATE" + selection({sleeve}) + "500,-200 45");

    const AcGePoint3d place = placeOf(sleeve);
    EXPECT_THAT(place, IsAt(500 - 200 * std::sqrt(0.5), 0, 0));
    EXPECT_THAT(attachPoint(text, sleeve), IsAt(place.x, 0, 0));
}

// Turning about 10,0 would take the damper off its vertical duct; turning about 0,0 leaves its
// centre in place and only changes where it points. The leader keeps its spot at 125,0 and does
// not go round with the damper.
TEST_F(Turn, DamperRotatesAboutItsOwnAxisOnly) {
    const Line line = runWithDamper({0, 0, 0}, {0, 0, 2000}, spiro(250));
    const AcGeVector3d up = openForRead<ZIRNPart>(line.component)->direction();
    const AcDbObjectId text = labelOn(line.component, {125, 0, 1000});

    refused([&] { run("ROTATE" + selection({line.component}) + "10,0 90"); });
    run("ROTATE" + selection({line.component}) + "0,0 90");

    EXPECT_THAT(openForRead<ZIRNPart>(line.component)->direction(), IsAt(-up.y, up.x, 0));
    EXPECT_THAT(attachPoint(text, line.component), IsAt(125, 0, 1000));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Turn, MirrorKeepsTheGrilleOnItsWall) {
    const Corner corner;
    const AcDbObjectId outlet = grille(corner.a, {500, 125, 0});
    Ids grilleFirst = corner.all();
    grilleFirst.insert(grilleFirst.begin(), outlet);
    Ids grilleLast = corner.all();
    grilleLast.push_back(outlet);

    // The result must not depend on the order of the selection, nor on the grille being selected:
    // unlike a rotation, a mirror takes it along. The mirror line at x 3000 sends 2000 to 4000 and
    // 500 to 5500, and the port still points to -y.
    for (const Ids& ids : {grilleFirst, grilleLast, corner.all()}) {
        run("MIRROR" + selection(ids) + "3000,0 3000,1 Yes");

        EXPECT_THAT(placeOf(corner.bend), IsAt(4000, 0, 0));
        const Port port = openForRead<ZIRNPathwayObject>(outlet)->getPort(0);
        EXPECT_THAT(port.point, IsAt(5500, 125, 0));
        EXPECT_THAT(port.direction, IsAt(0, -1, 0));
        EXPECT_THAT(workingDrawing(), IsSoundNetwork());
        run("U");
    }
}

// The same mirror line is accepted for a corner without a damper. The output is caught inside the
// lambda because refused() hands back the reason, and the printed hint at the other command is
// checked separately.
TEST_F(Turn, MirrorThatReversesTheRunOfADamperIsRefusedAndNamesTheWay) {
    damperLine();
    const std::string all = selection(partsOfClass(ZIRNPathwayObject::desc()));

    std::string printed;
    EXPECT_THAT(refused([&] { printed = run("MIRROR" + all + "3000,0 3000,1 Yes"); }),
                because(TextId::kRunTurnedAtPart));
    EXPECT_THAT(printed, HasSubstr("GRIP_MIRROR mirrors whole networks."));
}

TEST_F(Turn, GripMirrorTakesAWholeOffice) {
    const Office floor = office();
    const AcDbObjectId main = floor.supply.narrowMain;
    // The middle of the duct serves as the start of the added branch and of the label, and
    // mirrored about the y axis, as the expected leader start.
    const AcGePoint3d seat = midpoint(endNear(main, {0, 0, 0}), endNear(main, {9000, 0, 0}));
    collar(main, network::run(seat, seat + AcGeVector3d(0, 900, 0), spiro(125)));
    const AcDbObjectId text = labelOn(main, seat);

    run("GRIP_MIRROR ALL \"\" 0,0 0,1000");

    EXPECT_THAT(attachPoint(text, main), IsAt(-seat.x, seat.y, seat.z));
    EXPECT_THAT(workingDrawing(), IsSoundNetwork());
}

TEST_F(Turn, SectionPartIsNotMirrored) {
    Ids ids = Corner().all();
    ids.push_back(appendNew<ZIRNSectionPart>());

    EXPECT_THAT(refused([&] { run("MIRROR" + selection(ids) + "3000,0 3000,1 Yes"); }),
                because(TextId::kSectionPartMirrored));
}

class Package : public MoveFixture {
protected:
    // Both the list and the behaviour are written to the main part only. A failed assertion leaves
    // just this function, so the test that called it goes on.
    static void pack(AcDbObjectId main, const AcDbObjectIdArray& others, std::int32_t behaviour) {
        const auto part = openForWrite<ZIRNPathwayObject>(main);
        ASSERT_EQ(part->setPackageParts(others), 0);
        part->setPackageBehaviour(behaviour);
    }
    // Uses the ids as they are at the time of the call; tests that put other parts in these
    // members must do so first.
    void pack(std::int32_t behaviour) { pack(main, {second, third}, behaviour); }

    AcDbObjectId main = terminal({0, 0, 0});
    AcDbObjectId second = terminal({1000, 0, 0});
    AcDbObjectId third = terminal({2000, 0, 0});
};

// After the move the third part is at 2000,500. The turn about 0,500 takes it to 0,2500, although
// only the main part was selected.
TEST_F(Package, AllFollowAnyOneAsOneBody) {
    pack(PackageBehaviour::kMoveAll);

    move({second}, "0,500,0");
    EXPECT_THAT(placeOf(main), IsAt(0, 500, 0));
    EXPECT_THAT(placeOf(third), IsAt(2000, 500, 0));

    run("ROTATE" + selection({main}) + "0,500 90");
    EXPECT_THAT(placeOf(third), IsAt(0, 2500, 0));
}

// The members include a duct of a branched network, so a move also sets off repairs. The drawing
// after moving all three is the yardstick, and selecting any single one must give the same bytes.
TEST_F(Package, GoesAsIfAllHadBeenSelected) {
    const network::Tee tee = network::tee(network::run({0, 3000, 0}, {8000, 3000, 0}),
                                          {4000, 3000, 0}, {4000, 6000, 0}, network::spiro(160));
    second = tee.before;
    third = network::run({0, -3000, 0}, {3000, -3000, 0});
    pack(PackageBehaviour::kMoveAll);

    for (const std::string offset : {"0,500", "300,0", "0,0,400"}) {
        move({main, second, third}, offset);
        const Bytes together = filedEntities();
        run("U");
        for (const AcDbObjectId alone : {main, second, third}) {
            move({alone}, offset);
            EXPECT_TRUE(filedEntities() == together) << offset;
            run("U");
        }
    }
}

TEST_F(Package, StaysWhereOnlyAnEndOfADuctIsMoved) {
    third = network::run({0, -3000, 0}, {3000, -3000, 0});
    second = network::cap(third, {3000, -3000, 0}, PartType::kOpenEnd);
    pack(PackageBehaviour::kMoveAll);

    // The second one swings the duct about its other end, and leaves its length as it is.
    for (const std::string offset : {"0,10", "0,-20", "500,0"}) {
        run("STRETCH" + selection({third}) + "2900,-3100 3100,-2900 0,0 " + offset);
        EXPECT_THAT(placeOf(main), IsAt(0, 0, 0));
    }
    EXPECT_THAT(third, RunsBetween({0, -3000, 0}, {3500, -3010, 0}));
}

// The stretch moves the open end as a whole, so the package of that end follows by 500. The duct
// itself only becomes longer, so the part in its own package stays at 1000.
TEST_F(Package, FollowsItsFittingAtADuctOfAnotherPackage) {
    const AcDbObjectId duct = network::run({0, -3000, 0}, {3000, -3000, 0});
    const AcDbObjectId end = network::cap(duct, {3000, -3000, 0}, PartType::kOpenEnd);
    pack(duct, {second}, PackageBehaviour::kMoveAll);
    pack(main, {end}, PackageBehaviour::kMoveAll);

    run("STRETCH" + selection({duct}) + "2900,-3100 3100,-2900 0,0 500,0");

    EXPECT_THAT(placeOf(main), IsAt(500, 0, 0));
    EXPECT_THAT(placeOf(second), IsAt(1000, 0, 0));
}

TEST_F(Package, DoesNotFollowAMirror) {
    pack(PackageBehaviour::kMoveAll);

    EXPECT_THAT(refused([&] { run("MIRROR" + selection({main}) + "0,300 1,300 Yes"); }),
                because(TextId::kPackageStaysTogether));
}

// The open ends go with their duct anyway, so none of the behaviours may block it. The mirror line
// at -2750 brings the duct from -2500 back to -3000, which gives each behaviour the same start.
TEST_F(Package, OfADuctAndItsOpenEndsFollowsTheDuct) {
    main = network::run({0, -3000, 0}, {3000, -3000, 0});
    second = network::cap(main, {0, -3000, 0}, PartType::kOpenEnd);
    third = network::cap(main, {3000, -3000, 0}, PartType::kOpenEnd);
    for (const int behaviour :
         {PackageBehaviour::kMoveAll, PackageBehaviour::kMoveNone, PackageBehaviour::kMoveMain}) {
        SCOPED_TRACE(behaviour);
        pack(behaviour);
        move({main}, "0,500");
        EXPECT_THAT(main, RunsBetween({0, -2500, 0}, {3000, -2500, 0}));
        run("MIRROR" + selection({main}) + "0,-2750 1,-2750 Yes");
        EXPECT_THAT(main, RunsBetween({0, -3000, 0}, {3000, -3000, 0}));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    }
}

// The mirror line runs through the first open end, which therefore stays in place while the duct
// flips to the other side. This has to work both with that end as the main part and with the duct.
TEST_F(Package, OfADuctAndItsOpenEndsIsMirroredAboutOneOfThem) {
    const AcDbObjectId duct = network::run({0, 3000, 0}, {3000, 3000, 0});
    const AcDbObjectId start = network::cap(duct, {0, 3000, 0}, PartType::kOpenEnd);
    const AcDbObjectId end = network::cap(duct, {3000, 3000, 0}, PartType::kOpenEnd);
    const std::pair<AcDbObjectId, AcDbObjectIdArray> packages[] = {{start, {end}},
                                                                   {duct, {start, end}}};
    for (const auto& [first, others] : packages) {
        pack(first, others, PackageBehaviour::kMoveAll);
        run("MIRROR" + selection({duct}) + "0,0 0,1 Yes");
        EXPECT_THAT(duct, RunsBetween({0, 3000, 0}, {-3000, 3000, 0}));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        run("U");
    }
}

TEST_F(Package, MainPartFollowsAllOfItsMembers) {
    pack(PackageBehaviour::kMoveAll);

    move({second, third}, "0,500,0");

    EXPECT_THAT(placeOf(main), IsAt(0, 500, 0));
}

// Even both members together are refused while the main part is missing, and erasing one alone is
// refused as well. Only the complete selection moves.
TEST_F(Package, MovesWholeOrNotAtAll) {
    pack(PackageBehaviour::kMoveNone);

    refusedMove({second}, "0,500,0");
    refusedMove({main}, "0,500,0");
    refusedMove({second, third}, "0,500,0");
    refused([&] { run("ERASE" + selection({second})); });
    move({main, second, third}, "0,500,0");

    EXPECT_THAT(placeOf(second), IsAt(1000, 500, 0));
}

// A member is refused on its own, but the main part may go alone and leaves the members where they
// are.
TEST_F(Package, MembersMoveOnlyWithTheMainPart) {
    pack(PackageBehaviour::kMoveMain);

    refusedMove({second}, "0,500,0");
    move({main}, "0,500,0");

    EXPECT_THAT(placeOf(main), IsAt(0, 500, 0));
    EXPECT_THAT(placeOf(second), IsAt(1000, 0, 0));
}

TEST_F(Package, ErasedMembersArePassedOver) {
    pack(PackageBehaviour::kMoveAll);
    openForWrite(third)->erase();

    move({main}, "0,500,0");
    EXPECT_THAT(placeOf(second), IsAt(1000, 500, 0));

    // Under this behaviour the package must be selected completely. The erased part no longer
    // counts, so the two that remain are enough.
    openForWrite<ZIRNPathwayObject>(main)->setPackageBehaviour(PackageBehaviour::kMoveNone);
    move({main, second}, "0,500,0");
    EXPECT_THAT(placeOf(second), IsAt(1000, 1000, 0));
}

// Without its main part nothing ties the members together: one can be moved or erased, and the
// other neither follows nor disappears.
TEST_F(Package, PartWhoseMainPartIsErasedIsInNoPackage) {
    pack(PackageBehaviour::kMoveAll);
    openForWrite(main)->erase();

    move({second}, "0,500,0");
    EXPECT_THAT(placeOf(second), IsAt(1000, 500, 0));
    EXPECT_THAT(placeOf(third), IsAt(2000, 0, 0));

    run("ERASE" + selection({second}));
    EXPECT_FALSE(third.isErased());
}

// Turning the main part would turn the whole package, and with it the terminal that sits on a duct
// outside the package. The refusal is that of a network turned only in part.
TEST_F(Package, RotationDoesNotTakeATerminalOffItsDuct) {
    const AcDbObjectId duct = network::run({3000, 0, 0}, {5000, 0, 0}, network::spiro(125));
    third = network::terminalOn(duct, {5000, 0, 0});
    pack(PackageBehaviour::kMoveAll);

    std::string printed;
    EXPECT_THAT(refused([&] { printed = run("ROTATE" + selection({main}) + "0,0 90"); }),
                because(TextId::kNetworkTurnsAsAWhole));

    EXPECT_THAT(printed, HasSubstr("parts and voids are as they were; ROTATE stands for"));
}

// The same move succeeds for a member with its usual direction; only the changed direction makes
// it fail.
TEST_F(Package, MemberWithoutAFrameRefuses) {
    pack(PackageBehaviour::kMoveAll);
    openForWrite<ZIRNPart>(second)->setDirection(AcGeVector3d::kXAxis);

    refusedMove({second}, "0,500,0");
}

using OwnMove = MoveFixture;

TEST_F(OwnMove, TellsItsReasonInABoxAndRestoresTheFirstState) {
    const Corner corner;
    // Empties the list, so that the exact match at the end sees just the box of this edit.
    takeBoxes();

    refused([&] {
        ZIRNStretchInformation edit;
        edit.setUseWarnings(false);
        for (const bool first : {true, false}) {
            const auto duct = openForWrite(corner.a);
            // An object must be recorded before it is changed. The second call returns false and
            // keeps the first state; otherwise restoring would bring back the duct already moved
            // by 850. Both passes together move it by 1700.
            EXPECT_EQ(edit.recordObject(*duct), first);
            duct->transformBy(AcGeMatrix3d::translation({0, 850, 0}));
        }
        EXPECT_FALSE(edit.apply());
        edit.restoreObjects();
    });

    EXPECT_THAT(takeBoxes(),
                ElementsAre(HasSubstr("Strech error: Duct/pipe would have turned around")));
}

}  // namespace
