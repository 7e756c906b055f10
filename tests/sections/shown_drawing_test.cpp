// Which drawing a section shows, after what becomes of its files.

#include <filesystem>
#include <functional>
#include <sstream>

#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "tests/sections/section_fixture.h"

using testing::HasSubstr;
using testing::Not;

namespace {

/// How high the duct is in the picture after an update, and the file that the update tells of.
struct Shown {
    // Stays 0 when the section has no part. No duct in these tests is drawn at height 0, so an
    // expected 0 means an empty picture.
    double height = 0;
    std::string file;

    // Compares both fields, the height without tolerance, so the right height read from the wrong
    // file fails as well.
    bool operator==(const Shown&) const = default;
    // GoogleTest finds this by argument-dependent lookup and prints a failed comparison as a
    // height and a quoted file name instead of raw bytes.
    friend void PrintTo(const Shown& shown, std::ostream* out) {
        *out << shown.height << " from \"" << shown.file << '"';
    }
};

/// A floor with a duct at 1000 and a section of it, whose height 0 is at y = -5000.
class FloorWithSection : public SectionFixture {
protected:
    // Keeps the handles as text, not as object ids, because the tests go on in other drawings: a
    // file made with SAVEAS has the same handles, while ids hold only for the database that is
    // open. The QSAVE at the end leaves a.dwg with the duct at 1000, which later expectations rely
    // on.
    void drawFloor() {
        const AcDbObjectId duct = network::run({1000, 500, 1000}, {2000, 500, 1000});
        duct_ = duct.handle().ascii();
        addSectionOfFloor();
        mark_ = mark().handle().ascii();
        run("QSAVE");
    }

    // The mark runs along the X axis and looks towards positive y with a depth of 2000. A duct at
    // y = 500 is therefore in the picture, and one at y = 9000 is not.
    static void addSectionOfFloor() {
        addMark("lowerLevel = 0, depth = 2000", "0,0 9000,0 \"\" 9000,500");
        ASSERT_EQ(addSection("100,0", "0,-5000"), 1);
    }

    // Adds 500 each time, so the height tells how many raises the source has had: 1000, 1500,
    // 2000. The space at the end lets the next command follow in the same script.
    std::string raise() const { return "MOVE H " + duct_ + " \"\" 0,0,0 0,0,500 "; }
    // Leaves the mark standing, so the drawing still counts as the plan of the section, only with
    // nothing to show.
    std::string eraseDuct() const { return "ERASE H " + duct_ + " \"\" "; }
    /// What makes a sheet of a floor.
    std::string erasePlan() const { return "ERASE H " + duct_ + " H " + mark_ + " \"\" "; }

    // Returns the command as text and runs nothing, so a test can build it once and run it later
    // in another drawing.
    static std::string updating(AcDbObjectId frame, std::string_view fields = {}) {
        return "ZIRNUPDSECTION Select" + selection(frame) + dialog(fields);
    }

    // Gets its result from two places: the file from what the command prints, the height from the
    // parts that belong to the frame afterwards. The frame must be in the current drawing.
    static Shown update(AcDbObjectId frame, std::string_view fields = {}) {
        constexpr std::string_view kUpdatedFrom = "Updated from ";
        const std::string output = run(updating(frame, fields));
        Shown shown;
        // Without this line in the output the section was drawn from the drawing in which it
        // stands, and the file stays empty.
        if (const std::size_t at = output.find(kUpdatedFrom); at != std::string::npos) {
            const std::size_t start = at + kUpdatedFrom.size();
            shown.file = output.substr(start, output.find('\n', start) - start);
        }
        // The parts of other sections come by here too, hence the comparison with the frame. With
        // several parts in one section the last would decide, so tests that check a height have
        // one duct in the picture.
        for (const AcDbObjectId id : parts()) {
            if (openForRead<ZIRNSectionPart>(id)->section() == frame) {
                const AcDbExtents box = extentsOf(recordEntity(id));
                // The middle of the box is the axis of the duct, whatever its diameter. With the
                // foot at y = -5000 and the middle at -3500 the height is 1500. Measuring from the
                // outline of the frame itself keeps this right for a section that was moved or
                // copied.
                const double foot = openForRead<ZIRNSection>(frame)->lowerOutline()[0].y;
                shown.height = (box.minPoint().y + box.maxPoint().y) / 2 - foot;
            }
        }
        return shown;
    }

