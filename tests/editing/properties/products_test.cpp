// What the editors write back into devices, components and the special parts.

#include <functional>

#include "annotations/dim_line/dim_line.h"
#include "annotations/labels/label_data.h"
#include "annotations/labels/revision_mark.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/entities/line.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/records/part_record.h"
#include "tests/editing/properties/properties_fixture.h"
#include "tests/support/product/network_boxes.h"
#include "tests/support/product/property_text.h"
#include "tests/support/product/requests.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

// The ids come in the order of the warnings, repeated ones included, so a test can check the order
// as well as the presence.
std::vector<int> warningIds() {
    std::vector<int> ids;
    for (int number = 0; number < warn_count(); ++number) {
        ids.push_back(warn_at(number)->messageId);
    }
    return ids;
}

class Products : public PropertiesFixture {
protected:
    // Copies the first valve product under another key and changes the last number of its shape,
    // which is its length. The family must be in the catalogue, because the search result is used
    // directly. A failed assertion leaves just this helper, so the calling test runs on.
    static void addValveProduct(const std::string& key, std::int16_t length) {
        ASSERT_TRUE(Catalogue::current().change([&](CatalogueContent& content) {
            auto& products = std::ranges::find(content.families, "RVK", &FamilyRow::key)->products;
            products.push_back(products.front());
            products.back().key = key;
            products.back().shape.back() = length;
        }));
    }

    /// A lone part of that class and letter.
    template <class Class>
    static AcDbObjectId lone(char type, const network::RunKind& kind, int externalFunction = 0) {
        auto made = std::make_unique<Class>();
        made->setPartType(type);
        made->setDirection(AcGeVector3d::kZAxis);
        network::putInSystem(*made, kind);
        // Zero leaves the variable out altogether, which is how a part without an external
        // function looks.
        if (externalFunction != 0) {
            made->writableVariables().set(Var::kExternalFunction, externalFunction);
        }
        return network::add(std::move(made));
    }
};

TEST_F(Products, ATerminalKeepsItsPortThroughAnotherProductAndCollar) {
    using namespace request;
    const Handle device = create(terminal(160, {2400, 0, 2500}, {1, 0, 0}));
    const AcDbObjectId ductId =
        request::idOf(create(duct(spiro(160), at({0, 0, 2500}), to(device))));
    const AcDbObjectId id = request::idOf(device);
    ASSERT_THAT(ductId, RunsBetween({0, 0, 2500}, {2150, 0, 2500}));

    // The body stays at 2400 and the duct gives way: a 125 terminal on a 160 duct needs a
    // reduction, which takes 50 off the duct, from 2150 to 2100.
    edit(id, "field product = ATD-R-125\nexpect size = 125\nbutton OK");
    EXPECT_THAT(Products::part(id)->position(), IsAt(2400, 0, 2500));
    EXPECT_EQ(Products::part(id)->shownProductCode(), u"ATD-R 125");
    EXPECT_EQ(Products::part(id)->getPortReductions().size(), 1u);
    EXPECT_THAT(ductId, RunsBetween({0, 0, 2500}, {2100, 0, 2500}));

    // Here it is the other way round: the duct stays at 2100 and the body moves out by 200.
    // Opening and cancelling the insulation dialog in between must not lose the entry.
    edit(id, "field collarLength = 200\nbutton Insulation\nbutton Cancel\nbutton OK");
    EXPECT_THAT(Products::part(id)->position(), IsAt(2600, 0, 2500));
    EXPECT_THAT(ductId, RunsBetween({0, 0, 2500}, {2100, 0, 2500}));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Products, ANewCollarGivesAParametricTerminalItsBody) {
    const AcDbObjectId device = network::modelledTerminal({2000, 0, 2500});
    const AcDbObjectId duct = network::run({0, 0, 2500}, {1500, 0, 2500}, network::spiro(125));
    network::linkToDevice(device, duct);

    // The collar gets 70 shorter, so the body comes from 2000 to 1930 while its port stays on the
    // duct's end at 1500. The modelled body must be rebuilt too: 780 long is the 80 of the collar
    // and 700 of body.
    edit(device, "expect collarLength = 150\nfield collarLength = 80\nbutton OK");

    EXPECT_THAT(Products::part(device)->position(), IsAt(1930, 0, 2500));
    EXPECT_THAT(network::portOf(device), IsAt(1500, 0, 2500));
    EXPECT_THAT(duct, RunsBetween({0, 0, 2500}, {1500, 0, 2500}));
    const AcDbExtents body = Products::part(device)->getModelExtents().value();
    EXPECT_THAT(body.maxPoint() - body.minPoint(), IsAt(780, 400, 200));
}

