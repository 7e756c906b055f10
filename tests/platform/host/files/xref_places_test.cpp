/*
 * Checks that a drawing reached by several references at the same place is drawn once, and that it
 * appears through another reference when the one that showed it goes away. The drawings have
 * one-letter names and a node each, so shown() can tell by file and height what is visible: "x 50"
 * is the node of x.dwg at Y 50. Scripts are put together from attaching() and referenceTo(), run
 * against the open drawing, and the result is compared after each step.
 */
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/windows/paths.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using testing::UnorderedElementsAreArray;

namespace {

/// Drawings that attach each other. Each holds a node at its origin.
class SharedDrawings : public FilesFixture {
protected:
    /// Of each drawing, what it attaches at the origin: `{"a", "bc"}`. All are made before any
    /// attaches another.
    void draw(const std::vector<std::pair<std::string, std::string>>& drawings) {
        for (const auto& [name, attached] : drawings) {
            run("NEW\nTSTMAKE 0,0 1 " + name + "\nSAVEAS C:\\" + name + ".dwg\nCLOSE");
        }
        for (const auto& [name, attached] : drawings) {
            // With nothing to attach, the script goes straight on to QSAVE.
            run("OPEN C:\\" + name + ".dwg\n" + attaching(attached) + "QSAVE\nCLOSE");
        }
        reports().clear();
    }

    // Takes each character as one drawing, so "bc" gives two commands and an empty string none.
    // The line break after each lets further commands follow directly.
    static std::string attaching(const std::string& names) {
        std::string script;
        for (const char name : names) {
            script += std::string("XREF Attach C:\\") + name + ".dwg 0,0 1 1 0\n";
        }
        return script;
    }

    /// The answer to a selection prompt.
    std::string referenceTo(std::string_view name) {
        // The drawing must hold a block of this name with at least one reference, and the first
        // one is taken. Callers join the result directly to the command, as in "MOVE" + own.
        AcDbObjectIdArray references;
        openForRead<AcDbBlockTableRecord>(acdbSymbolId(drawing().blockTableId(), name))
            ->getBlockReferenceIds(references);
        return selecting({references.first()});
    }

    /// Each node, as the name of its drawing and its Y: "a 0".
    std::vector<std::string> shown(const GraphicsView& view = {}) {
        std::vector<std::string> nodes;
        for (const DrawnPrimitive& node : recordView(drawing(), view)) {
            // Rounded to whole units, so that small errors from the transformations do not reach
            // the text.
            nodes.push_back(win::stemOf(node.path.back().database()->getFilename()) + " " +
                            std::to_string(std::lround(node.points[0].y)));
        }
        return nodes;
    }

    std::vector<std::string> references() {
        std::vector<std::string> names;
        for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
            // The open drawing is in the graph too, but has no block record of its own there.
            if (!node.btrId.isNull()) {
                names.push_back(node.name);
            }
        }
        return names;
    }
};

// In a.dwg, b leads to c and back to a, and c leads to b and back to a. None of these may add a
// second node.
TEST_F(SharedDrawings, ShowOnceHoweverManyWaysLeadThere) {
    draw({{"a", "bc"}, {"b", "ac"}, {"c", "ab"}});

    run("OPEN C:\\a.dwg");

    EXPECT_THAT(references(), ElementsAre("b", "c"));
    EXPECT_THAT(shown(), UnorderedElementsAre("a 0", "b 0", "c 0"));
    EXPECT_THAT(reports(), IsEmpty());
}

TEST_F(SharedDrawings, AppearWhereAnotherBringsThemOnceTheOwnReferenceIsAway) {
    // Both h and the new drawing place x at the origin, so the two coincide until one is changed.
    draw({{"x", ""}, {"h", "x"}});
    run("NEW\n" + attaching("hx"));
    const std::string own = referenceTo("x");
    const std::vector<std::string> once{"h 0", "x 0"};
    // The steps run on one drawing, and each U takes back the step before it. In the last one the
    // own reference is still in place but its layer is off; it then hides x altogether instead of
    // letting the one in h appear.
    const std::vector<std::pair<std::string, std::vector<std::string>>> steps{
        {"MOVE" + own + "0,0 0,50", {"h 0", "x 0", "x 50"}},
        {"U", once},
        {"ERASE" + own, once},
        {"U", once},
        {"XREF Unload x", once},
        {"XREF Reload x", once},
        {"XREF Detach x", once},
        {"U", once},
        {"LAYER New lx \"\"\nCHPROP" + own + "LAyer lx \"\"\nLAYER OFF lx \"\"", {"h 0"}},
    };
    // The selection made at the start is used again after ERASE and Detach have been undone, so it
    // still has to find the reference.
    for (const auto& [script, expected] : steps) {
        run(script);
        EXPECT_THAT(shown(), UnorderedElementsAreArray(expected)) << script;
    }
}

