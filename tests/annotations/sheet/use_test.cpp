// What the annotations of one drawing have in common, and what they do to each other.

#include "annotations/section/section_boundaries.h"
#include "drawing/drawing_state.h"
#include "parts/connection_info.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/records/project_records.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/registry.h"
#include "tests/annotations/sheet/sheet_fixture.h"

namespace {

using namespace testing;
using Sheet = SheetFixture;

// Matches a single drawn primitive, so it has to be wrapped in Each or ElementsAre to check a
// whole drawing.
auto HasColour(int colour) {
    return Field(&DrawnPrimitive::traits, Field(&DrawnTraits::color, colour));
}

// The label is never touched after it is made. Its text changes because it is worked out from the
// void each time it is drawn.
TEST_F(Sheet, LabelOfAVoidFollowsItsSizeAndLiesOnItsOwnersLayer) {
    EXPECT_THAT(textsOf(recordEntity(openingLabel)), ElementsAre("Ø200 1300 1150 1000 V+P"));
    EXPECT_THAT(openForRead(openingLabel)->layer(), EndsWith("VOID_TEXTSV+P"));

    // The void runs straight up from level 1000, so its length sets the levels: 500 gives a top at
    // 1500 and a centre at 1250, and the bottom stays at 1000.
    VoidProvisionData data;
    data.shape = VoidShape::kRectangular;
    data.length = 500;
    data.diameterOrWidth = 400;
    data.height = 200;
    data.disciplines = VoidDiscipline::kSprinkler;
    openForWrite<ZIRNVoidProvision>(opening)->setProvisionData(data);

    EXPECT_THAT(textsOf(recordEntity(openingLabel)), ElementsAre("400x200 1500 1250 1000 SP"));
}

// The section part holds its own copy of what the label needs, so neither erasing the duct nor a
// restart changes the text.
TEST_F(Sheet, LabelOfASectionPartOutlivesTheDuct) {
    EXPECT_THAT(textsOf(recordEntity(partLabel)), ElementsAre("200"));
    const AcDbHandle label = partLabel.handle();

    run("ERASE" + selecting(duct));
    EXPECT_THAT(textsOf(recordEntity(partLabel)), ElementsAre("200"));
    saveAndRestart();
    EXPECT_THAT(textsOf(recordEntity(idOf(label))), ElementsAre("200"));
}

TEST_F(Sheet, SectionPartOfAnyClassTellsWhatItsSourceTells) {
    for (const AcDbObjectId source :
         {office.supply.main, office.supply.bend, office.supply.damper, office.supply.terminals[0],
          office.supply.box, office.extract.node, office.supply.accessory}) {
        SCOPED_TRACE(classOf(source));
        // Set before the cut is made, so the description has to come across with the rest of the
        // source's data.
        openForWrite<ZIRNPart>(source)->setDescription(u"säätö");
        const AcDbObjectId cut = addPart(section, source, ductOutline(), {});

        const auto proxy = openForRead<ZIRNSectionPart>(cut)->makeSourceProxy();
        // The lines below dereference the proxy, so the test must stop here if there is none.
        ASSERT_TRUE(proxy);
        EXPECT_EQ(proxy->isA()->name(), classOf(source));
        for (const char* code : {"DC", "DD"}) {
            ustr ofProxy;
            ustr ofSource;
            proxy->formatPropertyValue(propertyCode(code[0], code[1]), ofProxy);
            openForRead<ZIRNPart>(source)->formatPropertyValue(propertyCode(code[0], code[1]),
                                                               ofSource);
            EXPECT_EQ(ofProxy, ofSource) << code;
        }
        EXPECT_EQ(proxy->description(), u"säätö");
    }
}

// EXPLODE is tried twice on each annotation. Without the product's flag it must leave model space
// as it was; with the flag the annotation gives way to pieces that show the same texts in any
// order.
TEST_F(Sheet, EachClassExplodesOnlyForTheProductAndComesBackWithUndo) {
    const AcDbObjectIdArray before = modelSpaceEntities();
    for (const AcDbObjectId id : oneOfEachClass()) {
        SCOPED_TRACE(classOf(id));
        const std::vector<std::string> texts = textsOf(recordEntity(id));
        run("EXPLODE" + selecting(id));
        EXPECT_EQ(modelSpaceEntities(), before);

        setExplodeCommandRunning(true);
        run("EXPLODE" + selecting(id));
        // Cleared at once, because the next round begins with an EXPLODE that must have no effect.
        setExplodeCommandRunning(false);
        EXPECT_FALSE(modelSpaceEntities().contains(id));
        DrawList pieces;
        // The pieces are the entities that were not there before the command. What they draw is
        // gathered into one list to compare with the whole.
        for (const AcDbObjectId piece : modelSpaceEntities()) {
            if (!before.contains(piece)) {
                std::ranges::move(recordEntity(piece), std::back_inserter(pieces));
            }
        }
        EXPECT_THAT(pieces, Not(IsEmpty()));
        EXPECT_THAT(textsOf(pieces), UnorderedElementsAreArray(texts));

        run("U");
        // Stops the test on a mismatch, since the following rounds compare against the same list.
        ASSERT_EQ(modelSpaceEntities(), before);
    }
}

TEST_F(Sheet, DrawingsColourOverridesThatOfLinesArrowsAndVoids) {
    DrawingPreferences preferences;
    project().copyPreferences(preferences);
    preferences.colour = 42;
    project().setPreferences(preferences);

    for (const AcDbObjectId id : {ductLabel, propertyLine, arrow, opening}) {
        // Each also passes on an empty list, so the drawing is required to contain something.
        EXPECT_THAT(recordEntity(id), AllOf(Not(IsEmpty()), Each(HasColour(42)))) << classOf(id);
    }
    // The section mark is not covered by the drawing's colour and keeps its own.
    EXPECT_THAT(recordEntity(mark), Each(Not(HasColour(42))));
}

// Covers three kinds of section part: one cut from a duct, one without a source object, and one
// made directly with the number 3. Each kind ends up on a layer of its own.
TEST_F(Sheet, SectionObjectsTakeTheProjectsStyles) {
    const AcDbObjectId foreign = addPart(section, {});
    const AcDbObjectId electrical =
        appendNew<ZIRNSectionPart>(ductOutline(), SectionPartSource(), std::int16_t{3});

    EXPECT_TRUE(openForWrite<ZIRNSection>(section)->applyProjectDisplaySettings());
    EXPECT_TRUE(openForWrite<ZIRNSectionMark>(mark)->applyDefaultStyle());
    for (const AcDbObjectId id : {part, foreign, electrical}) {
        EXPECT_TRUE(openForWrite<ZIRNSectionPart>(id)->setLayerByProduct());
    }

    EXPECT_EQ(openForRead(section)->layer(), "ZIRN_SECTION_FRAMES");
    EXPECT_EQ(openForRead(mark)->layer(), "ZIRN_SECTION_MARKS");
    EXPECT_EQ(openForRead(part)->layer(), "ZIRN_SECTION_PARTS");
    EXPECT_EQ(openForRead(foreign)->layer(), "ZIRN_SECTION_OTHER_PARTS");
    EXPECT_EQ(openForRead(electrical)->layer(), "ZIRN_SECTION_ELECTRICAL_PARTS");
    // The number given when the part was made is the colour of both its lines.
    EXPECT_THAT(linesDrawnBy(electrical), ElementsAre(HasColour(3), HasColour(3)));

    // Three layer names are offered and the part without a source takes the first. The last
    // argument replaces its colour.
    openForWrite<ZIRNSectionPart>(foreign)->setLayerByNames(u"PLAIN", u"EL", u"HVAC", 5);
    EXPECT_EQ(openForRead(foreign)->layer(), "PLAIN");
    EXPECT_THAT(linesDrawnBy(foreign), ElementsAre(HasColour(5), HasColour(5)));
}

// While dragged, the section draws its two outlines and no text, and the part its two lines, all
// shifted by the offset. The section's line from {0, 0} to {5000, 0} therefore appears from {100,
// 50} to {5100, 50}.
TEST_F(Sheet, DraggedSectionIsItsOutlinesAndItsParts) {
    const AcGeVector3d offset(100, 50, 0);
    // The drag state is set on objects opened for read, so a preview needs no write access to the
    // drawing.
    openForRead<ZIRNSection>(section)->setDragPreview(true);
    openForRead<ZIRNSection>(section)->setDragOffset(offset);
    openForRead<ZIRNSectionPart>(part)->setDragging(true);
    openForRead<ZIRNSectionPart>(part)->setDragOffset(offset);

    EXPECT_THAT(textsOf(recordEntity(section)), IsEmpty());
    EXPECT_THAT(linesDrawnBy(section), ElementsAre(Line({100, 3050, 0}, {5100, 3050, 0}),
                                                   Line({100, 50, 0}, {5100, 50, 0})));
    EXPECT_THAT(linesDrawnBy(part), ElementsAre(Line({100, 950, 0}, {5100, 950, 0}),
                                                Line({100, 1150, 0}, {5100, 1150, 0})));
}

// The outlines list three corners without repeating the first. The two expected lines that run
// back to x = 0, y = 0 show that the drawing closes them, and the third is an upright between the
// levels.
TEST_F(Sheet, PlanSectionIsFramedByAPrism) {
    SectionDefinition definition = sectionDefinition();
    definition.planSection = true;
    definition.lowerOutline = {{0, 0, 0}, {900, 0, 0}, {0, 900, 0}};
    definition.upperOutline = {{0, 0, 3000}, {900, 0, 3000}, {0, 900, 3000}};
    const AcDbObjectId plan = addSection(definition);
    setSectionBoundaryDrawState(true);

    EXPECT_THAT(linesDrawnBy(plan),
                AllOf(SizeIs(7), IsSupersetOf({Line({0, 900, 3000}, {0, 0, 3000}),
                                               Line({0, 900, 0}, {0, 0, 0}),
                                               Line({900, 0, 0}, {900, 0, 3000})})));
}

TEST_F(Sheet, DimensionLineIsFoundAtItsPoints) {
    const auto line = openForRead<ZIRNDimLine>(openingLabel);
    // The label lies at level 1000 but is found from level 0, because distance is measured as seen
    // along the given direction.
    EXPECT_TRUE(line->isNearLine({5, 0, 0}, 10, AcGeVector3d::kZAxis));
    EXPECT_TRUE(line->isNearLine({505, 500, 0}, 10, AcGeVector3d::kZAxis));
    // Halfway between the labelled point and the text nothing is found: the end points count, not
    // the leader between them.
    EXPECT_FALSE(line->isNearLine({250, 250, 0}, 10, AcGeVector3d::kZAxis));
    EXPECT_TRUE(line->isWithinLevels(999, 1001));
    // The label's level of 1000 equals the lower limit here, and the limit itself does not count
    // as within.
    EXPECT_FALSE(line->isWithinLevels(1000, 2000));

    AcGePoint3dArray snaps;
    AcDbIntArray geometryIds;
    // Both modes add to the same array, yet just one point comes out, the position of the text.
    for (const AcDb::OsnapMode mode : {AcDb::kOsModeEnd, AcDb::kOsModeIns}) {
        line->getOsnapPoints(mode, 0, {}, {}, {}, snaps, geometryIds);
    }
    EXPECT_THAT(snaps, ElementsAre(IsAt(500, 500, 1000)));

    const ConnectionInfoEx info(openingLabel, 0, nullptr);
    EXPECT_EQ(info.partType(), 'I');
    EXPECT_THAT(info.position(), IsAt(500, 500, 1000));
}

// Every class writes DXF, but on reading all those in the list except the void answer
// eInvalidResBuf.
TEST_F(Sheet, OnlyAVoidIsReadBackFromDxf) {
    for (const AcDbObjectId id : {ductLabel, arrow, opening, mark, section, part}) {
        AcDbDxfFiler filer;
        openForRead(id)->dxfOutFields(filer);
        EXPECT_EQ(openForWrite(id)->dxfInFields(filer),
                  id == opening ? Acad::eOk : Acad::eInvalidResBuf)
            << classOf(id);
    }
    AcDbDxfFiler filer;
    EXPECT_EQ(openForRead(propertyLine)->dxfOutFields(filer), Acad::eOk);
    // The base class writes its part first, and the property line adds no data after its own name.
    EXPECT_THAT(filer.groups().last(2), ElementsAre(Field(&DxfGroup::text, "ZIRNDimLine"),
                                                    Field(&DxfGroup::text, "ZIRNPropertyLine")));
}

TEST_F(Sheet, ElectricalApplicationNamesTheOwnersOfVoids) {
    // Makes the electrical application the active one, which decides how the disciplines of a void
    // are put into words.
    win::RegistryKey::create(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex")
        ->setDword("ActiveApplication", kElectricalApplication);
    // The last used option must come back as the sixth of the values handed to the sibling
    // application.
    lastVoidProvisionData().optionValue = 12;

    vypvoidprovisiondatatype options;
    ASSERT_TRUE(readVoidProvisionOptions(options));
    EXPECT_EQ(options.values[5], 12);
    EXPECT_EQ(formatVoidProvisionText(VoidDiscipline::kVentilation | VoidDiscipline::kElectrical),
              u"V+E");
}

// The user's origin lies at X = 100 with axes parallel to the world's, so each listed X is 100
// less than the stored one: the label text at 500 is shown as 400. The padding is part of the
// comparison.
TEST_F(Sheet, ListShowsPointsInUserCoordinates) {
    drawing().setUcs({100, 0, 0}, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis);
    const std::pair<AcDbObjectId, const char*> lines[] = {
        {openingLabel, "              position, X= 400.0000  Y= 500.0000  Z=1000.0000\n\n"},
        {arrow, "              position, X=-100.0000  Y=   0.0000  Z=   0.0000\n"},
        {opening,
         "              position, X=-100.0000  Y=   0.0000  Z=1000.0000\n"
         "             direction, X=   0.0000  Y=   0.0000  Z=   1.0000\n"},
        {mark,
         "       Point 3 at point, X=-100.0000  Y=1000.0000  Z=   0.0000\n"
         "        Lower/Upper limits:    0.0000 -  3000.0000\n"},
        {section, "           text at point, X=2025.0000  Y=-500.0000  Z=   0.0000\n"},
        {part,
         "                    pipe, X=4900.0000  Y=1000.0000  Z=-500.0000\n"
         "              dimLinePos, X= -90.0000  Y=  20.0000  Z=  30.0000\n"}};
    for (const auto& [id, line] : lines) {
        EXPECT_THAT(run("LIST" + selecting(id)), HasSubstr(line));
    }
}

}  // namespace