TEST_F(Products, TheNameOfADampersInsulationGoesWithIt) {
    const AcDbObjectId damper = network::damper({0, 0, 2500});

    edit(damper, "button Insulation\nfield insulation = 1\nbutton OK\nbutton OK");
    EXPECT_EQ(field(damper, "I1"), "Mineral wool 50");
    // Taking the insulation off must clear its name as well, or labels would go on showing it.
    edit(damper, "button Insulation\nfield insulation = 0\nbutton OK\nbutton OK");
    EXPECT_EQ(field(damper, "I1"), "");
}

TEST_F(Products, AReductionDoesNotTurnTheShortDuctOfATerminalRound) {
    using namespace request;
    const Handle device = create(terminal(160, {600, 0, 2500}, {1, 0, 0}));
    const AcDbObjectId ductId =
        request::idOf(create(duct(spiro(160), at({300, 0, 2500}), to(device))));

    // The duct is 50 long, from 300 to 350. The reduction of the smaller product would use it up
    // or turn it round, so the duct stays as it is and a warning is given instead.
    edit(request::idOf(device), "field product = ATD-R-100\nbutton OK");

    EXPECT_THAT(ductId, RunsBetween({300, 0, 2500}, {350, 0, 2500}));
    EXPECT_THAT(warningIds(), Contains(20398));

    // The planner moves, turns and mirrors the whole floor all the same.
    run("MOVE ALL \"\" 0,0 100,900");
    EXPECT_THAT(ductId, RunsBetween({400, 900, 2500}, {450, 900, 2500}));
    run("ROTATE ALL \"\" 0,0 90");
    // A quarter turn takes x,y to -y,x, so 400,900 becomes -900,400. The mirror line along Y then
    // changes the sign of x.
    EXPECT_THAT(ductId, RunsBetween({-900, 400, 2500}, {-900, 450, 2500}));
    run("MIRROR ALL \"\" 0,0 0,1 Yes");
    EXPECT_THAT(ductId, RunsBetween({900, 400, 2500}, {900, 450, 2500}));
    // A move upwards of both parts together must be accepted too, although the reduction still
    // doesn't fit between them.
    EXPECT_EQ(tryMove(translation(device + " " + ductId.handle().ascii(), {0, 0, 100})).code, 0);
    EXPECT_THAT(ductId, RunsBetween({900, 400, 2600}, {900, 450, 2600}));
}