    // Text to put after H in a script. It names the same object in each file that SAVEAS makes of
    // the floor, but not in a drawing into which the floor is inserted.
    std::string duct_;
    std::string mark_;
};

// The heights tell the sources apart: the file a.dwg has the duct at 1000 and b.dwg at 1500, while
// a further raise gives 2000. A wrong choice of drawing thus fails by its height as well as by its
// name.
TEST_F(FloorWithSection, ShowsTheDrawingInWhichItStandsUnderEachNameOfThat) {
    drawFloor();
    const std::string frame = selection(section());
    const std::string updated = updating(section());
    run("SAVEAS C:\\p\\b.dwg " + raise() + "QSAVE");
    const std::string fromB = "C:\\p\\b.dwg";
    // The save is part of making a sheet: until then the file of the drawing still has the plan
    // and would serve as the source.
    const std::string makeSheet = erasePlan() + "QSAVE ";
    // The lines run after b.dwg is opened. A drawing that still has the mark shows itself, even if
    // the duct is gone or, at y = 9500, beyond the depth; then the expectation is the empty Shown.
    // Without the mark the last file that has the plan counts as it was saved: in the case with
    // two raises and one save between them, b.dwg holds 2000, and the unsaved 2500 must not
    // appear.
    const struct {
        std::string what;
        std::string lines;
        Shown shown;
    } cases[] = {
        {"a revision", "", {1500, ""}},
        {"a revision of it", "SAVEAS C:\\p\\c.dwg " + raise(), {2000, ""}},
        {"a revision without the duct", eraseDuct(), {}},
        {"a revision whose duct stands elsewhere", "MOVE H " + duct_ + " \"\" 0,0 0,9000 ", {}},
        {"a sheet", "SAVEAS C:\\p\\c.dwg " + makeSheet, {1500, fromB}},
        {"a sheet that got its name when the plan was gone",
         raise() + "QSAVE " + raise() + erasePlan() + "SAVEAS C:\\p\\c.dwg ",
         {2000, fromB}},
        {"a sheet of a sheet",
         "SAVEAS C:\\p\\c.dwg " + makeSheet + "SAVEAS C:\\p\\d.dwg",
         {1500, fromB}},
        {"a sheet that was updated while it had the plan",
         "SAVEAS C:\\p\\c.dwg " + updated + makeSheet,
         {1500, fromB}},
        {"a sheet of which a copy was saved while it had the plan",
         "SAVEAS C:\\p\\c.dwg SAVE C:\\p\\d.dwg " + makeSheet,
         {1500, fromB}},
        {"a sheet, after an undo of what was done under the first name",
         raise() + "SAVEAS C:\\p\\c.dwg U " + makeSheet,
         {1500, fromB}},
        {"an undo of what was done under the first name",
         "OPEN C:\\p\\a.dwg " + raise() + "SAVEAS C:\\p\\c.dwg U",
         {1000, ""}},
        {"erased when it got the other name",
         "OPEN C:\\p\\a.dwg ERASE" + frame + "SAVEAS C:\\p\\c.dwg U",
         {1000, ""}},
        {"a copy of the drawing beside it", "SAVE C:\\p\\c.dwg " + raise(), {2000, ""}},
    };
    // Kept because one of the cases saves b.dwg at another height, which the cases after it must
    // not see.
    const std::string floor = *win::readFile(fromB);
    for (const auto& [what, lines, shown] : cases) {
        // The files are put back between the restart and the loading of the product, so a case
        // starts with b.dwg at 1500 and without a c.dwg or d.dwg of the case before.
        restartWithoutProduct();
        win::writeFile(fromB, floor);
        win::deleteFile("C:\\p\\c.dwg");
        win::deleteFile("C:\\p\\d.dwg");
        loadProduct();
        run("OPEN C:\\p\\b.dwg " + lines);
        EXPECT_EQ(update(section()), shown) << what;

        // Takes the update back, so that the drawing is saved with the old picture. The second
        // update then has to find its source from what the file holds, not from what the first one
        // left in memory.
        run("U");
        saveAndRestart();
        EXPECT_EQ(update(section()), shown) << what << ", the next day";
    }
}

// Four ways to get a sheet from one plan: two saves in a row, a copy of the file's bytes, and a
// rename outside the host. The last two happen without any SAVEAS that could tell the section of
// its new name.
TEST_F(FloorWithSection, SheetsThatAreMadeOfOnePlanAllShowIt) {
    drawFloor();
    // The undo after the save brings duct and mark back into the open drawing, while its file
    // stays a sheet. So the next SAVEAS starts from the whole plan again.
    const std::string makeSheet = erasePlan() + "QSAVE U ";
    run("SAVEAS C:\\p\\one.dwg " + makeSheet + "SAVEAS C:\\p\\two.dwg " + makeSheet);
    // A second mark that makeSheet does not erase. The file detail.dwg thus still has a mark,
    // though not that of its section, and must not be taken for the plan.
    addMark("lowerLevel = 0, depth = 2000", "0,9000 9000,9000 \"\" 9000,9500");
    run("SAVEAS C:\\p\\detail.dwg " + makeSheet + "CLOSE");
    win::writeFile("C:\\p\\copy.dwg", *win::readFile("C:\\p\\one.dwg"));
    rename(driveC() / "p/detail.dwg", driveC() / "p/renamed.dwg");

    for (const std::string sheet : {"one", "two", "copy", "renamed"}) {
        run("OPEN C:\\p\\" + sheet + ".dwg");
        EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"})) << sheet;
    }
}

// The duct is at 1500 in b.dwg and at 1000 in a.dwg, so the height shows that the nearer of the
// two is found, first from a drawing into which the sheet was inserted and then from a folder with
// a new name.
TEST_F(FloorWithSection, ASheetFindsItsPlanWhenItIsInsertedAndWhenTheJobHasMoved) {
    drawFloor();
    run("SAVEAS C:\\p\\b.dwg " + raise() + "QSAVE SAVEAS C:\\p\\sheet.dwg " + erasePlan() +
        "QSAVE CLOSE");
    run("NEW");
    connect("C:\\p\\next.dwg");
    run("INSERT *C:\\p\\sheet.dwg 0,0 1 1 0");
    EXPECT_EQ(update(section()), (Shown{1500, "C:\\p\\b.dwg"}));

    run("QSAVE CLOSE");
    // Now C:\p no longer exists. Only a search that starts from where the sheet lies can find
    // b.dwg, and the printed path has to name the new folder.
    rename(driveC() / "p", driveC() / "moved");
    run("OPEN C:\\moved\\sheet.dwg");
    EXPECT_EQ(update(section()), (Shown{1500, "C:\\moved\\b.dwg"}));
}

// The raise is never saved to a.dwg, which stays at 1000; sheet.dwg is written with 1500 before
// the plan is erased. Between that erasing and the QSAVE, the drawing in memory lacks the mark
// while its own file still has it.
TEST_F(FloorWithSection, TheFileOfThisDrawingServesUntilItIsSavedWithoutThePlan) {
    drawFloor();
    run(raise() + "SAVEAS C:\\p\\sheet.dwg " + erasePlan());
    EXPECT_EQ(update(section()), (Shown{1500, "C:\\p\\sheet.dwg"}));

    run("QSAVE");
    EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"}));
}

// The sheet comes from b.dwg, and that from a.dwg. A file that can be read and lacks the mark is
// passed over; one that cannot be read might have it, so the search stops there rather than show
// an older plan.
TEST_F(FloorWithSection, AFileThatMayHaveTheMarkEndsTheSearch) {
    drawFloor();
    run("SAVEAS C:\\p\\b.dwg SAVEAS C:\\p\\sheet.dwg " + erasePlan() + "QSAVE");
    const std::string lines = updating(section());

    run("OPEN C:\\p\\b.dwg " + erasePlan() + "QSAVE OPEN C:\\p\\sheet.dwg");
    EXPECT_THAT(run(lines), HasSubstr("Updated from C:\\p\\a.dwg")) << "it was read, and lacks it";
    // Takes back the update, so the copy is made of a section that has not just been drawn from
    // a.dwg.
    run("U");
    run("COPYCLIP" + wholeSection(section()));
    run("NEW");
    connect("C:\\p\\next.dwg");
    run("PASTECLIP 0,0");
    EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"})) << "nor does a copy stop there";
    // Closes b.dwg, which was still open from the steps above, before its file is deleted.
    run("OPEN C:\\p\\b.dwg CLOSE OPEN C:\\p\\sheet.dwg");
    win::deleteFile("C:\\p\\b.dwg");
    EXPECT_THAT(run(lines), HasSubstr("The mark is gone"));

    // Writes b.dwg anew from the sheet, hence without the mark. The file can be read again, so the
    // search goes past it to a.dwg.
    run("SAVEAS C:\\p\\b.dwg SAVEAS C:\\p\\sheet.dwg");
    EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"})) << "no file is missing now";
}

// The only drawing that the section can come from is deleted here, so an attempt to read it while
// copying would print the message. The copy has no choice to make between files and needs no look
// into them.
TEST_F(FloorWithSection, ACopyReadsNoPlanWhereOnlyOneCanHaveTheMark) {
    drawFloor();
    run("SAVEAS C:\\p\\sheet.dwg " + erasePlan() + "QSAVE");
    win::deleteFile("C:\\p\\a.dwg");

    EXPECT_THAT(run("COPYCLIP All \"\""), Not(HasSubstr("Cannot open")));
}

// Erasing the duct but not the mark leaves a drawing that still counts as the plan, so its update
// empties the picture and drops the label. The printed advice must then name the file that a
// proper sheet would show.
TEST_F(FloorWithSection, ASheetThatHasKeptTheMarkTellsTheWayBack) {
    drawFloor();
    addLabel(parts(), "1500,-4000");
    const std::string lines = updating(section());
    run("QSAVE SAVEAS C:\\p\\sheet.dwg");
    EXPECT_THAT(run(lines), Not(HasSubstr("If this is a sheet"))) << "nothing is missing";

    run(eraseDuct());
    EXPECT_THAT(run(lines), HasSubstr("erase the mark too and save: then the section shows "
                                      "C:\\p\\a.dwg\n"));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::IsEmpty());

