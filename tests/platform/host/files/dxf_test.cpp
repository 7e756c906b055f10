/*
 * Exports drawings with DXFOUT and compares the text that a Python script prints about the
 * resulting file, so the export is checked by a separate reader. The fixture tests build a drawing
 * from commands and direct database calls, then call the helper that exports, runs the script and
 * returns its output; messages on the command line are checked after that. The last test needs
 * neither file nor script and drives the filer in memory.
 */
#include <cstdlib>
#include <limits>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/symbol_records.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::HasSubstr;
using testing::Not;

namespace {

class DxfOut : public FilesFixture {
protected:
    /// Writes the drawing, and answers what ezdxf makes of the file.
    std::string secondOpinion() {
        // The path has no extension, while the script is handed plan.dxf: the command has to add
        // it.
        run("DXFOUT C:\\plan");
        const std::filesystem::path answer = driveC() / "answer";
        const std::string command =
            "/usr/bin/python3 '" +
            (sourceFolder() / "tests/platform/host/files/describe_dxf.py").string() + "' '" +
            (driveC() / "plan.dxf").string() + "' > '" + answer.string() + "' 2>&1";
        // A failed script does not stop here. Its error output was redirected into the same file,
        // so it turns up in the text that the caller compares.
        EXPECT_EQ(std::system(command.c_str()), 0);
        return readWholeFile(answer);
    }
};

TEST_F(DxfOut, NamedViewsAndUcssAreInTheirTables) {
    // The second point minus the first is (0,-10,0), which the view line shows at unit length as
    // (0,-1,0). The front clipping distance 7 closes that line.
    run("DVIEW \"\" POints 1,2,3 1,-8,3 CLip Front 7 eXit VIEW Save Slice");
    // The second point fixes the X axis: 4,9,6 minus the origin 4,5,6 is (0,4,0), listed as
    // (0,1,0).
    run("UCS 3 4,5,6 4,9,6 0,5,6 UCS Save Wall");

    EXPECT_EQ(secondOpinion(), R"(AC1021 ANSI_1252
layer 0 7
view Slice (1.0, 2.0, 3.0) (0.0, -1.0, 0.0) 7.0
ucs Wall (4.0, 5.0, 6.0) (0.0, 1.0, 0.0)
)");
}

TEST_F(DxfOut, AnIndependentReaderFindsWhatWasDrawn) {
    const AcDbObjectId layer = makeLayer("Lüftung");
    openForWrite<AcDbLayerTableRecord>(layer)->setColor(AcCmColor(3));
    const AcDbObjectId line = appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(100, 50, 0));
    acdbRegApp("APP");
    openForWrite(line)->setXData(acutBuildList({{1001, "APP"}, {1000, "1018=7"}}).get());
    openForWrite(line)->setLayer(layer);
    // The tiny Y has to come back as 1e-07; an export with a fixed small number of decimals would
    // turn it into 0.
    appendNew<AcDbCircle>(AcGePoint3d(0.1, 1e-7, 0), AcGeVector3d::kZAxis, 25);
    appendNew<AcDbText>(AcGePoint3d(), "ä");
    // This line belongs to the block, so it is expected under VALVE and not under *Model_Space.
    appendEntity(std::make_unique<AcDbLine>(AcGePoint3d(), AcGePoint3d(1, 1, 1)),
                 makeBlock("VALVE"));
    run("INSERT VALVE 10,20 1 1 0\nINSERT VALVE 30,40 1 1 90");
    // The node is listed by its bare type, and the export has to say on the command line that part
    // of such data is dropped.
    addNode({.text = "two\nlines", .data = TstData::add(drawing(), "R1", 1)});

    EXPECT_EQ(secondOpinion(), R"(AC1021 ANSI_1252
class TSTDATA TstData
class TSTNODE TstNode
layer 0 7
layer Lüftung 3
*Model_Space LINE Lüftung (0.0, 0.0, 0.0) (100.0, 50.0, 0.0) 1018=7
*Model_Space CIRCLE 0 (0.1, 1e-07, 0.0) 25.0
*Model_Space TEXT 0 ä
*Model_Space INSERT 0 VALVE (10.0, 20.0, 0.0) 0.0
*Model_Space INSERT 0 VALVE (30.0, 40.0, 0.0) 90.0
*Model_Space TSTNODE
VALVE LINE 0 (0.0, 0.0, 0.0) (1.0, 1.0, 1.0)
)");
    EXPECT_THAT(printed(), HasSubstr("keep only part of their data"));
}

