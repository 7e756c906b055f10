/*
 * Checks section marks, sections and section parts: what they draw, how grips, snaps and picks act
 * on them, and how they hold together when copied. A part is given the outline and the cut of its
 * source when it is made, and draws, snaps and measures from these, even after the source has
 * moved or gone. Whether boundaries are drawn is a state shared by marks and sections, so tests
 * set it before they count lines. Exploding depends on a similar flag.
 */
#include "annotations/annotation_helpers.h"
#include "annotations/section/section_boundaries.h"
#include "annotations/section/section_clone_map.h"
#include "drawing/drawing_state.h"
#include "editing/hide/hide_reset.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/records/identity_records.h"
#include "platform/records/style_records.h"
#include "project/project.h"
#include "tests/annotations/marks/marks_fixture.h"

namespace {

using namespace testing;
using SectionMark = MarksFixture;
using Section = MarksFixture;
using SectionPart = MarksFixture;

// A text counts as a primitive with a single point, so Through also checks where it stands.
auto TextAt(std::string text, const AcGePoint3d& position,
            const AcGeVector3d& direction = AcGeVector3d::kXAxis) {
    return AllOf(Field(&DrawnPrimitive::text, text), Through({position}),
                 Field(&DrawnPrimitive::direction, direction));
}

DrawList textsDrawnBy(AcDbObjectId id) {
    return only(PrimitiveKind::kText, recordEntity(id));
}

// The pick point matters to the modes that look for something near it; the ids of the geometry hit
// are dropped.
AcGePoint3dArray snaps(AcDbObjectId id, AcDb::OsnapMode mode, const AcGePoint3d& pick = {}) {
    AcGePoint3dArray points;
    AcDbIntArray geometryIds;
    openForRead(id)->getOsnapPoints(mode, 0, pick, {}, AcGeMatrix3d(), points, geometryIds);
    return points;
}

TEST_F(SectionMark, DrawsEndsArrowsAndLabelsAndTheBoundaryWhereAsked) {
    const AcDbObjectId mark = addMark();
    setSectionBoundaryDrawState(false);

    // With the boundary off, what remains are the ends of 600, the arrows and their heads. The
    // boundary adds six lines, up to the corner given by the depth of 1000 and the height of 3000.
    const DrawList lines = linesDrawnBy(mark);
    EXPECT_THAT(lines, SizeIs(10));
    EXPECT_THAT(lines,
                IsSupersetOf({Line({0, 0, 0}, {600, 0, 0}), Line({5000, 0, 0}, {4400, 0, 0}),
                              Line({0, 0, 0}, {0, 600, 0}), Line({0, 600, 0}, {-300, 300, 0}),
                              Line({5000, 600, 0}, {5300, 300, 0})}));
    EXPECT_THAT(only(PrimitiveKind::kShell, recordEntity(mark)),
                Contains(Through({{0, 600, 0}, {-300, 300, 0}, {0, 300, 0}})));
    EXPECT_THAT(textsDrawnBy(mark),
                ElementsAre(TextAt("A", {400, 150, 0}), TextAt("A", {4450, 150, 0})));

    setSectionBoundaryDrawState(true);
    EXPECT_THAT(linesDrawnBy(mark),
                AllOf(SizeIs(16), Contains(Line({5000, 1000, 0}, {5000, 1000, 3000}))));
}

TEST_F(SectionMark, SteppedLineIsJoinedByItsJogs) {
    const AcDbObjectId mark = appendNew<ZIRNSectionMark>(
        AcGePoint3dArray{{0, 0, 0}, {2000, 0, 0}, {2000, 900, 0}, {5000, 900, 0}},
        AcGeVector3d::kYAxis, markProperties());

    // The jog is drawn over its full length of 900, and a piece of 600 runs from each of its
    // corners along the line.
    EXPECT_THAT(linesDrawnBy(mark),
                IsSupersetOf({Line({1400, 0, 0}, {2000, 0, 0}), Line({2000, 0, 0}, {2000, 900, 0}),
                              Line({2000, 900, 0}, {2600, 900, 0})}));
}

TEST_F(SectionMark, LookingDownThePlanItsLabelsStillReadUpright) {
    const AcDbObjectId mark = appendNew<ZIRNSectionMark>(AcGePoint3dArray{{0, 0, 0}, {5000, 0, 0}},
                                                         -AcGeVector3d::kYAxis, markProperties());
    // The labels change sides with the arrows but still run along positive X. A text stands on its
    // lower edge, so y becomes -(150 + 250) = -400, where 250 is the text height.
    EXPECT_THAT(textsDrawnBy(mark),
                ElementsAre(TextAt("A", {400, -400, 0}), TextAt("A", {4450, -400, 0})));
}

TEST_F(SectionMark, PolygonIsItsBoundaryAlone) {
    SectionMarkProperties properties = markProperties();
    properties.isPolygon = true;
    const AcDbObjectId mark = appendNew<ZIRNSectionMark>(
        AcGePoint3dArray{{0, 0, 0}, {900, 0, 0}, {0, 900, 0}}, AcGeVector3d::kYAxis, properties);

    // A polygon has no ends, arrows or labels. This count relies on boundaries being drawn when
    // the test begins, as with them off nothing is left.
    EXPECT_THAT(recordEntity(mark), SizeIs(5));
    // The edge lies on x 0. A distance of 9 is within 10, but one of exactly 10 is not.
    EXPECT_TRUE(openForRead<ZIRNSectionMark>(mark)->isNearOutline({-9, 400, 0}, 10, {0, 0, 1}));
    EXPECT_FALSE(openForRead<ZIRNSectionMark>(mark)->isNearOutline({-10, 400, 0}, 10, {0, 0, 1}));
    setSectionBoundaryDrawState(false);
    EXPECT_THAT(recordEntity(mark), IsEmpty());
}

TEST_F(SectionMark, StretchActsOnceHoweverManyGripsItCovers) {
    const AcDbObjectId mark = addMark();
    // The window covers both far corners, at y 1000. If each moved the depth by 500 it would
    // become 2000 instead of 1500.
    run("STRETCH" + selecting(mark) + "-100,900 5100,1100 0,0 0,500");
    EXPECT_DOUBLE_EQ(openForRead<ZIRNSectionMark>(mark)->getProperties().depth, 1500);

    // Grips on both the line and the far side shift the whole mark: once by 10, with the depth
    // kept at 1500 and the placement matrix following.
    openForWrite(mark)->moveStretchPointsAt({0, 1, 2}, {0, 10, 0});
    const SectionMarkData data = openForRead<ZIRNSectionMark>(mark)->getSectionData();
    EXPECT_THAT(data.outline, ElementsAre(IsAt(0, 10, 0), IsAt(5000, 10, 0), IsAt(5000, 1510, 0),
                                          IsAt(0, 1510, 0)));
    EXPECT_THAT(data.placementMatrix.translation(), IsAt(0, 10, 0));
}

TEST_F(SectionMark, StyleWithoutLinetypeKeepsItOffTheGarbageLayer) {
    const AcDbObjectId mark = addMark();
    // The scope has to last until the style is applied. The record names a layer and no linetype,
    // and the layer must be taken all the same.
    const CommandScope command({});
    ASSERT_TRUE(command);
    vyllayerinfotype style;
    style.layerName = u"CUTS";

    EXPECT_TRUE(openForWrite<ZIRNSectionMark>(mark)->applyStyleRecord(style));
    EXPECT_EQ(openForRead(mark)->layer(), "CUTS");
}

TEST_F(Section, LabelStandsBelowTheFrameWhichFollowsItsLevels) {
    SectionDefinition definition = sectionDefinition();
    definition.referencePoint = AcGePoint3d(1000, 500, 0);
    const AcDbObjectId section = addSection(definition);
    // The label stands two text heights below the lower level, 0 - 2 × 250 = -500, and so at -700
    // once that level is -200.
    EXPECT_THAT(textsDrawnBy(section), ElementsAre(TextAt("A - A", {2125, -500, 0})));

    openForWrite<ZIRNSection>(section)->setLevels(0, 0, 3500);
    setSectionBoundaryDrawState(true);
    // Four lines of the frame, then one level and one upright line through the reference point,
    // both as long as the frame.
    EXPECT_THAT(
        linesDrawnBy(section),
        ElementsAre(Line({0, 3500, 0}, {5000, 3500, 0}), Line({0, 0, 0}, {5000, 0, 0}),
                    Line({0, 0, 0}, {0, 3500, 0}), Line({5000, 0, 0}, {5000, 3500, 0}),
                    Line({0, 500, 0}, {5000, 500, 0}), Line({1000, 0, 0}, {1000, 3500, 0})));
    openForWrite<ZIRNSection>(section)->setLevels(0, -200, 3500);
    EXPECT_THAT(textsDrawnBy(section), ElementsAre(TextAt("A - A", {2125, -700, 0})));
    setSectionBoundaryDrawState(false);
    EXPECT_THAT(linesDrawnBy(section), IsEmpty());
    // An old drawing goes by its project.
    ZIRNProject::ofDatabase()->setSavedByStamp(kSectionBoundariesPerViewportStamp);
    // The state is still off from above, so these six lines can come only from the project's
    // stamp.
    EXPECT_THAT(linesDrawnBy(section), SizeIs(6));
}

TEST_F(Section, GripsMoveItsLabelOrAllOfIt) {
    SectionDefinition definition = sectionDefinition();
    definition.referencePoint = AcGePoint3d(1000, 500, 0);
    const auto section = openForWrite<ZIRNSection>(addSection(definition));
    const auto grips = [&] {
        AcGePoint3dArray points;
        section->getStretchPoints(points);
        return points;
    };

    // Grip 1 is the label and moves alone. Grip 2, the reference point, takes the outline and the
    // other grips with it.
    section->moveGripPointsAt(AcDbIntArray{1}, {0, -100, 0});
    EXPECT_THAT(grips(), ElementsAre(IsAt(0, 0, 0), IsAt(2125, -600, 0), IsAt(1000, 500, 0)));
    section->moveGripPointsAt(AcDbIntArray{2}, {0, 0, 9});
    EXPECT_THAT(grips(), ElementsAre(IsAt(0, 0, 9), IsAt(2125, -600, 9), IsAt(1000, 500, 9)));
    EXPECT_THAT(section->lowerOutline(), ElementsAre(IsAt(0, 0, 9), IsAt(5000, 0, 9)));
}

TEST_F(Section, IsMadeAtTheOriginAndMayNameItsDrawing) {
    SectionDefinition definition = sectionDefinition();
    // The position is taken off again, which is why the outline and the matrix begin at -100.
    definition.position = {100, 0, 0};
    definition.options.option9 = true;
    const AcDbObjectId id = addSection(definition);
    EXPECT_THAT(textsOf(recordEntity(id)), ElementsAre("A - A a.dwg"));

    const auto section = openForWrite<ZIRNSection>(id);
    EXPECT_THAT(section->placementMatrix().translation(), IsAt(-100, 0, 0));
    // The point lies 6000 along the given direction, which is 5900 once the position of 100 is
    // taken off. The lower outline gains a point there and keeps its old ones.
    section->extendOutlines({{0, 6000, 0}}, AcGeVector3d::kYAxis);
    EXPECT_THAT(section->lowerOutline(),
                ElementsAre(IsAt(-100, 0, 0), IsAt(4900, 0, 0), IsAt(5900, 0, 0)));
    // Only the frame can be picked: 5905 is 5 away from its new side, while a point well inside it
    // hits nothing.
    EXPECT_TRUE(section->isWithinPickCircle({5905, 1000, 0}, 10, AcGeVector3d::kZAxis));
    EXPECT_FALSE(section->isWithinPickCircle({2000, 1000, 0}, 10, AcGeVector3d::kZAxis));
}

TEST_F(SectionPart, LiesFlatOnItsSectionAndOutlivesItsSource) {
    const AcDbObjectId duct = addDuct();
    const AcDbObjectId id = addPart(addSection(), duct);
    // Erased before anything is asked, so the lines, the size and the system code have to come
    // from what the part itself holds.
    openForWrite(duct)->erase();

    // The outline lies at z -500 and is drawn at 0, in the plane of the section.
    EXPECT_THAT(linesDrawnBy(id), ElementsAre(Line({0, 900, 0}, {5000, 900, 0}),
                                              Line({0, 1100, 0}, {5000, 1100, 0})));
    const auto part = openForRead<ZIRNSectionPart>(id);
    EXPECT_THAT(part->closestPointTo({2000, 0, 0}), IsAt(2000, 1000, 0));
    ustr size;
    part->makeSourceProxy()->formatPropertyValue(propertyCode("DC"), size);
    EXPECT_EQ(size, u"200");
    EXPECT_EQ(part->sourceCode(), SystemType::withoutOffset(SystemType::kSupplyAir));
}

TEST_F(SectionPart, OfAPlanSectionShowsASpeckWhereItIsSeenEndOn) {
    GeometryModel upright;
    gm_addLine(upright, LineKind::kOutline, {700, 800, 0}, {700, 800, 900});

    const DrawList drawn =
        recordEntity(addPart(addSection(), addDuct(), upright, {}, /*vertical=*/false));

    ASSERT_THAT(drawn, Not(IsEmpty()));
    EXPECT_THAT(drawn[0].points[0].convert2d().distanceTo({700, 800}), Lt(1));
}

TEST_F(SectionPart, NearestPointNeedsNeitherAxisNorModelNorTheWorldUcs) {
    const AcDbObjectId duct = addDuct();
    const auto nearest = [&](const GeometryModel& model, const SectionPartCut& cut) {
        return openForRead<ZIRNSectionPart>(addPart({}, duct, model, cut, /*vertical=*/false))
            ->closestPointTo({2000, 0, 0});
    };
    // A UCS raised by 700 must not shift the answers.
    drawing().setUcs({0, 0, 700}, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis);

    // The axis comes first, at y 1000. Without one the nearest outline serves, at 900. Without a
    // model the axis still gives x and y, but z is the 30 of the dimension line position, and an
    // axis of a single point gives that whole position.
    EXPECT_THAT(nearest(ductOutline(), cutOfRun()), IsAt(2000, 1000, -500));
    EXPECT_THAT(nearest(ductOutline(), {.isPipe = true, .pipePoints = {}}), IsAt(2000, 900, -500));
    EXPECT_THAT(nearest({}, cutOfRun()), IsAt(2000, 1000, 30));
    EXPECT_THAT(nearest(ductOutline(), {.isPipe = true, .pipePoints = {{0, 0, 0}}}),
                IsAt(10, 20, 30));
}

TEST_F(SectionPart, ProxyTakesTheStatusOfASourceInThisDrawingOnly) {
    SectionPartSource source;
    source.id = addDuct();
    const ZIRNSectionPart own(ductOutline(), source, cutOfRun());
    source.file = u"C:\\p\\other.dwg";
    ZIRNSectionPart foreign(ductOutline(), source, cutOfRun());
    // Set after both parts were made. The part without a file name looks the source up and finds
    // 2; for the other the same id belongs to another drawing, so it keeps 0.
    openForWrite<ZIRNPart>(source.id)->setStatusId(2);

    EXPECT_EQ(own.makeSourceProxy()->statusId(), 2);
    EXPECT_EQ(foreign.makeSourceProxy()->statusId(), 0);

    RunningIndexRecord index;
    index.number = 7;
    index.digits = 3;
    index.text = u"TK";
    foreign.setRunningIndex(index);
    EXPECT_TRUE(foreign.makeSourceProxy()->hasRunningIndex());
    EXPECT_EQ(foreign.sourceCode(), own.sourceCode());
}

// The duct is raised by 500 after the part was made, and copying its data again must not bring the
// new place along. Both parts still answer z 1000, the older one from the variables alone.
TEST_F(SectionPart, RemembersWhereItsRunLayWhenItWasMade) {
    const AcDbObjectId duct = addDuct();
    ZIRNSectionPart part(ductOutline(), {.id = duct}, cutOfRun());
    // Of an older release, which kept the run's variables alone.
    ZIRNSectionPart older;
    older.setSourceVariables(part.getSourceVariables());
    openForWrite(duct)->transformBy(AcGeMatrix3d::translation({0, 0, 500}));

    for (ZIRNSectionPart* each : {&part, &older}) {
        each->copySourceData(duct);
    }

    EXPECT_THAT(part.sourceRun()->axis.startPoint(), IsAt(0, 500, 1000));
    EXPECT_THAT(older.sourceRun()->axis.endPoint(), IsAt(5000, 500, 1000));
    EXPECT_FALSE(ZIRNSectionPart().sourceRun());
}

TEST_F(SectionPart, SnapsToLinesArcsAndCircles) {
    GeometryModel model;
    gm_addPolyline(model, LineKind::kOutline,
                   std::vector<AcGePoint3d>{{0, 900, -9}, {2500, 900, -9}, {5000, 900, -9}});
    gm_addLine(model, LineKind::kHidden, {0, 0, -9}, {5000, 0, -9});
    const AcDbObjectId run = addPart({}, addDuct(), model);
    // The polyline counts as one line: its inner point is no end, and its middle is 2500 instead
    // of 1250 and 3750. The hidden line gives no snaps.
    EXPECT_THAT(snaps(run, AcDb::kOsModeEnd), ElementsAre(IsAt(0, 900, 0), IsAt(5000, 900, 0)));
    EXPECT_THAT(snaps(run, AcDb::kOsModeMid), ElementsAre(IsAt(2500, 900, 0)));

    model.clear();
    gm_addArc(model, LineKind::kOutline, {0, 0, -9}, {0, 0, 1}, {100, 0, -9}, {0, 100, -9});
    gm_addCircle(model, LineKind::kInvisible, {7, 7, 7}, {0, 0, 1}, 5);
    gm_addLine(model, LineKind::kOutline, {200, 0, -9}, {200, 400, -9});
    const AcDbObjectId other = addPart({}, {}, model, {});
    // The invisible circle around (7,7) offers no centre. The arc has a centre and ends but no
    // middle.
    EXPECT_THAT(snaps(other, AcDb::kOsModeCen), ElementsAre(IsAt(0, 0, 0)));
    EXPECT_THAT(snaps(other, AcDb::kOsModeMid), ElementsAre(IsAt(200, 200, 0)));
    EXPECT_THAT(snaps(other, AcDb::kOsModeEnd, {-20, 100, 0}), Contains(IsAt(0, 100, 0)));
    // On the arc the nearest point lies in the direction of the pick: (30,40) has length 50, and
    // at radius 100 becomes (60,80). On the line it is level with the pick.
    EXPECT_THAT(snaps(other, AcDb::kOsModeNear, {30, 40, 0}),
                UnorderedElementsAre(IsAt(60, 80, 0), IsAt(200, 40, 0)));
}

// The drawing is seen straight down. A cache made 0.9 degrees off still serves and gives its one
// line; at 1.1 degrees the part falls back on its own two. A hidden result draws nothing until a
// reset that includes section parts.
TEST_F(SectionPart, ViewCacheServesWithinADegreeUntilItIsReset) {
    const AcDbObjectId part = addPart({}, addDuct(), ductOutline(), cutOfRun(), false);
    GeometryModel hidden;
    gm_addLine(hidden, LineKind::kOutline, {0, 0, 0}, {9, 0, 0});
    const auto cache = [&](double degrees, OutlineState result) {
        AcGeVector3d direction(0, 0, -1);
        direction.rotateBy(AcGe::toRadians(degrees), AcGeVector3d::kXAxis);
        openForWrite<ZIRNSectionPart>(part)->setViewCache(direction, hidden, result, 2);
        return recordEntity(part);
    };
    EXPECT_THAT(cache(0.9, OutlineState::kComplete), ElementsAre(Line({0, 0, 0}, {9, 0, 0})));
    EXPECT_THAT(cache(1.1, OutlineState::kComplete), SizeIs(2));
    EXPECT_THAT(cache(0, OutlineState::kHidden), IsEmpty());

    resetAllViewportsHide(false, /*sectionParts=*/false);
    EXPECT_THAT(recordEntity(part), IsEmpty());
    resetAllViewportsHide(false, /*sectionParts=*/true);
    EXPECT_THAT(recordEntity(part), SizeIs(2));
}

TEST_F(SectionPart, SingleLinesGetBodiesForHiding) {
    const auto surfaces = [&](std::int16_t kind) {
        GeometryModel model;
        openForRead<ZIRNSectionPart>(
            addPart({}, addDuct(), ductOutline(), {.kind = kind, .pipePoints = {}}))
            ->getHideModel(model);
        return std::ranges::count_if(gm_elements(model), &ModelElement::isSurface);
    };
    // A single line has no width to hide anything behind it, so surfaces are added for it; an
    // outline gets none.
    EXPECT_GT(surfaces(CutKind::kSingleLine), 0);
    EXPECT_EQ(surfaces(CutKind::kOutline), 0);
}

TEST_F(SectionPart, ArcsOfASingleLineFittingGetBodiesToo) {
    const network::Route route = network::route({{-2000, 0, 0}, {0, 0, 0}, {0, 2000, 0}});
    GeometryModel arc;
    gm_addArc(arc, LineKind::kOutline, {0, 0, 0}, {0, 0, 1}, {100, 0, 0}, {0, 100, 0});
    const auto surfaces = [&](AcDbObjectId source) {
        GeometryModel model;
        const SectionPartCut cut{.kind = CutKind::kSingleLine, .pipePoints = {}};
        openForRead<ZIRNSectionPart>(addPart({}, source, arc, cut))->getHideModel(model);
        return std::ranges::count_if(gm_elements(model), &ModelElement::isSurface);
    };
    // The same arc and cut, once on the joint at the corner and once on a straight run: the source
    // decides whether the arc gets a body.
    EXPECT_GT(surfaces(route.joints[0]), 0);
    EXPECT_EQ(surfaces(route.runs[0]), 0);
}

TEST_F(SectionPart, CopyBelongsToTheCopyOfItsSection) {
    const AcDbObjectId section = addSection();
    const AcDbObjectId part = addPart(section, addDuct());
    const auto sectionOf = [](AcDbObjectId id) {
        return openForRead<ZIRNSectionPart>(id)->section();
    };

    AcDbIdMapping both;
    requireOk(drawing().deepCloneObjects({section, part}, drawing().modelSpaceId(), both));
    // As a clone is left whose soft pointers were not translated.
    openForWrite<ZIRNSectionPart>(both.valueOf(part))->setSection(section);
    // This map stays open while a second copy is made and repaired, so the two must not mix up
    // their ids.
    const auto record = beginSectionCloneMap(both);

    AcDbIdMapping alone;
    requireOk(drawing().deepCloneObjects({part}, drawing().modelSpaceId(), alone));
    beginSectionCloneMap(alone)->fixSectionParts();
    record->fixSectionParts();

    // The copied part goes to the copied section and the original keeps its own. A part copied
    // alone stays with the section it came from, as that has no copy.
    EXPECT_EQ(sectionOf(both.valueOf(part)), both.valueOf(section));
    EXPECT_EQ(sectionOf(part), section);
    EXPECT_EQ(sectionOf(alone.valueOf(part)), section);
}

TEST_F(Section, EveryClassExplodesOnlyWithinTheProductsCommands) {
    const AcDbObjectId section = addSection();
    for (const AcDbObjectId id : {section, addMark(), addPart(section, addDuct()),
                                  added("ZIRNADDVOID ROund 0,0,0 1,0,0 300 200 0")}) {
        AcDbEntitySet pieces;
        // The pass before leaves the flag on, so it is cleared first. The refused call must add
        // nothing, or the set would hold more than one piece.
        setExplodeCommandRunning(false);
        EXPECT_EQ(openForRead(id)->explode(pieces), Acad::eNotApplicable);
        setExplodeCommandRunning(true);
        EXPECT_EQ(openForRead(id)->explode(pieces), Acad::eExplodeAgain);
        ASSERT_THAT(pieces, SizeIs(1));
        EXPECT_THAT(recordEntity(*pieces.front()), Not(IsEmpty()));
    }
}

}  // namespace
