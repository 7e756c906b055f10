/*
 * Checks which file a drawing's reference leads to after the folders around it were copied, moved
 * or reached through another drive letter. The tests build a ring of drawings under C:\job with
 * draw(), rearrange the files with copy() and move(), then open() one and compare the paths from
 * shown() or neighbour() with the expected ones. Since open() restarts the host first, the answer
 * has to come from what the drawing file holds and what lies on the disk. Cases in a loop may
 * build on files that earlier ones left, so their order matters.
 */
#include <filesystem>

#include "platform/host/database/block_record.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/windows/paths.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::UnorderedElementsAreArray;

namespace {

namespace fs = std::filesystem;

/// Drawings in C:\job, each with a node, and each attaching the next.
class Job : public FilesFixture {
protected:
    // The files are made in a first pass and attached in a second, so that the last drawing can
    // attach the first and close the ring. Only C:\job is cleared beforehand; other folders stay
    // until the test removes them.
    void draw(const std::vector<std::string>& drawings) {
        restartHost();
        loadModule();
        fs::remove_all(driveC() / "job");
        for (const std::string& drawing : drawings) {
            fs::create_directories(native("C:\\job\\" + drawing).parent_path());
            run("NEW\nTSTMAKE 0,0 1 x\nSAVEAS C:\\job\\" + drawing + "\nCLOSE");
        }
        for (std::size_t next = 0; const std::string& drawing : drawings) {
            // Advanced before use and wrapped round: for three drawings it takes 1, 2 and 0, so
            // the third attaches the first.
            next = (next + 1) % drawings.size();
            run("OPEN C:\\job\\" + drawing + "\nXREF Attach C:\\job\\" + drawings[next] +
                " 0,0 1 1 0\nQSAVE\nCLOSE");
        }
        // Drops what the building reported, so that a test sees only the reports of its own steps.
        reports().clear();
    }