    EXPECT_THAT(run(lines), HasSubstr("If this is a sheet")) << "no label is left";

    // The two undos take back the last two updates, which restores the label; the duct stays
    // erased. With the mark erased and the drawing saved, the section is read from a.dwg and the
    // label finds its duct there.
    run("U U ERASE H " + mark_ + " \"\" QSAVE");
    EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
}

// Does not use drawFloor, because that saves after the section is made. Here a.dwg holds the duct
// alone, and mark and section exist only in the automatic save, which is opened under its own name
// and then saved as b.dwg.
TEST_F(FloorWithSection, ARecoveredDrawingShowsItself) {
    duct_ = network::run({1000, 500, 1000}, {2000, 500, 1000}).handle().ascii();
    run("QSAVE");
    addSectionOfFloor();
    run("AUTOSAVE");
    restartWithoutProduct();
    loadProduct();

    run("OPEN " + win::listFiles("C:\\p\\", ".sv$").at(0) + " SAVEAS C:\\p\\b.dwg " + raise());
    EXPECT_EQ(update(section()), (Shown{1500, ""}));
}

TEST_F(FloorWithSection, OneThatAnOlderReleaseHasMadeBelongsToItsDrawing) {
    drawFloor();
    // Puts the section in the state of one that has no origin stored. It then has to follow the
    // drawing through SAVEAS; the undo after that takes back only the raise, so the height is 1000
    // with no file named.
    openForWrite<ZIRNSection>(section())->setOrigin(std::nullopt);
    run(raise() + "SAVEAS C:\\p\\b.dwg U");

    EXPECT_EQ(update(section()), (Shown{1000, ""}));
}

