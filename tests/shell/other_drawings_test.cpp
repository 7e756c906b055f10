// What is shown of another drawing is that drawing's own.

#include <gmock/gmock.h>

#include "annotations/section/section_part.h"
#include "drawing/text/text_conversion.h"
#include "parts/part.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/viewports/display_settings.h"
#include "project/xrefs.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

using namespace request;
using testing::Contains;

namespace {

// Compares what is drawn for a drawing when it is open itself with what appears when another
// drawing shows it or is the current one.
class OtherDrawings : public ProductFixture {
protected:
    static std::vector<std::string> shownTexts() { return textsOf(recordView(drawing())); }

    /// As a reference of a new drawing.
    static std::vector<std::string> textsAsReference(const std::string& path) {
        run("NEW\nXREF Attach " + path + " 0,0 1 1 0");
        // The texts are collected before CLOSE, while the new drawing with the reference is still
        // the current one.
        const auto texts = shownTexts();
        run("CLOSE");
        return texts;
    }
};

TEST_F(OtherDrawings, ALabelReadsTheSameInAReference) {
    const Handle supply = create(duct(spiro(200), at({0, 0, 2500}), at({2000, 0, 2500})));
    // {H2} stands for a height of the duct, which lies at 2500, so the label reads 2.50.
    run("ZIRNADDDIM H " + supply + " \"\" 1000,0,2500 1000,500,2500 \"at {H2}\" 175 0 0 1 0 0 0");
    run("WBLOCK C:\\piece.dwg \"\" 0,0,0 ALL \"\" No\nQSAVE");

    run("OPEN C:\\piece.dwg");
    EXPECT_THAT(shownTexts(), Contains("at 2.50"));
    run("CLOSE");
    EXPECT_THAT(textsAsReference("C:\\piece.dwg"), Contains("at 2.50"));
    EXPECT_THAT(textsAsReference(kDrawing), Contains("at 2.50"));

    // Connects the drawing again with its origin at height 500. The label must keep its 2.50, both
    // in the drawing itself and as a reference.
    run("OPEN C:\\p\\a.dwg\nZIRNDPRJ");
    connect(kDrawing, {0, 0, 500});
    EXPECT_THAT(shownTexts(), Contains("at 2.50"));
    EXPECT_THAT(textsAsReference(kDrawing), Contains("at 2.50"));
}

TEST_F(OtherDrawings, PreferencesAreThoseThatAnOpenDrawingHasNow) {
    run("QSAVE NEW");
    connect("C:\\p\\b.dwg");
    // The database of a.dwg is held while b.dwg is current, so the settings are asked for by
    // database and not for the current drawing.
    AcDbDatabase* first = acDocManager()->documentOfFile(kDrawing)->database();
    const auto overrideColourOf = [](AcDbDatabase* database) {
        ProjectDisplaySettings settings;
        getAnnotationSettings(database, settings);
        return settings.overrideColour;
    };
    ASSERT_EQ(overrideColourOf(first), kNoOverrideColour);

    run(std::string("OPEN ") + kDrawing);
    {
        // The change happens inside a command scope that ends before the switch to b.dwg. a.dwg is
        // not saved afterwards, so the 3 can come only from the open drawing and not from its
        // file.
        const CommandScope command({});
        project().options().overrideColour = 3;
    }
    run("OPEN C:\\p\\b.dwg");

    EXPECT_EQ(overrideColourOf(first), 3);
}

TEST_F(OtherDrawings, ANewPartTakesNothingThatIsSelectedElsewhere) {
    const auto newTerminal = [] {
        return read(create(terminal(125, {0, 0, 2500}, {1, 0, 0})), "/part/insulation/thickness");
    };
    {
        // Sets a thickness of 50 as the selection of the first drawing; the block closes the
        // record before a part is created. A new terminal takes the 50 there, but 0 in the second
        // drawing.
        const auto record = openProjectRecord(&drawing());
        requireOk(record->upgradeOpen());
        SerieKey& selected = record->projectForWrite().record().currentSelection.serieKey;
        selected.id = "1";
        selected.thickness = 50;
    }
    EXPECT_EQ(newTerminal(), "50");

    run("QSAVE NEW");
    connect("C:\\p\\b.dwg");

    EXPECT_EQ(newTerminal(), "0");
}

TEST_F(OtherDrawings, ASectionNamesTheSystemOfTheReferenceThatItHasCut) {
    const Handle supply = create(duct(spiro(200), at({0, 0, 2500}), at({2000, 0, 2500})));
    run("QSAVE NEW");
    connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");
    // Gives the current project a system name and code that differ from those of the referenced
    // one, so that a value taken from the wrong project would show up.
    ASSERT_TRUE(Catalogue::current().change([](CatalogueContent& school) {
        school.systems.front().name = "Kitchen";
        school.systems.front().code = "KIT";
    }));
    run("XREF Attach C:\\p\\a.dwg 0,0 1 1 0");
    XRefLister lister;
    ASSERT_TRUE(lister.collect());
    // The handle is the same in the reference's database, which gives the duct its id there.
    const AcDbObjectId source = openForRead<AcDbBlockTableRecord>(lister.blockIds()[0])
                                    ->xrefDatabase()
                                    ->idOfHandle(AcDbHandle(supply));
    ASSERT_TRUE(AcDbObjectPointer<ZIRNPart>(source));
    const ZIRNSectionPart part({}, {.id = source, .file = u"C:\\p\\a.dwg"}, SectionPartCut());
    const auto system = [&part] {
        const std::unique_ptr<ZIRNPart> shown = part.makeSourceProxy();
        ustr code;
        ustr name;
        shown->formatPropertyValue(propertyCode("SY"), code);
        shown->formatPropertyValue(propertyCode("SN"), name);
        return wideToAstr(code + u"/" + name);
    };

    // Through the reference the name is known but not the code. After the detach both are empty,
    // and KIT or Kitchen must not take their place. In a drawing connected to the duct's own
    // project both appear.
    EXPECT_EQ(system(), "/Supply air");
    run("XREF Detach a");
    EXPECT_EQ(system(), "/");
    run("NEW");
    connect("C:\\p\\second.dwg");
    EXPECT_EQ(system(), "SUP/Supply air");
}

}  // namespace
