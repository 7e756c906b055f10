// What the office looks like. Its pictures are left in the build's folder "pictures".

#include <set>

#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/svg.h"
#include "tests/pathway/office/office_fixture.h"
#include "tests/support/draw_list.h"

using namespace testing;

namespace {

// Colour indexes: supply is drawn in blue, extract in red, insulation and symbols in grey.
constexpr int kRed = 1;
constexpr int kBlue = 5;
constexpr int kGrey = 8;

DrawList inColour(int colour, DrawList drawn) {
    std::erase_if(drawn, [&](const DrawnPrimitive& each) { return each.traits.color != colour; });
    return drawn;
}

AcDbExtents boxOf(const DrawList& drawn) {
    AcDbExtents box;
    for (const DrawnPrimitive& primitive : drawn) {
        for (const AcGePoint3d& point : primitive.points) {
            box.addPoint(point);
        }
    }
    return box;
}

// Only for a list with points, as an empty box has no usable size; widthOf checks for that first.
AcGeVector3d sizeOf(const DrawList& drawn) {
    return boxOf(drawn).maxPoint() - boxOf(drawn).minPoint();
}

/// Each colour and linetype once, as "5 dashed".
std::set<std::string> looksOf(const DrawList& drawn) {
    // Sorted as text, so ElementsAre can list the looks in a fixed order.
    std::set<std::string> looks;
    for (const DrawnPrimitive& primitive : drawn) {
        const auto linetype = openForRead<AcDbLinetypeTableRecord>(primitive.traits.linetype);
        looks.insert(std::to_string(primitive.traits.color) +
                     (linetype->dashes().empty() ? " solid" : " dashed"));
    }
    return looks;
}

std::vector<double> arcRadii(const DrawList& drawn) {
    std::vector<double> radii;
    for (const DrawnPrimitive& arc : only(PrimitiveKind::kArc, drawn)) {
        // Whole numbers, so that radii can be compared exactly; equal arcs are kept, one entry
        // each.
        radii.push_back(std::round(arc.radius));
    }
    return radii;
}

bool hasSurface(const DrawList& drawn) {
    return !only(PrimitiveKind::kMesh, drawn).empty() ||
           !only(PrimitiveKind::kShell, drawn).empty();
}

/// Whether a line of the part ends there.
bool reaches(AcDbObjectId part, const AcGePoint3d& point) {
    // The part is recorded in the presentation that is set now, so present comes first. A line
    // that merely passes through the point does not count.
    return std::ranges::any_of(recordEntity(part), [&](const DrawnPrimitive& line) {
        return line.points.front().distanceTo(point) < 1e-3 ||
               line.points.back().distanceTo(point) < 1e-3;
    });
}

class OfficePicture : public OfficeFixture {
protected:
    /// Every part must be in it.
    void write(const std::string& name, const GraphicsView& view) {
        // Drops older reports, so the check at the end sees only those of this picture.
        reports().clear();
        const std::string svg = svgOfView(drawing(), view);
        // Written before the checks, so a picture that fails them can still be looked at.
        writeWholeFile(binaryFolder().parent_path() / "pictures" / (name + ".svg"), svg);
        for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
            // The closing quote belongs to the search: without it handle 1A would be found in 1AF.
            const std::string group = "data-handle=\"" + std::string(id.handle().ascii()) + '"';
            EXPECT_NE(svg.find(group), std::string::npos) << network::typeOf(id);
        }
        EXPECT_THAT(reports(), IsEmpty());
    }
};

TEST_F(OfficePicture, SingleLinesMeetAtEveryJointInTheColoursOfTheirSystems) {
    present(Presentation::kSingleLine);
    write("office_1d", kPlan);

    // The main runs along y, so a single line has no width in x.
    EXPECT_NEAR(sizeOf(recordEntity(office.supply.main)).x, 0, 1e-6);
    EXPECT_THAT(looksOf(recordEntity(office.supply.main)), ElementsAre("5 solid"));
    EXPECT_THAT(looksOf(recordEntity(office.extract.main)), ElementsAre("1 solid"));
    EXPECT_THAT(looksOf(recordEntity(office.heating.flowPipe)), ElementsAre("1 solid"));
    EXPECT_THAT(looksOf(recordEntity(office.heating.returnPipe)), ElementsAre("5 dashed"));
    for (const AcDbObjectId id : {office.supply.damper, office.supply.terminals[0]}) {
        EXPECT_THAT(looksOf(recordEntity(id)), Contains("8 solid")) << "its symbol";
    }

    for (const AcDbObjectId fitting : network::connectors()) {
        const AcDbObjectIdArray runs = openForRead<ZIRNPathwayObject>(fitting)->connections().ids();
        for (int port = 0; port < runs.length(); ++port) {
            const AcGePoint3d joint = network::portOf(fitting, port);
            // A run with any rise is left out, since a vertical one seen from above has no line to
            // end at the joint. A fitting with a single run is excused on its own side.
            const bool isRiser = openForRead<ZIRNPart>(runs[port])->getXDirection().z != 0;
            EXPECT_TRUE(runs.length() == 1 || reaches(fitting, joint)) << PrintToString(joint);
            EXPECT_TRUE(isRiser || reaches(runs[port], joint)) << PrintToString(joint);
        }
    }
}

