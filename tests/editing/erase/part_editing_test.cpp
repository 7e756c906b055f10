#include "editing/repair/part_editing.h"

#include "editing/repair/attachment_transfer.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "project/vyl_glob.h"
#include "store/product_error.h"
#include "tests/editing/erase/erase_fixture.h"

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
    selection.setSystemId(network::kExtractSystem);

    AcDbObjectId joint;
    ASSERT_TRUE(insertTKnot(duct, {800, 70, 0}, joint, selection));

    ASSERT_THAT(runs(), ElementsAre(RunsBetween({0, 0, 0}, {800, 0, 0}),
                                    RunsBetween({800, 0, 0}, {2000, 0, 0})));
    EXPECT_EQ(network::typeOf(joint), PartType::kBend);
    EXPECT_EQ(openForRead<ZIRNPathwayObject>(joint)->systemId(), network::kExtractSystem);
    EXPECT_THAT(carriedBy(duct), ElementsAre(near));
    EXPECT_THAT(carriedBy(runs()[1]), ElementsAre(label, far));
    EXPECT_THAT(measuredBy(label), ElementsAre(runs()[1]));
}

TEST_F(PartEditing, SplitThatFailsLeavesNothing) {
    const network::Route made = corner();
    lock(made.joints[0]);
    const auto before = filed();

    AcDbObjectId joint;
    EXPECT_FALSE(insertTKnot(made.runs[0], {800, 0, 0}, joint, sharedVylGlob()));
    EXPECT_FALSE(insertTKnot(made.joints[0], {800, 0, 0}, joint, sharedVylGlob()));
    for (const double y : {-500.0, 1999.5, 5000.0}) {
        EXPECT_FALSE(insertTKnot(made.runs[1], {2000, y, 0}, joint, sharedVylGlob())) << y;
    }

    EXPECT_TRUE(joint.isNull());
    EXPECT_TRUE(filed() == before);
}

TEST_F(PartEditing, WhatSitsOnAnEndOrOnTheCutStays) {
    const AcGePoint3d end(1999, 777, 0);
    const AcGePoint3d cut = midpoint(AcGePoint3d::kOrigin, end);
    const AcDbObjectId duct = network::run({0, 0, 0}, end);
    const Ids onRun{network::label(duct, {0, 0, 0}), network::label(duct, cut)};
    const Ids onPiece{network::label(duct, end),
                      network::grille(duct, end + AcGeVector3d(0, 0, 125))};

    AcDbObjectId joint;
    ASSERT_TRUE(insertTKnot(duct, cut, joint, sharedVylGlob()));

    EXPECT_THAT(carriedBy(duct), ElementsAreArray(onRun));
    EXPECT_THAT(carriedBy(runs()[1]), ElementsAreArray(onPiece));
}

TEST_F(PartEditing, BothPiecesLieOnTheLayerOfTheirStatus) {
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& content) {
        content.layers[0].name = content.layerRules[0].layer = "DUCT-{ST}";
    }));
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    openForWrite<ZIRNPart>(duct)->setStatusId(3);
    openForWrite<ZIRNPathwayObject>(duct)->invalidateCaches();

    AcDbObjectId joint;
    ASSERT_TRUE(insertTKnot(duct, {800, 0, 0}, joint, sharedVylGlob()));

    for (const AcDbObjectId run : runs()) {
        EXPECT_EQ(openForRead<ZIRNPart>(run)->layer(), "DUCT-DEMO");
    }
}

TEST_F(PartEditing, WhatLayInTheGapGoesAndTheBranchOfACollarIsCapped) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {3000, 0, 0}, network::spiro(400));
    const AcDbObjectId branch = network::run({1500, 0, 0}, {1500, 1000, 0}, network::spiro(160));
    network::cap(branch, {1500, 1000, 0});
    const AcDbObjectId label = network::label(duct, {1200, 0, 0});
    const Ids going{label, network::collar(duct, branch), network::grille(duct, {1000, 200, 0}),
                    dimLine({duct}), dimLine({label})};
    const AcDbObjectId shared = dimLine({duct, branch});
    AcDbObjectId piece;
    openForWrite<ZIRNPathwaySegment>(duct)->splitAt({900, 0, 0}, {2000, 0, 0}, piece);

    EXPECT_EQ(transferAttachments(duct, label, false), -1);
    EXPECT_EQ(transferAttachments(duct, piece, false), 0);

    EXPECT_THAT(going, Each(Property(&AcDbObjectId::isErased, true)));
    EXPECT_THAT(carriedBy(duct), IsEmpty());
    EXPECT_THAT(measuredBy(shared), ElementsAre(branch));
    EXPECT_THAT(openEnds(), SizeIs(1));
}

TEST_F(PartEditing, ErasedPartTakesAccessoriesAndSharedDimensionLinesAlong) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    const AcDbObjectId other = network::run({0, 900, 0}, {2000, 900, 0});
    const AcDbObjectId label = network::label(duct, {300, 0, 0});
    const Ids going{duct, label, dimLine({duct, label, other})};
    openForWrite<ZIRNPart>(duct)->addReference(other);

    eraseObject(*openForWrite<ZIRNPart>(duct));

    EXPECT_THAT(going, Each(Property(&AcDbObjectId::isErased, true)));
    EXPECT_THAT(carriedBy(other), IsEmpty());
}

TEST_F(PartEditing, DimensionLineThatDoesNotOpenKeepsThePart) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {2000, 0, 0});
    network::label(duct, {300, 0, 0});
    lock(dimLine({duct}));
    const auto before = filed();

    EXPECT_THROW(eraseObject(*openForWrite<ZIRNPart>(duct)), ProductError);

    EXPECT_TRUE(filed() == before);
}

TEST_F(PartEditing, PointAndDrawingExchangeTheirElevations) {
    drawing().setElevation(2500);

    EXPECT_THAT(adjustToElevation({10, 20, 700}), IsAt(10, 20, 2500));
    EXPECT_EQ(drawing().elevation(), 700);
    EXPECT_THAT(adjustToElevation({10, 20, 700}), IsAt(10, 20, 700));
}

TEST_F(PartEditing, QuestionsAboutNeighbours) {
    const network::Route made = corner();
    const auto bend = openForRead<ZIRNPathwayObject>(made.joints[0]);
    EXPECT_TRUE(allConnectionsHaveSystem(*bend, network::kSupplySystem));
    EXPECT_TRUE(noConnectionHasSystem(*bend, network::kExtractSystem));

    openForWrite<ZIRNPathwayObject>(made.runs[1])->setSystemId(network::kExtractSystem);
    EXPECT_FALSE(allConnectionsHaveSystem(*bend, network::kSupplySystem));
    EXPECT_FALSE(noConnectionHasSystem(*bend, network::kExtractSystem));

    EXPECT_EQ(otherId(made.runs, made.runs[0]), made.runs[1]);
    EXPECT_EQ(otherId(made.runs, made.runs[1]), made.runs[0]);
    EXPECT_THROW(otherId(made.joints, made.runs[0]), ProductError);
    EXPECT_FALSE(redimensionFirstConnector({}));
}

}  // namespace
