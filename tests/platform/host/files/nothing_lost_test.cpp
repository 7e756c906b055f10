// What the host cannot keep, draw or write, it says.

#include <limits>

#include "platform/host/database/entities/block_reference.h"
#include "platform/windows/files.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class NothingLost : public FilesFixture {
protected:
    static AcDbObjectId addLine(AcDbObjectId block = {}) {
        return appendEntity(std::make_unique<AcDbLine>(AcGePoint3d(), AcGePoint3d(1, 1, 0)), block);
    }
};

TEST_F(NothingLost, ASaveDoesNotReplaceWhatAnotherProcessHasSaved) {
    // The host's own saves must not count as foreign changes. SAVE writes a copy, and the document
    // stays with plan.dwg, where the later QSAVE goes.
    run("SAVEAS C:\\plan.dwg\nCIRCLE 0,0 5\nQSAVE\nSAVE C:\\other.dwg");
    const std::string theirs = bytesOfFile(kOther);
    run("CIRCLE 0,0 6\nQSAVE");
    win::writeFile(kPlan, theirs);

    run("CIRCLE 0,0 7");
    EXPECT_TRUE(fails("QSAVE"));
    EXPECT_THAT(printed(), HasSubstr("somebody else has changed it"));
    EXPECT_EQ(bytesOfFile(kPlan), theirs);
    EXPECT_TRUE(drawing().isModified());

    // After SAVEAS the document belongs to other.dwg. A file that has vanished is simply written
    // again, and opening plan.dwg accepts the foreign contents as the new starting point, so these
    // saves succeed.
    run("SAVEAS C:\\other.dwg\nQSAVE");
    win::deleteFile(kOther);
    run("QSAVE\nQSAVE\nOPEN C:\\plan.dwg\nQSAVE");
}

TEST_F(NothingLost, AProxyGetsNoTwin) {
    const AcDbHandle node = addNode({.text = "only one"}).handle();
    addLine();
    save(kPlan);
    for (const char* copying :
         {"COPY ALL \"\" 0,0 0,9 \"\"", "ARRAY ALL \"\" Rectangular 2 1 9 9",
          "MIRROR ALL \"\" 0,0 0,9 No", "MOVE ALL \"\" 0,0 Copy 0,9", "COPYCLIP ALL \"\" PASTEORIG",
          "WBLOCK C:/piece \"\" 0,0 ALL \"\" No INSERT *C:/piece 0,0 1 1 0"}) {
        // Each command starts from the same saved file, and without the module the node comes in
        // as a proxy.
        reopen(kPlan, /*withModule=*/false);

        run(copying);

        EXPECT_THAT(printed(), HasSubstr("Proxies left out: 1.")) << copying;
        // The proxy, the line and the copy of the line, in this order; a copied proxy would make
        // it four.
        ASSERT_EQ(modelOf(drawing()).size(), 3u) << copying;
        EXPECT_EQ(modelOf(drawing())[0], byHandle(node));
        EXPECT_EQ(modelOf(drawing())[2].objectClass(), AcDbLine::desc());
    }
}

TEST_F(NothingLost, BlocksThatDoubleThirtyTimesOpenAndSave) {
    AcDbObjectId inner = makeBlock("Level0");
    addLine(inner);
    // Level0 holds one line and each further level refers twice to the one below, so following the
    // references to the end would meet 2^30, or 1,073,741,824, lines. Opening and saving must not
    // walk them all.
    for (int level = 1; level <= 30; ++level) {
        const AcDbObjectId outer = makeBlock("Level" + std::to_string(level));
        for (const double x : {0.0, 1.0}) {
            appendEntity(std::make_unique<AcDbBlockReference>(AcGePoint3d(x, 0, 0), inner), outer);
        }
        inner = outer;
    }
    appendNew<AcDbBlockReference>(AcGePoint3d(), inner);
    save(kPlan);

    reopen(kPlan);

    // One report for the whole drawing, not one for each path through the blocks.
    EXPECT_THAT(reports(), ElementsAre(HasSubstr("nests too much")));
    save(kOther);
    EXPECT_EQ(bytesOfFile(kOther), bytesOfFile(kPlan));
}

TEST_F(NothingLost, UnlistedObjectsAndUnreadBytesAreReported) {
    addLine();
    save(kPlan);
    // The two objects that list others: model space its entities, the dictionary its entries.
    const AcDbHandle containers[] = {drawing().modelSpaceId().handle(),
                                     drawing().namedObjectsDictionaryId().handle()};
    StoredDrawing before(kPlan);
    const AcDbHandle second = addLine().handle();
    addStoredObject(drawing().namedObjectsDictionaryId(), "UNLISTED", "TstRecord",
                    [](AcDbDwgFiler&) {});
    save(kPlan);
    StoredDrawing file(kPlan);
    // Puts the older records of both containers into the newer file. The second line and the
    // UNLISTED record are still stored there, but their containers no longer name them.
    for (const AcDbHandle container : containers) {
        file[container] = before[container];
    }
    // Three bytes more than the class reads, which gives the "3 bytes" in the report.
    file[second].fields += "abc";
    file.writeTo(kOther);

    reopen(kOther);

    EXPECT_THAT(reports(), UnorderedElementsAre(HasSubstr("has 3 bytes behind its fields"),
                                                HasSubstr("lists only 1 of the 2 objects"),
                                                HasSubstr("lists only 1 of the 2 objects")));
}

TEST_F(NothingLost, NumbersStayFinite) {
    // A double ends near 1.8e308, so calculations with such input can overflow; the command has to
    // fail instead of storing the result.
    for (const char* lines :
         {"TEXT 0,0 1e308 0 abc", "ZOOM -1e308,500 9000,9000", "MOVE ALL \"\" 0,0 @2e20,0"}) {
        EXPECT_TRUE(fails(lines)) << lines;
    }
    addLine();
    // Both ends are finite, but their distance of 2e308 is not, so the overflow first arises when
    // something is calculated from the line.
    appendNew<AcDbLine>(AcGePoint3d(-1e308, 0, 0), AcGePoint3d(1e308, 1, 0));
    requireOk(drawing().setElevation(std::numeric_limits<double>::infinity()));
    // Drops the messages so far, so that the text found below comes from the export.
    printed();

    for (const auto& [command, file] :
         {std::pair("SVGOUT C:\\a.svg Plan", "C:\\a.svg"), {"DXFOUT C:\\a.dxf", "C:\\a.dxf"}}) {
        run(command);
        EXPECT_THAT(printed(), HasSubstr("not finite was left out"));
        EXPECT_THAT(bytesOfFile(file), AllOf(Not(HasSubstr("nan")), Not(HasSubstr("inf"))));
    }
}

}  // namespace
