/*
 * Exercises the functions that edit single parts: splitting a duct at a point, erasing a part with
 * its dependents, and small queries about neighbours and elevations. A split keeps the old duct as
 * the first piece, makes a second one and shares out what the duct carried by its place along the
 * axis. Putting in a damper through a request goes further, since whatever lies in its gap has to
 * move or the request fails. Failing calls are checked against a snapshot, because they must leave
 * the drawing as it was.
 */
#include "editing/repair/part_editing.h"

#include "api/error_codes.h"
#include "drawing/styles/layers.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "project/vyl_glob.h"
#include "store/product_error.h"
#include "tests/editing/erase/erase_fixture.h"
#include "tests/support/product/requests.h"

using namespace testing;
using network::runs;

namespace {

using PartEditing = EraseFixture;

TEST_F(PartEditing, SplitLeavesEachGrilleOnItsPieceOfAWideDuct) {
    const AcDbObjectId duct =
        network::run({0, 0, 0}, {2000, 0, 0}, network::rectangular(1000, 500));
    network::cap(duct, {2000, 0, 0});
    const AcDbObjectId near = network::grille(duct, {300, 500, 0});
    const AcDbObjectId far = network::grille(duct, {1500, 500, 0});
    const AcDbObjectId label = dimLine({duct});
    VylGlob selection = sharedVylGlob();
    // The joint takes its system from the selection that is passed in, so a system set here has to
    // turn up on it.
    selection.setSystemId(network::kExtractSystem);

    AcDbObjectId joint;
    // The point lies 70 beside the axis, as a pick on a duct 1000 wide may. It is brought onto the
    // axis, and both pieces end at (800, 0, 0).
    ASSERT_TRUE(insertTKnot(duct, {800, 70, 0}, joint, selection));

    ASSERT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {800, 0, 0}),
                                    RunsBetween({800, 0, 0}, {2000, 0, 0})));
    // A joint in a straight run is also of the type bend.
    EXPECT_EQ(network::typeOf(joint), PartType::kBend);
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(joint)->systemId(), network::kExtractSystem);
    EXPECT_THAT(carriedBy(duct), ElementsAre(near));
    EXPECT_THAT(carriedBy(runs()[1]), ElementsAre(label, far));
    EXPECT_THAT(measuredBy(label), ElementsAre(runs()[1]));
}

TEST_F(PartEditing, SplitThatFailsLeavesNothing) {
    const network::Route made = corner();
    // The bend is connected to the duct that is to be split, so it would have to be linked to the
    // new piece.
    lock(made.joints[0]);
    const auto before = filed();

    AcDbObjectId joint;
    EXPECT_FALSE(insertTKnot(made.runs[0], {800, 0, 0}, joint, sharedVylGlob()));
    // The id names a bend, which is no run that could be split.
    EXPECT_FALSE(insertTKnot(made.joints[0], {800, 0, 0}, joint, sharedVylGlob()));
    // The second run lies between y = 250, where the bend ends, and 2000. The points are before
    // it, behind it, and only 0.5 from its end, which is too near to leave a piece.
    for (const double y : {-500.0, 1999.5, 5000.0}) {
        EXPECT_FALSE(insertTKnot(made.runs[1], {2000, y, 0}, joint, sharedVylGlob())) << y;
    }

    EXPECT_TRUE(joint.isNull());
    EXPECT_TRUE(filed() == before);
}

TEST_F(PartEditing, WhatSitsOnAnEndOrOnTheCutStays) {
    // The slanting run puts the cut at (999.5, 388.5), so places along it come from calculation
    // with fractions. What sits exactly on the cut or on an end must still be given to the right
    // piece.
    const AcGePoint3d end(1999, 777, 0);
    const AcGePoint3d cut = midpoint(AcGePoint3d::kOrigin, end);
    const AcDbObjectId duct = network::run({0, 0, 0}, end);
    // An accessory exactly on the cut stays with the old duct. The grille below stands 125 off the
    // axis, so it is its place along the run that counts.
    const Ids onRun{network::accessory(duct, {0, 0, 0}), network::accessory(duct, cut)};
    const Ids onPiece{network::accessory(duct, end),
                      network::grille(duct, end + AcGeVector3d(0, 0, 125))};

    AcDbObjectId joint;
    ASSERT_TRUE(insertTKnot(duct, cut, joint, sharedVylGlob()));

    EXPECT_THAT(carriedBy(duct), ElementsAreArray(onRun));
    EXPECT_THAT(carriedBy(runs()[1]), ElementsAreArray(onPiece));
}

