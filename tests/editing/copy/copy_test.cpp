/*
 * Copies parts of a duct network by the host's own commands and checks what remains of the copies.
 * edit() notes what is in the drawing, runs the command and expects the originals unchanged and
 * the whole network sound; added() then gives what is new since that note. A COPY that is finished
 * leaves no copies of runs, while one cancelled after a target, or a piece inserted from a file,
 * keeps them, cut loose from the originals and repaired. The later tests do the same for flow
 * nodes, whose ids must stay apart, and for parts that are cut and pasted.
 */
#include <set>

#include "annotations/dim_line/dim_line.h"
#include "annotations/labels/label_data.h"
#include "annotations/void_provision/void_provision.h"
#include "connect/add_dim_line.h"
#include "connect/add_marks.h"
#include "drawing/database_queries.h"
#include "drawing/extended_data.h"
#include "parts/running_index.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database_reactor.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/records/identity_records.h"
#include "project/floor_origin.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"

namespace {

using namespace testing;
using Ids = std::vector<AcDbObjectId>;

// old_ holds the entities from before the last edit, and added() and addedFittings() are measured
// against it. Changes made with run() alone do not renew it.
class Copy : public ProductFixture {
protected:
    // Gives one handle after another and then the empty answer that ends the selection. The spaces
    // at both ends let it stand between a command and its next answers.
    static std::string select(const Ids& ids) {
        std::string answers;
        for (const AcDbObjectId id : ids) {
            answers += " Handle " + handleOf(id).ascii();
        }
        return answers + " \"\" ";
    }

    /// Runs the lines, which must leave all that was there alone.
    void edit(const std::string& lines) {
        const auto before = network::filedParts();
        const AcDbObjectIdArray entities = modelSpaceEntities();
        // Has to be noted before the command runs, since everything not in it counts as added.
        old_ = {entities.begin(), entities.end()};
        reports().clear();
        printed = run(lines);
        auto after = network::filedParts();
        // Takes the new parts out, so that the rest must equal the earlier state exactly. An
        // original that is erased, relinked or changed in its filed data makes the two differ.
        std::erase_if(after, [&](const auto& part) { return !old_.contains(part.first); });
        EXPECT_TRUE(after == before) << "the originals have changed";
        EXPECT_THAT(reports(), IsEmpty());
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    }

    // All three put their copies 5000 further up the plan.
    void copy(const Ids& ids) { edit("COPY" + select(ids) + "0,0 0,5000 \"\""); }
    // The cancel comes after one target has been given. Copies placed by then stay, while copy()
    // ends the command normally and has its copies of runs taken back. Tests that want to look at
    // copied parts therefore use this one.
    void copyAndCancel(const Ids& ids) { edit("COPY" + select(ids) + "0,0 0,5000 ^C"); }
    // The star inserts the content itself and not a block reference, so the parts arrive loose in
    // model space, moved by 5000 along y.
    void insertFromFile(const Ids& ids) {
        edit("WBLOCK C:\\p\\piece \"\" 0,0" + select(ids) +
             "No\nINSERT *C:\\p\\piece 0,5000 1 1 0");
    }

    /// By the last edit.
    template <class T = AcDbEntity>
    Ids added() const {
        AcDbObjectIdArray all;
        // The class narrows the search, so added<AcDbLine>() leaves out parts and added() takes in
        // every entity.
        collectModelSpaceIds(all, T::desc());
        Ids ids(all.begin(), all.end());
        std::erase_if(ids, [&](AcDbObjectId id) { return old_.contains(id); });
        return ids;
    }

    // Strings the types of the new connectors together in drawing order. An open end reads as _,
    // so two underscores mean a run closed at both ends.
    std::string addedFittings() const {
        std::string types;
        for (const AcDbObjectId id : added<ZIRNPathwayConnector>()) {
            types += network::typeOf(id);
        }
        return types;
    }

    static void expectDistinctGuids() {
        AcDbObjectIdArray parts;
        collectModelSpaceIds(parts, ZIRNPart::desc());
        // The set starts with the empty text, so a part without a guid fails just like one whose
        // guid is taken.
        std::set<std::string> guids{""};
        for (const AcDbObjectId id : parts) {
            EXPECT_TRUE(guids.insert(openForRead<ZIRNPart>(id)->guidText()).second);
        }
    }

    static AcDbObjectId dimLine(std::vector<DimAttachment> attachments) {
        AcDbObjectId id;
        EXPECT_EQ(addDimLine({std::move(attachments), {500, 900, 0}, u"x"}, id),
                  AddDimLineResult::kAdded);
        return id;
    }

    static AcDbObjectId hole() {
        VoidProvisionData data;
        data.shape = VoidShape::kRound;
        data.length = 200;
        data.diameterOrWidth = 300;
        const AcDbObjectId id = addVoidProvision({0, 0, 0}, AcGeVector3d::kXAxis, data);
        // A known guid lets the tests see that a copy drops it and that the original keeps it.
        openForWrite<ZIRNVoidProvision>(id)->setGuid(u"hole");
        return id;
    }

