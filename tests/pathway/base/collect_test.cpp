/*
 * Walks a small network of linked parts in several ways and compares the ids found, mostly in
 * their exact order. A collector is created for one kind of walk, told to run it, and then asked
 * for its result. Most walks follow the links alone, so the ducts may all lie in one place; the
 * run tests also depend on where the ducts lie.
 */
#include "pathway/walks/collect.h"

#include "pathway/box/box.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "tests/pathway/base/loose_parts.h"

using namespace testing;

namespace {

// Answers a copy, so the collector may go away. Finding nothing is a success too: the layer test
// passes empty results through here.
AcDbObjectIdArray resultOf(const ZIRNCollect& collector) {
    AcDbObjectIdArray ids;
    EXPECT_TRUE(collector.result(ids));
    return ids;
}

AcDbObjectId addedFitting() {
    return added<ZIRNPathwayConnector>();
}

/// A feed, a ring main between two tees, and behind it a terminal.
class Collect : public ProductFixture {
protected:
    // The parts below are already in the drawing when this body runs. Naming firstTee twice closes
    // the ring, and the order of linking is the order in which the walks meet the neighbours. The
    // grille hangs on the outlet as an attached device, not as a connection.
    Collect() {
        linkInARow({feed, firstTee, left, secondTee, right, firstTee});
        linkInARow({secondTee, outlet, terminal});
        edited(outlet)->addAttachedDevice(grille);
        edited(grille)->setVariableInt(3050, 1);
    }

