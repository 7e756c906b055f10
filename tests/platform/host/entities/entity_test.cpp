/*
 * A set of sample entities is put through cloning, drawing files, undo streams, cut-off streams
 * and transforms. Three measures decide whether an entity is still the same: its filed bytes, the
 * primitives it draws and its extents. The tests after that work out single results by hand, for
 * curves, snaps, grips, texts, hatches, blocks and leaders. The last one writes the samples to DXF
 * and lets a separate Python script compare them with boxes noted here.
 */
#include <cmath>
#include <cstdlib>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dxf/dxf_out.h"
#include "platform/host/database/entities/annotations/leader.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/hatch.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/database/tables/dim_style.h"
#include "platform/host/geometry/plane.h"
#include "platform/host/graphics/pipeline.h"
#include "tests/platform/host/entities/samples.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_fixture.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Entities = DatabaseFixture;

const AcGeVector3d kUp = AcGeVector3d::kZAxis;

// Gives the entity's fields as one string, which serves both to compare two entities and as input
// for reading one back.
std::string filedBytes(const AcDbEntity& entity) {
    AcDbMemoryFiler filer;
    requireOk(entity.dwgOutFields(filer));
    return filer.bytes();
}

AcDbExtents extentsOfEntity(const AcDbEntity& entity) {
    AcDbExtents extents;
    requireOk(entity.getGeomExtents(extents));
    return extents;
}

// Only the points are returned, and the ids are dropped. The pick point matters for modes such as
// kOsModeNear; the other calls leave it at the origin.
AcGePoint3dArray snapsOf(const AcDbEntity& entity, AcDb::OsnapMode mode,
                         const AcGePoint3d& pick = {}) {
    AcGePoint3dArray points;
    AcDbIntArray ids;
    requireOk(entity.getOsnapPoints(mode, 0, pick, {}, AcGeMatrix3d::kIdentity, points, ids));
    return points;
}

TEST_F(Entities, ComeBackFromTheirFiledBytes) {
    for (const auto& [name, entity] : sampleEntities()) {
        const std::unique_ptr<AcDbEntity> copy(AcDbEntity::cast(entity->clone()));
        ASSERT_TRUE(copy) << name;
        EXPECT_EQ(filedBytes(*copy), filedBytes(*entity)) << name;
        // The bytes alone would also agree if a field were left out of the filing; the drawing can
        // reveal such a loss.
        EXPECT_EQ(testing::PrintToString(recordEntity(*copy)),
                  testing::PrintToString(recordEntity(*entity)))
            << name;
    }
}

TEST_F(Entities, ComeBackFromADrawingFileWithTheirBlocksAndLayers) {
    std::vector<AcDbObjectId> ids;
    for (Sample& sample : sampleEntities()) {
        // The entity is moved into the database, so from here on only its id can be used.
        ids.push_back(appendEntity(std::move(sample.entity)));
    }
    requireOk(database.saveAs("C:\\all.dwg"));
    AcDbDatabase reopened(false);
    requireOk(reopened.readDwgFile("C:\\all.dwg"));

    for (const AcDbObjectId id : ids) {
        // An object id belongs to one database, but the handle is kept in the file and leads to
        // the same entity in the reopened one.
        const AcDbObjectId again = reopened.idOfHandle(id.handle());
        EXPECT_EQ(again.objectClass(), id.objectClass());
        EXPECT_EQ(testing::PrintToString(recordEntity(again)),
                  testing::PrintToString(recordEntity(id)));
        // The pointer opens only for the viewport among the samples. Its frozen layer is compared
        // by name, since the layer has another id here, and the front clip that was never set must
        // stay unset rather than come back as 0.
        if (const AcDbObjectPointer<AcDbViewport> viewport{again}) {
            EXPECT_EQ(acdbSymbolName(viewport->frozenLayers().at(0)), "HIDDEN");
            EXPECT_EQ(viewport->backClip(), -5);
            EXPECT_EQ(viewport->frontClip(), std::nullopt);
        }
    }
}