    /// The ids that one of an object's lists holds.
    template <class T>
    static Ids listed(AcDbObjectId id, void (T::*get)(AcDbObjectIdArray&) const) {
        AcDbObjectIdArray ids;
        (openForRead<T>(id).get()->*get)(ids);
        return {ids.begin(), ids.end()};
    }

    // Two runs that meet at 2000, 0, 0 in one joint, with no caps at the free ends. The joint
    // takes up 250 of the first run, which ends at 1750.
    static network::Route corner() {
        return network::route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}});
    }

    std::string printed;

private:
    std::set<AcDbObjectId> old_;
};

TEST_F(Copy, FinishedCommandsDoubleOnlyWhatIsTheHosts) {
    const AcDbObjectId duct = corner().runs[0];
    // One part, one label on it and one plain line of the host. Of these three only the line may
    // come out doubled.
    const std::string selection =
        select({duct, dimLine({{duct, {500, 0, 0}}}),
                appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(10, 0, 0))});

    for (const std::string& lines : {
             "COPY" + selection + "0,0 0,5000 \"\"",
             "ARRAY" + selection + "Rectangular 2 1 5000 0",
             "COPYCLIP" + selection + "PASTECLIP 0,5000",
             "COPYCLIP" + selection + "PASTEORIG",
         }) {
        SCOPED_TRACE(lines);
        // Each round notes the entities anew, so the line added by the round before counts as old
        // and the expected number stays one.
        edit(lines);
        EXPECT_THAT(added(), SizeIs(1));
        EXPECT_THAT(added<AcDbLine>(), SizeIs(1));
    }
}

TEST_F(Copy, MirrorCopyIsRefusedUnlessTheSelectionIsClosed) {
    const network::Route route = corner();
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(10, 0, 0));
    const std::string axis = "3000,0 3000,1 No";

    // The second run and the joint are not selected, so the command is refused as a whole and the
    // plain line is not mirrored either.
    EXPECT_THAT(runFailing("MIRROR" + select({line, route.runs[0]}) + axis),
                HasSubstr("Cannot copy"));

    // Now the selection takes in both runs and their joint. The command goes through, yet the only
    // thing added is the line.
    edit("MIRROR" + select({line, route.runs[0], route.joints[0], route.runs[1]}) + axis);
    EXPECT_THAT(added(), SizeIs(1));
    EXPECT_THAT(added<AcDbLine>(), SizeIs(1));
}

TEST_F(Copy, InsertedPieceIsANetworkOfItsOwnAndOneUndoRemovesIt) {
    const network::Route route = corner();
    const AcDbObjectId cap = network::cap(route.runs[0], {0, 0, 0}, PartType::kOpenEnd);
    const auto before = network::filedParts();

    insertFromFile({route.runs[0], cap, route.joints[0]});

    // The second run stayed behind, so the copied joint turns into an open end and the run is
    // drawn out from 1750 to the corner at 2000. With the copied cap that makes two open ends.
    EXPECT_THAT(added<ZIRNPathwaySegment>(),
                ElementsAre(RunsBetween({0, 5000, 0}, {2000, 5000, 0})));
    EXPECT_EQ(addedFittings(), "__");
    expectDistinctGuids();

    // The repairs belong to the same step as the insertion, so a single undo must take back both.
    run("U");
    EXPECT_TRUE(network::filedParts() == before);
}

TEST_F(Copy, DamperKeepsItsRunsInAPieceInsertedAtAnotherScale) {
    const network::Line line = network::runWithDamper({0, 0, 0}, {2000, 0, 0});

    edit("WBLOCK C:\\p\\piece \"\" 0,0" + select({line.before, line.component, line.after}) +
         "No\nINSERT *C:\\p\\piece 0,5000 2 2 0");

    // The damper keeps its length of 200 while the places double. Its middle moves from 1000 to
    // 2000, so the runs must end at 1900 and 2100. Scaling alone would put the ends at 1800 and
    // 2200 and leave gaps.
    EXPECT_THAT(added<ZIRNPathwaySegment>(),
                UnorderedElementsAre(RunsBetween({0, 5000, 0}, {1900, 5000, 0}),
                                     RunsBetween({2100, 5000, 0}, {4000, 5000, 0})));
}

TEST_F(Copy, RunThatEndsBeforeItsDamperAtAnotherScaleGetsAnOpenEnd) {
    const network::Line line = network::runWithDamper({0, 0, 0}, {2000, 0, 0});

    // The damper reaches to the far ends of both runs.
    edit("WBLOCK C:\\p\\piece \"\" 0,0" + select({line.before, line.component, line.after}) +
         "No\nINSERT *C:\\p\\piece 0,5000 0.1 0.1 0");

    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    // Scaled, the runs are 0 to 90 and 110 to 200, and a damper of length 200 around 100 covers
    // both. They cannot stay joined to it, so each run gets an open end on either side.
    EXPECT_EQ(addedFittings(), "____");
}