TEST_F(Products, AGrilleOfAnotherProductOrCollarKeepsItsSeat) {
    const Corner c = corner();
    // Set directly and not through the dialog, so that the edit below really changes the product.
    openForWrite<ZIRNPart>(c.grille)->setProductKey("ATD-R-100");

    edit(c.grille, "field product = ATD-R-160\nbutton OK");

    EXPECT_EQ(part(c.grille)->getDuctSize().first, 160);
    // The port sits on the wall of the duct, 125 from its axis. Neither a larger product nor a
    // longer collar may move it; the body has to give way.
    EXPECT_THAT(network::portOf(c.grille), IsAt(500, 125, 2500));
    edit(c.grille, "field collarLength = 500\nbutton OK");
    EXPECT_THAT(network::portOf(c.grille), IsAt(500, 125, 2500));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(Products, ALabelGoesWithTheBodyOfATerminalUnlessItIsLocked) {
    const AcDbObjectId outlet = network::terminalOn(
        network::run({0, 0, 2500}, {4000, 0, 2500}, network::spiro(160)), {4000, 0, 2500});
    const AcGePoint3d place = part(outlet)->position();
    const AcDbObjectId text = addLabel(outlet, place, u"{DD}");
    const AcDbObjectId locked = addLabel(outlet, place, u"{DD}");
    run("LAYER New Kept LOck Kept \"\"");
    openForWrite<AcDbEntity>(locked)->setLayer("Kept");

    // A longer collar pushes the body along the duct. The label on the normal layer goes with it,
    // while the one on the locked layer stays at the old place, and this gives no warning.
    edit(outlet, "field collarLength = 250\nbutton OK");

    EXPECT_GT(part(outlet)->position().x, place.x + 50);
    EXPECT_EQ(openForRead<ZIRNDimLine>(text)->getAttachPoint(outlet), part(outlet)->position());
    EXPECT_EQ(openForRead<ZIRNDimLine>(locked)->getAttachPoint(outlet), place);
    EXPECT_THAT(warningIds(), testing::IsEmpty());
}

TEST_F(Products, ThePipesFollowAValveOfAnotherLengthUnlessTheyWouldTurnRound) {
    addValveProduct("RVK-LONG", 120);
    addValveProduct("RVK-HUGE", 3000);
    const network::Line line = network::runWithValve({0, 0, 0}, {2000, 0, 0});

    // The valve is in the middle at 1000 and 120 long, so the pipes end 60 before and after it, at
    // 940 and 1060.
    edit(line.component, "field product = RVK-LONG\nbutton OK");
    EXPECT_THAT(line.before, RunsBetween({0, 0, 0}, {940, 0, 0}));
    EXPECT_THAT(line.after, RunsBetween({1060, 0, 0}, {2000, 0, 0}));

    // Half of 3000 on either side would reach from -500 to 2500, beyond both far ends of the
    // pipes. They keep the ends they had and a warning tells of it.
    edit(line.component, "field product = RVK-HUGE\nbutton OK");
    EXPECT_THAT(line.before, RunsBetween({0, 0, 0}, {940, 0, 0}));
    EXPECT_THAT(warningIds(), Contains(20398));
}

TEST_F(Products, EveryEntryComesBackFromThePart) {
    using namespace network;
    using Device = ZIRNPathwayDevice;
    const RunKind water = steelPipe(15).inSystem(kWaterSystem);
    const std::string sound = "1 2 3 4 5 6 7 8.5";
    const AcDbObjectId panel = damper({0, 0, 0});
    // An access panel is made from a damper by changing its type, so it has the class and data of
    // a damper.
    openForWrite<ZIRNPart>(panel)->setPartType(PartType::kAccessPanel);
    // Each row has a part and the entries its dialog must take and give back. The checks after the
    // loop address rows 7 to 12 by number, so a new row belongs at the end. Values differ from
    // what a new part shows, to make a lost entry visible.
    const std::pair<AcDbObjectId, std::vector<std::string>> cases[] = {
        {terminal({0, 0, 0}), {"sizingFlow = 40", "userPressureDrop = 12", "percentageSet = 1"}},
        {lone<Device>('Q', spiro(125)), {"userPressureDrop = 7", "percentageSet = 1"}},
        {damper({0, 0, 0}), {"userPressureDrop = 3.5", "userVariable1 = a", "userVariable2 = b"}},
        {valve({0, 0, 0}),
         {"product = RVK-20", "settingValue = 0", "percentageSet = 1", "sizeLocked = 1",
          "zoneValvePartner = 1"}},
        {panel, {"product = DMP-R-250"}},
        {lone<ZIRNPathwayFlowNode>('W', spiro(125)),
         {"nodeId = 17", "nodeFlow = 55", "userPressureDrop = 9"}},
        {lone<ZIRNPathwayFlowNode>('W', water), {"value4001 = 0.2", "value4002 = 0.3"}},
        {lone<Device>('y', steelPipe(15)),
         {"settingValue = 4", "heatingPower = 900", "value4013 = 6", "sizingFlow = 0.1"}},
        {lone<Device>('x', steelPipe(15)), {"sizingFlow = 1.5", "deviceId = FD-1"}},
        {accessory(network::run({0, 0, 0}, {900, 0, 0}), {400, 0, 0}), {"description = Hatch"}},
        {lone<ZIRNPathwayConnector>('*', spiro(125), 1), {"soundBlock3 = " + sound}},
        {lone<Device>('S', spiro(125), 3),
         {"userPressureDrop = 5", "sizingFlow = 30", "soundBlock1 = " + sound,
          "soundBlock2 = 8 7 6 5 4 3 2 1"}},
        {lone<Device>(';', water, 8), {"userPressureDrop = 5", "value4001 = 0.2"}},
        {radiator({0, 0, 0}),
         {"sizingFlow = 0.02", "heatingPower = 800", "productId = RV1", "lookupCode = RVK-15",
          "thirdProductText = head", "width = 700"}},
        {lone<Device>(';', steelPipe(15), 4), {"userPressureDrop = 5", "sizingFlow = 0.2"}},
        {lone<Device>(';', steelPipe(15), 6), {"userPressureDrop = 6"}},
        {lone<Device>(';', steelPipe(15), 7), {"userPressureDrop = 7", "sizingFlow = 0.3"}},
    };
    for (const auto& [id, entries] : cases) {
        // Names the row by its first entry when a check fails, since the checks in the loop are
        // the same for all rows.
        SCOPED_TRACE(entries.front());
        const auto before = filed();
        // Comes before the entries are made: a dialog that changes a part just by being confirmed
        // would spoil the second half of the check.
        edit(id, "button OK");
        EXPECT_EQ(filed(), before) << "a plain OK";

        std::string fields;
        std::string expectations;
        for (const std::string& entry : entries) {
            fields += "field " + entry + '\n';
            expectations += "expect " + entry + '\n';
        }
        // Entries and expectations go into separate dialogs, so the expected values have been
        // written to the part and read from it again.
        edit(id, fields + "button OK");
        edit(id, expectations + "button Cancel");
    }

    // What the dialogs do not show, and what is taken away again.
    EXPECT_EQ(part(cases[8].first)->variables().get(Var::kWaterFlow1), 1.5);
    // Neither row typed a percentageSet entry. A pressure drop alone sets the flag for row 12 but
    // not for row 11, although both have one.
    EXPECT_EQ(part(cases[11].first)->flags(), 0);
    EXPECT_EQ(part(cases[12].first)->flags(), PathwayFlag::kPercentageSet);
    // An emptied field removes the variable from the part. Storing a zero would be a different
    // result, as a zero counts as a value.
    edit(cases[7].first, "field value4013 =\nbutton OK");
    EXPECT_FALSE(part(cases[7].first)->variables().exists(Var::kResult4013));
    edit(cases[10].first, "field soundBlock3 =\nbutton OK");
    EXPECT_FALSE(part(cases[10].first)->variables().exists(Var::kFanSoundGeneration));
    edit(cases[9].first, "expect product = Cleaning cover\nbutton Cancel");
    // A sound block is taken as a whole: three numbers are refused, not filled up to eight.
    EXPECT_THAT(refusalsOf({"field soundBlock3 = 1 2 3", "button OK"}, selecting(cases[10].first)),
                ElementsAre(HasSubstr("eight numbers")));
}

TEST_F(Products, APlainOkCutsNoTextAndClearsNoSetting) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1000, 0, 0});
    const AcDbObjectId radiator = network::radiator({0, 1000, 500});
    // These three values are the ones a dialog could harm by writing back what it shows: a long
    // text, a setting and a direction.
    openForWrite<ZIRNPart>(duct)->setDescription(ustr(100, u'x'));
    openForWrite<ZIRNPathwayObject>(radiator)->setPercentValue(3);
    openForWrite<ZIRNPathwayObject>(radiator)->setXDirection(AcGeVector3d::kYAxis);
    const auto before = filed();

    edit(duct, "button OK");
    edit(radiator, "button OK");
    EXPECT_EQ(filed(), before);

    // Now something really is written, so the long description and the setting have to survive the
    // saving of another field.
    edit(duct, "field userVariable1 = a\nbutton OK");
    edit(radiator, "field description = a\nbutton OK");
    EXPECT_EQ(part(duct)->description().size(), 100u);
    EXPECT_EQ(openForRead<ZIRNPathwayDevice>(radiator)->settingValue(), 3);
}