TEST_F(Entities, ReadingIntoAUsedEntityLeavesNothingOfIt) {
    for (const auto& [name, entity] : sampleEntities()) {
        // A fresh object of the same class supplies the bytes, so whatever the sample held in
        // addition, such as entries of a list, has to be cleared by the read.
        const std::unique_ptr<AcDbEntity> blank(AcDbEntity::cast(entity->isA()->create()));
        AcDbMemoryFiler filer(AcDb::kUndoFiler, filedBytes(*blank));
        EXPECT_EQ(entity->dwgInFields(filer), Acad::eOk) << name;
        EXPECT_EQ(filedBytes(*entity), filedBytes(*blank)) << name;
    }
}

TEST_F(Entities, RefuseEveryStreamThatIsCutShort) {
    for (const auto& [name, entity] : sampleEntities()) {
        // Taken before the loop, because the failed reads may change the entity. The same object
        // is read into again for each length, so it also has to survive being left half read.
        const std::string bytes = filedBytes(*entity);
        for (std::size_t length = 0; length < bytes.size(); ++length) {
            AcDbMemoryFiler filer(AcDb::kFileFiler, bytes.substr(0, length));
            ASSERT_NE(entity->dwgInFields(filer), Acad::eOk) << name << " cut to " << length;
        }
    }
}

// The matrices only exchange and stretch the axes, so that they carry a box exactly.
TEST_F(Entities, TheirExtentsAndDrawingFollowATransform) {
    const AcGeMatrix3d matrices[] = {
        AcGeMatrix3d::translation({100, -20, 5}),
        AcGeMatrix3d::rotation(AcGe::kHalfPi, kUp, {3, 4, 0}),
        AcGeMatrix3d::rotation(AcGe::kHalfPi, AcGeVector3d::kXAxis),
        AcGeMatrix3d::scaling(2.5, {1, 1, 1}),
        AcGeMatrix3d::mirroring({7, 0, 0}, AcGeVector3d::kXAxis),
        AcGeMatrix3d::mirroring({0, 0, 1}, kUp),
    };
    for (const auto& [name, entity] : sampleEntities()) {
        // These two are tested with the first matrix only, the translation.
        const bool staysUpright = name == "viewport" || name == "frame";
        for (const AcGeMatrix3d& matrix :
             std::span(matrices).first(staysUpright ? 1 : std::size(matrices))) {
            SCOPED_TRACE(name + ", matrix " + std::to_string(&matrix - matrices));
            // Measured anew for each matrix, because the transforms add up: the entity is not
            // reset between them.
            AcDbExtents expected = extentsOfEntity(*entity);
            expected.transformBy(matrix);

            ASSERT_EQ(entity->transformBy(matrix), Acad::eOk);

            AcDbExtents drawn;
            // The qualified call bypasses the entity's own override and runs the base class
            // version, which gives a second, independent box to compare.
            ASSERT_EQ(entity->AcDbEntity::getGeomExtents(drawn), Acad::eOk);
            const AcDbExtents own = extentsOfEntity(*entity);
            // The second box may be off by a fiftieth of the diagonal, so by 2 for a diagonal of
            // 100. The small addend keeps the tolerance above zero for a box without size.
            const double coarse = expected.minPoint().distanceTo(expected.maxPoint()) / 50 + 1e-9;
            EXPECT_LT(own.minPoint().distanceTo(expected.minPoint()), 1e-6);
            EXPECT_LT(own.maxPoint().distanceTo(expected.maxPoint()), 1e-6);
            EXPECT_LT(drawn.minPoint().distanceTo(expected.minPoint()), coarse);
            EXPECT_LT(drawn.maxPoint().distanceTo(expected.maxPoint()), coarse);
        }
    }
}

TEST_F(Entities, AnArcMirroredInPlanStillFacesUpwards) {
    AcDbArc arc({}, kUp, 10, 0, AcGe::kHalfPi);
    // Mirroring reverses the sense of rotation. To keep its normal up the arc has to swap its
    // ends: the old end 0,10,0 becomes the start, and the old start 10,0,0 is now the end at
    // -10,0,0.
    arc.transformBy(AcGeMatrix3d::mirroring({}, AcGeVector3d::kXAxis));
    EXPECT_THAT(arc.normal(), IsAt(0, 0, 1));
    EXPECT_THAT(arc.startPoint(), IsAt(0, 10, 0));
    EXPECT_THAT(arc.endPoint(), IsAt(-10, 0, 0));
}