TEST_F(Copy, RadiatorKeepsItsPipesAndGrilleItsWallInAPieceInsertedAtAnotherScale) {
    const AcDbObjectId radiator = network::radiator({0, 0, 500});
    const network::RunKind pipe = network::steelPipe(15);
    const Ids pipes{
        network::run({300, 0, 300}, {2000, 0, 300}, pipe.ofType(SystemType::kHeatingReturn)),
        network::run({300, 0, 700}, {2000, 0, 700}, pipe)};
    network::linkToDevice(radiator, pipes[0]);
    network::linkToDevice(radiator, pipes[1]);
    const AcDbObjectId duct = network::run({0, 1000, 0}, {2000, 1000, 0});
    const AcDbObjectId grille = network::grille(duct, {500, 1125, 0});

    edit("WBLOCK C:\\p\\piece \"\" 0,0" + select({radiator, pipes[0], pipes[1], duct, grille}) +
         "No\nINSERT *C:\\p\\piece 0,5000 2 2 0");

    // The radiator moves to height 1000 but does not grow, so its ports stay 200 below and above
    // at 800 and 1200, still at x 300. The near ends of the pipes follow the ports and the far
    // ends keep their scaled heights of 600 and 1400, which leaves the pipes sloping.
    EXPECT_THAT(added<ZIRNPathwaySegment>(),
                IsSupersetOf({RunsBetween({300, 5000, 800}, {4000, 5000, 600}),
                              RunsBetween({300, 5000, 1200}, {4000, 5000, 1400})}));
    // The axis of the duct goes to y 2 * 1000 + 5000 = 7000, and the grille sits on the wall 125
    // from it. Scaling its old offset would give 7250, away from the wall.
    EXPECT_THAT(network::portOf(added<ZIRNPathwayDevice>().back()), IsAt(1000, 7125, 0));
}

TEST_F(Copy, PipeThatIsTooShortForItsRadiatorAtAnotherScaleGetsAnOpenEnd) {
    const AcDbObjectId radiator = network::radiator({0, 0, 500});
    const network::Route back =
        network::route({{300, 0, 300}, {600, 0, 300}, {600, 0, -1000}},
                       network::steelPipe(15).ofType(SystemType::kHeatingReturn));
    network::linkToDevice(radiator, back.runs[0]);

    edit("WBLOCK C:\\p\\piece \"\" 0,0" +
         select({radiator, back.runs[0], back.joints[0], back.runs[1]}) +
         "No\nINSERT *C:\\p\\piece 0,5000 0.5 0.5 0");

    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    // At half scale the pipe's corner comes to x 300, exactly where the port of the unscaled
    // radiator is. No length is left for the pipe between them, so the link is given up.
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(added<ZIRNPathwayDevice>().back())->connectionCount(),
              0);
    EXPECT_EQ(addedFittings(), "E__");
}

TEST_F(Copy, TerminalStaysWhereItsDuctHasNoRoomForAReduction) {
    const AcDbObjectId outlet = network::terminal({0, 0, 0}, network::spiro(160));
    const AcGePoint3d port = network::portOf(outlet);
    // The duct is only 30 long and narrower than the outlet, 125 against 160, so there is no room
    // to fit a reduction between them.
    const AcGePoint3d end = port + AcGeVector3d(-30, 0, 0);
    const AcDbObjectId duct = network::run(port, end, network::spiro(125));
    network::linkToDevice(outlet, duct);

    insertFromFile({outlet, duct});

    const AcGeVector3d up(0, 5000, 0);
    EXPECT_THAT(added<ZIRNPathwaySegment>(), ElementsAre(RunsBetween(port + up, end + up)));
    // Neither the duct nor the terminal may be pushed aside: both arrive moved by 5000 and nothing
    // else.
    EXPECT_THAT(network::portOf(added<ZIRNPathwayDevice>().at(0)), IsAt(port.x, 5000, port.z));
}

TEST_F(Copy, LocksAreLeftAloneWhenNoPartIsCopied) {
    // A locked layer gives the command something it could unlock, so a count of 0 below means more
    // than that there were no locks.
    run("LINE 0,0 100,0 \"\"\nLAYER New Kept LOck Kept \"\"");
    struct Watch : AcDbDatabaseReactor {
        void objectOpenedForModify(const AcDbDatabase*, const AcDbObject* object) override {
            // The cast gives null for anything that is not a layer, so only layers opened for
            // modification are counted.
            layers += AcDbLayerTableRecord::cast(object) != nullptr;
        }
        int layers = 0;
    } watch;

    drawing().addReactor(&watch);
    copy({modelSpaceEntities().last()});
    copyAndCancel({modelSpaceEntities().last()});
    // The database has only a pointer to this local object, so it must be let go before the test
    // ends. It also goes before runs are copied below.
    drawing().removeReactor(&watch);

    EXPECT_EQ(watch.layers, 0);
    EXPECT_THAT(printed, Not(HasSubstr("taken back")));
    copy(corner().runs);
    EXPECT_THAT(printed, HasSubstr("copies of Korvex objects were taken back"));
}

TEST_F(Copy, InsertedDrawingBringsNoFloorOriginAndSurvivesReopening) {
    corner();
    // The selection is the whole drawing, including whatever is not a part of the network.
    insertFromFile(modelSpaceEntities());

    EXPECT_THAT(added<ZIRNFloorOrigo>(), IsEmpty());
    EXPECT_THAT(added<ZIRNPathwaySegment>(), SizeIs(2));
    saveAndRestart();
    // The original has one joint. The copy has its own joint and an open end at each of its two
    // free ends, which makes four.
    EXPECT_THAT(network::connectors(), SizeIs(4));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    expectDistinctGuids();
}

