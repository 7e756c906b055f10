// Labels of a section whose ducts have been cut and joined since it was made.

#include "tests/sections/section_fixture.h"
#include "tests/support/product/requests.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

/// A main of 8 m along X at level 2500.
class LabelledMain : public SectionFixture {
protected:
    // The main lies on the X axis, so an X in these tests is also the distance from its start.
    static constexpr AcGePoint3d kStart{0, 0, 2500};
    static constexpr AcGePoint3d kEnd{8000, 0, 2500};

    static request::Handle layMain() {
        return request::create(
            request::duct(request::spiro(250), request::at(kStart), request::at(kEnd)));
    }
    static request::Handle layBranch(const request::Handle& main, double x, double toY) {
        return request::create(request::duct(request::spiro(160), request::on(main, {x, 0, 2500}),
                                             request::at({x, toY, 2500})));
    }
    static request::Handle addDamper(const request::Handle& main, double x) {
        return request::create(request::damper(250, {x, 0, 2500}, main));
    }

    /// Section across the main at an X, looking along it by a step. The main shows as a circle
    /// 2500 above the place, and has a label there.
    static AcDbObjectId labelAcross(const request::Handle& main, double x, double step,
                                    const AcGePoint3d& place) {
        // Both sections of a test show the same main, and partsOf answers with the parts of both.
        // The ids noted here leave only the new section's parts for the label.
        const Ids before = parts();
        // The step only tells which way to look: 6000 and 500 look towards +X from a line at 6000,
        // and the depth takes the volume to 9000.
        addMark("depth = 3000", formatText("%g,1000 %g,-1000 \"\" %g,-1000", x, x, x + step));
        EXPECT_EQ(addSection(formatText("%g,900", x), formatText("%g,%g", place.x, place.y)), 1);
        Ids shown = partsOf(request::idOf(main).handle());
        std::erase_if(shown, [&](AcDbObjectId id) { return std::ranges::count(before, id); });
        // The line's start at Y 1000 lands on the place, and the main at Y 0 is 1000 from there:
        // to the right when looking towards +X, to the left when looking towards -X.
        return addLabel(shown,
                        formatText("%g,%g", place.x + (step > 0 ? 1000 : -1000), place.y + 2500));
    }

    static std::vector<std::string> labelTexts() {
        std::vector<std::string> texts;
        for (const AcDbObjectId label : all<ZIRNDimLine>()) {
            texts.push_back(textsOf(recordEntity(label)).at(0));
        }
        return texts;
    }
    static std::vector<AcGePoint3d> placeOf(AcDbObjectId label) {
        return openForRead<ZIRNDimLine>(label)->attachPoints();
    }

    /// What the updates of all sections print.
    static std::string updateAll(std::string_view fields = {}) {
        std::string printed;
        for (const AcDbObjectId section : all<ZIRNSection>()) {
            printed += run("ZIRNUPDSECTION Select" + selection(section) + dialog(fields));
        }
        return printed;
    }
};

/// The main from its side, at height -6500 and 500 to the right.
class LabelsInFront : public LabelledMain {
protected:
    // The line starts at X -500, which lands on X 0, so 7000 along the main shows at 7500 and
    // level 2500 at -9000 + 2500 = -6500. The volume reaches from Y -2000 to 2000.
    static void makeSection() {
        addMark("depth = 4000", "-500,-2000 9000,-2000 \"\" 9000,0");
        ASSERT_EQ(addSection("1000,-2000", "0,-9000"), 1);
    }
    static AcDbObjectId labelOn(const request::Handle& part, double x) {
        return addLabel(partsOf(request::idOf(part).handle()), formatText("%g,-6500", x));
    }
    // Goes from the label to the section part it is attached to, and from there to the handle of
    // the object that part shows.
    static AcDbHandle namedBy(AcDbObjectId label) {
        AcDbObjectIdArray ids;
        openForRead<ZIRNDimLine>(label)->getAttachedIds(ids);
        ustr file;
        AcDbHandle source;
        openForRead<ZIRNSectionPart>(ids.at(0))->getSourceFile(file, source);
        return source;
    }
};

}  // namespace