// Three sections end up in b.dwg: its own, one that was written out of a.dwg, and a copy of its
// own. Files made by WBLOCK are only carriers, so the inserted one must name a.dwg and never
// of_a.dwg.
TEST_F(FloorWithSection, ACopyShowsWhatItsOriginalDoes) {
    drawFloor();
    const AcDbObjectId own = section();
    run("WBLOCK C:\\p\\of_a.dwg \"\" 0,0" + wholeSection(own) + "No SAVEAS C:\\p\\b.dwg " +
        raise() + "QSAVE WBLOCK C:\\p\\of_b.dwg \"\" 0,0" + wholeSection(own) + "No");

    run("INSERT *C:\\p\\of_a.dwg 20000,0 1 1 0 COPY" + wholeSection(own) + "0,0 40000,0 \"\"");

    const Ids sections = all<ZIRNSection>();
    ASSERT_THAT(sections, testing::SizeIs(3));
    EXPECT_EQ(update(sections[0]), (Shown{1500, ""}));
    EXPECT_EQ(update(sections[1]), (Shown{1000, "C:\\p\\a.dwg"}));
    EXPECT_EQ(update(sections[2]), (Shown{1500, ""}));

    run("NEW");
    connect("C:\\p\\sheet.dwg");
    run("INSERT *C:\\p\\of_b.dwg 0,0 1 1 0");
    EXPECT_EQ(update(section()), (Shown{1500, "C:\\p\\b.dwg"}));
}

TEST_F(FloorWithSection, ACopyWithItsMarkShowsWhatStandsBeforeThat) {
    drawFloor();
    // Copies mark and frame but no parts. The new mark looks at y = 20500, where the duct drawn
    // next stands at 1200, so the two sections can be told apart by height.
    run("COPY H " + mark_ + " H " + section().handle().ascii() + " \"\" 0,0 0,20000 \"\"");
    network::run({1000, 20500, 1200}, {2000, 20500, 1200});

    EXPECT_EQ(update(all<ZIRNSection>().back()), (Shown{1200, ""}));
    EXPECT_EQ(update(section()), (Shown{1000, ""}));
}

