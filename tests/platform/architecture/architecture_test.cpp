// The framework, and what the extension makes of it.

#include <algorithm>
#include <memory>

#include "drawing/modules/aec_collision.h"
#include "platform/architecture/prisms.h"
#include "platform/architecture/wall.h"
#include "platform/host/database/proxy.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/editor/services.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/polygon.h"
#include "platform/windows/modules.h"
#include "platform/windows/text.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/host/stored_drawing.h"

namespace {

using namespace testing;

constexpr char kLoadFramework[] = "LOAD architecture/AecArchbase.dbx\n";
constexpr char kWall[] = "AECWALL 0,0,0 4000,0,0 200 2800\n";
// Spans 500 to 1100 along the wall and 2300 to 2700 in height. Last takes the newest entity, so
// this line has to follow a wall.
constexpr char kOpening[] = "AECOPENING Last \"\" 500 600 2300 400\n";
// An L of 100 by 300 plus 200 by 100, 50,000 in area. Its corners run clockwise from above, yet
// the faces must look outwards.
constexpr char kSlab[] = "AECSLAB 0,0,3000 0,300 100,300 100,100 300,100 300,0 \"\" 200\n";
constexpr char kColumn[] = "AECCOLUMN 1000,1000,0 300 400 2800\n";
constexpr char kSpace[] = "AECSPACE 0,0 500,0 500,700 \"\"\n";

class Architecture : public EditorFixture {
protected:
    Architecture() { run(kLoadFramework); }

    static AcDbObjectId draw(const std::string& lines) {
        run(lines);
        return modelSpaceEntities().last();
    }

    /// Positive when all faces look outwards. Expects the body to be closed.
    static double volumeOf(AcDbObjectId id) {
        const AModeler::Body body = openForRead<AecEntity>(id)->body();
        AcGeVector3d gap;
        double volume = 0;
        for (const AModeler::Face& face : body.faceList()) {
            const AcGeVector3d area = AcGe::areaVector(face.points());
            gap += area;
            // By the divergence theorem a face adds a third of its area times its distance from a
            // fixed point. For kWall the top gives 800,000 * 2813 / 3 and the bottom -800,000 * 13
            // / 3, together a third of the volume. The point lies off the origin so that faces
            // through the origin count too.
            volume += area.dotProduct(face.edgeLoop[0].point - AcGePoint3d(-7, -11, -13)) / 3;
        }
        EXPECT_THAT(gap, IsAt(0, 0, 0));
        return volume;
    }