TEST_F(PartEditing, BothPiecesLieOnTheLayerOfTheirStatus) {
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        // The rule finds its layer by name, so both get the same pattern. With status 3 it yields
        // DUCT-DEMO.
        content.layers[0].name = content.layerRules[0].layer = "DUCT-{ST}";
    }));
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    openForWrite<ZIRNPart>(duct)->setStatusId(3);
    // The status was set directly on the object, so what was cached before has to be dropped for
    // the layer to follow it.
    openForWrite<ZIRNPathwayObject>(duct)->invalidateCaches();

    AcDbObjectId joint;
    ASSERT_TRUE(insertTKnot(duct, {800, 0, 0}, joint, sharedVylGlob()));

    for (const AcDbObjectId run : runs()) {
        EXPECT_EQ(openForRead<ZIRNPart>(run)->layer(), "DUCT-DEMO");
    }
}

TEST_F(PartEditing, WhatSitsOnADuctStaysWithItWhenADamperIsPutIn) {
    struct Attachment {
        const char* name;
        AcDbObjectId (*putOn)(AcDbObjectId duct, double x);
        // Says whether the attachment can stay when it lies in the gap of the damper, and the next
        // field whether it still can when locked. A label can in both cases, an accessory only
        // while it may be moved, a grille or collar in neither.
        bool hasPlaceAtDamper;
        bool hasPlaceWhenLocked;
    };
    const Attachment attachments[] = {
        {"label",
         [](AcDbObjectId duct, double x) {
             const AcDbObjectId line = dimLine({duct});
             // Fixes the place that decides between the pieces, as the line itself is made without
             // an x.
             openForWrite<ZIRNDimLine>(line)->setAttachPoints({{x, 0, 0}});
             return line;
         },
         true, true},
        {"accessory",
         [](AcDbObjectId duct, double x) {
             return network::accessory(duct, {x, 0, 0});
         },
         true, false},
        {"grille",
         [](AcDbObjectId duct, double x) {
             return network::grille(duct, {x, 125, 0});
         },
         false, false},
        {"collar",
         [](AcDbObjectId duct, double x) {
             return network::collar(duct,
                                    network::run({x, 0, 0}, {x, -900, 0}, network::spiro(125)));
         },
         false, false},
    };
    // The damper at 3000 takes 100 to either side.
    constexpr double kGapStart = 2900;
    constexpr double kGapEnd = 3100;
    constexpr double kBeyondTheBend = 5900;

    for (const Attachment& each : attachments) {
        // 2890 and 3101 lie just outside the gap, 2960 and 3060 inside it. At 5900 the attachment
        // is beyond the end of its run, as the bend at 6000 takes the last 250.
        for (const double x : {2890.0, 2960.0, 3060.0, 3101.0, kBeyondTheBend}) {
            for (const bool isLocked : {false, true}) {
                SCOPED_TRACE(formatText("%s at %g, locked: %d", each.name, x, isLocked));
                const AcDbObjectId duct =
                    network::route({{0, 0, 0}, {6000, 0, 0}, {6000, 2000, 0}}).runs[0];
                const AcDbObjectId id = each.putOn(duct, x);
                if (isLocked) {
                    lock(id);
                }
                const std::string before = filed()[duct] + filed()[id];

                const int error =
                    request::tryCreate(request::damper(250, {3000, 0, 0}, duct.handle().ascii()))
                        .lastError;

                const bool isAtDamper = kGapStart < x && x < kGapEnd;
                // An accessory at 2960 shows the rule: unlocked it has a place and the damper is
                // made, locked it has none and the request must fail without touching duct or
                // accessory.
                if (isAtDamper && !(isLocked ? each.hasPlaceWhenLocked : each.hasPlaceAtDamper)) {
                    EXPECT_EQ(error, ApiError::kCannotBreakDuct);
                    EXPECT_TRUE(filed()[duct] + filed()[id] == before);
                } else {
                    EXPECT_EQ(error, 0);
                    // The middle of the damper divides them: 2960 belongs to the old duct and 3060
                    // to the new piece, which is the last run in the drawing.
                    EXPECT_THAT(carriedBy(x < 3000 ? duct : runs().back()), ElementsAre(id));
                    EXPECT_THAT(carriedBy(x < 3000 ? runs().back() : duct), IsEmpty());
                }
                EXPECT_EQ(isLayerEditable(openForRead(id)->layerId()), !isLocked);
                // Objects on a locked layer would survive ERASE, so the layers are unlocked first.
                run("LAYER Unlock * \"\"\nERASE ALL \"\"");
            }
        }
    }
}

