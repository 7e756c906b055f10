// What a device keeps and shows: streams, records, texts, bodies and symbols.

#include "drawing/coordinates/view_transformation.h"
#include "drawing/styles/draw_traits_table.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "parts/solid_body.h"
#include "parts/volume_totals.h"
#include "platform/host/database/block_record.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/records/style_records.h"
#include "tests/pathway/device/device_fixture.h"
#include "tests/support/product/old_pathway_stream.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Reads devices from streams of several versions and compares what comes back with what was
// written.
class DeviceStream : public DeviceFixture {
protected:
    /// Up to the texts: a setting of 2.5, 700 W, an X direction that is no unit vector, and DN 15.
    static Stream oldRadiator(int version, const std::vector<AcDbObjectId>& neighbours = {}) {
        // The product texts are left to the caller, so a test can add them in the encoding it
        // needs, add reductions instead, or leave the stream broken.
        return oldPathwayFields(version, 'r', neighbours)
            .then(Stream().f32(2.5).f32(700).f32(0).xyz(0, 3, 0).i16(0).i16(15).i16(21));
    }

    static void copy(const ZIRNPathwayDevice& source, ZIRNPathwayDevice& target) {
        // A failed ASSERT ends this helper but not the test that called it, so further failures
        // may follow from an empty target.
        ASSERT_EQ(Stream().raw(filedFields(source)).readInto(target), Acad::eOk);
    }
};

TEST_F(DeviceStream, TextsAreInTheEncodingOfTheirVersion) {
    // Up to 20054 a text holds single bytes, and the letter is E4. From 20055 on it is UTF-8, as
    // in this source file. Both have to give the same text.
    for (const auto& [version, text] : {std::pair(20054, "V\xE4"), std::pair(20055, "Vä")}) {
        ZIRNPathwayDevice device;
        ASSERT_EQ(
            readStream(oldRadiator(version).text16(text).text16("RVK-15").text16(text), device),
            Acad::eOk);
        // The three texts are the product id, the lookup code and the third text, in that order.
        EXPECT_EQ(device.getProductId(), u"Vä");
        EXPECT_EQ(device.getProductLookupCode(), "RVK-15");
        EXPECT_EQ(device.getThirdProductText(), u"Vä");
        EXPECT_EQ(device.heatingPower(), 700);
        EXPECT_EQ(device.getDuctSize(), (SizeTriple{0, 15, 21}));
        // The stored vector was (0, 3, 0) and is brought to unit length when it is read.
        EXPECT_THAT(device.getXDirection(), IsAt(0, 1, 0));
    }
}

TEST_F(DeviceStream, OldestReductionsAreMeasuredAtTheNeighbour) {
    const AcDbObjectId pipe = network::run({0, 50, 0}, {0, 900, 0}, network::steelPipe(20));
    // One reduction at port 0, the middle number. The stream holds neither its size nor its
    // offset.
    const Stream oneReduction = Stream().i32(1).i16(9).i16(0).i16(9);
    ZIRNPathwayDevice device;
    ASSERT_EQ(readStream(oldRadiator(9841, {pipe}).then(oneReduction), device), Acad::eOk);
    const PortReduction drawn = PartDwp(device, RecordMode::kGeometry).reductions[0];
    // Port and offset together have to reach the start of the pipe at (0, 50, 0), the only place
    // from which the offset can be known.
    EXPECT_THAT(device.getPort(drawn.portIndex, true).point + drawn.offset.get(), IsAt(0, 50, 0));
    // The upgrade stores what was measured, here the size of the neighbouring pipe.
    device.upgradeVersion();
    EXPECT_EQ(device.getPortReductions().at(0).reducedSize, network::steelPipe(20).size);

    // Without a neighbour there is nothing to measure, and the upgrade drops the reduction.
    ZIRNPathwayDevice lone;
    ASSERT_EQ(readStream(oldRadiator(9841).then(oneReduction), lone), Acad::eOk);
    lone.upgradeVersion();
    EXPECT_TRUE(lone.getPortReductions().empty());
}