// Each way brings duct, mark, section and label together, so the section must belong to the new
// drawing. The raise there makes the difference: a section still read from a.dwg would show 1000
// and name that file.
TEST_F(FloorWithSection, APlanThatIsBroughtToAnotherDrawingTakesItsSectionAlong) {
    drawFloor();
    addLabel(parts(), "1500,-4000");
    run("QSAVE");
    const struct {
        std::string what;
        std::string lines;
    } ways[] = {
        {"inserted", "INSERT *C:\\p\\a.dwg 0,0 1 1 0"},
        {"mirrored", "INSERT *C:\\p\\a.dwg 0,0 -1 1 0"},
        {"as a block", "INSERT C:\\p\\a.dwg 0,0 1 1 0 EXPLODE Last \"\""},
        {"cut and pasted", "OPEN C:\\p\\a.dwg CUTCLIP All \"\" OPEN C:\\p\\next.dwg PASTEORIG"},
    };
    for (const auto& [what, lines] : ways) {
        run("NEW");
        connect("C:\\p\\next.dwg");
        // The handles of the plan name other objects here.
        network::run({0, 9000, 1000}, {9000, 9000, 1000});
        run(lines);
        // The duct brought in is the last run, as the other was drawn before it. It is looked up
        // this way because duct_ holds a handle of a.dwg.
        const AcDbObjectId duct = network::runs().back();
        run("MOVE" + selection(duct) + "0,0,0 0,0,500");

        EXPECT_EQ(update(section()), (Shown{1500, ""})) << what;
        EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1)) << what;
        run("CLOSE");
    }
}

// First the section is cut and pasted back into a.dwg, then it returns by way of a sheet. Both
// times a SAVEAS and a raise follow: 1500 without a file shows that it went along with the
// drawing, where 1000 from a.dwg would show that it was held for a foreign one.
TEST_F(FloorWithSection, OneThatComesBackToItsDrawingBelongsToThatAgain) {
    drawFloor();
    run("CUTCLIP" + wholeSection(section()) + "PASTEORIG SAVEAS C:\\p\\b.dwg " + raise());

    EXPECT_EQ(update(section()), (Shown{1500, ""}));

    run("OPEN C:\\p\\a.dwg SAVEAS C:\\p\\sheet.dwg " + erasePlan() +
        "QSAVE OPEN C:\\p\\A.DWG INSERT *C:\\p\\sheet.dwg 20000,0 1 1 0 "
        "SAVEAS C:\\p\\c.dwg " +
        raise());
    EXPECT_EQ(update(all<ZIRNSection>().back()), (Shown{1500, ""})) << "by another spelling";
}

// Both jobs have an a.dwg with the same handles, at 1000 in C:\p and at 1500 in C:\next. The
// pasted section stands beside the wrong one, so a search by file name in its own folder would
// give 1500.
TEST_F(FloorWithSection, OneFromAnotherJobShowsThatWhereThisHasADrawingOfItsName) {
    drawFloor();
    const std::string copied = "OPEN C:\\p\\a.dwg COPYCLIP" + wholeSection(section());
    create_directory(driveC() / "next");
    run("SAVEAS C:\\next\\a.dwg " + raise() + "QSAVE CLOSE");
    run("NEW");
    connect("C:\\next\\sheet.dwg", {}, AcGeVector3d::kXAxis, "C:\\next\\next.epj");
    run(copied + "OPEN C:\\next\\sheet.dwg PASTECLIP 0,0");

    EXPECT_EQ(update(section()), (Shown{1000, "C:\\p\\a.dwg"}));
}

// The upper floor is a raised copy of the lower, so the mark has the same handle in both. A
// section pasted from below must not take the mark here for its own, not even when it is copied
// together with that mark.
TEST_F(FloorWithSection, OneFromTheFloorBelowIsNotTakenForOneOfTheUpper) {
    drawFloor();
    const std::string below = wholeSection(section());
    run("SAVEAS C:\\p\\upper.dwg " + raise() + "QSAVE OPEN C:\\p\\a.dwg COPYCLIP" + below +
        "OPEN C:\\p\\upper.dwg PASTECLIP 20000,0");
    const std::string pasted = all<ZIRNSection>().back().handle().ascii();
    run("COPY H " + mark_ + " H " + pasted + " \"\" 0,0 0,20000 \"\"");

    const Ids sections = all<ZIRNSection>();
    ASSERT_THAT(sections, testing::SizeIs(3));
    EXPECT_EQ(update(sections[0]), (Shown{1500, ""}));
    EXPECT_EQ(update(sections[1]), (Shown{1000, "C:\\p\\a.dwg"}));
    EXPECT_EQ(update(sections[2]), (Shown{1000, "C:\\p\\a.dwg"}));
}