TEST_F(SharedDrawings, StayAsLongAsOneLayerShowsThem) {
    draw({{"x", ""}, {"a", "x"}, {"b", "x"}});
    run("NEW\nLAYER New la,lb \"\"\n" + attaching("ab"));
    run("CHPROP" + referenceTo("a") + "LAyer la \"\"\nCHPROP" + referenceTo("b") + "LAyer lb \"\"");
    const auto layer = [&](const char* name) {
        return acdbSymbolId(drawing().layerTableId(), name);
    };

    // Freezing la hides a together with the x it brings, so the x in b has to take over; with lb
    // it is the other way round.
    EXPECT_THAT(shown({.frozenLayers = {layer("la")}}), UnorderedElementsAre("b 0", "x 0"));
    EXPECT_THAT(shown({.frozenLayers = {layer("lb")}}), UnorderedElementsAre("a 0", "x 0"));
}

TEST_F(SharedDrawings, ArePickedWhereTheyHaveAppeared) {
    draw({{"x", ""}, {"h", ""}});
    run("OPEN C:\\h.dwg\nXREF Attach C:\\x.dwg 0,50 1 1 0\nQSAVE\nCLOSE\nNEW\n" + attaching("h") +
        "XREF Attach C:\\x.dwg 0,50 1 1 0");
    // A window around 0,50, where the reference to x coincides with the x inside h.
    const std::string eraseThere = "ERASE Crossing -2,48 2,52 \"\"";

    // The first erase takes the own reference and h's x appears in its place. The second picks h
    // by that x and removes it whole, so its node at the origin goes too.
    run(eraseThere);
    EXPECT_THAT(shown(), UnorderedElementsAre("h 0", "x 50"));
    run(eraseThere);
    EXPECT_THAT(shown(), IsEmpty());
}

/// As a colleague's slice leaves it.
TEST_F(SharedDrawings, AreNotCoveredByWhatADrawingHides) {
    draw({{"x", ""}, {"a", "x"}, {"b", "x"}});
    run("OPEN C:\\a.dwg");
    // Entry 0 is the node of a.dwg, entry 1 its reference to x. Hidden in a, it must not keep the
    // x in b from showing.
    openForWrite<AcDbEntity>(modelOf(drawing())[1])->setVisibility(AcDb::kInvisible);
    run("QSAVE");

    run("NEW\n" + attaching("ab"));

    EXPECT_THAT(shown(), UnorderedElementsAre("a 0", "b 0", "x 0"));
}

/// The reference that another drawing has saved knows the old one.
TEST_F(SharedDrawings, ShowOnceAlsoWhenTheirBasePointHasMovedMeanwhile) {
    draw({{"x", ""}, {"h", "x"}});
    AcDbDatabase side(false, true);
    requireOk(side.readDwgFile("C:\\x.dwg"));
    HeaderValues header = side.header();
    // With the base point at Y 30, a reference at the origin puts the node at Y -30. The one saved
    // in h.dwg must move along, or x would be drawn twice.
    header.insertionBase = {0, 30, 0};
    requireOk(side.setHeader(header));
    requireOk(side.saveAs("C:\\x.dwg"));
    run("NEW\n" + attaching("hx") + "SAVEAS C:\\top.dwg");

    reopen("C:\\top.dwg");

    EXPECT_THAT(shown(), UnorderedElementsAre("h 0", "x -30"));
}

TEST_F(SharedDrawings, LeadBackToTheirOwnDrawingUntilThatIsSavedUnderAnotherName) {
    draw({{"a", "b"}, {"b", "a"}});

    run("OPEN C:\\a.dwg");
    // With its own node erased, the open drawing can no longer supply "a 0". It has to come from
    // C:\a.dwg, which b still attaches and which is no longer the open file.
    run("ERASE" + selecting({modelOf(drawing())[0]}) + "\nSAVEAS C:\\new.dwg");

    EXPECT_THAT(shown(), UnorderedElementsAre("b 0", "a 0"));
}

}  // namespace