TEST_F(LabelledMain, KeepsItsLabelThroughCutsAndJoints) {
    const request::Handle main = layMain();
    labelAcross(main, 6000, 500, {0, -9000, 0});
    labelAcross(main, 4000, -500, {0, -19000, 0});

    for (const double x : {2000, 5000, 7000}) {
        for (const bool isDamper : {false, true}) {
            SCOPED_TRACE((isDamper ? "damper at " : "branch at ") + std::to_string(x));
            // Asked for anew each round, as earlier cuts and joints may have changed which run is
            // first. It has to reach over x, so the ERASE of the round before must have joined the
            // main again.
            const request::Handle first = network::runs().front().handle().ascii();
            const request::Handle cut = isDamper ? addDamper(first, x) : layBranch(first, x, 3000);
            // The empty edit checks the labels while the main is cut, the second one after the cut
            // is gone.
            for (const std::string& edit : {std::string(), "ERASE H " + cut + " \"\""}) {
                run(edit);
                EXPECT_THAT(updateAll(), Not(HasSubstr("Labels")));
                EXPECT_THAT(labelTexts(), ElementsAre("250", "250"));
            }
        }
    }
}

TEST_F(LabelsInFront, OfAnErasedBranchDoNotGoToWhatLiesBehindIt) {
    const request::Handle main = layMain();
    const request::Handle branch = layBranch(main, 3000, -1500);
    const AcDbObjectIdArray joined =
        openForRead<ZIRNPathwaySegment>(request::idOf(branch))->connections().ids();
    // Leaves the same joint to the other side, so in the section it lies right behind the branch,
    // both at X 3500. A search by place alone would give it the branch's label.
    request::create(request::duct(request::spiro(160), request::to(joined[0].handle().ascii()),
                                  request::at({3000, 1500, 2500})));
    makeSection();
    const AcDbObjectId onMain = labelOn(main, 1000);
    labelOn(branch, 3500);

    run("ERASE H " + branch + " \"\"");
    EXPECT_THAT(updateAll(), HasSubstr("Labels that went with their objects: 1."));
    EXPECT_THAT(all<ZIRNDimLine>(), ElementsAre(onMain));
}

TEST_F(LabelsInFront, OfADamperGoWithItAndNotToTheNextOne) {
    const request::Handle main = layMain();
    const request::Handle damper = addDamper(main, 3000);
    makeSection();
    const AcDbObjectId label = labelOn(damper, 3500);

    // The damper goes from 3000 to 5000 and a new one takes its old place. The label has to go
    // along, from 3500 to 5500.
    run("MOVE H " + damper + " \"\" 0,0 2000,0");
    addDamper(main, 3000);
    updateAll();

    EXPECT_EQ(namedBy(label), request::idOf(damper).handle());
    EXPECT_THAT(placeOf(label), ElementsAre(IsAt(5500, -6500, 0)));
}

TEST_F(LabelsInFront, StayWhereTheyStandOnWhateverPieceThatIs) {
    const request::Handle main = layMain();
    makeSection();
    const AcDbObjectId label = labelOn(main, 7500);

    layBranch(main, 2000, 1500);
    updateAll("rebuildParts = 0");
    for (const AcDbObjectId piece : network::runs()) {
        openForWrite<ZIRNPathwaySegment>(piece)->setDuctSize(network::spiro(400).size);
    }
    // The order matters: the first update keeps 250 although the runs are 400 by now, and the
    // second takes the new size, after which no 250 is left to find.
    for (const auto& [fields, text] : {std::pair("takeNewSourceData = 0", "250"), {"", "400"}}) {
        updateAll(fields);
        EXPECT_THAT(placeOf(label), ElementsAre(IsAt(7500, -6500, 0))) << fields;
        EXPECT_THAT(labelTexts(), ElementsAre(text)) << fields;
    }
    EXPECT_NE(namedBy(label), request::idOf(main).handle());
}

TEST_F(LabelsInFront, StayBehindADamperThatIsPutInAnew) {
    const request::Handle main = layMain();
    const request::Handle damper = addDamper(main, 5000);
    addDamper(main, 3000);
    makeSection();
    // The damper at 5000 made this second run, from 5000 to 8000. The one at 3000 then split the
    // first run and added a third.
    const AcDbHandle behindDamper = network::runs().at(1).handle();
    const AcDbObjectId label = addLabel(partsOf(behindDamper), "7500,-6500");

    run("ERASE H " + damper + " \"\"");
    // The joined run from 3000 to 8000 has this handle, and the new cut leaves it to the part
    // before 5000. The label stands at 7000, so it has to change to the part with the new handle.
    addDamper(behindDamper.ascii(), 5000);
    updateAll();

    EXPECT_THAT(placeOf(label), ElementsAre(IsAt(7500, -6500, 0)));
    EXPECT_NE(namedBy(label), behindDamper) << "which the piece before the damper has now";
}