/// A duct in "heating.dwg"; the floor "plan.dwg" shows it by reference, and has a section with a
/// label on it; "sheet.dwg" has that section alone.
class JobWithSections : public FloorWithSection {
protected:
    // Folders relative to kJob, either empty or with a backslash at the end, as they are joined to
    // file names directly.
    struct Layout {
        std::string drawings;
        std::string project;
        bool isProjectAway = false;
    };

    // The order is fixed by what refers to what: heating.dwg has to be saved before plan.dwg
    // attaches it, and the section must exist before it is written out for the sheet. The carrier
    // C:\section.dwg lies outside the job, so copying or moving the job does not take it along.
    void makeJob(const Layout& layout) {
        const std::string projectFile = kJob + layout.project + "hvac.epj";
        win::createFolder(kJob + layout.project);
        const auto begin = [&](const std::string& name) {
            run("NEW");
            connect(kJob + layout.drawings + name, {}, AcGeVector3d::kXAxis, projectFile);
        };
        begin("heating.dwg");
        duct_ = network::run({1000, 500, 1000}, {2000, 500, 1000}).handle().ascii();
        run("QSAVE CLOSE");

        begin("plan.dwg");
        run("XREF Attach " + kJob + layout.drawings + "heating.dwg 0,0 1 1 0");
        addSectionOfFloor();
        addLabel(parts(), "1500,-4000");
        run("QSAVE WBLOCK C:\\section.dwg \"\" 0,0" + wholeSection(section()) + "No CLOSE");

        begin("sheet.dwg");
        run("INSERT *C:\\section.dwg 0,0 1 1 0 QSAVE CLOSE");
    }

    const std::string kJob = "C:\\job\\";
};

// The order of the journeys gives the heights. The copy is taken at 1000 and raised to 1500 by
// itself; through D: the original is raised to 1500; the moved folder is that same original, so
// its raise gives 2000.
TEST_F(JobWithSections, ShowTheirOwnJobWhereverThatGoes) {
    for (const Layout& layout :
         {Layout{"", ""}, {"dwg\\", ""}, {"dwg\\", "project\\"}, {"dwg\\", "project\\", true}}) {
        makeJob(layout);
        restartWithoutProduct();
        const std::filesystem::path folder = driveC() / "job";
        if (layout.isProjectAway) {
            remove_all(folder / "project");
        }
        copy(folder, driveC() / "copy", std::filesystem::copy_options::recursive);
        const struct {
            std::string place;
            std::function<void()> bringThere;
            double height;
        } journeys[] = {
            {"C:\\copy\\", [] {}, 1500},
            {"D:\\", [&] { win::mapDrive("D:", folder.native()); }, 1500},
            {"C:\\moved\\", [&] { rename(folder, driveC() / "moved"); }, 2000},
        };
        for (const auto& [place, bringThere, height] : journeys) {
            SCOPED_TRACE(place + layout.drawings + " with the project in " + layout.project);
            bringThere();
            loadProduct();
            const std::string folderThere = place + layout.drawings;
            run("OPEN " + folderThere + "heating.dwg " + raise() + "QSAVE CLOSE");

            run("OPEN " + folderThere + "plan.dwg");
            EXPECT_EQ(update(section()), (Shown{height, ""}));
            EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
            run("OPEN " + folderThere + "sheet.dwg");
            EXPECT_EQ(update(section()), (Shown{height, folderThere + "plan.dwg"}));
            // Ends the session before the next journey renames the folder, and leaves the product
            // to be loaded once the files are in place.
            restartWithoutProduct();
        }
        // The last journey has renamed the job itself, so removing both folders clears the ground
        // for the next layout.
        remove_all(driveC() / "copy");
        remove_all(driveC() / "moved");
        loadProduct();
    }
}