TEST_F(DxfOut, LayoutsReferencesAndRecordsBehindAnEntityPassTheAudit) {
    // The first drawing is saved and closed so that the new one can attach it as an external
    // reference.
    run("SAVEAS C:\\other.dwg\nCLOSE\nNEW\nXREF Attach C:\\other.dwg 0,0 1 1 0\n"
        "LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 0,0 100,100");
    // The name "*U" asks for an anonymous block; the host numbers it, hence *U1 in the expected
    // text.
    auto reference = std::make_unique<AcDbBlockReference>(AcGePoint3d(), makeBlock("*U"));
    reference->appendAttribute(std::make_unique<AcDbAttribute>(AcGePoint3d(), "value", "TAG"));
    appendEntity(std::move(reference));
    TstData::add(drawing(), "R1", 1);

    const std::string found = secondOpinion();

    EXPECT_THAT(found, Not(HasSubstr("audit:")));
    EXPECT_THAT(printed(), Not(HasSubstr("Objects of modules")));
    EXPECT_THAT(found, HasSubstr("VIEWPORT"));
    EXPECT_THAT(found, HasSubstr("INSERT 0 other"));
    EXPECT_THAT(found, HasSubstr("INSERT 0 *U1"));
}

TEST_F(DxfOut, ADrawingWhoseFirstLayoutWasDeletedPassesTheAudit) {
    // Sheet is made first, so a layout is left once Layout1 is gone.
    run("LAYOUT New Sheet\nLAYOUT Delete Layout1");

    EXPECT_THAT(secondOpinion(), Not(HasSubstr("audit:")));
}

TEST_F(DxfOut, WhatHasNoDxfFormIsLeftOutAndCounted) {
    appendStoredEntity(drawing(), "Unknown", [](AcDbDwgFiler&) {});
    addStoredObject(drawing().namedObjectsDictionaryId(), "KEY", "Unknown", [](AcDbDwgFiler&) {});
    // A node with finite numbers is exported, as an earlier test shows; the NaN radius is what
    // makes this one count as having no DXF form.
    addNode({.radius = std::numeric_limits<double>::quiet_NaN()});

    EXPECT_EQ(secondOpinion(), "AC1021 ANSI_1252\nlayer 0 7\n");
    // The two Unknown are the entity in the drawing and the object under KEY.
    EXPECT_THAT(printed(), HasSubstr("no DXF form: 1 TstNode, 2 Unknown."));
}

TEST(DxfFiler, AReaderStopsAtTheGroupsOfTheNextClass) {
    AcDbDxfFiler filer;
    filer.writeSubclassMarker("Base");
    filer.writePoint3d(10, {1, 2, 3});
    filer.writeSubclassMarker("Derived");
    DxfGroup group;

    // A check that fails must not move the reader, or the Base marker would be lost to the next
    // check.
    EXPECT_FALSE(filer.atSubclassData("Derived"));
    EXPECT_TRUE(filer.atSubclassData("Base"));
    EXPECT_EQ(filer.readItem(group), Acad::eOk);
    EXPECT_EQ(group.point, AcGePoint3d(1, 2, 3));
    // Base has no groups left, so this read runs into the marker of Derived. Pushing it back lets
    // the next check find that marker.
    filer.readItem(group);
    filer.pushBackItem();
    EXPECT_TRUE(filer.atSubclassData("Derived"));
    // Derived has a marker but no groups. Running out of data is the answer of this read and
    // leaves the filer's own status at eOk.
    EXPECT_EQ(filer.readItem(group), Acad::eEndOfFile);
    EXPECT_EQ(filer.filerStatus(), Acad::eOk);
}

}  // namespace
