/*
 * Opens voids, dimension labels, section marks and sections in their property dialogs through
 * command scripts and checks what ends up in the drawing. A test makes its object, feeds the
 * script to the dialog, then reads the object back or opens the dialog again. Where nothing may
 * change, two results of filed(), one taken before the script and one after, must be equal.
 * Heights appear in the dialogs 1000 lower than they are stored, so the expected numbers of the
 * scripts and of the objects differ by that floor level.
 */
#include "annotations/dim_line/dim_line.h"

#include <stdexcept>
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/void_provision/void_provision.h"
#include "connect/add_marks.h"
#include "editing/properties/section_services.h"
#include "tests/editing/properties/properties_fixture.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class AnnotationProperties : public PropertiesFixture {
protected:
    // The length with nine decimals and the note of 250 characters are there to be lost: a dialog
    // that rounds or cuts what it shows would write a shorter value back.
    static AcDbObjectId roundVoid() {
        selectCommonModuleApp();
        return addVoidProvision({0, 0, 2550}, AcGeVector3d::kXAxis,
                                {.length = 300.123456789,
                                 .diameterOrWidth = 250,
                                 .disciplines = VoidDiscipline::kPiping,
                                 .note = ustr(250, u'n'),
                                 .constructorStatus = ConstructorStatus::kAccepted});
    }

    // The text style named here is not created by the tests, so the name has to survive an edit
    // without a style to match it.
    static AcDbObjectId mark() {
        return appendNew<ZIRNSectionMark>(AcGePoint3dArray{{0, 0, 0}, {1000, 0, 0}},
                                          AcGeVector3d::kYAxis,
                                          SectionMarkProperties{.lowerLevel = 1000,
                                                                .upperLevel = 4000,
                                                                .depth = 500,
                                                                .label = u"A",
                                                                .textHeight = 175,
                                                                .textStyleName = u"Gone"});
    }
};

TEST_F(AnnotationProperties, AVoidTakesItsEntriesAndItsLabelShowsThem) {
    const AcDbObjectId opening = roundVoid();
    const AcDbObjectId label = addLabel(opening, {0, 0, 2550}, u"{DD} {V0} {HT}");
    const auto before = filed();
    edit(opening, "text 103 = typed\npress 1");
    EXPECT_EQ(filed(), before);

    // The centre at 2550 with a diameter of 250 has its top at 2675 and its bottom at 2425, shown
    // less 1000 as 1675, 1550 and 1425. The height of 0 is refused with the focus on its field,
    // and the same dialog then takes 300. The label's last value follows: 2550 + 150 - 1000 =
    // 1700.
    run(R"(ZIRNPPR 100,0
        expect 107 = 1675
        expect 108 = 1550
        expect 109 = 1425
        expect 105 = Accepted as requested
        expect 101 disabled
        check 140
        expect 103 = V+P
        press 131
        text 100 = 600
        text 101 = 0
        press 1
        expect 101 focused
        text 101 = 300
        press 1
        "")");

    EXPECT_THAT(textsOfLabel(label), ElementsAre("600x300 V+P 1700"));
    VoidProvisionData data;
    openForRead<ZIRNVoidProvision>(opening)->getProvisionData(data);
    EXPECT_EQ(data.note.size(), 250u);
    EXPECT_EQ(data.length, 300.123456789);
}

TEST_F(AnnotationProperties, TheDialogOfANewVoidStartsWithTheLastOne) {
    run("ZIRNVOIDDLG\ntext 100 = 160\ntext 102 = 200\ncheck 144\ntext 104 = Lift\npress 1");
    // This dialog ends with 2, so its 999 must not become the next starting value; the third run
    // still has 160 from the first.
    run("ZIRNVOIDDLG\ntext 100 = 999\npress 2");

    EXPECT_THAT(run("ZIRNVOIDDLG\nexpect 132 checked\npress 1"),
                HasSubstr(R"(width 160 height 0 length 200 disciplines 8 existing 0 owner "E")"));
}