TEST_F(DeviceStream, DamageFailsTheReader) {
    // Counts that are far too large or negative must be refused. The 300 reductions of 6 bytes
    // each are really there, 1800 bytes in all, so in that case it is the count that has to be
    // refused and not a missing end. The last two streams stop before the fields of their version
    // are complete.
    for (const Stream& damaged :
         {oldRadiator(9841).i32(1 << 30), oldRadiator(9841).i32(-1),
          oldRadiator(9841).i32(300).zeros(1800), oldRadiator(20085).text16("RV1"),
          oldRadiator(20086).text16("").text16("").text16("")}) {
        ZIRNPathwayDevice device;
        EXPECT_NE(readStream(damaged, device), Acad::eOk);
    }
}

TEST_F(DeviceStream, BothLayoutsReadBack) {
    const AcDbObjectId radiator = network::radiator({1, 2, 500});
    write(radiator)->setThirdProductText(u"Vä");
    write(radiator)->setHeatingPower(700);
    const auto device = read(radiator);

    ZIRNPathwayDevice current;
    copy(*device, current);
    EXPECT_EQ(filedFields(current), filedFields(*device));

    ZIRNPathwayDevice previous;
    {
        // Inside this scope devices are written in the previous layout, so the stream ends with
        // the third text in single bytes.
        const PreviousReleaseScope scope;
        EXPECT_THAT(filedFields(*device), testing::EndsWith(Stream().text16("V\xE4").bytes()));
        copy(*device, previous);
    }
    EXPECT_EQ(previous.formatVersion(), 20054);
    // Outside the scope the device that was read from the old layout is written in the current
    // one, and nothing may have been lost on the way.
    EXPECT_EQ(filedFields(previous), filedFields(*device));
}