TEST_F(OfficePicture, DoubleLinesCurveAndTaperInsideDashedInsulation) {
    present(Presentation::kDoubleLine);
    write("office_2d", kPlan);

    const DrawList main = recordEntity(office.supply.main);
    // Centre line, walls and insulation, in that order.
    EXPECT_THAT(looksOf(main), ElementsAre("5 dashed", "5 solid", "8 dashed"));
    EXPECT_THAT(main, Contains(DrawsLine(network::portOf(office.supply.main, 0),
                                         network::portOf(office.supply.main, 1))));
    // The main is 400 wide, 600 with insulation, and its bend turns on a radius of 400: walls at
    // 400 ± 200, insulation at 400 ± 300. The bare extract bend has only its centre line at 600
    // and walls at 600 ± 300.
    EXPECT_THAT(arcRadii(recordEntity(office.supply.bend)),
                UnorderedElementsAre(100, 200, 400, 600, 700));
    EXPECT_THAT(arcRadii(recordEntity(office.extract.bend)), UnorderedElementsAre(300, 600, 900));

    const AcGeVector3d aside = AcGeVector3d::kYAxis;
    // One wall of the taper, from half of 400 to half of 250.
    EXPECT_THAT(recordEntity(office.supply.reduction),
                Contains(DrawsLine(network::portOf(office.supply.reduction, 0) + aside * 200,
                                   network::portOf(office.supply.reduction, 1) + aside * 125)));
}

TEST_F(OfficePicture, InsulationOfAMainClosesRoundABareBranch) {
    present(Presentation::kDoubleLine);
    const AcDbObjectId tee = office.supply.tees[0].fitting;
    const AcGePoint3d centre = openForRead<ZIRNPart>(tee)->position();

    // Where the main's insulation, 600 across, meets the walls of a branch of 160.
    EXPECT_TRUE(reaches(tee, centre + AcGeVector3d(-80, -300, 0)));
    EXPECT_TRUE(reaches(tee, centre + AcGeVector3d(80, -300, 0)));
}

TEST_F(OfficePicture, EveryPartIsASolid) {
    present(Presentation::kSolid);
    write("office_3d", kOblique);

    for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
        EXPECT_TRUE(hasSurface(recordEntity(id, kOblique))) << network::typeOf(id);
    }
    // What is red alone: 600 wide, 1100 long in y and 300 high.
    const AcGeVector3d extract =
        sizeOf(inColour(kRed, recordEntity(office.extract.main, kOblique)));
    EXPECT_THAT(extract, IsAt(600, 1100, 300));
}

TEST_F(OfficePicture, InsulationIsShownWithTheDuctAloneOrNotAtAll) {
    const AcDbObjectId duct =
        network::run({0, 0, 2500}, {1000, 0, 2500}, network::spiro(250).insulated());
    // Insulation of 50 on each side makes the 250 duct 350 across. The viewport is set anew at
    // each call, since the duct is recorded with the mode that the viewport has then.
    const auto widthOf = [&](int colour, int insulationMode) {
        present(Presentation::kDoubleLine, insulationMode);
        // A centre line has no width, and stays in every mode.
        const DrawList lines = inColour(colour, recordEntity(duct));
        return lines.empty() ? 0 : sizeOf(lines).y;
    };
    EXPECT_NEAR(widthOf(kBlue, InsulationMode::kWithPart), 250, 1e-6);
    EXPECT_NEAR(widthOf(kGrey, InsulationMode::kWithPart), 350, 1e-6);
    EXPECT_NEAR(widthOf(kBlue, InsulationMode::kAlone), 0, 1e-6);
    EXPECT_NEAR(widthOf(kGrey, InsulationMode::kAlone), 350, 1e-6);
    EXPECT_NEAR(widthOf(kGrey, InsulationMode::kNone), 0, 1e-6);

    // Brings the insulation back through the default mode, as the last call left it off. The body
    // then reaches 175 from the axis at z = 2500, from 2325 to 2675.
    present(Presentation::kSolid);
    const AcDbExtents body = boxOf(recordEntity(duct, kOblique));
    EXPECT_THAT(body.minPoint(), IsAt(0, -175, 2325));
    EXPECT_THAT(body.maxPoint(), IsAt(1000, 175, 2675));
}

}  // namespace