TEST_F(LabelsInFront, GoToThePieceBesideADamperThatTakesTheirPlace) {
    const request::Handle main = layMain();
    makeSection();
    const AcDbObjectId label = labelOn(main, 7500);

    layBranch(main, 2000, 1500);
    const AcDbObjectId behindBranch = network::runs().at(2);
    // The damper covers the point 7000, where the label stands. The nearest point left on a run is
    // 6950, which shows at 6950 + 500 = 7450.
    addDamper(behindBranch.handle().ascii(), 7050);
    updateAll();

    EXPECT_THAT(placeOf(label), ElementsAre(IsAt(7450, -6500, 0)));
}

TEST_F(LabelledMain, NamesThePieceThatIsCutNotTheOneBehindIt) {
    const request::Handle main = layMain();
    labelAcross(main, 6000, 500, {0, -9000, 0});
    // Looks back from 6400, so its volume holds both pieces once the main is cut at 5000. Their
    // circles coincide, but only the nearer piece is cut by the section line.
    labelAcross(main, 6400, -500, {0, -19000, 0});
    layBranch(main, 5000, 3000);
    // Resizes the piece up to 5000, which kept the handle. A label that named it would read 400.
    run("SELECT H " + main + " \"\"\nZIRNPPX\nbutton Size\nfield size = 400\nbutton OK\nbutton OK");

    updateAll();
    EXPECT_THAT(labelTexts(), ElementsAre("250", "250"));
}

TEST_F(LabelledMain, KeepsItsLabelWhenItsPiecesAreMovedTogether) {
    const request::Handle main = layMain();
    labelAcross(main, 6000, 500, {0, -9000, 0});
    std::string network = " H " + addDamper(main, 2000);
    // The damper is in place by now, so the runs on both its sides are listed and move with it.
    for (const AcDbObjectId part : network::runs()) {
        network += " H " + part.handle().ascii();
    }
    run("MOVE" + network + " \"\" 0,0 0,300");

    updateAll();
    // The line starts at Y 1000 and the main is now at Y 300, so it shows 1000 - 300 = 700 from
    // the place.
    EXPECT_THAT(placeOf(all<ZIRNDimLine>().at(0)), ElementsAre(IsAt(700, -6500, 0)));
}

TEST_F(LabelledMain, KeepsItsLabelOnAPlanToo) {
    const request::Handle main = layMain();
    addMark("isPolygon = 1", "5000,-1000 9000,-1000 9000,1000 5000,1000 \"\"");
    ASSERT_EQ(addSection("5100,-1000", "0,-9000"), 1);
    const AcDbObjectId label = addLabel(partsOf(request::idOf(main).handle()), "2000,-8000");

    // Cuts the main outside the polygon. The label stands 5000 + 2000 = 7000 along the main, on
    // the piece behind the damper.
    addDamper(main, 2000);
    updateAll();

    EXPECT_THAT(placeOf(label), ElementsAre(IsAt(2000, -8000, 2500)));
}

TEST_F(LabelledMain, KeepsItsLabelInOtherDrawings) {
    const request::Handle main = layMain();
    labelAcross(main, 6000, 500, {0, -9000, 0});
    std::string ofSection = " H " + section().handle().ascii();
    for (const AcDbObjectId id : parts()) {
        ofSection += " H " + id.handle().ascii();
    }
    ofSection += " H " + all<ZIRNDimLine>().at(0).handle().ascii();
    run("WBLOCK C:\\p\\sheet.dwg \"\" 0,0" + ofSection + " \"\" No\nERASE" + ofSection +
        " \"\"\nQSAVE");
    run("OPEN C:\\p\\sheet.dwg");
    connect("C:\\p\\sheet.dwg");
    run("CLOSE\nNEW");
    connect("C:\\p\\b.dwg");
    run("XREF Attach C:\\p\\a.dwg 0,0 1 1 0");
    addMark("depth = 3000", "6000,1000 6000,-1000 \"\" 7000,-1000");
    ASSERT_EQ(addSection("6000,900", "0,-9000"), 1);
    // The main belongs to an attached drawing here, so its parts are found by handle and file
    // name. The handle text is hexadecimal.
    addLabel(partsOf(AcDbHandle(std::stoul(main, nullptr, 16)), u"\\a.dwg"), "1000,-6500");
    run("QSAVE\nCLOSE");

    // The main is cut only now, while both other drawings are closed. It has to be saved before
    // they are opened, as they read it from the file.
    addDamper(main, 4000);
    run("QSAVE");
    for (const std::string drawing : {"b", "sheet"}) {
        run("OPEN C:\\p\\" + drawing + ".dwg");
        updateAll();
        EXPECT_THAT(labelTexts(), ElementsAre("250")) << drawing;
    }
}