TEST_F(DeviceStream, NetworkComesBackFromItsFile) {
    const AcDbObjectId duct = network::run({0, 0, 2500}, {1600, 0, 2500}, network::spiro(160));
    // The handle is kept because ids do not survive the restart.
    const AcDbHandle terminal = read(network::terminalOn(duct, {1600, 0, 2500}, 125))->handle();
    network::grille(duct, {500, 80, 2500});

    saveAndRestart();

    // The terminal has a 125 port on a 160 duct, so its reduction of 50 has to come back as well:
    // 1600 - 50 = 1550.
    EXPECT_THAT(network::portOf(idOf(terminal)), IsAt(1550, 0, 2500));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(DeviceStream, PredefinedPortOfALostNeighbourBecomesFree) {
    const AcDbObjectId stub = addStub(PartType::kBranchStub, {{-1, 0, 0}, {1, 0, 0}});
    const AcDbObjectId west = network::run({-100, 0, 0}, {-900, 0, 0}, network::spiro(125));
    const AcDbObjectId east = network::run({100, 0, 0}, {900, 0, 0}, network::spiro(125));
    network::linkToDevice(stub, west);
    network::linkToDevice(stub, east);
    // Leaves an empty entry where west was, ahead of the entry for east.
    write(stub)->replaceConnection(west, {});

    ZIRNPathwayDevice written;
    copy(*read(stub), written);

    // East has to stay on the second port, although the neighbour before it is gone.
    EXPECT_THAT(neighboursByPort(written), ElementsAre(AcDbObjectId(), east));
}

class DeviceValues : public DeviceFixture {
protected:
    // The code is two letters and the closing zero, which is why the parameter is an array of
    // three.
    static ustr text(const ZIRNPathwayDevice& device, const char (&code)[3]) {
        ustr value;
        EXPECT_TRUE(device.formatPropertyValue(propertyCode(code), value, {.precision = 2}));
        return value;
    }
};

TEST_F(DeviceValues, OfATerminal) {
    const auto device = write(network::terminal({2000, 0, 2500}));
    device->setSizingFlow(25);
    // The terminal stands at 2500 and reaches 100 above and 200 below that, hence 2600 and 2300.
    // H2 is the height in metres.
    for (const auto& [code, expected] :
         std::vector<std::pair<std::string, ustr>>{{"DD", u"Ø125.00"},
                                                   {"CD", u"125"},
                                                   {"HT", u"2600"},
                                                   {"HB", u"2300"},
                                                   {"H2", u"2.50"},
                                                   {"QV", u"25"},
                                                   {"Q8", u"+90.00"},
                                                   {"A1", u""},
                                                   {"OE", u"Open end"}}) {
        // The braces build the array of three that text() takes from the two letters of the
        // string.
        EXPECT_EQ(text(*device, {code[0], code[1], 0}), expected) << code;
    }
    const ViewTransformationHelperDummy plan;
    EXPECT_DOUBLE_EQ(device->getTopLevel({}, plan), 2600);
    EXPECT_DOUBLE_EQ(device->getBottomLevel({}, plan), 2300);

    // The answer is false although the length is taken, as the port shows.
    EXPECT_FALSE(device->setCollarLength(80.9));
    EXPECT_TRUE(device->setGrilleAngle(12.7));
    // The shape holds whole numbers: 80.9 becomes 80, and 12.7 becomes 12 and is stored as 1200.
    // The port uses the exact length, 2000 - 250 - 80.9 = 1669.1, and the product name keeps both
    // decimals.
    EXPECT_THAT(device->shape(), ElementsAre(102, 300, 100, 500, 400, 200, 125, 80, 1200));
    EXPECT_THAT(device->getPort(0).point, IsAt(1669.1, 0, 2500));
    EXPECT_EQ(device->getProductName(), "CL=80.9;CA=12.7;");
}

TEST_F(DeviceValues, OfATapComeFromTheWaterFlowThatWasCalculatedLast) {
    const auto tap = write(addDevice(PartType::kWaterDevice, {}, network::steelPipe(15)));
    tap->setSystemType(SystemType::kHotWater);
    tap->setVariableFloat(Var::kWaterFlow1, 0.2f);
    // Set after the hot water flow, so this is the flow that counts below.
    tap->setVariableFloat(Var::kCirculationFlow, 0.1f);
    tap->setPressureDrop(40000);

    EXPECT_EQ(text(*tap, "QV"), u"0.10");
    // 0.1 litres a second are 0.36 cubic metres or 360 litres an hour. The pressure drop of 40000
    // Pa is 0.4 bar, and 0.36 divided by the root of 0.4 gives 0.57.
    EXPECT_EQ(text(*tap, "Q3"), u"0.36");
    EXPECT_EQ(text(*tap, "Q4"), u"360");
    EXPECT_EQ(text(*tap, "KV"), u"0.57");
}

TEST_F(DeviceValues, OfARadiatorSurviveRecordAndStore) {
    const auto device = write(network::radiator({0, 0, 500}));
    device->setHeatingPower(700);
    device->setPercentValue(2.5);
    device->setProductId(u"RV1");
    device->setProductLookupCode("RVK-20");
    // The 20 is that of the lookup code; the pipe size of the device is 15.
    EXPECT_EQ(text(*device, "RV"), u"20.00");
    EXPECT_EQ(device->manufacturer(), u"Generic");

    // Applying a device's own record to itself must not lose the lookup code.
    device->applyPartRecord(PartDwp(*device, RecordMode::kProperties), RecordMode::kProperties);
    EXPECT_EQ(device->getProductLookupCode(), "RVK-20");
    QVar2 store;
    ASSERT_TRUE(device->writeVariables(store));
    // Built from the variables alone, so each value below has to have been in the store.
    const ZIRNPathwayDevice rebuilt(store);

    EXPECT_EQ(store.get(Var::kClassCode), 5);
    EXPECT_EQ(text(rebuilt, "PW"), u"700.00");
    EXPECT_EQ(text(rebuilt, "A1"), u"2.5");
    EXPECT_EQ(text(rebuilt, "L1"), u"600");
    EXPECT_EQ(text(rebuilt, "L3"), u"500");
    EXPECT_EQ(text(rebuilt, "VU"), u"RV1");
    EXPECT_THAT(rebuilt.getPort(1).point, IsAt(300, 0, 300));

    VolumeTotals totals;
    device->collectForSection(totals);
    // Length and height are 600 and 500, here in metres. The product is 3300000, and a difference
    // of 1 is allowed.
    EXPECT_NEAR(totals.radiatorVolume, 0.6 * 0.5 * 2 * 5.5e6, 1);

    // W1 is the depth and W2 the distance from the wall. They reach the shape through
    // updateShapeFromProduct().
    device->setProductCodes("", "W1=105;W2=45;", "");
    device->updateShapeFromProduct();
    EXPECT_EQ(device->shape()[RadiatorShape::kDepth], 105);
    EXPECT_EQ(device->shape()[RadiatorShape::kWallDistance], 45);
}

TEST_F(DeviceValues, ListGivesDirectionsAsVectors) {
    network::terminal({2000, 0, 2500});
    // The new origin is at x = 1000, its X axis is the world's Y and its Y axis the world's
    // negative X. The terminal at x = 2000 is therefore at Y = -1000.
    run("UCS 3point 1000,0,0 1000,1,0 999,0,0");

    const std::string listed = run("LIST Last \"\"");

    EXPECT_THAT(listed, HasSubstr("position, X=   0.0000  Y=-1000.0000  Z=2500.0000"));
    // A direction is turned but not shifted. The world's (1, 0, 0) gives Y = -1, whereas the same
    // numbers taken as a point would give Y = 999.
    EXPECT_THAT(listed, HasSubstr("direction, X=   0.0000  Y=  -1.0000  Z=   0.0000"));
}

class DeviceBody : public DeviceFixture {
protected:
    static AcDbExtents bodyOf(AcDbObjectId id, int presentation = Presentation::kSolid) {
        za2optionstype options;
        options.presentation = static_cast<std::int16_t>(presentation);
        // Both fields get the same presentation, so the result does not depend on which of them
        // the builder looks at.
        options.ductPresentation = static_cast<std::uint8_t>(presentation);
        options.symbolSize = 1;
        GeometryModel model;
        read(id)->buildBodyModel(model, {}, options);
        // Throws if nothing was built, so an empty body fails the test instead of passing for a
        // small one.
        return gm_extents(model).value();
    }

    static AcDbObjectId addCustom() {
        return addDevice(PartType::kCustom, {}, network::spiro(125));
    }

    /// What the plan shows of an entity that holds others, without their handles.
    static std::vector<std::string> lookOf(AcDbObjectId id) {
        const std::string start = "2 " + std::string(id.handle().ascii()) + "/";
        std::vector<std::string> look;
        for (const std::string& line : linesOf(run("DRAWLIST Plan"))) {
            if (line.starts_with(start)) {
                // Cuts off the number and the handle up to the next blank. Two entities that show
                // the same then give equal lines.
                look.push_back(line.substr(line.find(' ', start.size())));
            }
        }
        return look;
    }
};

TEST_F(DeviceBody, ReachesTheDuctThroughItsReduction) {
    const AcDbObjectId duct = network::run({0, 0, 0}, {1600, 0, 0}, network::spiro(160));
    const AcDbExtents body = bodyOf(network::terminalOn(duct, {1600, 0, 0}, 125));

    // The body starts at the end of the reduction, 1600 - 50 = 1550, and ends at 2000 + 250 =
    // 2250.
    EXPECT_THAT(body.minPoint(), IsAt(1550, -200, -200));
    EXPECT_THAT(body.maxPoint(), IsAt(2250, 200, 100));
}

TEST_F(DeviceBody, OfACustomDeviceIsItsParametricModelOrACube) {
    const AcDbObjectId custom = addCustom();
    // The box is centred, so a length L of 100 reaches to 50, and one of 300 to 150.
    const std::string text = "korvex-model 1\nparameter L 100\nbox 0 0 0 L 40 20\n";
    const ByteBlock data(text.begin(), text.end());
    EXPECT_EQ(read(custom)->getPortCount(), 0);
    // Refused, because there is no model yet whose parameters could be set.
    EXPECT_FALSE(write(custom)->setSymbolParameters(Presentation::kSolid, "L=300;"));

    EXPECT_TRUE(write(custom)->setSymbolProductModel(Presentation::kSolid, data, ""));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(50, 20, 10));
    EXPECT_TRUE(write(custom)->setSymbolParameters(Presentation::kSolid, "L=300;"));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(150, 20, 10));
    // The model was given to the solid presentation only. The others still show the cube, which
    // reaches 500 to each side.
    EXPECT_THAT(bodyOf(custom, Presentation::kDoubleLine).maxPoint(), IsAt(500, 500, 500));

    // An empty text brings back the model's own value, L = 100.
    EXPECT_TRUE(write(custom)->setSymbolParameters(Presentation::kSolid, ""));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(50, 20, 10));

    GeometryModel given;
    gm_addBox(given, LineKind::kOutline, AcGePoint3d::kOrigin, AcGeVector3d::kXAxis,
              AcGeVector3d::kZAxis, 80, 60, 40);
    // A finished body replaces the parametric one. It has no parameters, so setting L fails, while
    // the empty text is still accepted.
    EXPECT_TRUE(write(custom)->setSymbolModel(Presentation::kSolid, &given));
    EXPECT_FALSE(write(custom)->setSymbolParameters(Presentation::kSolid, "L=300;"));
    EXPECT_TRUE(write(custom)->setSymbolParameters(Presentation::kSolid, ""));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(40, 30, 20));

    // Empty data takes the symbols away again in all presentations, and the cube is back. The cube
    // is a stopgap and does not count as a model, so there are no model extents.
    EXPECT_TRUE(write(custom)->setSymbolProductModel(ZIRNPathwayDevice::kAllPresentations, {}, ""));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(500, 500, 500));
    EXPECT_FALSE(read(custom)->getModelExtents());
    // 4 is not a presentation and is refused.
    EXPECT_FALSE(write(custom)->setSymbolModel(4, nullptr));
}