TEST_F(Entities, AnUnevenScaleLeavesACircleAloneButItsCopyIsAnEllipse) {
    AcDbCircle circle({1, 1, 0}, kUp, 10);
    const AcGeMatrix3d uneven = AcGeMatrix3d::scaling(AcGeScale3d(1, 3, 1));
    EXPECT_EQ(circle.transformBy(uneven), Acad::eCannotScaleNonUniformly);
    // A refused transform must not have moved anything; scaled, the centre would lie at 1,3,0.
    EXPECT_THAT(circle.center(), IsAt(1, 1, 0));

    std::unique_ptr<AcDbEntity> copy;
    requireOk(circle.getTransformedCopy(uneven, copy));
    const AcDbEllipse* ellipse = AcDbEllipse::cast(copy.get());
    ASSERT_TRUE(ellipse);
    // The radius of 10 becomes 30 along y and stays 10 along x, so the major axis is 0,30,0 and
    // the ratio 10 / 30.
    EXPECT_THAT(ellipse->majorAxis(), IsAt(0, 30, 0));
    EXPECT_NEAR(ellipse->radiusRatio(), 1.0 / 3, 1e-12);
}

TEST_F(Entities, TheShadowOfAnArcIsAnArcAnEllipseOrALine) {
    const auto shadowWithNormal = [](const AcGeVector3d& normal) {
        AcDbArc arc({0, 0, 50}, normal, 10, 0, 2.0);
        arc.setColorIndex(3);
        std::unique_ptr<AcDbCurve> shadow = arc.getOrthoProjectedCurve(AcGePlane::kXYPlane);
        EXPECT_EQ(shadow->colorIndex(), 3);
        // The end point is returned by value because the arc itself is gone after the call; the
        // shadow must end straight below it.
        return std::pair(std::move(shadow), arc.endPoint());
    };
    for (const auto& [normal, name] :
         {std::pair(kUp, "AcDbArc"), std::pair(AcGeVector3d(1, 2, 3), "AcDbEllipse")}) {
        const auto [shadow, end] = shadowWithNormal(normal);
        EXPECT_EQ(shadow->isA()->name(), name);
        EXPECT_THAT(shadow->endPoint(), IsAt(end.x, end.y, 0));
    }
    // This arc stands on edge, with x running from 10 to 10 cos 2, about -4.16. The line goes from
    // the smaller x to the larger, so it starts below the end of the arc.
    const auto upright = shadowWithNormal({0, -1, 0}).first;
    EXPECT_EQ(upright->isA()->name(), "AcDbLine");
    EXPECT_THAT(upright->startPoint(), IsAt(10 * std::cos(2.0), 0, 0));
    EXPECT_THAT(upright->endPoint(), IsAt(10, 0, 0));

    // A bulge of 1 is a half circle, and in this tilted plane the polyline has no projected curve,
    // so the result is null.
    AcDbPolyline curved({{{0, 0}, 1}, {{10, 0}}});
    curved.setNormal({0, 1, 1});
    EXPECT_FALSE(curved.getOrthoProjectedCurve(AcGePlane::kXYPlane));
}

TEST_F(Entities, AnEllipseWithoutSizeNormalOrSweepIsNull) {
    const AcGeVector3d major(5, 0, 0);
    EXPECT_FALSE(AcDbEllipse({}, kUp, major, 1, 0, 1).isNull());
    // The three null cases are a major axis of zero length, a zero normal, and equal start and end
    // parameters.
    EXPECT_TRUE(AcDbEllipse({}, kUp, {}, 1, 0, 1).isNull());
    EXPECT_TRUE(AcDbEllipse({}, {}, major, 1, 0, 1).isNull());
    EXPECT_TRUE(AcDbEllipse({}, kUp, major, 1, 0, 0).isNull());
}

