/*
 * Tests what all pathway objects share: reading and writing their stored layouts, links and port
 * reductions, styles, property texts, attributes, packages and the records they are copied
 * through. Streams of older versions are built field by field and read into a bare object, so that
 * no derived class adds fields or overrides of its own. Tests that need neighbours, layers or
 * styles put real ducts into the drawing, and most call invalidateCaches before they look at
 * colours.
 */
#include "drawing/database_queries.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "gs/hide/hide_model_store.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "pathway/base/class_code.h"
#include "pathway/older_drawings.h"
#include "platform/host/database/database.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/line_kinds.h"
#include "tests/pathway/base/loose_parts.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/product/stream.h"

using namespace testing;

namespace {

/// The base alone, with two ports on its X axis.
class BareObject : public ZIRNPathwayObject {
public:
    int getPortCount() const override { return 2; }
    // Port 0 is 100 to the left of the position and port 1 is 100 to the right, both facing
    // outwards.
    Port getPort(int index, bool /*withoutReduction*/) const override {
        const AcGeVector3d outwards(index == 0 ? -1 : 1, 0, 0);
        return {position() + outwards * 100, outwards, AcGeVector3d::kZAxis, size};
    }
    int findNearestPort(const AcGePoint3d& point, int /*systemType*/) const override {
        // The comparison doubles as the index: 1 to the right of the position, otherwise 0, also
        // for a point level with it.
        return point.x > position().x;
    }
    int getConnectionInfos(PortArray& ports) const override { return ports.count(); }
    int rebuildConnections(const PortArray& ports) override {
        // Keeps what the base makes of the ports, so that a test can look at it afterwards.
        placements = takeConnections(ports);
        return ports.count();
    }
    using ZIRNPathwayObject::writablePortReductions;