    fs::path native(const std::string& path) { return win::nativePath(path).value(); }
    // Merges into a folder that is there already: files of the same name are replaced, others in
    // the target stay.
    void copy(const std::string& from, const std::string& to) {
        fs::create_directories(native(to).parent_path());
        fs::copy(native(from), native(to),
                 fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }
    // Unlike copy(), this makes no parent folder, and a folder cannot be renamed onto one that
    // still holds files.
    void move(const std::string& from, const std::string& to) {
        fs::rename(native(from), native(to));
    }

    /// The next day. Z: is the job's folder.
    void open(const std::string& path) {
        restartHost();
        // Mapped after the restart and before the document opens, so that paths on Z: can be
        // resolved while it loads.
        win::mapDrive("Z:", (driveC() / "job").string());
        loadModule();
        requireOk(acDocManager()->openDocument(path));
    }

    /// The files whose nodes are drawn.
    std::vector<std::string> shown() {
        std::vector<std::string> files;
        for (const DrawnPrimitive& node : recordView(drawing())) {
            // The last object of the path is the node itself, so its database is the file it came
            // from. A file drawn twice is listed twice.
            files.push_back(node.path.back().database()->getFilename());
        }
        return files;
    }
    /// The file that the drawing's only reference shows; empty when it shows none.
    std::string neighbour() {
        // Entry 0 of the graph is the open drawing itself, so the reference is entry 1; at()
        // throws if there is none.
        const AcDbDatabase* content = acedGetCurDwgXrefGraph().at(1).database;
        return content ? content->getFilename() : std::string();
    }
};

TEST_F(Job, LeadsNowhereElseWhereverItGoes) {
    const std::vector<std::string> layouts[] = {
        {"vent.dwg", "heat.dwg", "walls.dwg"},
        {"vent\\ground.dwg", "heat\\ground.dwg", "walls\\ground.dwg"},
        {"plan.dwg", "models\\vent.dwg", "models\\heat\\ground.dwg"},
    };
    // The ways run in this order on the same files. Z: saves the drawings of C:\job under another
    // letter just before the folder is moved, so C:\moved starts from drawings last saved as Z:\.
    const struct {
        const char* folder;
        std::function<void()> go;
    } ways[] = {
        {"C:\\job\\", [] {}},
        {"C:\\next\\phase 2\\", [&] { copy("C:\\job", "C:\\next\\phase 2"); }},
        {"Z:\\", [] {}},
        {"C:\\moved\\", [&] { move("C:\\job", "C:\\moved"); }},
    };
    for (const std::vector<std::string>& layout : layouts) {
        draw(layout);
        for (const auto& [folder, go] : ways) {
            go();
            std::vector<std::string> neighbours;
            for (const std::string& drawing : layout) {
                neighbours.push_back(folder + drawing);
            }
            for (const std::string& drawing : neighbours) {
                open(drawing);
                // The drawings form a ring, so whichever is opened, each file of the layout has to
                // appear exactly once, and from this folder.
                EXPECT_THAT(shown(), UnorderedElementsAreArray(neighbours)) << drawing;
                EXPECT_THAT(reports(), IsEmpty());
                // Rewrites the drawing from its present folder; the reopening after the loop shows
                // that the paths written here still lead to the same files.
                run("QSAVE");
            }
            open(neighbours.front());
            EXPECT_THAT(shown(), UnorderedElementsAreArray(neighbours)) << "saved in " << folder;
        }
        // The next layout would otherwise merge into the old copy, and the move to C:\moved would
        // fail on a folder that is not empty. C:\job is renewed by draw().
        fs::remove_all(driveC() / "next");
        fs::remove_all(driveC() / "moved");
    }
}

/// Whatever a drawing shows while it is away, it knows its neighbour when it is back.
TEST_F(Job, WelcomesADrawingThatWasWorkedOnElsewhere) {
    const std::string plan = "walls\\floor1\\plan.dwg";
    const std::string ground = "heat\\ground.dwg";
    const auto archive = [&] { move("C:\\job", "C:\\archive"); };
    // The plan is worked on in turn with the job in reach, right beside its neighbour, with the
    // job away, and with the job away but a ground.dwg of its own next to it.
    const struct {
        std::string workplace;
        std::string shownThere;
        std::function<void()> before;
    } cases[] = {
        {"C:\\mail\\", "C:\\job\\heat\\ground.dwg", [] {}},
        {"C:\\job\\heat\\", "C:\\job\\heat\\ground.dwg", [] {}},
        {"C:\\mail\\", "", archive},
        {"C:\\mail\\", "C:\\mail\\ground.dwg",
         [&] {
             copy("C:\\job\\" + ground, "C:\\mail\\ground.dwg");
             archive();
         }},
    };
    for (const auto& [workplace, shownThere, before] : cases) {
        draw({plan, ground});
        // A decoy beside the plan's home: a search that tried the drawing's own folder first would
        // find this one instead of heat\ground.dwg.
        copy("C:\\job\\" + ground, "C:\\job\\walls\\floor1\\ground.dwg");
        copy("C:\\job\\" + plan, workplace + "plan.dwg");
        // Comes after the copying, because archive() takes away the folder the copies are made
        // from.
        before();
        open(workplace + "plan.dwg");
        EXPECT_EQ(neighbour(), shownThere);
        run("TSTMAKE 0,0 1 x\nQSAVE");
        if (!fs::exists(driveC() / "job")) {
            move("C:\\archive", "C:\\job");
        }
        copy("C:\\job", "C:\\copy");

        // The copy is opened while C:\job still exists, so following the old full path would give
        // the wrong neighbour.
        for (const std::string folder : {"C:\\copy\\", "C:\\job\\"}) {
            copy(workplace + "plan.dwg", folder + plan);
            open(folder + plan);
            EXPECT_EQ(neighbour(), folder + ground) << workplace << " showed " << shownThere;
        }
        fs::remove_all(driveC() / "mail");
        fs::remove_all(driveC() / "copy");
    }
}

/// The folder for deliveries is no home of the drawing, though it was saved there first.
TEST_F(Job, IsFoundInACopyByADrawingThatHasComeBackFromADelivery) {
    // The plan lies none, one and two folders deep, so the way to heat\ground.dwg differs in each
    // round.
    for (const std::string plan : {"plan.dwg", "vent\\plan.dwg", "floors\\1\\plan.dwg"}) {
        draw({plan, "heat\\ground.dwg"});
        fs::create_directories(driveC() / "mail");
        open("C:\\job\\" + plan);
        run("SAVE C:\\mail\\plan.dwg\nCLOSE");
        // The delivered file replaces the one at home, so the drawing opened next was last written
        // for C:\mail.
        copy("C:\\mail\\plan.dwg", "C:\\job\\" + plan);
        open("C:\\job\\" + plan);
        run("QSAVE");

        for (const char* folder : {"C:\\copy\\", "C:\\next\\phase 2\\"}) {
            copy("C:\\job", folder);
            open(folder + plan);
            EXPECT_EQ(neighbour(), std::string(folder) + "heat\\ground.dwg");
            run("QSAVE");
            // Looks at the raw bytes: after a save in the copy no trace of the delivery folder may
            // be left in the file.
            EXPECT_THAT(bytesOfFile(folder + plan), Not(HasSubstr("mail")));
        }
        EXPECT_THAT(reports(), IsEmpty());
        for (const char* copied : {"copy", "next", "mail"}) {
            fs::remove_all(driveC() / copied);
        }
    }
}

// Whenever the neighbour is taken from C:\job, a report is due only if the drawing lies in a copy
// of the job whose own ground.dwg is gone. The cases share one set of files: the fourth copies
// back what the third saved, and the last opens the second's file through Z:.
TEST_F(Job, IsNamedByADrawingThatShowsItFromACopy) {
    // Renaming the file in the copy leaves nothing at heat\ground.dwg there, so only the original
    // can be shown.
    const auto newNumber = [&](const std::string& folder) {
        copy("C:\\job", folder);
        move(folder + "\\heat\\ground.dwg", folder + "\\heat\\ground-27.dwg");
    };
    const struct {
        const char* opened;
        bool isNamed;
        std::function<void()> before;
    } cases[] = {
        {"C:\\copy\\vent\\plan.dwg", true, [&] { newNumber("C:\\copy"); }},
        {"C:\\job\\copy\\vent\\plan.dwg", false,
         [&] { copy("C:\\job\\vent", "C:\\job\\copy\\vent"); }},
        {"C:\\mail\\plan.dwg", false,
         [&] {
             open("C:\\job\\vent\\plan.dwg");
             fs::create_directories(driveC() / "mail");
             run("SAVE C:\\mail\\plan.dwg");
         }},
        {"C:\\job\\vent\\plan.dwg", false,
         [&] { copy("C:\\mail\\plan.dwg", "C:\\job\\vent\\plan.dwg"); }},
        {"Z:\\copy\\vent\\plan.dwg", false, [] {}},
    };
    // The two literals join into one string, so this is a single report.
    const std::vector<std::string> line{
        R"(C:\copy\vent\plan.dwg still shows C:\job\heat\ground.dwg, )"
        "as it did where it was saved."};
    draw({"vent\\plan.dwg", "heat\\ground.dwg"});
    for (const auto& [opened, isNamed, before] : cases) {
        before();
        open(opened);
        EXPECT_EQ(neighbour(), "C:\\job\\heat\\ground.dwg") << opened;
        EXPECT_EQ(reports(), isNamed ? line : std::vector<std::string>()) << opened;
        reports().clear();
    }
}

TEST_F(Job, IsNotLeftByADrawingThatWasMovedWithinIt) {
    draw({"vent\\plan.dwg", "heat\\ground.dwg"});
    // From the new place ..\heat\ground.dwg would mean C:\job\old\2026\heat\ground.dwg, which does
    // not exist; the file has to be found further up.
    copy("C:\\job\\vent", "C:\\job\\old\\2026\\vent");
    const std::string moved = "old\\2026\\vent\\plan.dwg";
    open("C:\\job\\" + moved);
    EXPECT_EQ(neighbour(), "C:\\job\\heat\\ground.dwg");
    run("QSAVE");
    const std::string saved = bytesOfFile("C:\\job\\" + moved);

    copy("C:\\job", "C:\\copy");
    for (const std::string folder : {"C:\\copy\\", "C:\\phase 2\\", "C:\\job\\"}) {
        open(folder + moved);
        EXPECT_EQ(neighbour(), folder + "heat\\ground.dwg");
        run("QSAVE");
        // Renamed only after the save in C:\copy, so the second round opens a drawing that was
        // last written under the former name.
        if (folder == "C:\\copy\\") {
            move("C:\\copy", "C:\\phase 2");
        }
    }
    // Saving again in the same place must give the same bytes, whatever was done to the copies.
    EXPECT_EQ(bytesOfFile("C:\\job\\" + moved), saved);
}

TEST_F(Job, StaysInViewOfADrawingThatIsSavedElsewhere) {
    draw({"vent\\plan.dwg", "heat\\ground.dwg"});
    fs::create_directories(driveC() / "other/vent");
    // Lies exactly where the old relative way leads from the new folder, so following that way
    // would pick the wrong file.
    copy("C:\\job\\heat\\ground.dwg", "C:\\other\\heat\\ground.dwg");
    open("C:\\job\\vent\\plan.dwg");
    for (const char* script : {"SAVEAS C:\\other\\vent\\plan.dwg", "QSAVE", "XREF Reload ground",
                               "XREF Unload ground\nQSAVE\nXREF Reload ground\nQSAVE"}) {
        run(script);
        EXPECT_EQ(neighbour(), "C:\\job\\heat\\ground.dwg") << script;
    }

    open("C:\\other\\vent\\plan.dwg");

    EXPECT_EQ(neighbour(), "C:\\job\\heat\\ground.dwg");
}

TEST_F(Job, IsSavedWithPathsThatOlderReleasesRead) {
    draw({"vent\\plan.dwg", "heat\\ground.dwg"});
    const std::string plan = "C:\\job\\vent\\plan.dwg";
    const std::string saved = bytesOfFile(plan);
    EXPECT_THAT(saved, HasSubstr(R"(C:\job\vent\.\..\heat\ground.dwg)"));
    open(plan);

    run("SAVE Z:\\copy.dwg\nAUTOSAVE\nQSAVE");

    // Neither the copy on Z: nor the autosave may change what the drawing writes at home.
    EXPECT_EQ(bytesOfFile(plan), saved);
    EXPECT_THAT(bytesOfFile("Z:\\copy.dwg"), Not(HasSubstr("\\.\\")));
}

/// Nobody can tell where such a drawing lay.
TEST_F(Job, IsFoundByThePlainPathsOfOlderReleasesFirst) {
    draw({"vent\\plan.dwg", "heat\\ground.dwg"});
    StoredDrawing old("C:\\job\\vent\\plan.dwg");
    for (StoredDrawing::Object& object : old.objects) {
        // Cutting this out turns C:\job\vent\.\..\heat\ground.dwg into the plain
        // C:\job\heat\ground.dwg.
        if (const std::size_t way = object.fields.find("vent\\.\\..\\"); way != std::string::npos) {
            object.fields.erase(way, std::string_view("vent\\.\\..\\").size());
        }
    }
    old.writeTo("C:\\job\\vent\\plan.dwg");
    copy("C:\\job", "C:\\copy");
    open("C:\\copy\\vent\\plan.dwg");
    // The copy has a ground.dwg of its own, but the plain path still leads to an existing file and
    // wins.
    EXPECT_EQ(neighbour(), "C:\\job\\heat\\ground.dwg");

    // Saved where the file is missing, and then at home.
    copy("C:\\job\\vent\\plan.dwg", "C:\\mail\\plan.dwg");
    move("C:\\job", "C:\\archive");
    open("C:\\mail\\plan.dwg");
    run("QSAVE");
    move("C:\\archive", "C:\\job");
    copy("C:\\mail\\plan.dwg", "C:\\job\\vent\\plan.dwg");
    open("C:\\job\\vent\\plan.dwg");
    // This save at home is what lets the drawing find its neighbour in C:\later after the move.
    run("QSAVE");
    move("C:\\job", "C:\\later");
    open("C:\\later\\vent\\plan.dwg");
    EXPECT_EQ(neighbour(), "C:\\later\\heat\\ground.dwg");
}

// The reference is named after the file, so a second ground.dwg needs another name, while
// attaching the same file again reuses the one it has.
TEST_F(Job, MayHaveDrawingsOfOneName) {
    draw({"heat\\ground.dwg", "walls\\ground.dwg"});
    run("NEW\nTSTMAKE 0,0 1 x\nXREF Attach C:\\job\\heat\\ground.dwg 0,0 1 1 0");
    // Discards the output so far, so that the next check sees only the second attachment.
    printed();

    run("XREF Attach C:\\job\\walls\\ground.dwg 0,0 1 1 0");

    EXPECT_THAT(printed(), HasSubstr("Attached as ground-2: ground is C:\\job\\heat\\ground.dwg."));
    run("XREF Attach C:\\job\\walls\\ground.dwg 0,50 1 1 0\nXREF List");
    const std::string list = printed();
    EXPECT_THAT(list, HasSubstr("ground-2  C:\\job\\walls\\ground.dwg  loaded"));
    EXPECT_THAT(list, Not(HasSubstr("ground-3")));
}

/// A drawing that is copied into another brings its own references, whatever they are called.
TEST_F(Job, KeepsDrawingsOfOneNameApartInACopy) {
    draw({"heat\\ground.dwg", "walls\\ground.dwg"});
    run("NEW\nXREF Attach C:\\job\\walls\\ground.dwg 0,0 1 1 0\nSAVEAS C:\\piece.dwg\nCLOSE");
    // Even unloaded, this reference keeps the name "ground", so the piece's has to become
    // ground-2. The second insertion must find that one again instead of adding ground-3.
    run("NEW\nXREF Attach C:\\job\\heat\\ground.dwg 0,0 1 1 0\nXREF Unload ground");

    run("INSERT *C:\\piece.dwg 0,0 1 1 0\nINSERT *C:\\piece.dwg 0,50 1 1 0\nXREF List");

    EXPECT_THAT(printed(), HasSubstr("ground-2  C:\\job\\walls\\ground.dwg  loaded"));
    EXPECT_TRUE(acdbSymbolId(drawing().blockTableId(), "ground-3").isNull());
}

}  // namespace