TEST_F(DeviceBody, MayBeABlockOrWhatABlockShowed) {
    run("LINE 0,0 777,0 \"\"\nBLOCK MARK 0,0 Last \"\" Erase");
    const AcDbObjectId custom = addCustom();
    // Turned by 90 degrees, so that the line from 0,0 to 777,0 in the block shows as one to 0,777.
    write(custom)->setXDirection({0, 1, 0});
    // The path name makes PLAN a reference to another drawing. Such a block is refused, just like
    // a name that does not exist.
    openForWrite<AcDbBlockTableRecord>(makeBlock("PLAN"))->setPathName("plan.dwg");
    for (const char16_t* name : {u"NOTHING", u"PLAN"}) {
        EXPECT_FALSE(write(custom)->setSymbolBlock(Presentation::kSolid, name, false));
    }
    // After the refusals the device still shows its cube, with no trace of the block and no
    // message about a block that is not found.
    const std::string cube = run("DRAWLIST Plan");
    EXPECT_THAT(cube, testing::Not(HasSubstr("0,777")));
    EXPECT_THAT(cube, testing::Not(HasSubstr("Couldn't find")));

    EXPECT_TRUE(
        write(custom)->setSymbolBlock(ZIRNPathwayDevice::kAllPresentations, u"MARK", false));
    EXPECT_THAT(run("DRAWLIST Plan"), HasSubstr("0,777"));

    // With true the device takes over what the block shows as a body of its own.
    EXPECT_TRUE(write(custom)->setSymbolBlock(Presentation::kSolid, u"MARK", true));
    EXPECT_THAT(bodyOf(custom).maxPoint(), IsAt(0, 777, 0));
}

