/*
 * Edits a manifold through its dialog and checks its outlets, its labels and the pipe joined to
 * it. The fixture builds four outlets with a pipe on the third, so scripts can tell a connected
 * outlet from free ones. After a change, the ports are measured and the whole network is checked
 * for soundness. The last test works on the dialog for a new manifold and therefore uses the plain
 * fixture, without a manifold in the drawing.
 */
#include "editing/pick/xref_searchers.h"
#include "tests/editing/properties/properties_fixture.h"
#include "tests/support/product/property_text.h"
#include "tests/support/product/requests.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// The default manifold, with a pipe on its third outlet.
class ManifoldProperties : public PropertiesFixture {
protected:
    // The manifold has to exist before the pipe, which starts at the place of port 3 and runs 1000
    // along Y. Port 0 is not an outlet, so port numbers and outlet numbers agree.
    ManifoldProperties() {
        const request::Handle made = request::create(
            request::part({'#'}, request::inSystem(11) + request::wcs("Position", {0, 0, 1500}) +
                                     request::wcs("Direction", {1, 0, 0})));
        manifold = request::idOf(made);
        const AcGePoint3d outlet = network::portOf(manifold, 3);
        pipe = request::idOf(
            request::create(request::duct(request::steelPipe(15, 20), request::on(made, outlet),
                                          request::at(outlet + AcGeVector3d(0, 1000, 0)))));
    }

    AcDbObjectId manifold;
    AcDbObjectId pipe;
};

TEST_F(ManifoldProperties, AConnectedOutletCanBeNeitherTurnedNorDropped) {
    openForWrite<ZIRNPart>(manifold)->setDescription(ustr(100, u'x'));
    const auto before = filed();

    // OK is disabled for 2, which would drop the connected third outlet, and for 25. After the
    // second dialog is cancelled the count is back at 4. 237 steps from outlet 1 to the next, so
    // two presses reach outlet 3, where 236 has to be disabled. The script ends with the count it
    // began with, so OK must file nothing, not even a shortened description.
    const std::string shown = edit(manifold, R"(look
        expect 111 disabled
        expect 132 disabled
        text 131 = 2
        expect 1 disabled
        text 131 = 25
        expect 1 disabled
        press 250
        button Cancel
        expect 131 = 4
        expect 1 enabled
        press 237
        expect 236 enabled
        press 237
        expect 236 disabled
        press 235
        expect 236 enabled
        press 237
        press 237
        text 131 = 3
        expect 236 disabled
        text 131 = 4
        press 1)");

    EXPECT_THAT(shown, HasSubstr("Top of part|H = 525"));
    EXPECT_THAT(shown, HasSubstr("system|Heating"));
    EXPECT_THAT(shown, testing::ContainsRegex("isometric: [1-9][0-9]* lines"));
    EXPECT_EQ(filed(), before);
}

TEST_F(ManifoldProperties, ItsLabelsTellItsSizeAndLevelsAlsoInASection) {
    // The axis at 1500 with a size of 50 has its top at 1525 and its bottom at 1475, shown less
    // the floor level of 1000.
    EXPECT_EQ(field(manifold, "DD"), "Ø50");
    EXPECT_EQ(field(manifold, "HT"), "525");
    EXPECT_EQ(field(manifold, "HB"), "475");

    QVar2 keptBySection;
    part(manifold)->writeVariables(keptBySection);
    ustr size;
    // The connector is built from the written variables alone and is in no drawing, so the size
    // has to come from them.
    ZIRNPathwayConnector(keptBySection).formatPropertyValue(propertyCode("DD"), size);
    EXPECT_EQ(size, u"Ø50");
}