TEST_F(Copy, BlockIsCutLooseAndRepairedOnlyWhenItsContentIsPlaced) {
    const AcDbObjectId duct = corner().runs[0];
    // Inserted without the star, the block stays one reference. The run inside it gets no open
    // ends, so the reference is the only entity added.
    edit("BLOCK piece 0,0" + select({duct}) + "Keep\nINSERT piece 0,5000 1 1 0");
    const AcDbObjectId reference = added().at(0);
    EXPECT_THAT(added(), SizeIs(1));

    insertFromFile({reference, duct});
    // Both open ends belong to the loose run. The reference that came with it brings no fittings.
    EXPECT_EQ(addedFittings(), "__");

    edit("INSERT *piece 0,9000 1 1 0");
    // The block holds the run without its joint, so nothing draws it out to the corner and it ends
    // where the joint began, at 1750.
    EXPECT_THAT(added<ZIRNPathwaySegment>(),
                ElementsAre(RunsBetween({0, 9000, 0}, {1750, 9000, 0})));
    EXPECT_EQ(addedFittings(), "__");
}

TEST_F(Copy, CopyLosesWhatBelongsToItsOriginalAlone) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    RunningIndexRecord index;
    index.text = u"TK";
    index.digits = 3;
    ASSERT_TRUE(setObjectRunningIndex(duct, index));
    openForWrite<ZIRNPart>(duct)->setRoomCode(u"101");

    // Cancelled, so that the copied run stays and can be looked at.
    copyAndCancel({duct});

    const auto copy = openForRead<ZIRNPart>(added<ZIRNPathwaySegment>().at(0));
    EXPECT_FALSE(copy->hasRunningIndex());
    EXPECT_TRUE(copy->roomCode().empty());
    expectDistinctGuids();
}

TEST_F(Copy, ClonesOfOtherModulesAreCutLooseAlsoOnALockedLayer) {
    const AcDbObjectId duct = corner().runs[0];
    const AcDbObjectId layer = makeLayer("Locked");
    openForWrite(duct)->setLayer(layer);
    run("LAYER LOck Locked \"\"");

    AcDbIdMapping mapping(AcDb::kDcObjects);
    // Goes straight to the database with no command around it, as another module would. The copy
    // must lose its links even so, and although its layer is locked.
    requireOk(drawing().deepCloneObjects(Ids{duct}, drawing().modelSpaceId(), mapping));

    EXPECT_EQ(openForRead<ZIRNPathwayObject>(mapping.valueOf(duct))->connectionCount(), 0);
    expectDistinctGuids();
}