TEST_F(DeviceBody, ShownByABlockLooksLikeAnInsertOfThatAlsoExploded) {
    // Nests one block in another, with a colour ByBlock, a text, an arc, a solid and an insert
    // that is mirrored, scaled and turned. These are the cases in which a device and a real insert
    // could differ.
    run(R"(LAYER New Coloured Color 3 Coloured ""
        LINE 9000,0 9100,0 ""
        CHPROP Last "" Color ByBlock LAyer Coloured ""
        TEXT 9000,50 40 30 flow
        BLOCK FLOW 9000,20 Window 8900,-100 9900,900 "" Erase
        PLINE 9000,0 9900,0 Arc 9950,50 9900,100 ""
        BOX 9500,100,0 9600,200,80
        INSERT FLOW 9400,400 -2 2 45
        BLOCK AHU 9000,100 Window 8900,-100 9990,900 "" Erase
        INSERT AHU 300,400,500 1 1 90)");
    const AcDbObjectId insert = modelSpaceEntities().last();
    const AcDbObjectId custom = addCustom();
    // The insert gets the device's properties, since whatever is ByBlock takes its look from them.
    openForWrite(insert)->setPropertiesFrom(*read(custom));
    // The same place and the same quarter turn as in the INSERT above.
    write(custom)->setPosition({300, 400, 500});
    write(custom)->setXDirection({0, 1, 0});
    write(custom)->setSymbolBlock(ZIRNPathwayDevice::kAllPresentations, u"AHU", false);

    const std::vector<std::string> look = lookOf(insert);
    // Makes sure that there is something to compare; two empty lists would be equal as well.
    EXPECT_THAT(look, testing::SizeIs(5));
    EXPECT_EQ(lookOf(custom), look);

    // Exploding puts an ordinary insert in the place of the device, and it has to look the same.
    run("ZIRNEXP\nanswer yes\nH " + std::string(custom.handle().ascii()) + " \"\"");
    EXPECT_EQ(lookOf(modelSpaceEntities().last()), look);
}

