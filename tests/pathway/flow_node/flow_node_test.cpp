#include <sys/resource.h>

#include <csignal>

#include "drawing/text/text_conversion.h"
#include "parts/connection_info.h"
#include "parts/part_dwp.h"
#include "parts/part_pick.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/windows/ui/user.h"
#include "tests/pathway/segment/run_fixture.h"
#include "tests/support/product/stream.h"

namespace {

using namespace testing;
using Node = ZIRNPathwayFlowNode;

class FlowNode : public RunFixture {
protected:
    static auto readNode(AcDbObjectId id) { return openForRead<Node>(id); }
    static auto writeNode(AcDbObjectId id) { return openForWrite<Node>(id); }
};

TEST_F(FlowNode, TakesSizeSerieAndInsulationOfItsOneRun) {
    const AcDbObjectId node = addNode({1000, 0, 0});
    EXPECT_FALSE(writeNode(node)->redimension());

    link(node, network::run({0, 0, 0}, {1000, 0, 0}, network::spiro(250).insulated()));
    EXPECT_TRUE(writeNode(node)->redimension());

    EXPECT_EQ(field(node, "DD"), "Ø250");
    EXPECT_EQ(field(node, "IC"), "Mineral wool");
    EXPECT_EQ(readNode(node)->getProductCode(), "SPIRO");
    EXPECT_THAT(readNode(node)->getPort(0).direction, IsAt(-1, 0, 0));
    EXPECT_THAT(recordEntity(node), Not(IsEmpty()));

    AcGePoint3d point(1003, 0, 500);
    PartPick pick;
    EXPECT_FALSE(readNode(node)->isEditable(point, 10, {0, 0, 1}, pick, false, false));
    EXPECT_TRUE(readNode(node)->isEditable(point, 10, {0, 0, 1}, pick, false, true));
    EXPECT_THAT(point, IsAt(1000, 0, 0));
}

TEST_F(FlowNode, OnlyAnEndNodeAnswersWithItsOwnFlow) {
    const AcDbObjectId node = addNode({}, 1);
    writeNode(node)->setFlow(25);
    writeNode(node)->setUserPressureDrop(40);
    EXPECT_EQ(ConnectionInfoEx(node, 0, nullptr).value(), 1);
    EXPECT_EQ(field(node, "FI"), "1");
    EXPECT_EQ(field(node, "QV"), "25");
    EXPECT_EQ(field(node, "Q3"), "90");
    EXPECT_EQ(field(node, "Q4"), "90000");
    EXPECT_EQ(field(node, "DP"), "40");
    EXPECT_EQ(field(node, "FG"), "1 (-)");

    writeNode(node)->setFlowNodeType(9);
    EXPECT_NE(field(node, "Q3"), "90");
    EXPECT_THAT(run("LIST L \"\""), HasSubstr("  FN-ID = 1, FN-type = 9\n"));
}

TEST_F(FlowNode, ADestinationIsKeptRelativeWhereThatIsPossible) {
    const struct {
        ustr given, stored, full;
        std::string label;
    } cases[] = {
        {u"C:\\q\\b.dwg", u"..\\q\\b.dwg", u"C:\\q\\b.dwg", "7 (..\\q\\b)"},
        {u"C:\\q\\b", u"..\\q\\b", u"C:\\q\\b", "7 (..\\q\\b)"},
        {u"D:\\b.dwg", u"D:\\b.dwg", u"D:\\b.dwg", "7 (D:\\b)"},
        {ustr(300, u'x'), ustr(300, u'x'), u"", "7 (" + std::string(260, 'x') + ")"},
    };
    for (const auto& each : cases) {
        const AcDbObjectId node = addNode({}, 7, FlowNodeType::kUp, each.given);
        EXPECT_EQ(readNode(node)->getDestination(), each.stored);
        EXPECT_EQ(readNode(node)->getDestinationFullPath(), each.full);
        EXPECT_EQ(field(node, "FG"), each.label);
    }
}

TEST_F(FlowNode, PartnersHaveOppositeTypesAndOneSystem) {
    const auto up = readNode(addNode({}, 7, FlowNodeType::kUp, u"C:\\p\\b.dwg"));
    const auto other = writeNode(addNode({}, 7, FlowNodeType::kDown));
    const auto match = [&](const ustr& path, double distance = 0) {
        return Node::matchPartner(*other, *up, path, {}, {distance, 0, 0});
    };

    EXPECT_EQ(match(u"c:\\P\\B.DWG"), PartnerMatch::kPartners);
    EXPECT_EQ(match(u"C:\\p\\c.dwg"), PartnerMatch::kOtherDestination);
    EXPECT_EQ(match(u"C:\\p\\b.dwg", 1001), PartnerMatch::kTooFarApart);
    EXPECT_EQ(Node::matchPartner(*up, *other, u"", {}, {}), PartnerMatch::kNoDestination);
    other->setSystemId(2);
    EXPECT_EQ(match(u"C:\\p\\b.dwg"), PartnerMatch::kOtherSystem);
    for (const int type : {FlowNodeType::kThis, FlowNodeType::kUp, FlowNodeType::kLeft}) {
        other->setFlowNodeType(type);
        EXPECT_EQ(match(u"C:\\p\\b.dwg"), PartnerMatch::kUnrelated);
    }
}

TEST_F(FlowNode, AnIdIsInUseByOneNodeOrByAPairInTheSameDrawing) {
    constexpr int kSupply = SystemType::kSupplyAir;
    const AcDbObjectId up = addNode({}, 7, FlowNodeType::kUp);
    const AcDbObjectId first = addNode({}, 3, FlowNodeType::kThis);
    AcDbObjectId partner;

    EXPECT_TRUE(Node::isNodeIdInUse(SystemType::kExtractAir, 7, FlowNodeType::kUp, {}));
    EXPECT_FALSE(Node::isNodeIdInUse(SystemType::kHeatingFlow, 7, FlowNodeType::kUp, {}));
    EXPECT_FALSE(Node::isNodeIdInUse(kSupply, 7, FlowNodeType::kUp, up));
    EXPECT_FALSE(Node::isNodeIdInUse(kSupply, 3, FlowNodeType::kThis, {}));
    EXPECT_FALSE(Node::findThisPartner(3, partner, first, kSupply));

    const AcDbObjectId second = addNode({}, 3, FlowNodeType::kThis);
    EXPECT_TRUE(Node::isNodeIdInUse(kSupply, 3, FlowNodeType::kThis, {}));
    EXPECT_TRUE(Node::findThisPartner(3, partner, first, kSupply));
    EXPECT_EQ(partner, second);
    EXPECT_EQ(Node::highestNodeId(SystemType::kNone), 7);
    EXPECT_EQ(Node::highestNodeId(SystemType::kHeatingFlow), 0);
}

TEST_F(FlowNode, BothLayoutsAndTheStoreCarryEveryField) {
    const auto node = writeNode(addNode({}, 7, FlowNodeType::kBack));
    node->setDestination(u"ä.dwg", 5);
    node->setFlow(25);
    node->setUserPressureDrop(40);
    const auto ownFields = [](std::string_view destination) {
        Stream fields = Stream().xyz(1, 0, 0).i16(0).i16(1).i16(1).i32(7).i8(7).i8(0);
        return EndsWith(fields.text16(destination).f64(25).f64(40).i16(5).bytes());
    };
    EXPECT_THAT(filedFields(*node), ownFields("ä.dwg"));

    std::string old;
    {
        const PreviousReleaseScope previous;
        old = filedFields(*node);
    }
    EXPECT_THAT(old, ownFields("\xE4.dwg"));
    Node back;
    ASSERT_EQ(Stream().raw(old).readInto(back), Acad::eOk);
    EXPECT_EQ(back.formatVersion(), FormatVersion::kPreviousRelease);
    EXPECT_THAT(filedFields(back), ownFields("ä.dwg"));
    EXPECT_NE(Stream().raw(old.substr(0, old.size() - 1)).readInto(back), Acad::eOk);

    QVar2 store;
    ASSERT_TRUE(node->writeVariables(store));
    EXPECT_THAT(filedFields(Node(store)), ownFields("ä.dwg"));
}

/// The current drawing has a node that leads up to a closed one, where its partner leads back.
class LinkedFloors : public FlowNode {
protected:
    static constexpr char kAbove[] = "C:\\p\\b.dwg";