TEST_F(Products, LabelledEntitiesAndRevisionMarksKeepTheirEntries) {
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 0, 1500), AcGePoint3d(9, 0, 1500));
    CQmLabeledObject label;
    label.systemTypeId = 0;
    label.systemId = 1;
    label.statusId = 2;
    ASSERT_TRUE(writeLabelDataById(line, label));
    CQmRevisionMark mark;
    mark.systemTypeId = 0;
    mark.systemId = 1;
    AcDbObjectId markId;
    RevisionMarkMaker().createMark(markId, {0, 1000, 0}, AcGeVector3d::kXAxis, mark);

    // Any entity can carry label data, here a plain line. Its height of 1500 shows as 500 above
    // the floor, and the index given in the nested dialog appears in the outer one before that is
    // confirmed.
    edit(line, R"(expect status = Existing
                  expect position = 0,0,500
                  field description = Fan
                  field userVariable2 = b
                  button Index
                  button OK
                  expect runningIndex = G1 TK-001
                  button OK)");
    // A plain OK must leave the mark itself in the drawing and not put a new one in its place.
    edit(markId, "button OK");
    EXPECT_FALSE(markId.isErased());
    edit(markId,
         "field revisionVariable = B\nfield markType = 2\nfield textHeight = 90\nbutton OK");

    EXPECT_EQ(readLabeledObject(openForRead(line).get())->description, u"Fan");
    EXPECT_EQ(readLabeledObject(openForRead(line).get())->userVariable2, u"b");
    // Three entities are the line, one mark and the floor origin, so the changed mark has not been
    // added beside the old one. It is looked up as the last entity because its id may have
    // changed.
    ASSERT_EQ(modelSpaceEntities().length(), 3) << "with the floor origin";
    edit(modelSpaceEntities().last(),
         "expect revisionVariable = B\nexpect markType = 2\nexpect textHeight = 90\nbutton Cancel");
}

