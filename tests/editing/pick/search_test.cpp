/*
 * Checks how a pick is narrowed down to one object. A search context decides by kind, system and
 * earlier picks whether an object is eligible, searchers collect the objects around a point and
 * settle on one, and a classifier assigns component types. The tests call these classes directly
 * on networks they draw themselves, and use a command where entities are changed or a dialog has
 * to be answered.
 */
#include "drawing/extended_data.h"
#include "editing/draw_operation.h"
#include "editing/pick/database_searchers.h"
#include "editing/pick/object_searcher.h"
#include "editing/pick/search_area.h"
#include "editing/pick/search_classifiers.h"
#include "pathway/component_type.h"
#include "pathway/flow_node/flow_node.h"
#include "tests/editing/pick/pick_fixture.h"

using namespace testing;
using namespace SearchOption;
using network::steelPipe;

namespace {

class Search : public PickFixture {
protected:
    static AcDbObjectId pipe(int systemType) {
        return network::run({0, 9000, 0}, {1000, 9000, 0}, steelPipe(15).ofType(systemType));
    }
    // The system id in its extended data is what makes a plain line count as labelled. The id of
    // the line is taken as the last entity in model space, so nothing may be drawn between the
    // command and that query.
    static AcDbObjectId line(bool isLabelled) {
        run("LINE 0,7000 100,7000 \"\"");
        const AcDbObjectId id = modelSpaceEntities().last();
        if (isLabelled) {
            inCommand("", [&] {
                setXDataInt(AcDbObjectPointer<AcDbEntity>(id, AcDb::kForWrite).get(),
                            XDataKey::kSystemId, 1);
            });
        }
        return id;
    }
};

TEST_F(Search, ContextAcceptsByKindAndSystem) {
    const Floor f;
    const AcDbObjectId accessory = network::accessory(f.c, {4000, 1000, 2500});
    const AcDbObjectId raised = pipe(SystemType::kHeatingFlow + SystemType::kOffset);
    // The options work together: kWithoutOpenEnds removes open ends from kConnectors, and
    // kOpenEnds brings them back. System 2 turns the duct a away but lets the accessory on c pass.
    // A system type with kOffset added is refused until kOffsetSystemTypes is given.
    const struct {
        AcDbObjectId id;
        std::uint32_t options;
        bool isAccepted;
        int system = CircleSearchContext::kAnySystem;
    } cases[] = {
        {f.endOfA, kConnectors, true},
        {f.endOfA, kConnectors | kWithoutOpenEnds, false},
        {f.endOfA, kConnectors | kWithoutOpenEnds | kOpenEnds, true},
        {f.a, kDevices, false},
        {network::damper({0, 8000, 0}), kComponents, true},
        {network::box({0, 6000, 0}, 500, 500, 500), kBoxes, true},
        {f.a, kSegments, false, 2},
        {accessory, kAccessories, true, 2},
        {raised, kSegments, false},
        {raised, kSegments | kOffsetSystemTypes, true},
        {labelOn(f.a, {500, 0, 2500}), kDimLines, true},
        {line(true), kLabelledEntities, true},
        {line(true), kPlainEntities, false},
        {line(false), kLabelledEntities, false},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(CircleSearchContext(each.options, each.system).acceptObject(each.id),
                  each.isAccepted)
            << "case " << &each - cases;
    }
}

TEST_F(Search, ContextConnectsBySystemTypeAndByItsFirstPick) {
    using namespace SystemType;
    const Upright upright;
    const AcDbObjectId heater = network::radiator({0, 5000, 0});
    const AcDbObjectId towelRail = network::radiator({0, 6000, 0}, steelPipe(15).ofType(kHotWater));
    CircleSearchContext context(kSegments | kDevices);

    // A pipe connects only to its own system type here, whereas a radiator also serves the type
    // that belongs with its own: the heater takes the heating return and the towel rail on hot
    // water takes circulation water. Neither accepts a type from outside its pair.
    EXPECT_FALSE(context.isConnectable(pipe(kHeatingFlow), kHeatingReturn));
    EXPECT_TRUE(context.isConnectable(heater, kHeatingReturn));
    EXPECT_FALSE(context.isConnectable(heater, kHotWater));
    EXPECT_TRUE(context.isConnectable(towelRail, kCirculationWater));
    EXPECT_FALSE(context.isConnectable(towelRail, kColdWater));
    EXPECT_FALSE(context.isConnectable(heater, kExtractAir));

    // From here on the first pick counts as well. The separate pipe remains connectable, but the
    // riser, which belongs to the same route as the picked duct, does not.
    context.addPicked(upright.duct);
    EXPECT_TRUE(context.isConnectable(pipe(kHeatingFlow), kNone));
    EXPECT_FALSE(context.isConnectable(upright.riser, kNone));
    EXPECT_FALSE(context.isConnectable(heater, kNone));
}

TEST_F(Search, PickTriesTheSecondSystemTypeAndPassesOverExclusions) {
    // The using-declaration makes setSystemTypes callable from the test.
    struct Operation : ZIRNDraw {
        using ZIRNDraw::setSystemTypes;
    } operation;
    const AcDbObjectId back = pipe(SystemType::kHeatingReturn);
    // The context is taken by value, so nothing that one pick adds to it reaches the next.
    const auto pick = [&](CircleSearchContext context) {
        // The point lies 40 beside the pipe, within the pick radius of 50, and 700 above it. A hit
        // moves it onto the axis at (400, 9000, 0), so the height does not hinder the pick.
        AcGePoint3d point(400, 9040, 700);
        AcDbObjectId id;
        operation.pickObject(point, id, context);
        EXPECT_TRUE(id.isNull() || point == AcGePoint3d(400, 9000, 0));
        return id;
    };

    operation.setSystemTypes(SystemType::kHeatingFlow);
    EXPECT_TRUE(pick(CircleSearchContext(kSegments)).isNull());
    // The pipe carries heating return, so it is found only once that is set as the second type.
    // With the same two types, listing it as an exclusion hides it again.
    operation.setSystemTypes(SystemType::kHeatingFlow, SystemType::kHeatingReturn);
    EXPECT_EQ(pick(CircleSearchContext(kSegments)), back);
    EXPECT_TRUE(pick(CircleSearchContext(kSegments, -1, {}, {back})).isNull());
}

TEST_F(Search, PartContextFindsVoidsAndFlowNodes) {
    run("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6");
    const AcDbObjectId provision = modelSpaceEntities().last();
    auto made = std::make_unique<ZIRNPathwayFlowNode>();
    made->setPartType(PartType::kFlowNode);
    made->setPosition({2000, 0, 0});
    made->setFlowNodeType(FlowNodeType::kThis);
    network::putInSystem(*made, network::spiro(250));
    const AcDbObjectId node = network::add(std::move(made));

    // The two objects are 2000 apart, so with a radius of 50 each search can reach only one of
    // them.
    for (const auto& [x, id] : {std::pair{0.0, provision}, {2000.0, node}}) {
        const CircleSearchArea area({x, 0, 0}, 50);
        const SearchContextPtr context = newPartSearchContext();
        ObjectSearcher searcher(area, *context);
        searcher.pick();
        EXPECT_EQ(searcher.resultId(), id);
    }
    EXPECT_FALSE(CircleSearchContext(kTypedFlowNodes | kDirectedFlowNodes).acceptObject(node));
}

TEST_F(Search, RunLosesToTheFittingAtItsEndAndSearchesAddUp) {
    const Floor floor;
    const PartProSearchClassifier classifier;
    DatabaseSearcher searcher(&drawing(), &classifier, 300);

    // At 3800 both b and the bend are within the radius of 300, and the fitting is kept. The
    // second search adds its hit to the first instead of replacing it, and its point is the place
    // on the axis of a nearest to (500, -200).
    searcher.search({3800, 0, 0});
    searcher.search({500, -200, 0});

    SearchHits hits;
    searcher.appendHits(hits);
    EXPECT_THAT(hits, ElementsAre(Field(&SearchHit::id, floor.bend),
                                  Field(&SearchHit::point, IsAt(500, 0, 2500))));
}

TEST_F(Search, RowKeepsItsObjectWhenANearerOneCannotDescribeItself) {
    const Floor floor;
    const AcDbObjectId upper = network::run({0, 0, 4000}, {2000, 0, 4000});
    const AcDbObjectId orphan = network::accessory(upper, {1000, 0, 4000});
    const CircleSearchArea area({1000, 0, 0}, 50);
    const SearchContextPtr everything = newUnfilteredSearchContext();
    ObjectSearcher searcher(area, *everything);

    // Erasing the upper duct leaves its accessory in the search area but unable to describe
    // itself, so it gets no row. The two remaining rows are x at 3000 and a at 2500. Row 1 has to
    // yield a; counting the accessory as well would yield x.
    inCommand("\nexpect rows = 2\nfield row = 1\nbutton OK", [&] {
        AcDbObjectPointer<AcDbEntity>(upper, AcDb::kForWrite)->erase();
        EXPECT_TRUE(area.containsObject(orphan));
        searcher.pick();
    });

    EXPECT_EQ(searcher.resultId(), floor.a);
}

TEST_F(Search, ComponentTypeGoesByTradeAndLetter) {
    const Floor f;
    // The system matters as well as the class: one radiator is 10 on heating and another 22 on hot
    // water. An added kOffset still leads to a type, here 9 for the pipe.
    const std::pair<AcDbObjectId, int> cases[] = {
        {f.a, 0},
        {f.tee, 0},
        {f.terminal, 1},
        {network::damper({0, 4000, 0}), 4},
        {network::accessory(f.c, {4000, 1000, 2500}), 6},
        {pipe(SystemType::kHeatingReturn + SystemType::kOffset), 9},
        {network::radiator({0, 5000, 0}), 10},
        {network::radiator({0, 6000, 0}, steelPipe(15).ofType(SystemType::kHotWater)), 22},
        {line(true), 41},
        {line(false), ComponentType::kNone},
    };
    for (const auto& [id, expected] : cases) {
        int type = 0;
        const int answer = classifyComponentType(*openForRead<AcDbEntity>(id), type);
        EXPECT_EQ(type, expected);
        // The return value is 0 exactly when the type found is not negative.
        EXPECT_EQ(answer == 0, expected >= 0);
    }
}

}  // namespace