TEST_F(Entities, AnEllipseThatIsRoundIsDrawnSo) {
    const AcGeVector3d major(0, 5, 0);
    AcDbEllipse whole({1, 2, 3}, kUp, major, 1, 0, AcGe::kTwoPi);
    EXPECT_THAT(recordEntity(whole), ElementsAre(DrawsCircle(1, 2, 3, 5)));

    AcDbEllipse piece({1, 2, 3}, kUp, major, 1, 1, 3);
    // Ellipse parameters count from the major axis, which points along y here, while the arc
    // counts from x. The same piece therefore needs a quarter turn added to both angles.
    AcDbArc arc({1, 2, 3}, kUp, 5, 1 + AcGe::kHalfPi, 3 + AcGe::kHalfPi);
    EXPECT_EQ(testing::PrintToString(recordEntity(piece)),
              testing::PrintToString(recordEntity(arc)));
}

TEST_F(Entities, SnapPoints) {
    const AcDbLine rising({0, 0, 0}, {100, 0, 1000});
    EXPECT_THAT(snapsOf(rising, AcDb::kOsModeEnd), ElementsAre(IsAt(0, 0, 0), IsAt(100, 0, 1000)));
    EXPECT_THAT(snapsOf(rising, AcDb::kOsModeMid), ElementsAre(IsAt(50, 0, 500)));
    // The nearest point is sought as seen from above: at x 30 the line has climbed to 300.
    // Measured in space, the nearest point would lie close to the start, at about 0.3,0,3.
    EXPECT_THAT(snapsOf(rising, AcDb::kOsModeNear, {30, 2, 0}), ElementsAre(IsAt(30, 0, 300)));
    EXPECT_THAT(snapsOf(rising, AcDb::kOsModeCen), IsEmpty());

    // The sweep runs from 5.0 through zero to 2.0 radians. It takes in the quadrants at 0 and
    // 1.57, but not those at 3.14 and 4.71.
    const AcDbArc acrossZero({}, kUp, 10, 5.0, 2.0);
    EXPECT_THAT(snapsOf(acrossZero, AcDb::kOsModeQuad),
                ElementsAre(IsAt(10, 0, 0), IsAt(0, 10, 0)));
    EXPECT_THAT(snapsOf(acrossZero, AcDb::kOsModeNear, {12, 16, 9}), ElementsAre(IsAt(6, 8, 0)));

    // The negative bulge runs clockwise from -6,-8 over the left side to 6,8, on a circle of
    // radius 10 about the origin. Half way lies -8,6; the other sense would give 8,-6.
    const AcDbPolyline clockwiseHalfCircle({{{-6, -8}, -1}, {{6, 8}}});
    EXPECT_THAT(snapsOf(clockwiseHalfCircle, AcDb::kOsModeMid), ElementsAre(IsAt(-8, 6, 0)));
    EXPECT_THAT(snapsOf(clockwiseHalfCircle, AcDb::kOsModeQuad),
                testing::UnorderedElementsAre(IsAt(-10, 0, 0), IsAt(0, 10, 0)));
}

TEST_F(Entities, GripsChangeTheShapeOrAreRefused) {
    AcDbCircle circle({}, kUp, 10);
    // Grip 2 is the top of the circle, so moving it up by 5 makes the radius 15. Moving it down by
    // those 15 would put it on the centre and leave no radius, which is refused.
    requireOk(circle.moveGripPointsAt({2}, {0, 5, 0}));
    EXPECT_DOUBLE_EQ(circle.radius(), 15);
    EXPECT_EQ(circle.moveGripPointsAt({2}, {0, -15, 0}), Acad::eInvalidInput);
    EXPECT_EQ(circle.moveGripPointsAt({5}, {1, 0, 0}), Acad::eInvalidIndex);

    AcDbArc arc({}, kUp, 10, 0, AcGe::kPi);
    // The start moves from 10,0 to 30,0 while the end stays at -10,0. The arc remains a half
    // circle, now of radius 20 about 10,0.
    requireOk(arc.moveStretchPointsAt({0}, {20, 0, 0}));
    EXPECT_THAT(arc.center(), IsAt(10, 0, 0));
    // This takes the middle from 10,20 to 10,-20. The arc must pass below its ends with the normal
    // still up, which means a swap of the ends and not a flipped normal.
    requireOk(arc.moveGripPointsAt({2}, {0, -40, 0}));
    EXPECT_THAT(arc.normal(), IsAt(0, 0, 1));
    EXPECT_THAT(snapsOf(arc, AcDb::kOsModeMid), ElementsAre(IsAt(10, -20, 0)));
}