TEST_F(Products, ThePickFindsARevisionCloudWhichKeepsItsEntry) {
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(900, 0, 0));
    CQmRevisionCloud cloud;
    cloud.systemTypeId = 0;
    cloud.systemId = 1;
    ASSERT_TRUE(writeLabelDataById(line, cloud));

    // The pick is made on the line itself at 400,0. The type shown proves that the data on it, and
    // not the kind of entity, chose the dialog.
    run("ZIRNPPR 400,0\nexpect type = Revision cloud\nfield revisionVariable = C\nbutton OK\n\"\"");

    EXPECT_EQ(readRevisionObject(openForRead(line).get())->revisionVariable, u"C");
}

// Radiators with and without pipes. With pipes, a change of size has to move the tee in the riser;
// without them, the radiator is free to turn.
class Radiators : public PropertiesFixture {
protected:
    /// Its flow comes from a tee in a riser, 1000 away in that direction.
    void build(const AcGeVector3d& along) {
        radiator = network::radiator({0, 0, 500});
        // The direction has to be set before the port is asked for, because the branch is led from
        // the tee to the place of that port.
        openForWrite<ZIRNPathwayObject>(radiator)->setXDirection(along);
        const AcGePoint3d foot = AcGePoint3d::kOrigin + along * 1000;
        const AcGeVector3d up = AcGeVector3d::kZAxis;
        const network::Tee made =
            network::tee(network::run(foot, foot + up * 2000, network::steelPipe(20)),
                         foot + up * 700, network::portOf(radiator), network::steelPipe(15));
        network::linkToDevice(radiator, made.branch);
        // Both ends of the riser are capped as open ends, so that the soundness check finds no
        // loose pipe there.
        network::cap(made.before, foot, PartType::kOpenEnd);
        network::cap(made.after, foot + up * 2000, PartType::kOpenEnd);
        tee = made.fitting;
    }