// Only the two drawings are sent, side by side and without the project file, and the job is
// removed. The label must still know its duct when neither the project nor the old folder can be
// asked.
TEST_F(JobWithSections, KeepTheirLabelsWhereTheProjectIsAway) {
    for (const Layout& layout : {Layout{"", ""}, {"dwg\\", "project\\"}}) {
        makeJob(layout);
        restartWithoutProduct();
        create_directory(driveC() / "sent");
        const std::string folder = kJob + layout.drawings;
        for (const std::string name : {"heating.dwg", "plan.dwg"}) {
            win::writeFile("C:\\sent\\" + name, win::readFile(folder + name).value());
        }
        remove_all(driveC() / "job");
        loadProduct();

        run("OPEN C:\\sent\\plan.dwg");
        EXPECT_EQ(update(section()), (Shown{1000, ""})) << layout.project;
        EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1)) << layout.project;
        run("CLOSE");
    }
}

TEST_F(JobWithSections, KeepNoLabelOnTheDuctOfAnotherTrade) {
    makeJob({"heat\\", ""});
    run("NEW");
    connect(kJob + "vent\\heating.dwg", {}, AcGeVector3d::kXAxis, kJob + "hvac.epj");
    // The case rests on equal handles: with the same file name and the same handle, only the
    // folder tells the two ducts apart.
    ASSERT_EQ(network::run({1000, 500, 2000}, {2000, 500, 2000}).handle().ascii(), duct_);
    run("QSAVE CLOSE OPEN C:\\job\\heat\\plan.dwg "
        "XREF Attach C:\\job\\vent\\heating.dwg 0,0 1 1 0 QSAVE");
    restartWithoutProduct();
    std::filesystem::remove(driveC() / "job/heat/heating.dwg");
    loadProduct();

    run("OPEN C:\\job\\heat\\plan.dwg");
    EXPECT_EQ(update(section()), (Shown{2000, ""}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::IsEmpty());
}

// The order of attaching matters: arch.dwg comes first and brings a nested heating.dwg that is
// unloaded. The label must look past it to the loaded one.
TEST_F(JobWithSections, KeepTheirLabelsWhenAnotherReferenceHasUnloadedTheirs) {
    makeJob({"", ""});
    run("NEW");
    connect(kJob + "arch.dwg", {}, AcGeVector3d::kXAxis, kJob + "hvac.epj");
    run("XREF Attach C:\\job\\heating.dwg 0,0 1 1 0 XREF Unload heating QSAVE CLOSE "
        "OPEN C:\\job\\plan.dwg XREF Detach heating XREF Attach C:\\job\\arch.dwg 0,0 1 1 0 "
        "XREF Attach C:\\job\\heating.dwg 0,0 1 1 0");

    EXPECT_EQ(update(section()), (Shown{1000, ""}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
}

// The sheet no longer refers to heating.dwg, but plan.dwg still does. The label has to recognise
// its duct through the references of the file that is read.
TEST_F(JobWithSections, AreKeptOnASheetWhoseReferencesAreDetached) {
    makeJob({"", ""});
    run("OPEN C:\\job\\plan.dwg SAVEAS C:\\job\\section.dwg XREF Detach heating");
    run("ERASE" + selection(mark()) + "QSAVE");

    EXPECT_EQ(update(section()), (Shown{1000, "C:\\job\\plan.dwg"}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
}

// Both copies of heating.dwg have the duct at 1000, so the height does not tell which one is read.
// What counts is that the label survives the change of folder.
TEST_F(JobWithSections, KeepTheirLabelsInACopyOfTheJob) {
    makeJob({"", ""});
    restartWithoutProduct();
    copy(driveC() / "job", driveC() / "copy", std::filesystem::copy_options::recursive);
    loadProduct();
    run("OPEN C:\\job\\plan.dwg SAVEAS C:\\copy\\upper.dwg");
    restartAndOpen("C:\\copy\\upper.dwg");

    EXPECT_EQ(update(section()), (Shown{1000, ""}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
}

/// Drawings of one name, each with a duct of the same handle, and a floor that refers to some.
class Deliveries : public FloorWithSection {
protected:
    static std::string fileOf(const std::string& folder) { return kJob + folder + "\\eg.dwg"; }

    // Each drawing is made by the same steps, which gives their ducts equal handles. A label can
    // therefore not tell the deliveries apart by file name or handle.
    static void deliver(const std::string& folder, double height, double y = 500,
                        const network::RunKind& kind = network::spiro(250)) {
        run("NEW");
        connect(fileOf(folder), {}, AcGeVector3d::kXAxis, kProject);
        network::run({1000, y, height}, {2000, y, height}, kind);
        run("QSAVE CLOSE");
    }

    static std::string attach(const std::vector<std::string>& folders) {
        std::string lines;
        for (const std::string& folder : folders) {
            lines += "XREF Attach " + fileOf(folder) + " 0,0 1 1 0 ";
        }
        return lines;
    }

    /// The folders of what the labels name.
    static std::vector<std::string> labelled() {
        std::vector<std::string> folders;
        for (const AcDbObjectId label : all<ZIRNDimLine>()) {
            AcDbObjectIdArray ids;
            openForRead<ZIRNDimLine>(label)->getAttachedIds(ids);
            ustr file;
            AcDbHandle handle;
            openForRead<ZIRNSectionPart>(ids.first())->getSourceFile(file, handle);
            const std::string folder = win::folderOf(file);
            // Drops the first and the last character, so that the rest compares with names such as
            // heat\march. An empty folder would make substr throw.
            folders.push_back(folder.substr(1, folder.size() - 2));
        }
        return folders;
    }

    static constexpr char kJob[] = "C:\\job\\";
    static constexpr char kProject[] = "C:\\job\\hvac.epj";
};

// The duct of heat\march\old is at y = 9000, beyond the depth, and that of cool\march is at the
// same place as in heat\march but in another system. In the case of equals, vent\march shares one
// folder name with the old file and heat\april the other, so the label goes to neither.
TEST_F(Deliveries, TakeOverTheLabelsOfTheLast) {
    deliver("heat\\march", 1000);
    deliver("vent\\march", 2000);
    deliver("heat\\april", 1100);
    deliver("vent\\april", 2100);
    deliver("heat\\march\\old", 1000, 9000);
    deliver("cool\\march", 1000, 500, network::spiro(250).inSystem(network::kExtractSystem));
    run("NEW");
    connect("C:\\job\\plan.dwg", {}, AcGeVector3d::kXAxis, kProject);
    addMark("lowerLevel = 0, depth = 2000", "0,0 9000,0 \"\" 9000,500");
    // Saved with the mark but without a section. The cases close the drawing without saving, so
    // each starts from this state.
    run("QSAVE CLOSE");

    using Folders = std::vector<std::string>;
    const struct {
        std::string what;
        Folders last;
        std::string detached;
        Folders next;
        Folders labelled;
    } cases[] = {
        {"the next delivery", {"heat\\march"}, "eg", {"heat\\april"}, {"heat\\april"}},
        {"of two trades at once",
         {"heat\\march", "vent\\march"},
         "eg eg-2",
         {"vent\\april", "heat\\april"},
         {"heat\\april", "vent\\april"}},
        {"beside a drawing that shows nothing here",
         {"heat\\march"},
         "eg",
         {"heat\\march\\old", "heat\\april"},
         {"heat\\april"}},
        {"of equals none", {"heat\\march"}, "eg", {"vent\\march", "heat\\april"}, {}},
        {"nothing in place of one of two floors",
         {"heat\\march", "heat\\april"},
         "eg",
         {},
         {"heat\\april"}},
        {"another trade in its place", {"heat\\march"}, "eg", {"cool\\march"}, {}},
    };
    for (const auto& [what, last, detached, next, expected] : cases) {
        run("OPEN C:\\job\\plan.dwg " + attach(last));
        ASSERT_EQ(addSection("100,0", "0,-5000"), 1);
        for (const AcDbObjectId part : parts()) {
            addLabel({part}, "1500,-4000");
        }
        std::string lines;
        // The second reference to a file named eg is called eg-2 in the drawing, so the names to
        // detach come as one list separated by blanks.
        std::istringstream names(detached);
        for (std::string name; names >> name;) {
            lines += "XREF Detach " + name + " ";
        }
        run(lines + attach(next));

        update(section());
        EXPECT_THAT(labelled(), testing::UnorderedElementsAreArray(expected)) << what;
        run("CLOSE");
    }
}

// The project files are copied under the same names, but no drawing goes with them. The label has
// to hold although the plan now belongs to the project in C:\next and its reference still lies in
// C:\job.
TEST_F(JobWithSections, KeepTheirLabelsInAnotherJob) {
    makeJob({"", ""});
    restartWithoutProduct();
    create_directory(driveC() / "next");
    for (const std::string extension : {"epj", "lin", "zpk"}) {
        copy(driveC() / "job" / ("hvac." + extension), driveC() / "next");
    }
    loadProduct();

    run("OPEN C:\\job\\plan.dwg SAVEAS C:\\next\\ground.dwg");
    EXPECT_EQ(update(section()), (Shown{1000, ""}));
    EXPECT_THAT(all<ZIRNDimLine>(), testing::SizeIs(1));
}

}  // namespace