    const AcDbObjectId feed = addedDuct(), left = addedDuct(), right = addedDuct(),
                       outlet = addedDuct(), stranger = addedDuct();
    const AcDbObjectId firstTee = addedFitting(), secondTee = addedFitting();
    const AcDbObjectId terminal = added<ZIRNPathwayDevice>(), grille = added<ZIRNPathwayDevice>();
};

TEST_F(Collect, NetworkHasEveryObjectOnceAndItsGrillesLast) {
    const auto collector = ZIRNCollect::createForNetwork();
    collector->collectNetwork(feed);
    // The walk goes deep first: left leads on to secondTee and right before firstTee gets to its
    // own link to right, which by then has been visited.
    EXPECT_THAT(resultOf(*collector),
                ElementsAre(feed, firstTee, left, secondTee, right, outlet, terminal, grille));
}

TEST_F(Collect, NetworkWithAnErasedObjectFails) {
    edited(right)->erase();
    EXPECT_FALSE(ZIRNCollect::createForNetwork()->collectNetwork(feed));
}

TEST_F(Collect, BranchIsWhatLiesBeyondANeighbour) {
    // Starts at the tee but leaves it through the outlet alone, so the ring stays out. The pair
    // has to be neighbours: feed and outlet are not, and fail below.
    const auto collector = ZIRNCollect::createBranch(secondTee, outlet);
    collector->setIncludeAttachedDevices(false);
    collector->collectBranch();
    EXPECT_THAT(resultOf(*collector), ElementsAre(secondTee, outlet, terminal));
    EXPECT_FALSE(ZIRNCollect::createBranch(feed, outlet)->collectBranch());
}

TEST_F(Collect, PathLeadsPastARingMainWithinOneSystem) {
    const auto collector = ZIRNCollect::createBranch(feed, terminal);
    collector->collectPath();
    // The path takes one side of the ring, by way of left, and leaves right out. The grille comes
    // along with the outlet that it is attached to.
    EXPECT_THAT(resultOf(*collector),
                ElementsAre(feed, firstTee, left, secondTee, outlet, terminal, grille));
    EXPECT_FALSE(ZIRNCollect::createBranch(feed, stranger)->collectPath());

    // The outlet is the one way to the terminal, so a different system there cuts the path.
    edited(outlet)->setSystemId(kExtract);
    EXPECT_FALSE(ZIRNCollect::createBranch(feed, terminal)->collectPath());
}

TEST_F(Collect, LayerIsMatchedExactly) {
    addLayer(u"DUCTS");
    edited(left)->setLayer("DUCTS");
    const auto onLayer = [](const ustr& layer, int system) {
        const auto collector = ZIRNCollect::createForLayer(layer, system);
        collector->collectOnLayer();
        return resultOf(*collector);
    };
    // System 0 lets the supply duct through, while kExtract shuts it out.
    EXPECT_THAT(onLayer(u"DUCTS", 0), ElementsAre(left));
    EXPECT_THAT(onLayer(u"Ducts", 0), IsEmpty());
    EXPECT_THAT(onLayer(u"DUCTS", kExtract), IsEmpty());
}

TEST_F(Collect, RunIsWhatLooksStraightOrWhatLiesInThePlane) {
    const AcDbObjectId first = addedDuct({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId rising = addedDuct({1000, 0, 0}, {2000, 0, 500});
    const AcDbObjectId across = addedDuct({1000, 0, 0}, {1000, 900, 0});
    const AcDbObjectId tee = addedFitting();
    linkInARow(
        {addedDuct({-900, 0, 0}, {-300, 0, 0}), added<ZIRNPathwayBox>(), first, tee, rising});
    linkInARow({tee, across});

    // Flattened, the rising duct goes on along X and belongs to the run, while the one along Y
    // turns off. Otherwise height counts: the duct along Y stays at z = 0 and the rising one
    // leaves that level. In both cases the box ends the run, although the duct behind it lies on
    // the same line.
    const auto runOf = [first](bool flattened) {
        const auto collector = ZIRNCollect::createForRun(first, flattened);
        collector->collectRunInPlan();
        return resultOf(*collector);
    };
    EXPECT_THAT(runOf(true), ElementsAre(first, tee, rising));
    EXPECT_THAT(runOf(false), ElementsAre(first, tee, across));
    // A start that rises itself gives no level plane to stay in.
    EXPECT_FALSE(ZIRNCollect::createForRun(rising, false)->collectRunInPlan());
}

/// In plan a riser is a point. At its top a bend leads to a level run along Y.
class CollectRiser : public ProductFixture {
protected:
    // Links the bend only now, so whatever a test has linked to the riser before comes first among
    // its neighbours.
    AcDbObjectIdArray runInPlan() const {
        linkInARow({riser, bend, level});
        const auto collector = ZIRNCollect::createForRun(riser, true);
        collector->collectRunInPlan();
        return resultOf(*collector);
    }

    const AcDbObjectId riser = addedDuct({0, 0, 0}, {0, 0, 2000});
    const AcDbObjectId bend = addedFitting();
    const AcDbObjectId level = addedDuct({0, 0, 2000}, {0, 900, 2000});
};

TEST_F(CollectRiser, TakesNoDirectionFromADevice) {
    const AcDbObjectId radiator = added<ZIRNPathwayDevice>();
    edited(radiator)->setPartType(PartType::kRadiator);
    // The radiator is met before the bend, while the run still has no direction in plan. Had it
    // set one, the level duct along Y could be turned away.
    linkInARow({riser, radiator});

    EXPECT_THAT(runInPlan(), ElementsAre(riser, radiator, bend, level));
}

TEST_F(CollectRiser, WithAStraightFittingTakesInNothingLevel) {
    const AcDbObjectId lower = addedDuct({0, 0, -900}, {0, 0, 0});
    const AcDbObjectId joint = addedFitting();
    // Opposite directions at its two ends make the joint a straight vertical fitting, which
    // linkInARow has no means to express. The ducts' sides of the links are then added by hand.
    edited<ZIRNPathwayConnector>(joint)->connectAtPoint(riser, AcGeVector3d::kZAxis);
    edited<ZIRNPathwayConnector>(joint)->connectAtPoint(lower, -AcGeVector3d::kZAxis);
    edited(riser)->addConnection(joint);
    edited(lower)->addConnection(joint);

    // The bend is still taken as a neighbour of the riser, but the level duct behind it is not.
    EXPECT_THAT(runInPlan(), ElementsAre(riser, joint, bend, lower));
}

}  // namespace