TEST_F(Entities, ARightAlignedTextMirroredBothWaysLiesRightOfAndBelowItsAnchor) {
    AcDbText text({100, 50, 0}, "ABCDä", {}, 10);
    text.setHorizontalMode(AcDb::kTextRight);
    text.mirrorInX(true);
    text.mirrorInY(true);
    EXPECT_THAT(extentsOfEntity(text).minPoint(), IsAt(100, 40, 0));
    // The five characters take 30 at height 10, or 6 each; counted in UTF-8 bytes, the last letter
    // would make it 36.
    EXPECT_THAT(extentsOfEntity(text).maxPoint(), IsAt(130, 50, 0));
}

TEST_F(Entities, LoopsOfAHatchAlternateBetweenFilledAndHole) {
    AcDbHatch hatch;
    // Without a loop there is nothing to fill, and evaluation has to say so.
    EXPECT_EQ(hatch.evaluateHatch(), Acad::eDegenerateGeometry);
    // The loops are added out of order on purpose: the outermost, 30, has to come first in the
    // result. Then 20 is a hole, shown by the negative count, and 10 is filled again. The repeated
    // closing point is dropped, which leaves three corners each.
    for (const double half : {20, 30, 10}) {
        hatch.appendLoop({{{-half, -half}}, {{half, -half}}, {{0, half}}, {{-half, -half}}});
    }
    EXPECT_EQ(hatch.evaluateHatch(), Acad::eOk);

    const DrawList drawn = recordEntity(hatch);
    ASSERT_EQ(drawn.size(), 1u);
    EXPECT_TRUE(drawn[0].traits.filled);
    EXPECT_THAT(drawn[0].faceList, ElementsAre(3, 0, 1, 2, -3, 3, 4, 5, 3, 6, 7, 8));
    EXPECT_THAT(drawn[0].points[0], IsAt(-30, -30, 0));
}

TEST_F(Entities, AGridShowsItsBlockColumnByColumnFromTheBlocksOrigin) {
    const AcDbObjectId block = makeBlock("DOT");
    openForWrite<AcDbBlockTableRecord>(block)->setOrigin({5, 5, 0});
    appendEntity(std::make_unique<AcDbCircle>(AcGePoint3d(6, 5, 0), kUp, 1), block);
    // The circle lies 1,0 from the block's origin and the scale doubles that, giving 1002,0. The
    // spacings of 100 and 30 are not scaled.
    AcDbMInsertBlock grid({1000, 0, 0}, block, 2, 2, 100, 30);
    grid.setScaleFactors(AcGeScale3d(2));

    std::vector<AcGePoint3d> centres;
    for (const DrawnPrimitive& primitive : recordEntity(grid)) {
        centres.push_back(primitive.points[0]);
    }
    EXPECT_THAT(centres, ElementsAre(IsAt(1002, 0, 0), IsAt(1002, 30, 0), IsAt(1102, 0, 0),
                                     IsAt(1102, 30, 0)));
}

TEST_F(Entities, AttributesTakeTheColourOfTheirReferenceOnlyWhenAsked) {
    AcDbBlockReference reference({}, makeBlock("TAG"));
    reference.appendAttribute(std::make_unique<AcDbAttribute>(AcGePoint3d(), "250", "SIZE"));
    reference.setColorIndex(3);
    // With false the new colour stays with the reference, so the attribute keeps the 3 from the
    // call before.
    reference.setColorIndex(5, false);
    EXPECT_EQ(reference.attributeAt(0).colorIndex(), 3);
}