    static AcDbExtents extentsOf(AcDbObjectId id) {
        AcDbExtents box;
        requireOk(openForRead(id)->getGeomExtents(box));
        return box;
    }
};

TEST_F(Architecture, BodiesAreClosedAndFaceOutwardsAlsoWhenMirrored) {
    const std::string wall = kWall;
    // In the third case one opening touches the wall's start and floor, and another reaches its
    // end, 3000 + 1000 = 4000, and its top, 800 + 2000 = 2800, so both cut into the wall's
    // outline.
    const std::pair<std::string, double> cases[] = {
        {wall, 4000.0 * 200 * 2800},
        {wall + kOpening, 200 * (4000.0 * 2800 - 600 * 400)},
        {wall + kOpening + R"(AECOPENING L "" 0 900 0 2100 AECOPENING L "" 3000 1000 800 2000)",
         200 * (4000.0 * 2800 - 600 * 400 - 900 * 2100 - 1000 * 2000)},
        {kSlab, 200.0 * 50'000},
        {kColumn, 300.0 * 400 * 2800},
        {kSpace, 0},
    };
    for (const auto& [lines, volume] : cases) {
        const AcDbObjectId id = draw(lines);
        EXPECT_NEAR(volumeOf(id), volume, 1) << lines;
        // A mirror reverses the sense of the corners and would make the volume negative if the
        // body did not allow for it. Doubling the size gives 2 * 2 * 2 = 8 times the volume. The
        // old id is read again, so both edits must keep the entity.
        run("MIRROR Last \"\" 0,0 100,70 Yes SCALE Last \"\" 0,0 2");
        EXPECT_NEAR(volumeOf(id), 8 * volume, 1) << lines;
    }
}

TEST_F(Architecture, AWallShowsItsEdgesAndThoseOfItsOpeningButNoSeam) {
    const AModeler::Body body = openForRead<AecEntity>(draw(std::string(kWall) + kOpening))->body();
    double shown = 0;
    for (const AModeler::Face& face : body.faceList()) {
        // Starting at the last corner takes in the edge that closes the loop. The seam flag
        // belongs to the edge leaving a corner.
        AModeler::Edge from = face.edgeLoop.back();
        for (const AModeler::Edge& to : face.edgeLoop) {
            shown += from.isSeam ? 0 : from.point.distanceTo(to.point);
            from = to;
        }
    }
    // Two faces share an edge, hence the half: 28,000 for the wall and 4,800 for the opening.
    EXPECT_DOUBLE_EQ(shown / 2, 4 * (4000 + 200 + 2800) + 4 * (600 + 200 + 400));
    EXPECT_THAT(run("LIST Last \"\""),
                AllOf(HasSubstr("End: 4000, 0, 0"), HasSubstr("Sill: 2300")));
}

TEST_F(Architecture, ElementsFollowTheUsersAxesAndTheHostsEdits) {
    // The user's X runs along world Y and the user's Y along world -X, so the centre lands at
    // -1000,1000,100. From there the half depth gives -1000 - 200 = -1200 and the half width 1000
    // - 150 = 850.
    const AcDbObjectId column =
        draw(std::string("UCS 3point 0,0,100 0,1,100 -1,0,100\n") + kColumn + "UCS World");
    EXPECT_THAT(extentsOf(column).minPoint(), IsAt(-1200, 850, 100));

    const AcDbObjectId copy = draw(R"(COPY Last "" 0,0 1000,-1000 "" ROTATE Last "" 0,0 90)");
    EXPECT_THAT(extentsOf(copy).maxPoint(), IsAt(150, 200, 2900));
    run("U");
    EXPECT_THAT(extentsOf(copy).maxPoint(), IsAt(200, 150, 2900));
}

TEST_F(Architecture, AStretchMovesTheEndsAndCornersInItsWindow) {
    // The window holds the first wall's end but the second wall's start. An opening is placed by
    // its distance from the start, so the first stays at 8000, while the second needs 8000 + 3000
    // = 11000 to keep its place at x = 2000.
    run(R"(
        AECWALL 0,0 10000,0 200 3000
        AECOPENING Last "" 8000 1000 0 2000
        AECWALL 10000,5000 0,5000 200 3000
        AECOPENING Last "" 8000 1000 0 2000
        AECSLAB 0,0 10000,0 10000,5000 0,5000 "" 200
        AECCOLUMN 10000,2500 300 300 3000
        STRETCH "" 9900,-500 10500,5500 0,0 3000,0
    )");

    std::vector<std::string> places;
    for (const std::string& line : linesOf(run("LIST ALL \"\""))) {
        if (line.ends_with(", 0") || line.find("Opening") != line.npos) {
            places.emplace_back(win::trimmed(line));
        }
    }
    EXPECT_THAT(places,
                ElementsAre("Start: 0, 0, 0", "End: 13000, 0, 0", "Opening at: 8000",
                            "Start: 13000, 5000, 0", "End: 0, 5000, 0", "Opening at: 11000",
                            "Corner: 0, 0, 0", "Corner: 13000, 0, 0", "Corner: 13000, 5000, 0",
                            "Corner: 0, 5000, 0", "Centre: 13000, 2500, 0"));

    // The first wall would end at 13000 - 5000 = 8000, where its opening begins. In the last case
    // the corner 0,5000 goes to 14000,3000, beyond the side at x = 13000.
    for (const char* refused : {
             "STRETCH \"\" 12900,-500 13500,500 0,0 -5000,0",    // The wall ends in its opening.
             "STRETCH \"\" 12900,-500 13500,5500 0,0,0 0,0,9",   // Walls and slab would tilt.
             "STRETCH \"\" -100,4900 100,5100 0,0 14000,-2000",  // The outline crosses itself.
         }) {
        EXPECT_THAT(run(refused), HasSubstr("could not be changed")) << refused;
    }
}

TEST_F(Architecture, CommandsRefuseWhatIsNoElement) {
    const AcDbObjectId wall = draw(std::string(kWall) + kOpening);
    const double volume = volumeOf(wall);
    // A wall needs length in plan. Among the openings, 3500 + 600 passes the end at 4000, 2500 +
    // 400 passes the top at 2800, and the one at 1100 touches the existing one while their heights
    // overlap from 2300 to 2400.
    for (const char* lines : {
             "AECWALL 0,0,0 0,0,500 200 2800",
             "AECWALL 0,0 100,0 0 2800",
             "AECCOLUMN 0,0 300 -1 2800",
             "AECSLAB 0,0 200,100 200,0 0,50 \"\" 200",
             "AECSLAB 0,0 100,0 200,0 \"\" 200",
             "AECSPACE 0,0 \"\"",
             "AECOPENING Last \"\" 3500 600 0 100",
             "AECOPENING Last \"\" 2000 600 2500 400",
             "AECOPENING Last \"\" 1100 600 2000 400",
         }) {
        runFailing(lines);
    }
    EXPECT_THAT(modelSpaceEntities(), ElementsAre(wall));
    EXPECT_EQ(volumeOf(wall), volume);
}

TEST_F(Architecture, APlainHostAndADamagedStreamKeepTheBytes) {
    run(std::string(kWall) + kOpening + kSlab + kColumn + kSpace + "SAVEAS C:\\a.dwg");
    const AcDbObjectIdArray ids = modelSpaceEntities();
    const AcDbHandle wall = ids.first().handle();
    StoredDrawing damaged("C:\\a.dwg");
    // One byte changes and the length stays, so the refusal must come from the value read and not
    // from a stream that ends early.
    damaged[wall].fields.back() = '\x7f';  // The opening grows far too high.
    damaged.writeTo("C:\\damaged.dwg");

    // The opening is stored within its wall, so four entities turn into proxies without the
    // framework. With it none do, and the damaged file costs the wall alone.
    const std::pair<std::string, int> cases[] = {
        {"OPEN C:\\a.dwg", 4},
        {std::string(kLoadFramework) + "OPEN C:\\a.dwg", 0},
        {std::string(kLoadFramework) + "OPEN C:\\damaged.dwg", 1},
    };
    for (const auto& [lines, proxies] : cases) {
        restartHost();
        run(lines + "\nSAVE C:\\again.dwg");
        EXPECT_EQ(std::ranges::count_if(
                      modelSpaceEntities(),
                      [](AcDbObjectId id) { return !AcDbObjectPointer<AecEntity>(id); }),
                  proxies);
        // The document still bears the name it was opened under, so the damaged wall is compared
        // with its damaged bytes.
        StoredDrawing before(curDoc()->fileName());
        StoredDrawing after("C:\\again.dwg");
        for (const AcDbObjectId id : modelSpaceEntities()) {
            EXPECT_EQ(after[id.handle()].fields, before[id.handle()].fields) << lines;
        }
    }
}

class Extension : public Architecture {
protected:
    Extension() {
        run("ZIRNLOADAEC");
        IQmAECCollision* instance = nullptr;
        factory()(&instance, &IQmAECCollision::kVersion);
        extension.reset(instance);
    }

    static HMODULE module() { return win::moduleByName("QmAECExt.arx"); }
    static IQmAECCollision::Factory* factory() {
        return win::findExport<IQmAECCollision::Factory>(module(), "getQmAECCollisionInstance");
    }

    static AcGePoint3dArray cornersOf(const AcGePoint3d& low, const AcGePoint3d& high) {
        AcGePoint3dArray corners;
        for (int bits = 0; bits < 8; ++bits) {
            corners.append(
                {bits & 1 ? high.x : low.x, bits & 2 ? high.y : low.y, bits & 4 ? high.z : low.z});
        }
        return corners;
    }

    bool meets(AcDbObjectId id, const AcGePoint3dArray& corners) {
        extension->setReferenceVolume(corners);
        return extension->intersects(openForRead(id).get());
    }

    std::unique_ptr<IQmAECCollision> extension;
};

TEST_F(Extension, AnswersForBodiesAloneInAnyDrawingAndChangesNone) {
    run("NEW");
    const AcDbObjectId column = draw(kColumn);
    const AcDbObjectId space = draw(kSpace);
    // The line ends up in a second, current drawing. Saving the first clears its modified mark, so
    // the last check shows whether the queries wrote to it.
    const AcDbObjectId line = draw("LINE 0,0 1,1 \"\" SAVEAS C:\\a.dwg NEW LINE 0,0 1,1 \"\"");
    AecFaceList faces;
    AcDbExtents box;

    EXPECT_TRUE(extension->isAecEntity(space));
    for (const AcDbObjectId id : {space, line, AcDbObjectId()}) {
        EXPECT_EQ(extension->isAecEntity(id), id == space);
        EXPECT_FALSE(extension->getFaces(id, faces));
        EXPECT_FALSE(extension->getArchitecturalFaces(id, faces));
        EXPECT_FALSE(extension->getExtents(id, box));
    }
    EXPECT_TRUE(extension->getFaces(column, faces));
    EXPECT_TRUE(extension->getArchitecturalFaces(column, faces));
    // A column has 6 faces of 4 corners; both calls add to one list, which the refusals above must
    // have left empty.
    EXPECT_THAT(faces, AllOf(SizeIs(12), Each(SizeIs(4))));
    EXPECT_TRUE(extension->getExtents(column, box));
    EXPECT_THAT(box.maxPoint(), IsAt(1150, 1200, 2800));
    EXPECT_FALSE(column.database()->isModified());
}

TEST_F(Extension, AVolumeMeetsTheBodyAndNotItsBox) {
    const AcDbObjectId slanted = draw("AECWALL 0,0 4000,4000 200 2800");
    // This box lies within the wall's extents, but its nearest corner, 2500,1500, is about 707
    // from the axis, and the wall reaches only 100 to either side. The last two volumes meet
    // without crossing a face, one inside the body and the other around it.
    EXPECT_FALSE(meets(slanted, cornersOf({2500, 500, -1e6}, {3500, 1500, 1e6})));
    EXPECT_TRUE(meets(slanted, cornersOf({1500, 500, -1e6}, {3500, 1500, 1e6})));
    EXPECT_TRUE(meets(slanted, cornersOf({1990, 1990, 100}, {2010, 2010, 200})));
    EXPECT_TRUE(meets(slanted, cornersOf({-9000, -9000, -9000}, {9000, 9000, 9000})));

    const AcDbObjectId wall = draw(std::string(kWall) + kOpening);
    // The volume fills the opening exactly in length and height, so touching its sides does not
    // count as meeting.
    EXPECT_FALSE(meets(wall, cornersOf({500, -900, 2300}, {1100, 900, 2700})));
    EXPECT_FALSE(meets(draw(kSlab), cornersOf({150, 150, 0}, {400, 400, 9000})));
}

TEST_F(Extension, TooFewOrFlatPointsLeaveNoVolume) {
    const AcDbObjectId wall = draw(kWall);
    AcGePoint3dArray corners = cornersOf({100, -900, 100}, {900, 900, 900});
    EXPECT_TRUE(meets(wall, corners));
    // Seven points replace the volume that has just met the wall, so false also shows that the old
    // one is gone.
    corners.pop_back();
    EXPECT_FALSE(meets(wall, corners));
    EXPECT_FALSE(meets(wall, cornersOf({100, -900, 100}, {900, 900, 100})));
}

TEST_F(Extension, RefusesOtherVersions) {
    const int older = 20050400;
    // The pointer starts out not null, so a refusal that cleared it would show as well. The
    // factory answers with the version it offers.
    IQmAECCollision* untouched = extension.get();
    EXPECT_EQ(factory()(&untouched, &older), 20050500);
    EXPECT_EQ(untouched, extension.get());

    const auto version = win::findExport<int(int)>(module(), "qmaecext_version_nmb");
    EXPECT_EQ(version(20070500), 20070500);
    EXPECT_EQ(version(20080500), -20070500);
}

TEST_F(Extension, LeavesNothingBehindAndYieldsToAClassOfItsName) {
    // The object's code lies in the module, so it has to go before the unload; its destructor
    // could not run afterwards.
    extension.reset();
    EXPECT_TRUE(acrxServiceIsRegistered("Saldera/12/QmAECExtApp172"));
    EXPECT_EQ(run("UNLOAD QmAECExt16.arx"), "");
    EXPECT_FALSE(acrxServiceIsRegistered("Saldera/12/QmAECExtApp172"));

    AcRxClass namesake("QmAECPlgApp", AcRxObject::desc(), "", "", nullptr);
    acrxRegisterClass(&namesake);
    runFailing("LOAD QmAECExt172.arx");
    // The class lives on the stack and has to leave the registry before the test ends.
    deleteAcRxClass(&namesake);
    EXPECT_THAT(reports(), Contains(HasSubstr("Class mismatch")));
    EXPECT_EQ(acedRegCmds()->lookup("ZIRNLOADAEC"), nullptr);
}

}  // namespace