    LinkedFloors() {
        run("NEW");
        connect(kAbove);
        addNode({}, 7, FlowNodeType::kDown, narrowToUstr(kDrawing));
        run("QSAVE CLOSE");
        addNode({});
        up = addNode({1000, 2000, 2500}, 7, FlowNodeType::kUp, narrowToUstr(kAbove));
    }

    ustr partnersDestinationOnDisk() {
        restartAndOpen(kAbove);
        return readNode(lastEntity())->getDestination();
    }

    AcDbObjectId up;
};

TEST_F(LinkedFloors, TheViewerListsTheNodesThatLeadSomewhere) {
    writeNode(up)->setDescription(u"to floor 2");
    EXPECT_NO_THROW(
        run("ZIRNFNV\n"
            "expect 120 count = 1\n"
            "expect 120 item 0 = 1000|2000|2500|SUP : Supply air|7|to floor 2|Up|b.dwg\n"
            "look\n"
            "press 2"));
    EXPECT_THAT(
        win::transcript(),
        testing::Contains(testing::HasSubstr("|Connection node ID|Description|Direction|")));
}

TEST_F(LinkedFloors, UnlinkingEmptiesBothDestinations) {
    EXPECT_TRUE(writeNode(up)->unlinkPartner(true));

    EXPECT_EQ(readNode(up)->getDestination(), u"");
    EXPECT_EQ(partnersDestinationOnDisk(), u"");
}

TEST_F(LinkedFloors, AnOpenDrawingIsChangedButNotSaved) {
    run(std::string("OPEN ") + kAbove);
    const AcDbObjectId down = lastEntity();
    run(std::string("OPEN ") + kDrawing);

    EXPECT_TRUE(writeNode(up)->unlinkPartner(true));

    EXPECT_EQ(readNode(down)->getDestination(), u"");
    EXPECT_EQ(acDocManager()->totalLockCount(), 0);
    EXPECT_EQ(partnersDestinationOnDisk(), u"a.dwg");
}

TEST_F(LinkedFloors, BothStayLinkedWhenThePartnersDrawingCannotBeSaved) {
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit fullDisk{100, usual.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    const bool unlinked = writeNode(up)->unlinkPartner(true);
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);

    EXPECT_FALSE(unlinked);
    EXPECT_EQ(readNode(up)->getDestination(), u"b.dwg");
    EXPECT_EQ(partnersDestinationOnDisk(), u"a.dwg");
}

TEST_F(LinkedFloors, ADrawingWithoutAProjectIsRefused) {
    run("NEW SAVEAS C:\\p\\plain.dwg CLOSE");
    writeNode(up)->setDestination(u"C:\\p\\plain.dwg", 0);

    EXPECT_FALSE(writeNode(up)->unlinkPartner(true));

    EXPECT_THAT(win::transcript(), Contains(HasSubstr("open & save it first. PLAIN.DWG.")));
    EXPECT_EQ(readNode(up)->getDestination(), u"plain.dwg");
}

}  // namespace