TEST_F(Entities, AMultilineTextIsDrawnLineByLineWithoutItsCodes) {
    // Formatting codes vanish, \~ becomes a space, escaped braces and backslashes become plain,
    // and the stack \S1^2; reads 1/2. An unknown code, or one without its semicolon, stays as
    // text.
    AcDbMText text({10, 100, 0}, R"({\C1;\LHot\l}\~\{1\S1^2;\}\P\PD:\\Cad; \Z \H2)", {}, 3);

    const DrawList drawn = recordEntity(text);

    EXPECT_THAT(textsOf(drawn), ElementsAre("Hot {11/2}", R"(D:\Cad; \Z \H2)"));
    EXPECT_THAT(drawn.at(0).points, ElementsAre(IsAt(10, 97, 0)));
    // The empty line between the two \P has no text but takes its space: the lines are 5 apart for
    // a height of 3, so the second text lies 10 lower.
    EXPECT_THAT(drawn.at(1).points, ElementsAre(IsAt(10, 87, 0)));
}

TEST_F(Entities, ALeaderTakesItsStyleAndArrowheadIntoADrawingThatHasNoSuchTable) {
    const AcDbObjectId stroke = makeBlock("STROKE");
    const auto line =
        appendEntity(std::make_unique<AcDbLine>(AcGePoint3d(), AcGePoint3d(-1, 0.5, 0)), stroke);
    // By-block colour lets the arrowhead take the colour that the leader sets below, which is 5.
    openForWrite(line)->setColorIndex(AcDb::kColorByBlock);
    AcDbObjectId style;
    {
        const auto record = acdbNewObject<AcDbDimStyleTableRecord>();
        record->setName("Plan");
        record->setArrowheads(stroke, {});
        openForWrite<AcDbDimStyleTable>(ensureOptionalTable(database, OptionalTable::kDimStyle))
            ->add(style, record.get());
    }
    const auto leader = appendNew<AcDbLeader>(std::vector<AcGePoint3d>{{}, {0, 90, 0}}, style, 10);
    openForWrite<AcDbLeader>(leader)->setDimclrd(AcCmColor(5));

    std::unique_ptr<AcDbDatabase> written;
    // Only the leader is named, so copying has to bring along its style and the arrowhead block,
    // and create the dimension style table in the new drawing.
    requireOk(database.wblock(written, {leader}, {}));
    requireOk(written->saveAs("C:\\leader.dwg"));
    AcDbDatabase reopened(false);
    requireOk(reopened.readDwgFile("C:\\leader.dwg"));

    const DrawList drawn = recordView(reopened);
    EXPECT_THAT(drawn, ElementsAre(DrawsLine(AcGePoint3d(), AcGePoint3d(0, 90, 0)),
                                   DrawsLine(AcGePoint3d(), AcGePoint3d(5, 10, 0))));
    EXPECT_EQ(drawn.at(1).traits.color, 5);
    EXPECT_TRUE(optionalTableId(reopened, OptionalTable::kView).isNull());
}

TEST_F(Entities, AnotherProgramFindsThemInTheSamePlacesInDxf) {
    std::string expected;
    // Not const, because the entities are moved out of the samples.
    for (auto& [name, entity] : sampleEntities()) {
        if (dynamic_cast<const DrawnEntity*>(entity.get())) {
            appendEntity(std::move(entity));  // Left out, and no harm to the rest.
            continue;
        }
        // The box has to be taken before the entity is moved into the database two lines on.
        const AcDbExtents box = extentsOfEntity(*entity);
        const AcDbObjectId id =
            appendEntity(std::move(entity),
                         name == "viewport" ? database.paperSpaceId() : database.modelSpaceId());
        // Each line holds the name, the handle and both corners; the handle is what identifies the
        // entity in the DXF file.
        expected += name + " " + id.handle().ascii();
        for (const AcGePoint3d& corner : {box.minPoint(), box.maxPoint()}) {
            expected += " " + std::to_string(corner.x) + " " + std::to_string(corner.y) + " " +
                        std::to_string(corner.z);
        }
        expected += "\n";
    }
    writeWholeFile(driveC() / "boxes.txt", expected);
    requireOk(writeDxfFile(database, "C:\\all.dxf"));

    // The script gets only the folder, so the list and the DXF file both have to lie there. The
    // quotes keep paths with spaces in one piece.
    const std::string command =
        "/usr/bin/python3 '" +
        (sourceFolder() / "tests/platform/host/entities/judge_dxf.py").string() + "' '" +
        driveC().string() + "'";
    // An exit status of zero is the script's only sign of agreement.
    EXPECT_EQ(std::system(command.c_str()), 0);
}

}  // namespace