TEST_F(DeviceBody, IsTheSolidViewsModelWhereABlockIsShown) {
    const AcDbObjectId custom = addCustom();
    makeBlock("AHU");
    GeometryModel given;
    gm_addBox(given, LineKind::kOutline, AcGePoint3d::kOrigin, AcGeVector3d::kXAxis,
              AcGeVector3d::kZAxis, 80, 60, 40);
    write(custom)->setSymbolBlock(ZIRNPathwayDevice::kAllPresentations, u"AHU", false);
    // A block gives no solid body, so the cube stands in for it as long as there is no model.
    EXPECT_THAT(gm_extents(solidBodyOf(*read(custom)))->maxPoint(), IsAt(500, 500, 500));

    write(custom)->setSymbolModel(Presentation::kSolid, &given);

    EXPECT_THAT(gm_extents(solidBodyOf(*read(custom)))->maxPoint(), IsAt(40, 30, 20));
    // The double line presentation still has the block as its symbol, yet its body is the model
    // given for the solid one.
    EXPECT_THAT(bodyOf(custom, Presentation::kDoubleLine).maxPoint(), IsAt(40, 30, 20));
}

TEST_F(DeviceBody, LineStylesAreKeptByRegenTypeAndLineKind) {
    const AcDbObjectId layer = makeLayer("OWN");
    const auto style = [&](RegenType regenType, int colour) {
        DeviceLineStyle made = ZIRNPathwayDevice::defaultLineStyle();
        made.regenType = static_cast<int>(regenType);
        made.colour = colour;
        made.layer = layer;
        return made;
    };
    const auto device = write(addCustom());
    device->setLineStyles(std::array{style(RegenType::kDisplay, 1), style(RegenType::kRender, 2)});
    // Replaces the style for kDisplay and leaves the one for kRender, so there are still two.
    device->setLineStyles(std::array{style(RegenType::kDisplay, 3)});

    EXPECT_EQ(device->lineStyleCount(), 2);
    const DrawTraitsTable display(device.get(), RegenType::kDisplay);
    EXPECT_EQ(display.colorIndex(LineKind::kOutline), 3);
    EXPECT_EQ(display.layerId(LineKind::kOutline), layer);
    EXPECT_EQ(DrawTraitsTable(device.get(), RegenType::kRender).colorIndex(LineKind::kOutline), 2);
    PartStyleRecord forSection;
    // The section asks for a style by its display kind and gets the colour set for kRender.
    forSection.displayKind = static_cast<std::int16_t>(RegenType::kRender);
    device->applyCustomLineStyle(forSection);
    EXPECT_EQ(forSection.colours[0], 2);

    // Without the layers the stored styles are incomplete. Another style is then not added, the
    // count stays at 2, and getLineStyles() gives nothing.
    device->writableVariables().erase(Var::kLineStyleLayers);
    device->setLineStyles(std::array{style(RegenType::kExplode, 4)});
    EXPECT_EQ(device->lineStyleCount(), 2);
    EXPECT_FALSE(device->getLineStyles());
    // An empty list clears the styles, even when they are incomplete.
    device->setLineStyles({});
    EXPECT_EQ(device->lineStyleCount(), 0);
}

}  // namespace