TEST_F(AnnotationProperties, ALabelTakesMeasuresAndRules) {
    const Corner c = corner();
    const auto before = filed();
    edit(c.label, "expect template = {DD} {M1}\nbutton OK");
    edit(c.label, "field M1 = 1\nbutton Cancel");
    EXPECT_EQ(filed(), before);

    // The override is stored as cell state 2 but read back in the dialog as over0 = 1, so both
    // forms are checked.
    edit(c.label, "field M1 = 40 l/s\nfield over0 = 1\nbutton OK");

    EXPECT_THAT(textsOfLabel(c.label), ElementsAre("Ø250 40 l/s"));
    EXPECT_THAT(openForRead<ZIRNDimLine>(c.label)->getCellStates(), ElementsAre(2, 0));
    edit(c.label, "expect cell0 = Ø250 40 l/s\nexpect over0 = 1\nbutton Cancel");
}

TEST_F(AnnotationProperties, AMarkShowsFloorLevels) {
    const AcDbObjectId id = mark();

    // The stored 1000 and 4000 show as 0 and 3000, and the typed 2350 is stored as 3350. The lower
    // level is not touched and must come back as exactly 1000.
    edit(id, "expect lowerLevel = 0\nexpect upperLevel = 3000\nfield upperLevel = 2350\nbutton OK");

    const SectionMarkProperties now = openForRead<ZIRNSectionMark>(id)->getProperties();
    EXPECT_EQ(now.lowerLevel, 1000);
    EXPECT_EQ(now.upperLevel, 3350);
    EXPECT_EQ(now.textStyleName, u"Gone");
}

TEST_F(AnnotationProperties, AMarkNeedsThePointOfItsNewReferenceAndPutsItAtItsLevel) {
    const AcDbObjectId id = mark();
    const std::string lines = "field label = B\nfield hasReference = 1\nbutton OK\n";
    const auto before = filed();

    // Breaking off at the point prompt drops the whole edit, the new label B included, although OK
    // was already pressed.
    edit(id, lines + "^C");
    EXPECT_EQ(filed(), before);

    edit(id, lines + "300,400");
    const auto reference = [&] {
        AcGePoint3d point;
        EXPECT_TRUE(openForRead<ZIRNSectionMark>(id)->getReferencePoint(point));
        return point;
    };
    EXPECT_THAT(reference(), IsAt(300, 400, 1000));

    // The new level changes the height alone: 500 above the floor at 1000 gives 1500, and the
    // picked 300,400 stays without another prompt.
    edit(id, "field referenceLevel = 500\nbutton OK");
    EXPECT_THAT(reference(), IsAt(300, 400, 1500));
}

TEST_F(AnnotationProperties, ASectionIsNotUpdatedFromALayout) {
    const AcDbObjectId section = appendNew<ZIRNSection>();
    int updates = 0;
    // A counter stands in for the real update, so the test sees whether the command asked for one.
    // MSPACE inside a layout's viewport still counts as being in the layout.
    sectionServices().updateById = [&](AcDbObjectId) { ++updates; };

    edit(section, "");
    EXPECT_EQ(updates, 1);
    run("LAYOUT New Sheet LAYOUT Set Sheet MVIEW 10,10 200,150 MSPACE");
    edit(section, "");
    EXPECT_EQ(updates, 1);
}

TEST_F(AnnotationProperties, AnEditorThatThrowsCountsAsCancelled) {
    const AcDbObjectId section = appendNew<ZIRNSection>();
    sectionServices().updateById = [](AcDbObjectId) { throw std::runtime_error("No update."); };

    EXPECT_THAT(edit(section, ""), HasSubstr("No update."));

    // A second object must still open its dialog normally, which shows that the exception left no
    // command state behind.
    edit(mark(), "expect label = A\nbutton Cancel");
}

}  // namespace