TEST_F(ManifoldProperties, FreeOutletsTakeTheirNewPlaces) {
    // The length grows with the count, 6 * 50 + 50 = 350. 236 turns the first outlet by 90
    // degrees, which takes it from beside the axis to above it, at 1550. The sixth lies at 6 * 50
    // = 300.
    edit(manifold, "text 131 = 6\npress 236\ntext 163 = Floor loops\ntext 114 = M1\npress 1");

    EXPECT_THAT(part(manifold)->shape(),
                ElementsAre(710, 350, 50, 6, 50, 50, 1, 50, 90, 0, 0, 0, 0, 0));
    EXPECT_THAT(network::portOf(manifold, 1), IsAt(50, 0, 1550));
    EXPECT_THAT(network::portOf(manifold, 6), IsAt(300, 50, 1500));
    EXPECT_TRUE(part(manifold)->connections().contains(pipe));
    EXPECT_EQ(part(manifold)->description(), u"Floor loops");
    EXPECT_EQ(part(manifold)->deviceId(), u"M1");
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(ManifoldProperties, InAMirroredPieceFreeOutletsStayOnTheirSide) {
    run("WBLOCK C:\\piece.dwg \"\" 0,0 All \"\" No");
    // The original is erased first, so the mirrored copy is the one connector left. It has a new
    // id and must be looked up.
    run("ERASE All \"\" INSERT *C:\\piece.dwg 0,0 -1 1 0");
    const AcDbObjectId mirrored = network::connectors().at(0);

    edit(mirrored, "text 131 = 6\npress 1");

    EXPECT_THAT(network::portOf(mirrored, 1), IsAt(-50, 50, 1500));
    EXPECT_THAT(network::portOf(mirrored, 4), IsAt(-200, 50, 1500));
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(ManifoldProperties, AShapeThatIsNoneOpensAsTheDefault) {
    // Four numbers with a count of 99 are no usable shape, so the dialog starts from 4 outlets.
    // With 3 chosen, the count of 4 ports includes the one that is not an outlet, and the pipe
    // keeps its place.
    openForWrite<ZIRNPart>(manifold)->setShape(std::vector<std::int32_t>{710, 250, 50, 99});

    edit(manifold, "expect 131 = 4\ntext 131 = 3\npress 1");

    EXPECT_EQ(part(manifold)->getPortCount(), 4);
    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
}

TEST_F(ManifoldProperties, ListAndPreviewsShareWhatTheDialogGains) {
    // The list and the row of previews are both 214 high. The previews share the width of the
    // list, 322 + 6 + 322 = 650. Asked for 100 by 100, the dialog stops at a smallest size, where
    // the list is still 449 wide.
    edit(manifold, R"(resize 668 681
        expect 199 place = 9 26 650 214
        expect 101 place = 9 246 322 214
        expect 102 place = 337 246 322 214
        expect 931 place = 347 486 135 13
        resize 100 100
        expect 199 place = 9 26 449 114
        press 2)");
}

TEST_F(ManifoldProperties, InAReferenceItIsOnlyShown) {
    run("QSAVE\nCLOSE\nNEW");
    connect("C:\\p\\b.dwg");
    run("XREF Attach C:\\p\\a.dwg 0,0,0 1 1 0\nZOOM Center 0,0 4000");
    const AcDbDatabase* reference = referencedDrawings().at(0);
    // Taken from the database of the reference, since the open drawing would not show a change
    // made there.
    const auto before = network::filedParts(reference);

    run(R"(ZIRNPPR Xref 0,0
        expect 250 disabled
        expect 131 disabled
        expect 236 disabled
        press 1
        "")");

    EXPECT_EQ(network::filedParts(reference), before);
}

TEST_F(PropertiesFixture, TheDialogOfANewManifoldTurnsItsPipes) {
    EXPECT_THAT(run("ZIRNMANIFOLDDLG\npress 221\npress 221\npress 221\npress 240\npress 1"),
                HasSubstr("710 300 50 4 100 50 90 50 90 90 90 90"));
    // With no answers in the script the dialog ends with 2, as if cancelled, and not with the
    // shape of the run before.
    EXPECT_THAT(run("ZIRNMANIFOLDDLG"), HasSubstr("Result 2"));
}

}  // namespace