TEST_F(Copy, WhatCannotStandAloneGoes) {
    const network::Line line = network::runWithDamper({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId onDamper = dimLine({{line.component, {1000, 0, 0}}});
    const AcDbObjectId onUncopied = dimLine({{line.after, {1500, 0, 0}}});
    const AcDbObjectId onBoth = dimLine({{line.after, {1500, 0, 0}}, {line.before, {500, 0, 0}}});
    const AcDbObjectId hostless = network::accessory(line.after, {1500, 0, 0});
    const AcDbObjectId hosted = network::accessory(line.before, {500, 0, 0});
    const AcDbObjectId loneCap = network::cap(line.after, {2000, 0, 0});

    copyAndCancel(
        {line.before, line.component, onDamper, onUncopied, onBoth, hostless, hosted, loneCap});

    // One run, its two open ends, one label and one accessory. The damper goes without its second
    // run, and the label on it goes too, as do the label and the accessory of the run left behind
    // and the cap without a run.
    EXPECT_THAT(added(), SizeIs(5));
    EXPECT_EQ(addedFittings(), "__");
    const Ids runs = added<ZIRNPathwaySegment>();
    ASSERT_THAT(runs, ElementsAre(RunsBetween({0, 5000, 0}, {900, 5000, 0})));
    // The label that was on both runs survives and now holds the copied run alone. Run and label
    // must name each other, and neither may still name an original.
    EXPECT_EQ(listed(runs[0], &ZIRNPart::getReferenceIds), added<ZIRNDimLine>());
    EXPECT_EQ(listed(added<ZIRNDimLine>().at(0), &ZIRNDimLine::getAttachedIds), runs);
    EXPECT_EQ(listed(runs[0], &ZIRNPathwayObject::getAttachedAccessories), added<ZIRNAccessory>());
    EXPECT_THAT(printed, Not(HasSubstr("WARNING")));
}

TEST_F(Copy, ConnectorGoesAfterItsOnlyNeighbour) {
    const AcDbObjectId damper = network::damper({0, 0, 0});
    const AcDbObjectId end = network::connector({100, 0, 0}, damper);
    network::link(end, damper);

    run("COPY" + select({end, damper}) + "0,0 0,5000 ^C");

    // Looks at the whole drawing: both copies are gone. The copied damper has no runs, and the
    // connector had nothing but the damper to hold on to.
    EXPECT_THAT(network::partsOfClass(ZIRNPathwayObject::desc()), ElementsAre(damper, end));
}

TEST_F(Copy, BendThatBecomesAnOpenEndForgetsItsAccessory) {
    const network::Route route = corner();

    copyAndCancel(
        {route.runs[0], route.joints[0], network::accessory(route.joints[0], {2000, 0, 0})});

    EXPECT_THAT(added<ZIRNAccessory>(), IsEmpty());
    // An end that still listed the accessory would hold the id of something that is no longer in
    // the drawing.
    for (const AcDbObjectId end : added<ZIRNPathwayConnector>()) {
        EXPECT_THAT(listed(end, &ZIRNPathwayObject::getAttachedAccessories), IsEmpty());
    }
}

TEST_F(Copy, MainKeepsItsLengthWithGrilleAndBranchlessCollar) {
    const AcDbObjectId main = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId branch = network::run({800, 0, 0}, {800, 1000, 0}, network::spiro(125));

    copyAndCancel({main, network::collar(main, branch), network::grille(main, {1500, 125, 0})});

    const Ids runs = added<ZIRNPathwaySegment>();
    // One unbroken run from end to end: neither the grille nor a collar that came without its
    // branch may split or shorten it.
    ASSERT_THAT(runs, ElementsAre(RunsBetween({0, 5000, 0}, {2000, 5000, 0})));
    EXPECT_EQ(listed(runs[0], &ZIRNPathwayObject::getAttachedDevices), added<ZIRNPathwayDevice>());
}

TEST_F(Copy, OneMemberBringsItsWholePackageToEachTarget) {
    const Ids package{network::terminal({0, 0, 0}), network::terminal({1000, 0, 0}),
                      network::terminal({2000, 0, 0})};
    // The first terminal is the main part and lists the other two.
    openForWrite<ZIRNPathwayObject>(package[0])->setPackageParts(Ids{package[1], package[2]});

    // The main part, another member and the whole package must give the same result, with no
    // member copied twice when all are selected.
    for (const Ids& selection : {Ids{package[0]}, Ids{package[1]}, package}) {
        edit("COPY" + select(selection) + "0,0 0,2000 ^C");

        std::map<double, AcDbObjectId> copies;
        for (const AcDbObjectId id : added()) {
            const AcGePoint3d position = openForRead<ZIRNPart>(id)->position();
            EXPECT_DOUBLE_EQ(position.y, 2000);
            // The copies are told apart by x, which the move leaves alone. A second copy of the
            // same member would find its key taken and fail here.
            EXPECT_TRUE(copies.emplace(position.x, id).second);
        }
        ASSERT_THAT(copies, ElementsAre(Key(0), Key(1000), Key(2000)));
        AcDbObjectIdArray parts;
        // The links have to run among the copies in both directions: the main part lists the
        // copied members, and a member names the copied main part.
        openForRead<ZIRNPathwayObject>(copies[0])->getPackageParts(parts);
        EXPECT_THAT(Ids(parts), ElementsAre(copies[1000], copies[2000]));
        EXPECT_EQ(openForRead<ZIRNPathwayObject>(copies[2000])->packageMainPart(), copies[0]);
        expectDistinctGuids();
    }

    // Two targets before the cancel bring three parts each. The finished copy after it leaves
    // none.
    edit("COPY" + select({package[1]}) + "0,0 0,4000 0,6000 ^C");
    EXPECT_THAT(added(), SizeIs(6));
    copy({package[1]});
    EXPECT_THAT(added(), IsEmpty());
}

TEST_F(Copy, PieceOfAPackageFromABlockHasNoHoldOnTheOriginals) {
    const Ids package{network::terminal({0, 0, 0}), network::terminal({1000, 0, 0}),
                      network::terminal({2000, 0, 0})};
    openForWrite<ZIRNPathwayObject>(package[0])->setPackageParts(Ids{package[1], package[2]});
    openForWrite<ZIRNPathwayObject>(package[0])->setPackageBehaviour(PackageBehaviour::kMoveAll);

    // The pieces are the main part alone, a member alone, and the main part with one of its two
    // members.
    for (const Ids& piece : {Ids{package[0]}, Ids{package[1]}, Ids{package[0], package[2]}}) {
        // Named after the last part of the piece, which differs in all three rounds, so no round
        // asks to redefine an earlier block.
        const std::string block = "piece" + handleOf(piece.back()).ascii();
        edit("BLOCK " + block + " 0,0" + select(piece) + "Keep\nINSERT *" + block +
             " 0,5000 1 1 0");
        const Ids copies = added();
        ASSERT_THAT(copies, SizeIs(piece.size()));

        // Erasing one copy takes along the rest of its piece. A link left over from the package
        // would carry that on to the originals, which must all be there still.
        run("ERASE" + select({copies.back()}));

        EXPECT_THAT(copies, Each(Property(&AcDbObjectId::isErased, true)));
        EXPECT_THAT(package, Each(Property(&AcDbObjectId::isErased, false)));
    }
}

TEST_F(Copy, ProvisionStaysWithoutGuidAndWithoutTheLabelOfItsOriginal) {
    const AcDbObjectId original = hole();
    const AcDbObjectId label = dimLine({{original, {0, 0, 0}}});

    for (const Ids& selection : {Ids{original}, Ids{original, label}}) {
        // A provision, unlike a run, stays after a finished copy. Its label does not, so both
        // selections add exactly one entity.
        copy(selection);
        ASSERT_THAT(added(), SizeIs(1));
        const AcDbObjectId copy = added()[0];
        EXPECT_EQ(openForRead<ZIRNVoidProvision>(copy)->getGuid(), "");
        EXPECT_THAT(listed(copy, &ZIRNVoidProvision::getReferences), IsEmpty());
        // The copy must not be tied to the label of the original, or erasing it would change what
        // that label is attached to.
        run("ERASE" + select({copy}));
        EXPECT_THAT(listed(label, &ZIRNDimLine::getAttachedIds), ElementsAre(original));
    }
    edit("MIRROR" + select({original, label}) + "3000,0 3000,1 No");
    EXPECT_THAT(added<ZIRNVoidProvision>(), SizeIs(1));
    EXPECT_THAT(added(), SizeIs(1));

    insertFromFile({original, label});
    // From a file the label comes along and is attached to the new provision, not to the original.
    EXPECT_EQ(listed(added<ZIRNDimLine>().at(0), &ZIRNDimLine::getAttachedIds),
              added<ZIRNVoidProvision>());
    EXPECT_EQ(openForRead<ZIRNVoidProvision>(original)->getGuid(), "hole");
}

TEST_F(Copy, LabelledEntityKeepsItsLabelButForTheGuid) {
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(10, 0, 0));
    CQmLabeledObject label;
    label.systemTypeId = 0;
    label.systemId = 1;
    label.userCode = u"AHU";
    label.ifcGuid = u"abc";
    // The application name has to be registered in the drawing before extended data can be written
    // under it.
    acdbRegApp(kXDataApplication, &drawing());
    ASSERT_TRUE(writeLabelDataById(line, label));

    copy({line});

    EXPECT_THAT(printed, HasSubstr("Found 1 labeled copied entities\nFound guid: abc\n"));
    const auto copied = readLabeledObject(openForRead(added().at(0)).get());
    // The label goes with the copied line except for the guid, which remains with the original
    // alone.
    EXPECT_EQ(copied->userCode, u"AHU");
    EXPECT_EQ(copied->ifcGuid, u"");
    EXPECT_EQ(readLabeledObject(openForRead(line).get())->ifcGuid, u"abc");
}

// Adds flow nodes to the copy tests. Two nodes may share an id as partners, so a copy needs an id
// that is new but still shared among the copies.
class CopiedNodes : public Copy {
protected:
    struct Node {
        int id;
        int type;
        int systemType = SystemType::kSupplyAir;
    };

    /// Each at the end of a run of its own. Answers runs and nodes, by turns.
    Ids place(const std::vector<Node>& nodes) {
        Ids parts;
        for (const Node& wanted : nodes) {
            const network::RunKind kind = network::spiro(250).ofType(wanted.systemType);
            const AcDbObjectId duct = network::run({0, y_, 0}, {1000, y_, 0});
            auto node = std::make_unique<ZIRNPathwayFlowNode>();
            node->setPartType(PartType::kFlowNode);
            node->setPosition({1000, y_, 0});
            node->setDirection(AcGeVector3d::kZAxis);
            node->setNodeDirection(AcGeVector3d::kXAxis);
            node->setNodeId(wanted.id);
            node->setFlowNodeType(wanted.type);
            node->setDestination(u"b.dwg", 0);
            node->addConnection(duct);
            network::putInSystem(*node, kind);
            parts.insert(parts.end(), {duct, network::add(std::move(node))});
            // The run can be linked only now, because the node gets its id when it is added to the
            // drawing. The node knew its run beforehand, so the link now holds both ways.
            openForWrite<ZIRNPathwayObject>(duct)->addConnection(parts.back());
            // Goes on across calls, so runs placed by a second call do not lie on those of the
            // first.
            y_ += 400;
        }
        return parts;
    }

    std::vector<int> addedNodeIds() const {
        std::vector<int> ids;
        for (const AcDbObjectId id : added<ZIRNPathwayFlowNode>()) {
            const auto node = openForRead<ZIRNPathwayFlowNode>(id);
            // The nodes were placed with a destination in another drawing, and a copy must not
            // keep it.
            EXPECT_TRUE(node->getDestination().empty());
            EXPECT_FALSE(ZIRNPathwayFlowNode::isNodeIdInUse(node->systemType(), node->nodeId(),
                                                            node->flowNodeType(), id));
            ids.push_back(node->nodeId());
        }
        return ids;
    }

private:
    double y_ = 0;
};

using namespace FlowNodeType;

TEST_F(CopiedNodes, PairGetsANewIdAndASingleNodeBecomesAnOpenEnd) {
    Ids parts = place({{7, kThis}, {7, kThis}, {9, kThis}});
    // These stay out of the selection. One is the partner of the selected 9, and the 12 is the
    // highest id in the drawing.
    place({{9, kThis}, {12, kUp}});
    const AcDbObjectId single = parts.back();
    parts.push_back(dimLine({{single, {1000, 800, 0}}}));
    parts.push_back(network::accessory(single, {1000, 800, 0}));

    insertFromFile(parts);

    // The copied pair shares 12 + 1 = 13. The single 9 came without its partner and becomes an
    // open end, which with the far ends of the three runs makes four.
    EXPECT_THAT(addedNodeIds(), ElementsAre(13, 13));
    EXPECT_EQ(addedFittings(), "____");
    const AcDbObjectId end = added<ZIRNPathwayConnector>().back();
    // The third node stands at y 800 and is moved by 5000. The open end takes its exact place and
    // also takes over its label and accessory, each link being checked from both sides.
    EXPECT_EQ(openForRead<ZIRNPart>(end)->position(), AcGePoint3d(1000, 5800, 0));
    EXPECT_EQ(listed(end, &ZIRNPart::getReferenceIds), added<ZIRNDimLine>());
    EXPECT_THAT(listed(added<ZIRNDimLine>().at(0), &ZIRNDimLine::getAttachedIds), ElementsAre(end));
    EXPECT_EQ(listed(end, &ZIRNPathwayObject::getAttachedAccessories), added<ZIRNAccessory>());
    EXPECT_EQ(openForRead<ZIRNAccessory>(added<ZIRNAccessory>().at(0))->hostId(), end);
}

TEST_F(CopiedNodes, PieceInsertedOnLockedLayersIsRepairedAllTheSame) {
    Ids parts = place({{7, kThis}, {7, kThis}, {9, kThis}});
    const network::Route route =
        network::route({{0, -3000, 0}, {2000, -3000, 0}, {2000, -1000, 0}});
    parts.insert(parts.end(), {route.runs[0], route.joints[0]});
    run("WBLOCK C:\\p\\piece \"\" 0,0" + select(parts) + "No");
    const AcDbObjectId layer = openForRead(parts[0])->layerId();
    // Locked only after the piece has been written, and directly on the record, so that the undo
    // below takes back the insertion alone.
    openForWrite<AcDbLayerTableRecord>(layer)->setIsLocked(true);
    const auto isLocked = [&] { return openForRead<AcDbLayerTableRecord>(layer)->isLocked(); };

    edit("INSERT *C:\\p\\piece 0,5000 1 1 0");

    EXPECT_THAT(added<ZIRNPathwaySegment>(), Contains(RunsBetween({0, 2000, 0}, {2000, 2000, 0})));
    // The highest id in the drawing is 9, so the pair gets 10.
    EXPECT_THAT(addedNodeIds(), ElementsAre(10, 10));
    // Three far ends of the node runs, one for the single node and two for the run whose joint
    // lost its other neighbour.
    EXPECT_EQ(addedFittings(), "______");
    EXPECT_THAT(printed, Not(HasSubstr("WARNING")));
    // The layer has to be locked again after the repairs, and must still be locked once they are
    // undone.
    EXPECT_TRUE(isLocked());

    run("U");
    EXPECT_THAT(added(), IsEmpty());
    EXPECT_TRUE(isLocked());
}

TEST_F(CopiedNodes, NodesThatSharedAnIdShareTheNewOne) {
    using namespace SystemType;
    copyAndCancel(place({{3, kUp},
                         {3, kDown, kExtractAir},
                         {4, kUp, kHotWater},
                         {4, kUp, kColdWater},
                         {4, kUp, kCirculationWater},
                         {4, kUp, kSewer},
                         {0, kLeft},
                         {2, kUp, kHeatingFlow},
                         {2, kUp, kHeatingReturn},
                         {1, kUp, kHeatingReturn},
                         {1, kUp, kHeatingFlow}}));

    // New ids start above the highest old one, 4, and are given in order of appearance. Supply and
    // extract air share a 5, the three water systems a 6 and each heating pair one id. The sewer
    // has the same old 4 but gets a 7 of its own.
    EXPECT_THAT(addedNodeIds(), ElementsAre(5, 5, 6, 6, 6, 7, 8, 9, 9, 10, 10));
}

TEST_F(CopiedNodes, FreeIdIsKept) {
    const Ids parts = place({{3, kUp}, {std::numeric_limits<int>::max(), kDown}});
    run("WBLOCK C:\\p\\piece \"\" 0,0" + select(parts) + "No");
    // By turns the list holds run and node, so this is the first node. Its old id 3 becomes free
    // in the drawing but is still in the written piece.
    openForWrite<ZIRNPathwayFlowNode>(parts[1])->setNodeId(1);

    edit("INSERT *C:\\p\\piece 0,5000 1 1 0");

    // The 3 is free and is kept. The other id is taken and is the largest an int can hold, so
    // counting on from the highest is impossible. It gets 2, the lowest that neither 1 nor 3
    // occupies.
    EXPECT_THAT(addedNodeIds(), ElementsAre(3, 2));
}

TEST_F(Copy, PartsWhoseOriginalsHaveGoneAreKept) {
    for (const char* lines :
         {"CUTCLIP%sPASTECLIP 0,5000", "CUTCLIP%sPASTEORIG",
          "CUTCLIP 'ZOOM Extents%sPASTECLIP 'PAN 0,0 90,0 0,5000",
          "BLOCK Piece 0,0%sErase\nINSERT Piece 0,5000 1 1 0\nEXPLODE Last \"\""}) {
        SCOPED_TRACE(lines);
        // Parts of earlier rounds stay in the drawing. This number is where the parts of the
        // present round begin, both before and after the command.
        const std::size_t others = modelSpaceEntities().size();
        network::route({{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}});
        const AcDbObjectIdArray before = modelSpaceEntities();
        const Ids piece(before.begin() + others, before.end());
        const std::string guid = openForRead<ZIRNPart>(piece[0])->guidText();

        run(formatText(lines, select(piece)));

        const AcDbObjectIdArray after = modelSpaceEntities();
        // With a cap at each end.
        ASSERT_EQ(after.size(), before.size() + 2);
        // A moved part gets a new guid although its original is gone.
        EXPECT_NE(openForRead<ZIRNPart>(after[others])->guidText(), guid);
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
        expectDistinctGuids();

        // The second paste is a copy like any other.
        run("PASTECLIP 0,9000");
        EXPECT_EQ(modelSpaceEntities().size(), after.size());
    }
}

TEST_F(Copy, CutPartsAreInExactlyOnePlace) {
    const std::string cut = "CUTCLIP" + select({network::run({0, 0, 0}, {2000, 0, 0})});
    // Each case opens this saved file again, so it starts with the run at y 0 and a handle that
    // still fits the cut.
    run("QSAVE");
    const auto thousandsAlongY = [] {
        std::vector<long> places;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            if (const AcDbObjectPointer<ZIRNPathwaySegment> run{id}) {
                // Rounded to thousands, so it does not matter by which point of the run it was
                // pasted.
                places.push_back(std::lround(run->startPoint().y / 1000));
            }
        }
        return places;
    };
    const std::string cutPasted = "CUTCLIP Window -9000,4000 9000,6000 \"\"\n";
    // The number is where the one run must be at the end. A 9 means the last paste counted, as no
    // other place had the run any more. A 0 means the run is back where it was cut. In the case
    // with SAVEAS the pasted run lives on in a saved file, so the last paste adds nothing and the
    // U after it reaches the cut itself.
    const std::pair<std::string, long> cases[] = {
        {"PASTECLIP 0,5000\nU\nPASTECLIP 0,9000", 9},
        {"PASTECLIP 0,5000\nERASE Window -9000,4000 9000,6000 \"\"\nPASTECLIP 0,9000", 9},
        {"U\nPASTECLIP 0,9000", 0},
        {"PASTECLIP 0,5000\n" + cutPasted + "PASTECLIP 0,9000", 9},
        {"PASTECLIP 0,5000\n" + cutPasted + "U\nU\nU\nPASTECLIP 0,9000", 0},
        {"NEW\nPASTECLIP 0,5000\nCLOSE\nPASTECLIP 0,9000", 9},
        {"NEW\nPASTECLIP 0,5000\nSAVEAS C:\\other\nCLOSE\nPASTECLIP 0,9000\nU", 0},
        {"PASTECLIP 0,5000\n" + cutPasted + "U\nCLOSE\nNEW\nPASTECLIP 0,9000", 9},
        // The file has been saved without them, so this one comes last.
        {"QSAVE\nU\nCLOSE\nNEW\nPASTECLIP 0,9000", 9},
    };
    for (const auto& [lines, place] : cases) {
        // Closing drops whatever the case before left unsaved. The cut follows at once, so that
        // every case begins with the run on the clipboard only.
        run("CLOSE\nOPEN " + std::string(kDrawing) + "\n" + cut);
        run(lines);
        EXPECT_THAT(thousandsAlongY(), ElementsAre(place)) << lines;
    }
}

TEST_F(Copy, ACutPartIsNotHeldForOneThatWasOnceCutWithIt) {
    network::run({0, 0, 0}, {2000, 0, 0});
    network::run({0, 3000, 0}, {2000, 3000, 0});
    const auto cutBetween = [](const std::string& lowest, const std::string& highest) {
        run("CUTCLIP Window -9000," + lowest + " 9000," + highest + " \"\"");
    };
    cutBetween("-500", "500");
    run("PASTECLIP 0,5000");
    // Takes the run pasted at 5000 together with the one at 3000, so the two have been cut as a
    // group once.
    cutBetween("2000", "6000");
    run("PASTECLIP 0,7000");
    // Takes only the upper of the two just pasted, which is the run that was cut first.
    cutBetween("8000", "9900");
    // Takes back the last cut, the second paste, the second cut and the first paste. The second
    // run is at 3000 again and the first is only on the clipboard.
    run("UNDO 4");
    ASSERT_EQ(network::runs().size(), 1);

    run("PASTECLIP 0,9000");
    // The second run is in the drawing, but that says nothing about the first, although both were
    // once cut together. The paste must therefore keep its run.
    EXPECT_EQ(network::runs().size(), 2);
}

}  // namespace