TEST_F(PartEditing, AnAccessoryMovesAsideForADamper) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {6000, 0, 0});
    const Ids accessories{network::accessory(duct, {2960, 0, 0}),
                          network::accessory(duct, {3060, 0, 0})};

    request::create(request::damper(250, {3000, 0, 0}, duct.handle().ascii()));

    // Each goes to the nearer edge of the gap, 2960 to 2900 and 3060 to 3100, and so stays on its
    // side.
    EXPECT_THAT(positionOf(accessories[0]), IsAt(2900, 0, 0));
    EXPECT_THAT(positionOf(accessories[1]), IsAt(3100, 0, 0));
}

TEST_F(PartEditing, ErasedPartTakesAccessoriesAndSharedDimensionLinesAlong) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId other = network::run({0, 900, 0}, {2000, 900, 0});
    const AcDbObjectId accessory = network::accessory(duct, {300, 0, 0});
    // The line also measures a duct that stays. It goes all the same, and the other duct must not
    // keep it in its list.
    const Ids going{duct, accessory, dimLine({duct, accessory, other})};
    openForWrite<ZIRNPart>(duct)->addReference(other);

    eraseObject(*openForWrite<ZIRNPart>(duct));

    EXPECT_THAT(going, Each(Property(&AcDbObjectId::isErased, true)));
    EXPECT_THAT(carriedBy(other), IsEmpty());
}

TEST_F(PartEditing, DimensionLineThatDoesNotOpenKeepsThePart) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    network::accessory(duct, {300, 0, 0});
    lock(dimLine({duct}));
    const auto before = filed();

    // The accessory could be erased, but the locked line can't. The exception has to leave both of
    // them and the duct in place.
    EXPECT_THROW(eraseObject(*openForWrite<ZIRNPart>(duct)), ProductError);

    EXPECT_TRUE(filed() == before);
}

TEST_F(PartEditing, PointAndDrawingExchangeTheirElevations) {
    drawing().setElevation(2500);

    // The call swaps the two heights: the point gets 2500 and the drawing 700. A second call with
    // 700 therefore finds equal heights and gives the point back unchanged.
    EXPECT_THAT(adjustToElevation({10, 20, 700}), IsAt(10, 20, 2500));
    EXPECT_EQ(drawing().elevation(), 700);
    EXPECT_THAT(adjustToElevation({10, 20, 700}), IsAt(10, 20, 700));
}

TEST_F(PartEditing, QuestionsAboutNeighbours) {
    const network::Route made = corner();
    const auto bend = openForRead<ZIRNPathwayObject>(made.joints[0]);
    EXPECT_TRUE(allConnectionsHaveSystem(*bend, network::kSupplySystem));
    EXPECT_TRUE(noConnectionHasSystem(*bend, network::kExtractSystem));

    // With one neighbour in each system both answers turn to no: not all have the supply system,
    // and one does have the extract system.
    openForWrite<ZIRNPathwayObject>(made.runs[1])->setSystemId(network::kExtractSystem);
    EXPECT_FALSE(allConnectionsHaveSystem(*bend, network::kSupplySystem));
    EXPECT_FALSE(noConnectionHasSystem(*bend, network::kExtractSystem));

    EXPECT_EQ(otherId(made.runs, made.runs[0]), made.runs[1]);
    EXPECT_EQ(otherId(made.runs, made.runs[1]), made.runs[0]);
    // The given id has to be in the list, or there is no other one to return.
    EXPECT_THROW(otherId(made.joints, made.runs[0]), ProductError);
    EXPECT_FALSE(redimensionFirstConnector({}));
}

}  // namespace