    SizeTriple size{SizeShape::kRound, 125, 125};
    std::vector<PortPlacement> placements;
};

/// An extract air object in the layout of that version, with `store` where the version has one.
Stream storedObject(int version, const Stream& store, AcDbObjectId neighbour,
                    const Stream& shapes = Stream().i32(0)) {
    // The order of the writes is the layout itself; a field moved or left out shifts all that
    // follow. The version decides at 9911 and at 20054 which groups exist, so `store` is dropped
    // before 9911 and `shapes` before 20054.
    AcDbMemoryFiler entity;
    writeDefaultEntityFields(entity);
    Stream stream;
    stream.raw(entity.bytes()).i16(version).i8('D').u8(0).xyz(1, 2, 3).xyz(0, 0, 1).text16("");
    if (version >= 9911) {
        stream.text16("SPIRO").text16("").text16("");
    } else {
        stream.text16("");
    }
    stream.i16(0).text16("").text16("").text16("").i8(0);
    version >= 9911 ? stream.u32(0).i16(0) : stream.i32(0);
    if (version >= 20054) {
        stream.hardPointer().hardPointer();
    }

    stream.u8(1).u8(1).u8(0).padded("1", 10).i16(50);
    if (version >= 9911) {
        // Up to 20054 the name is in single bytes, E4 for ä and F6 for ö. Later versions have it
        // in UTF-8, where each of the two takes two bytes.
        stream.text16(version <= 20054 ? "L\xE4mp\xF6" : "Lämpö");
    }
    stream.i16(kExtract).u8(3).u8(2).i16(4).hardPointer().i16(6).hardPointer();
    stream.f32(25).f32(2).f32(30).f32(4).f32(5).f32(6).i16(0x400).f32(7).i8(0);
    if (version >= 20054) {
        stream.i8(0).i8(0).zeros(6).then(shapes);
    }
    if (version >= 9911) {
        // Ends with a single port reduction, which the reading test finds at port 1.
        stream.then(store).u8(1).i16(1).i16(2).xyz(50, 0, 0).i16(0).i16(160).i16(160).i16(0);
    }
    return stream.i8(1).softPointer(neighbour);
}

std::string field(const ZIRNPart& part, const char (&code)[3], const PropertyFormat& format = {}) {
    // A code that the part leaves alone shows up as "unset" and cannot pass for an empty answer.
    ustr text = u"unset";
    part.formatPropertyValue(propertyCode(code), text, format);
    return wideToAstr(text);
}

// A missing linetype fails the test but does not stop it, and the id is then null.
AcDbObjectId linetype(std::u16string_view name) {
    AcDbObjectId id;
    EXPECT_EQ(getLinetypeId(name, id), Acad::eOk);
    return id;
}

DrawTraitsEntry drawnAs(AcDbObjectId id, int lineKind) {
    // The table is built anew for each call, so it shows the part as it is now. The entry is
    // copied out before the table and the open part go.
    return DrawTraitsTable(opened(id).get()).entry(lineKind);
}

SerieKey mineralWool() {
    // The size is that of the default duct, and the key stands for a thickness of 50, as the
    // property field IS shows.
    return ser_insulationKey(SerieKind::kDuct, 1, {SizeShape::kRound, 250, 250});
}

using PathwayObject = ProductFixture;

TEST_F(PathwayObject, ReadsEveryStoredVersion) {
    const AcDbObjectId neighbour = addedDuct();
    // One version from before the store and the names, one with names in single bytes, and one
    // with names in UTF-8.
    for (const int version : {9841, 20054, 20085}) {
        SCOPED_TRACE(version);
        BareObject object;
        const Stream store = Stream().i32(1).i32(6035).text32("ATD");
        ASSERT_EQ(storedObject(version, store, neighbour).readInto(object), Acad::eOk);

        EXPECT_EQ(object.systemId(), kExtract);
        EXPECT_EQ(object.secondarySystemType(), SystemType::kExtractAir);
        EXPECT_EQ(int{object.serieKey().thickness}, 50);
        EXPECT_EQ(object.presentationMode(), 3);
        // The sum of 30 and 4, the third and fourth of the stored floats.
        EXPECT_EQ(object.totalPressureDrop(), 34);
        EXPECT_EQ(object.calculatedValues().value7, 7);
        EXPECT_EQ(object.flags(), PathwayFlag::kAutomaticZoneValve);
        EXPECT_THAT(object.connections().ids(), ElementsAre(neighbour));
        EXPECT_EQ(wideToAstr(object.serieName()), version > 9841 ? "Lämpö" : "");
        EXPECT_EQ(object.productCode1(), version > 9841 ? "ATD" : "");
        EXPECT_EQ(object.findPortReduction(1) != nullptr, version > 9841);
    }
}

TEST_F(PathwayObject, ReadingAPipeLeavesItsSecondaryTypeAlone) {
    const auto pipe = edited(addedDuct());
    pipe->setSerieSelectionWithSecondary(kHeating, SystemType::kHeatingFlow,
                                         SystemType::kHeatingReturn, {});

    // As an undo does.
    ASSERT_EQ(Stream().raw(filedFields(*pipe)).readInto(*pipe), Acad::eOk);
    EXPECT_EQ(pipe->secondarySystemType(), SystemType::kHeatingReturn);
}

TEST_F(PathwayObject, EveryCutOfAStreamFailsTheReader) {
    // One shape of one record. A record takes 28 bytes here; the import test below has two of them
    // in 56.
    const Stream shapes = Stream().i32(1).i32(4).xyz(0, 0, -1).i16(1).zeros(28);
    const std::string whole = storedObject(20085, Stream().i32(0), addedDuct(), shapes).bytes();
    // The loop includes the full length, the one case that has to succeed. A fresh object each
    // time keeps an earlier reading from filling a gap.
    for (std::size_t length = 0; length <= whole.size(); ++length) {
        BareObject object;
        EXPECT_EQ(Stream().raw(whole.substr(0, length)).readInto(object) == Acad::eOk,
                  length == whole.size())
            << length;
    }
}

TEST_F(PathwayObject, BothLayoutsComeBackByteForByteWithLongLists) {
    const AcDbObjectId id = addedDuct();
    {
        // The scope closes the duct, which is opened again for reading below.
        const auto duct = edited(id);
        duct->setSerieKey(mineralWool());
        duct->setSerieName(u"Lämpö");
        duct->setProductCodes("a", "b", "c");
        duct->invalidateCaches();
        // 130 is more than the 127 that a signed byte can count, and the older streams above count
        // their links in one byte.
        for (int count = 0; count < 130; ++count) {
            const AcDbObjectId other = addedDuct();
            duct->addConnection(other);
            duct->addAttachedDevice(other);
        }
    }
    for (const int storeVersion : {kStoreVersionOfPreviousRelease, 0}) {
        StoreVersion_SetVersion(storeVersion);
        const std::string filed = filedFields(*opened(id));
        ZIRNPathwaySegment copy;
        ASSERT_EQ(Stream().raw(filed).readInto(copy), Acad::eOk);

        // Tells the two layouts apart: the one of the previous release has the name in single
        // bytes, the one of version 0 does not. The loop ends with 0, so that is the version left
        // set.
        EXPECT_EQ(filed.find("L\xE4mp\xF6") != filed.npos, storeVersion != 0);
        EXPECT_EQ(copy.connectionCount(), 130);
        EXPECT_EQ(copy.getKindLayerId(2), opened(id)->getKindLayerId(2));
        // Written again under the same version, the copy has to give the same bytes, which also
        // covers fields that have no check of their own.
        EXPECT_TRUE(filedFields(copy) == filed);
    }
}

TEST_F(PathwayObject, HideModelsOfAnOlderDrawingMoveIntoTheStore) {
    const AcDbObjectId id = addedDuct();
    const Stream shapes = Stream().i32(1).i32(4).xyz(0, 0, -1).i16(2).zeros(56);
    // A segment has fields of its own behind those of the base, and reading it would fail without
    // them.
    const Stream run = Stream().xyz(1, 0, 0).f64(1000).zeros(8);
    ASSERT_EQ(storedObject(20054, Stream().i32(0), id, shapes).then(run).readInto(*edited(id)),
              Acad::eOk);

    EXPECT_TRUE(importPartModels(project().hideModelStore()));

    // Looked up by the kind 4 and the direction -Z that were written into the stream. Once moved,
    // the shapes are gone from the object, so they exist in one place.
    const gm_model* model =
        project().hideModelStore().findModel(opened(id).get(), 4, {0, 0, -1}, AcGeMatrix3d());
    ASSERT_NE(model, nullptr);
    EXPECT_EQ(gm_records(*model).size(), 2u);
    EXPECT_TRUE(opened(id)->cachedShapes().empty());
}

TEST_F(PathwayObject, ReductionsFollowAPortThatGoes) {
    BareObject object;
    object.writablePortReductions() = {
        {.portIndex = 0}, {.portIndex = 1}, {.portIndex = 3, .code = 9}};
    // The reduction of port 1 goes, and those of later ports move down with them: the one with
    // code 9 goes from 3 to 2, while the one of port 0 stays.
    object.removePortReduction(1);

    EXPECT_EQ(object.getPortReductions().size(), 2u);
    ASSERT_NE(object.findPortReduction(2), nullptr);
    EXPECT_EQ(int{object.findPortReduction(2)->code}, 9);
}

TEST_F(PathwayObject, RebuiltPortsNameTheirNeighbourAlsoWhenItComesTwice) {
    const AcDbObjectId first = addedDuct();
    const AcDbObjectId second = addedDuct();
    PortArray ports;
    // A port without a neighbour gets -1. Both ports to first share connection 0, so second is
    // connection 1 and not 2, although it is at port 3.
    for (const AcDbObjectId neighbour : {AcDbObjectId(), first, first, second}) {
        PortRecord port = PortPlacement().toRecord(neighbour);
        port.hasReduction = neighbour == second;
        ports.append(port);
    }
    BareObject object;
    object.rebuildConnections(ports);

    const auto names = [](int index) { return Field(&PortPlacement::connectionIndex, index); };
    EXPECT_THAT(object.placements, ElementsAre(names(-1), names(0), names(0), names(1)));
    EXPECT_NE(object.findPortReduction(3), nullptr);
}

TEST_F(PathwayObject, PortGetsAReductionOnlyWhileTheSizesDiffer) {
    BareObject object;
    // The run faces port 1, at x = 100. Going from 125 to 160 takes a reduction 50 long, so the
    // run would have to begin at 150.
    const AcDbObjectId run = addedDuct({300, 0, 0}, {1000, 0, 0}, {SizeShape::kRound, 160, 160});
    AcGePoint3d runEnd;

    EXPECT_EQ(object.fitPortReduction(0, *opened(run), runEnd), 0);
    EXPECT_THAT(runEnd, IsAt(150, 0, 0));

    // With equal sizes the run begins at the port itself, and the reduction from the first call is
    // taken away again.
    edited(run)->setDuctSize(object.size);
    EXPECT_EQ(object.fitPortReduction(0, *opened(run), runEnd), -1);
    EXPECT_THAT(runEnd, IsAt(100, 0, 0));
    EXPECT_THAT(object.getPortReductions(), IsEmpty());
}

TEST_F(PathwayObject, ReductionToARunOnItsSideHasWidthAndHeightExchanged) {
    BareObject object;
    const AcDbObjectId run =
        addedDuct({300, 0, 0}, {900, 0, 0}, {SizeShape::kRectangular, 600, 300});
    // Turned by a quarter about its axis, the run shows the port its height of 300 as the width
    // and its width of 600 as the height.
    edited(run)->setDirection(AcGeVector3d::kYAxis);
    object.addConnection(run);

    // The index counts connections, not ports: the run is connection 0 but is met at port 1, and
    // from x = 100 to its start at 300 is the offset of 200. There is no connection 1, so that
    // asks in vain.
    const PortReduction reduction = object.makePortReduction(0).value();
    EXPECT_THAT(reduction.offset.get(), Eq(AcGeVector3d(200, 0, 0)));
    EXPECT_TRUE((reduction.reducedSize == SizeTriple{SizeShape::kRectangular, 300, 600}));
    EXPECT_FALSE(object.makePortReduction(1));
}

TEST(ClassCode, FollowsTypeAndSystem) {
    // Neither value settles the code alone: ';' gives b in system 31 but D in 32, and 'D' itself
    // turns into a in 130.
    const std::tuple<char, int, char> cases[] = {
        {'D', 0, 'D'},   {'#', 1, 'D'},  {'6', 0, '/'},  {'!', 20, '-'}, {'E', 21, 'e'},
        {'D', 130, 'a'}, {';', 31, 'b'}, {';', 32, 'D'}, {'+', 20, 'f'}, {'w', 30, 'i'},
        {'x', 40, 'o'},  {'m', 60, '%'}, {'D', 50, 'D'}, {'O', 50, '1'}};
    for (const auto& [partType, systemType, classCode] : cases) {
        EXPECT_EQ(classCodeOf(partType, systemType), classCode) << partType << systemType;
    }
}

TEST_F(PathwayObject, TakesItsStylesFromSystemInsulationAndStatus) {
    const AcDbObjectId duct = addedDuct();
    edited(duct)->setSerieKey(mineralWool());
    // The insulation key has to be set before this, as the styles are looked up from it.
    ASSERT_TRUE(edited(duct)->invalidateCaches());

    EXPECT_EQ(opened(duct)->colorIndex(), 5);
    EXPECT_EQ(drawnAs(duct, LineKind::kOutline).colorIndex, 5);
    EXPECT_EQ(drawnAs(duct, LineKind::kInsulation).colorIndex, 8);
    EXPECT_EQ(drawnAs(duct, LineKind::kInsulation).linetypeId, linetype(u"DASHED"));

    // The status goes before the system: the outline turns from colour 5 to 1 and gets a dashed
    // line.
    edited(duct)->setStatusId(3);
    EXPECT_EQ(drawnAs(duct, LineKind::kOutline).colorIndex, 1);
    EXPECT_EQ(drawnAs(duct, LineKind::kOutline).linetypeId, linetype(u"DASHED"));
}

TEST_F(PathwayObject, ReturnPipeHasItsSystemsSecondColourAndLinetype) {
    const AcDbObjectId pipe = addedDuct();
    edited(pipe)->setSerieSelection(kHeating, SystemType::kHeatingReturn, {});
    edited(pipe)->invalidateCaches();

    // A supply duct has colour 5 as well, so the colour alone would not show that the new
    // selection took hold.
    EXPECT_EQ(opened(pipe)->colorIndex(), 5);
    EXPECT_EQ(drawnAs(pipe, LineKind::kOutline).colorIndex, 5);
    EXPECT_EQ(drawnAs(pipe, LineKind::kOutline).linetypeId, linetype(u"DASHED"));
}

TEST_F(PathwayObject, SprinklerPipeIsOutlinedInTheColourOfItsEntity) {
    constexpr int kSprinklers = 41;
    const AcDbObjectId pipe = addedDuct();
    edited(pipe)->setSerieSelection(kSprinklers, SystemType::kSprinkler, {});
    edited(pipe)->invalidateCaches();

    EXPECT_EQ(opened(pipe)->colorIndex(), 12);
    EXPECT_EQ(drawnAs(pipe, LineKind::kOutline).colorIndex, 12);
}

TEST_F(PathwayObject, WithoutAStyleItStillKeepsOffTheGarbageLayer) {
    class Unlisted : public BareObject {
        char getClassCode() const override { return '~'; }
    } object;
    // The layers have to exist before one is given to the object and the other is made current.
    addLayer(u"DUCTS");
    addLayer(kGarbageLayerName);
    object.setLayer("DUCTS");
    // With the garbage layer current, falling back on the current layer would show. The unknown
    // class code makes invalidateCaches fail, and the object has to stay on DUCTS.
    run("SETVAR CLAYER ZIRN_GARBAGE");

    EXPECT_FALSE(object.invalidateCaches());
    EXPECT_EQ(object.layer(), "DUCTS");
}

TEST_F(PathwayObject, AnswersItsPropertyFields) {
    BareObject object;
    object.setPosition({0, 0, 2500});
    object.setSerieSelection(kSupply, SystemType::kSupplyAir, mineralWool());
    object.reloadSerieData();
    object.setSizingFlow(25);
    object.setPressureDrop(1234);
    object.setVariableDouble(Var::kFloorElevation, 2800);

    EXPECT_EQ(field(object, "HB"), "2500");
    EXPECT_EQ(field(object, "HF"), "2500");
    EXPECT_EQ(field(object, "HR"), "300");
    EXPECT_EQ(field(object, "IS"), "50");
    // The object's height of 2500 and the floor elevation of 2800 make 5300, written in metres.
    EXPECT_EQ(field(object, "H2"), "5.30");
    EXPECT_EQ(field(object, "I1"), "Mineral wool 50");
    EXPECT_EQ(field(object, "SY"), "SUP");
    EXPECT_EQ(field(object, "SN"), "Supply air");
    // 25 litres a second are 90 cubic metres an hour.
    EXPECT_EQ(field(object, "Q3"), "90");
    EXPECT_EQ(field(object, "P2"), "1.2");
    // Nothing was set for this field, and the answer is an empty text, not a zero.
    EXPECT_EQ(field(object, "P3"), "");
    EXPECT_EQ(field(object, "QA"), "");

    const auto duct = edited(addedDuct());
    duct->setSizingFlow(200);
    ustr velocity;
    // The qualified call passes by any override in the segment class. 200 litres a second through
    // a round duct of 250, an area of 0.049 square metres, give 4.1 metres a second.
    duct->ZIRNPathwayObject::formatPropertyValue(propertyCode("VT"), velocity);
    EXPECT_EQ(wideToAstr(velocity), "4.1");
}

TEST_F(PathwayObject, AnswersWhatWasCalculatedForWater) {
    BareObject object;
    ASSERT_EQ(storedObject(20085, Stream().i32(0), addedDuct()).readInto(object), Acad::eOk);
    object.setVariableFloat(Var::kWaterFlow4, 0.2f);
    object.setVariableFloat(Var::kCirculationFlow, 0.1f);
    object.setVariableFloat(Var::kResult4008, 60);
    object.setVariableFloat(Var::kResult4010, 120);

    // The values stay the same throughout; the system type and the part type decide which of them
    // a code answers. P4, for instance, is 60.0 for hot water and empty for circulation.
    const struct {
        int systemType;
        char type;
        char code[3];
        const char* text;
    } cases[] = {
        {SystemType::kColdWater, PartType::kSegment, "DP", "30000"},
        {SystemType::kColdWater, PartType::kRadiator, "P2", "4.0"},
        {SystemType::kColdWater, PartType::kSegment, "P1", "5.0"},
        {SystemType::kColdWater, PartType::kSegment, "P3", "120.0"},
        {SystemType::kHotWater, PartType::kSegment, "P4", "60.0"},
        {SystemType::kCirculationWater, PartType::kSegment, "P4", ""},
        {SystemType::kCirculationWater, PartType::kSegment, "P5", "5.0"},
        {SystemType::kHotWater, PartType::kSegment, "P6", "30.0"},
        {SystemType::kHotWater, PartType::kSegment, "P7", ""},
        {SystemType::kColdWater, PartType::kSegment, "P7", "5.0"},
        {SystemType::kColdWater, PartType::kSegment, "P8", "30.0"},
        {SystemType::kColdWater, PartType::kSegment, "QV", "25"},
        {SystemType::kColdWater, PartType::kSegment, "Q4", "90000"},
        {SystemType::kColdWater, PartType::kWaterDevice, "F0", "50"},
        {SystemType::kColdWater, PartType::kWaterDevice, "F1", "50%"},
        {SystemType::kColdWater, PartType::kWaterDevice, "F2", "18%"},
        {SystemType::kColdWater, PartType::kWaterDevice, "FP", "50%/18%"},
        {SystemType::kColdWater, PartType::kSegment, "FP", ""},
    };
    for (const auto& [systemType, type, code, text] : cases) {
        object.setSystemType(systemType);
        object.setPartType(type);
        // The scale multiplies some fields and leaves others: DP turns 30 into 30000 and Q4 turns
        // 90 into 90000, but QV stays 25.
        EXPECT_EQ(field(object, code, {.scale = 1000}), text) << type << ' ' << code;
    }
}

TEST_F(PathwayObject, SizingFlowIsSetFromAText) {
    BareObject object;
    // The upper limit itself is allowed, and so is a leading blank. Half a unit more is refused,
    // as is any text that is not wholly a number.
    EXPECT_EQ(object.setAttribute("ATT_QV_SIZING_LS", u" 1000000"), 0);
    for (const char16_t* bad : {u"1000000.5", u"-1", u"", u"12 l/s", u"nan"}) {
        EXPECT_EQ(object.setAttribute("ATT_QV_SIZING_LS", bad), -2);
    }
    EXPECT_EQ(object.setAttribute("ATT_OTHER", u"1"), -1);
    // The refused texts have left the first value in place.
    EXPECT_EQ(object.sizingFlow(), 1000000);
}

TEST_F(PathwayObject, UserAttributesMatchWholeNamesInAnyCase) {
    BareObject object;
    ustr value;
    // The longer name goes in first, so a search by prefix would find it in place of Maker. A
    // value may contain an equals sign, a name may not.
    object.setCustomAttribute(u"Makers", u"many");
    object.setCustomAttribute(u"Maker", u"a=b");
    EXPECT_EQ(object.getCustomAttribute(u"MAKER", value), 0);
    EXPECT_EQ(wideToAstr(value), "a=b");
    EXPECT_EQ(object.getIfcPropertyAttribute(u"Maker", value), -2);
    EXPECT_EQ(object.setCustomAttribute(u"a=b", u"c"), -1);

    // Two attributes exist already and these 98 make 100, which is the limit; the next new name is
    // refused with -1045.
    for (int number = 2; number < 100; ++number) {
        ASSERT_EQ(object.setCustomAttribute(formatText(u"n%d", number), u"x"), 0);
    }
    EXPECT_EQ(object.setCustomAttribute(u"one more", u"x"), -1045);
    // An empty value removes the attribute, which makes room for a new one.
    EXPECT_EQ(object.setCustomAttribute(u"maker", u""), 0);
    EXPECT_EQ(object.getCustomAttribute(u"Maker", value), -2);
    EXPECT_EQ(object.setCustomAttribute(u"one more", u"x"), 0);
}

TEST_F(PathwayObject, PackageChangesWhollyOrNotAtAll) {
    const AcDbObjectId main = addedDuct(), old = addedDuct(), gone = addedDuct(),
                       next = addedDuct();
    ASSERT_EQ(edited(main)->setPackageParts({old, gone}), 0);
    edited(gone)->erase();

    // next comes before the erased part in the list, so all the parts have to be checked before
    // the first is changed. Otherwise next would already be in the package when the call fails.
    EXPECT_EQ(edited(main)->setPackageParts({next, gone}), -2);
    EXPECT_EQ(opened(old)->packageMainPart(), main);
    EXPECT_FALSE(opened(next)->isInPackage());

    // The main part may stand in its own list, although it is open for write during the call. The
    // erased part still in the old list does not get in the way.
    EXPECT_EQ(edited(main)->setPackageParts({main, next}), 0);
    EXPECT_FALSE(opened(old)->isInPackage());
    EXPECT_EQ(opened(next)->packageMainPart(), main);
}

TEST_F(PathwayObject, FilledRecordAppliedAgainLosesNothing) {
    const auto duct = edited(addedDuct());
    duct->setSystemType(SystemType::kHotWater);
    duct->setVariableFloat(4003, 0.2f);
    duct->setVariableFloat(4012, 0.5f);
    PartDwp record(*duct, RecordMode::kCalculation);
    EXPECT_EQ(int{record.waterFlowKind}, 3);

    // Clearing bit 2 marks 4003 as absent, and applying the record then removes it from the duct.
    // 4012 is untouched: its 0.5 still reads as 50.
    record.variableMask &= ~(1 << 2);
    duct->applyPartRecord(record, RecordMode::kCalculation);
    EXPECT_FALSE(duct->variables().exists(4003));
    EXPECT_EQ(field(*duct, "KS"), "50");
}

TEST_F(LoadedProductFixture, ObjectRebuiltFromItsVariablesKeepsTheLevelsOfItsFloor) {
    // Puts the floor at 1000, so the duct at 2500 lies 1500 above it, the HC expected below.
    connect(kDrawing, {0, 0, 1000}, AcGeVector3d::kYAxis);
    const auto duct = edited(addedDuct());
    duct->invalidateCaches();
    duct->setVariableFloat(4012, 0.5f);
    QVar2 store;
    PartStyleRecord style;
    ASSERT_TRUE(duct->writeVariables(store, &style));
    EXPECT_EQ(style.colours[0], 5);

    // This object is not in the drawing and has no floor to ask, so the levels have to come out of
    // the store.
    BareObject rebuilt;
    rebuilt.readVariables(store);
    EXPECT_EQ(field(rebuilt, "HC"), "1500");
    EXPECT_EQ(field(rebuilt, "H2"), field(*duct, "H2"));
    EXPECT_EQ(field(rebuilt, "KS"), "50");
    EXPECT_EQ(rebuilt.direction(), AcGeVector3d::kZAxis);
}

}  // namespace