    AcDbObjectId radiator;
    AcDbObjectId tee;
};

TEST_F(Radiators, PipesFollowAnotherProductWhicheverWayItStands) {
    for (const AcGeVector3d& along : {AcGeVector3d::kXAxis, AcGeVector3d::kYAxis}) {
        build(along);

        // The underside stays at 250: with a height of 900 the centre is at 250 + 450 = 700. The
        // connection rises by 400 and takes the tee from 700 to 1100. The wider product grows away
        // from the riser, so the centre moves back by 200.
        edit(radiator, "field product = RAD22-1000-500\nfield height = 900\nbutton OK");

        EXPECT_THAT(part(radiator)->position(), IsAt(-200 * along.x, -200 * along.y, 700));
        EXPECT_EQ(part(radiator)->getXDirection(), along);
        EXPECT_EQ(part(radiator)->productKey(), "RAD22-1000-500");
        EXPECT_THAT(part(tee)->position(), IsAt(1000 * along.x, 1000 * along.y, 1100));
        EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    }
}

TEST_F(Radiators, ASizeThatThePipesCannotFollowEndsTheCommand) {
    build(AcGeVector3d::kXAxis);
    const auto before = filed();

    // No Enter is needed to end the picking.
    run("ZIRNPPR 0,0\nfield description = x\nfield height = 1900\nbutton OK");

    // A height of 900 lifts the tee to 1100, so 1900 would lift it to 2100, above the riser's end
    // at 2000. The edit fails as a whole: the description typed in the same dialog is not kept
    // either.
    EXPECT_THAT(warningIds(), ElementsAre(30201, 13077));
    EXPECT_EQ(filed(), before);
    // While pipes are connected, the dialog has no variant field at all, as turning the radiator
    // would tear it off them.
    EXPECT_THAT(refusalsOf({"field variant = 1", "button Cancel"}, selecting(radiator)),
                ElementsAre(HasSubstr("no field")));
}

TEST_F(Radiators, WithoutPipesItTurnsByItsVariantAndKeepsItsConnections) {
    radiator = network::radiator({0, 0, 500});
    // The swapped connections are a state that the new shape could easily reset. They are the 303
    // and 304 at its end.
    openForWrite<ZIRNPathwayDevice>(radiator)->swapMirroredRadiatorConnections();

    // The index dialog is opened and cancelled between the entries and OK, which must not undo the
    // variant or the product. Variant 1 stands the radiator's X direction upright.
    edit(radiator, R"(field variant = 1
                      field product = RAD22-1000-500
                      button Index
                      button Cancel
                      button OK)");

    EXPECT_EQ(part(radiator)->getXDirection(), AcGeVector3d::kZAxis);
    EXPECT_EQ(part(radiator)->direction(), -AcGeVector3d::kXAxis);
    EXPECT_THAT(part(radiator)->shape(), ElementsAre(300, 1000, 100, 500, 0, 60, 0, 303, 304));
}

TEST_F(Radiators, AVariantStandsUprightHoweverTheUcsIsTilted) {
    radiator = network::radiator({0, 0, 500});
    // The first X axis is tilted, and its level part is the Y direction. The second is vertical
    // and has no level part, so the radiator is expected along world X, which is the Y axis of
    // that UCS.
    for (const auto& [xAxis, along] :
         {std::pair{"0,1,1", AcGeVector3d::kYAxis}, {"0,0,1", AcGeVector3d::kXAxis}}) {
        // Going back to World first makes the three points count in world coordinates and not in
        // the UCS of the round before.
        run(std::string("UCS World UCS 3point 0,0,0 ") + xAxis + " 1,0,0");

        edit(radiator, "field variant = 0\nbutton OK");

        EXPECT_EQ(part(radiator)->getXDirection(), along);
        EXPECT_EQ(part(radiator)->direction(), AcGeVector3d::kZAxis);
    }
}

}  // namespace
