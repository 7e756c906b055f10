/*
 * Exercises a catalogue kept as three text files, office.epj, office.lin and office.zpk, by
 * changing it through Catalogue::change or editing the files behind its back, then comparing
 * bytes, dates and content read afresh. The fixture supplies a small project, the current
 * catalogue and a listener that gathers messages in problems. The catalogue and the listener
 * belong to the whole process, so the tests must not overlap within one process. Much of the
 * checking concerns failure: a refused edit or damaged file must leave both the files and the
 * content in memory as they were.
 */
#include "tests/support/catalogue.h"

#include <gmock/gmock.h>
#include <sys/inotify.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>

#include "platform/libraries/frame/call_log.h"
#include "platform/windows/files.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::SizeIs;

namespace {

// Messages are joined without a separator and stay until cleared. The listener that fills the
// string captures nothing, so the string has to live outside the fixture.
std::string problems;

// Copying an existing product keeps its other fields acceptable, so only the key has to be new.
// The first family must have a product already. A vector may be given its own element in
// push_back, even when it has to grow.
void addProductTo(CatalogueContent& content, const std::string& key) {
    std::vector<ProductRow>& products = content.families.front().products;
    products.push_back(products.front());
    products.back().key = key;
}

// The members are built before the constructor body runs, so messages from setting up the project
// do not reach the listener. On the way out the listener is removed first, before the project
// goes.
class CatalogueFiles : public testing::Test {
protected:
    CatalogueFiles() {
        problems.clear();
        setLibraryProblemListener([](std::string_view line) { problems += line; });
    }
    ~CatalogueFiles() override { setLibraryProblemListener(nullptr); }

    std::string textOf(std::string_view file) const {
        return readWholeFile(project.folder() / file);
    }

    /// Edits a file as a planner would, and answers the line.
    int replace(std::string_view file, std::string_view old, std::string_view replacement) const {
        std::string text = textOf(file);
        // Only the first occurrence is replaced. Text that does not occur makes the next call
        // throw std::out_of_range, so a misspelt case cannot pass unnoticed.
        const std::size_t at = text.find(old);
        text.replace(at, old.size(), replacement);
        writeWholeFile(project.folder() / file, text);
        // Only line breaks in front of the match are counted, so the answer holds even when the
        // replacement itself brings new lines.
        return 1 + static_cast<int>(std::count(text.begin(), text.begin() + at, '\n'));
    }

    MinimalProject project;
    Catalogue& catalogue = Catalogue::current();
};

/// The files of a folder that are replaced while this lives, in their order.
class ReplacedFiles {
public:
    // IN_MOVED_TO reports a file renamed into the folder, not one written in place. The object has
    // to exist before the change that it watches.
    explicit ReplacedFiles(const std::filesystem::path& folder) {
        inotify_add_watch(queue_, folder.c_str(), IN_MOVED_TO);
    }
    ~ReplacedFiles() { close(queue_); }

    std::vector<std::string> names() const {
        // A single read takes the waiting events, as many as fit into the buffer, and the buffer
        // must be aligned for the event structure laid over it. The queue does not block: with
        // nothing waiting, read gives -1, the loop is skipped and the list is empty.
        alignas(inotify_event) std::array<char, 4096> events;
        const ssize_t size = read(queue_, events.data(), events.size());
        std::vector<std::string> names;
        for (ssize_t at = 0; at < size;) {
            const auto* event = reinterpret_cast<const inotify_event*>(events.data() + at);
            names.emplace_back(event->name);
            // The name follows the fixed part of an event and is padded with zeros to len bytes,
            // so the step is taken from len and not from the length of the name.
            at += sizeof(inotify_event) + event->len;
        }
        return names;
    }

private:
    int queue_ = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
};

TEST_F(CatalogueFiles, AwkwardValuesComeBackExactly) {
    // Holds what has a meaning in the files themselves: a bracket as at the start of a table, the
    // cell separator, the backslash and a line break, then letters outside ASCII and a space at
    // the end.
    const std::string awkward = "[a|b\\c\r\nÄ€ ";
    std::vector<std::uint8_t> bytes(1103, 0xF0);
    bytes.back() = 0x0A;

    ASSERT_TRUE(catalogue.change([&](CatalogueContent& content) {
        content.project.id = awkward;
        content.project.viewportDefaults = bytes;
        // 0.1 + 0.2 differs from 0.3 only in the last digits, so it comes back equal only if
        // numbers are written with enough of them. The comparisons allow no tolerance.
        content.floors[0].origin = {0.1 + 0.2, -1e-300, 1e21};
        content.symbols[0].elements[1].point.z = 1.0 / 3;
    }));

    const CatalogueContent read = Catalogue::read(project.file()).value().content();
    EXPECT_EQ(read.project.id, awkward);
    EXPECT_EQ(read.project.viewportDefaults, bytes);
    EXPECT_EQ(read.floors[0].origin, (std::array{0.1 + 0.2, -1e-300, 1e21}));
    // The unary plus hands the macro a value instead of a reference to the member.
    EXPECT_EQ(+read.symbols[0].elements[1].point.z, 1.0 / 3);
}

// Swapping twice restores the content, so files that depend on nothing but the content must match
// byte for byte. The check in between makes sure that the swap reached the files at all.
TEST_F(CatalogueFiles, AChangeAndItsReverseLeaveEveryByte) {
    const auto allFiles = [&] {
        return textOf("office.epj") + textOf("office.lin") + textOf("office.zpk");
    };
    const auto swapRows = [](CatalogueContent& content) {
        std::swap(content.systems[0], content.systems[1]);
        std::swap(content.layers[0], content.layers[1]);
        std::swap(content.families[0], content.families[1]);
    };
    const std::string before = allFiles();

    ASSERT_TRUE(catalogue.change(swapRows));
    ASSERT_NE(allFiles(), before);
    ASSERT_TRUE(catalogue.change(swapRows));

    EXPECT_EQ(allFiles(), before);
}

// The files are edited while the catalogue still holds the older content in memory. The change has
// to start from the files as they now stand, or the new name would be lost.
TEST_F(CatalogueFiles, AChangeKeepsWhatAPlannerEditedMeanwhile) {
    replace("office.epj", "Kitchen extract", "Canteen");
    // A byte order mark, Windows line ends and an empty line are accepted. As listing a drawing
    // does not concern office.lin, that file must keep them.
    replace("office.lin", "korvex-catalogue 1\n", "\xEF\xBB\xBFkorvex-catalogue 1\r\n\r\n");
    const std::string layers = textOf("office.lin");

    ASSERT_TRUE(catalogue.change([](CatalogueContent& content) {
        content.drawings.push_back({7, 2, "plans\\second.dwg"});
    }));

    EXPECT_EQ(catalogue.system(5)->name, "Canteen");
    // The row holds a path relative to the project folder, and the search gives a full path in
    // another case. The next check is needed because two null pointers would also be equal.
    EXPECT_EQ(catalogue.drawingAt(catalogue.folder() + "PLANS\\Second.dwg"), catalogue.drawing(7));
    EXPECT_NE(catalogue.drawing(7), nullptr);
    EXPECT_EQ(textOf("office.lin"), layers);
}

TEST_F(CatalogueFiles, ABadFileIsRefusedWithItsLineAndNeverOverwritten) {
    // Each row breaks one rule at one place: a decimal comma, an id used twice, a byte that is no
    // UTF-8, a name of 10 bytes where 9 is the limit, or a reference to something that does not
    // exist.
    const struct {
        const char* file;
        const char* old;
        const char* replacement;
        const char* reason;
    } cases[] = {
        {"office.epj", "korvex-catalogue 1", "korvex-catalogue 2", "expected"},
        {"office.epj", "998.2", "998,2", "no value for density"},
        {"office.epj", "998.2", "nan", "no value for density"},
        {"office.epj", "41|Sprinkler", "70000|Sprinkler", "no value for id"},
        {"office.epj", "41|Sprinkler", "31|Sprinkler", "already"},
        {"office.epj", "41|Sprinkler", "41|Sprin|kler", "cells"},
        {"office.epj", "41|Sprinkler", "41|Sprin\\kler", "backslash"},
        {"office.epj", "41|Sprinkler", "41|Spr\xE4nkler", "UTF-8"},
        {"office.epj", "SPR|60", "SPR|50", "system type"},
        {"office.epj", "STEEL|2|", "STEEL|9|", "unknown medium \"9\""},
        {"office.epj", "SPIRO|80|", "SPYRO|80|", "unknown serie"},
        {"office.epj", "SPIRO|80|", "SPIRO|50|", "ascend"},
        {"office.epj", "duct|FLEX|", "duct|FLEXIBLE10|", "9 bytes"},
        {"office.epj", "duct|FLEX|", "duct|BARE||||||0|no|0\nduct|FLEX|", "no sizes"},
        {"office.epj", "[drawings] number|floor", "[drawings] floor|number", "columns"},
        {"office.epj", "[drawings]", "[drawing]", "no table"},
        {"office.lin", "DUCTS|DASHDOT", "DUCTS|", "unknown linetype"},
        {"office.lin", "B|ZIRN_DUCTWORK_BOXES", "B|BOXES", "unknown layer"},
        {"office.zpk", "HVR|RV1|RVK", "HVR|RV1|RAD22", "unknown family"},
        {"office.zpk", "Generic|TERMINAL", "Generic|GRILLE", "unknown symbol"},
    };
    for (const auto& bad : cases) {
        SCOPED_TRACE(bad.replacement);
        const std::string whole = textOf(bad.file);
        const int line = replace(bad.file, bad.old, bad.replacement);
        const std::string damaged = textOf(bad.file);
        problems.clear();

        EXPECT_FALSE(Catalogue::read(project.file()));
        // A message begins with the file and line, such as "office.epj(12): ". The line comes from
        // replace, so it is the place of the edit that has to be named, not merely the file.
        EXPECT_THAT(problems, AllOf(HasSubstr(bad.file + ('(' + std::to_string(line) + "): ")),
                                    HasSubstr(bad.reason)));
        // The edit would empty the content, so any part of it getting through would show. The
        // damaged text must stay for the planner to correct, and the 11 systems read earlier stay
        // in use.
        EXPECT_FALSE(catalogue.change([](CatalogueContent& content) { content = {}; }));
        EXPECT_EQ(textOf(bad.file), damaged);
        EXPECT_EQ(catalogue.content().systems.size(), 11u);

        // Puts the file back, so that the next case suffers from its own damage only.
        writeWholeFile(project.folder() / bad.file, whole);
    }
}

TEST_F(CatalogueFiles, AFileCutBehindAnyLineIsRefused) {
    const std::string whole = textOf("office.zpk");
    // The cuts fall at 0, an empty file, and then behind one line after another, stopping before
    // the complete text. The loop relies on a line break at the end of the file: without one, find
    // gives npos, npos + 1 is 0 and it would start again.
    for (std::size_t end = 0; end < whole.size(); end = whole.find('\n', end) + 1) {
        writeWholeFile(project.folder() / "office.zpk", whole.substr(0, end));
        EXPECT_FALSE(catalogue.refresh()) << "cut at byte " << end;
    }
}

// The new name would be acceptable by itself. Because the same edit also clears the id formats, it
// is refused as a whole, and the name may reach neither the file nor the memory.
TEST_F(CatalogueFiles, AnEditThatWouldBeRefusedChangesNothing) {
    const std::string before = textOf("office.epj");

    EXPECT_FALSE(catalogue.change([](CatalogueContent& content) {
        content.project.name = "Changed";
        content.deviceIdFormats.clear();
    }));

    EXPECT_EQ(textOf("office.epj"), before);
    EXPECT_EQ(catalogue.content().project.name, "New project");
}

TEST_F(CatalogueFiles, AChangeOfTwoFilesIsTakenBackWhenTheSecondCannotBeWritten) {
    const std::string before = textOf("office.epj");
    // A folder of this name stands where the new text of office.zpk has to be saved, so that write
    // fails. The edit touches the project name and a family, which are kept in different files.
    std::filesystem::create_directory(project.folder() / "office.zpk.saving");

    EXPECT_FALSE(catalogue.change([](CatalogueContent& content) {
        content.project.name = "Changed";
        content.families.front().name = "Changed";
    }));

    EXPECT_EQ(textOf("office.epj"), before);
    EXPECT_EQ(catalogue.content().project.name, "New project");
    EXPECT_THAT(problems, HasSubstr("office.zpk"));
}

// Plays a stop after any of the writes: a second folder starts with the old files and receives the
// new ones singly, in the order in which they were replaced. It must be readable after each step.
// So something new has to be written before the file that refers to it, and something deleted may
// go only after the last reference to it.
TEST_F(CatalogueFiles, AChangeThatStopsAfterAnyOfItsWritesLeavesAProjectThatCanBeRead) {
    const auto addSerie = [](CatalogueContent& content) {
        SerieRow& serie = content.series.emplace_back(content.series.front());
        serie.code = serie.id = "000001";
        content.linetypes.push_back({"WAVE", "", {2, -1}});
        content.insulations.front().linetype = "WAVE";
    };
    // Undoes addSerie by taking the last rows away, so it has to run directly after it, as the
    // order of the changes below ensures.
    const auto deleteSerie = [](CatalogueContent& content) {
        content.series.pop_back();
        content.linetypes.pop_back();
        content.insulations.front().linetype.clear();
    };
    const auto addProduct = [](CatalogueContent& content) {
        addProductTo(content, "NEW");
        // The class refers to format 2, which the next line adds. One edit may do this in either
        // order, since the content is judged when the edit is complete.
        content.productClasses.front().list.front().deviceIdFormat = 2;
        content.deviceIdFormats.push_back({2, "Short", "{RI}"});
    };
    const auto listDrawing = [](CatalogueContent& content) {
        content.drawings.push_back({1, 1, "a.dwg"});
    };
    const struct {
        const char* name;
        std::function<void(CatalogueContent&)> edit;
        std::size_t writes;
    } changes[] = {{"serie added", addSerie, 3},
                   {"serie deleted", deleteSerie, 3},
                   {"product added", addProduct, 2},
                   {"drawing listed", listDrawing, 1}};
    for (const auto& change : changes) {
        SCOPED_TRACE(change.name);
        // Made anew for each change, from the files as the previous change left them.
        const TemporaryFolder stopped;
        for (const char* file : {"office.lin", "office.epj", "office.zpk"}) {
            writeWholeFile(stopped / file, textOf(file));
        }
        const ReplacedFiles replaced(project.folder().path());

        ASSERT_TRUE(catalogue.change(change.edit)) << problems;

        const std::vector<std::string> written = replaced.names();
        EXPECT_THAT(written, SizeIs(change.writes));
        for (const std::string& file : written) {
            // Copies the final text of the file. That equals the state at the time of the stop as
            // long as a change replaces a file just once, which the expected number of writes
            // bears out.
            writeWholeFile(stopped / file, textOf(file));
            EXPECT_TRUE(Catalogue::read(win::windowsPath((stopped / "office.epj").string())))
                << "stopped after " << file << ": " << problems;
        }
    }
    EXPECT_EQ(problems, "");
}

// Catalogue::restore weighs dates against each other, so merely listing a drawing must not make a
// project look newer. The second edit also renames a medium, and then the date has to move on.
TEST_F(CatalogueFiles, OnlyAListOfDrawingsChangesWithoutANewDate) {
    const std::uint64_t date = win::fileTimeOf(86400);
    win::setLastChangeTime(project.file(), date);

    ASSERT_TRUE(catalogue.change([](CatalogueContent& content) {
        content.drawings.push_back({7, 2, "second.dwg"});
    }));
    EXPECT_EQ(win::lastChangeTime(project.file()), date);

    ASSERT_TRUE(catalogue.change([](CatalogueContent& content) {
        content.drawings.clear();
        content.media.front().name = "Changed";
    }));
    EXPECT_GT(win::lastChangeTime(project.file()), date);
}

// The packed state dates from day 10. Older files give way, while files of the same day or newer
// stay and just have the drawing listed. Being newer does not help files with another project id
// or name, nor files that cannot be read: these are replaced as well.
TEST_F(CatalogueFiles, OfTwoStatesTheNewerOneStays) {
    using enum RestoreStep;
    constexpr int kPackedDay = 10;
    const auto dateOf = [](int day) { return win::fileTimeOf(day * 86400); };
    const PackedProject packed{{textOf("office.epj"), textOf("office.lin"), textOf("office.zpk")},
                               dateOf(kPackedDay)};
    const struct {
        const char* file;
        const char* old;
        const char* replacement;
        int day;
        RestoreStep step;
    } cases[] = {
        {"office.epj", "Kitchen extract", "Canteen", 9, kReplaceFiles},
        {"office.epj", "Kitchen extract", "Canteen", 10, kListDrawing},
        {"office.zpk", "[end]", "\n[end]", 11, kListDrawing},
        {"office.epj", "0001|New project", "0001|Hall", 11, kReplaceFiles},
        {"office.epj", "0001|New project", "0002|New project", 11, kReplaceFiles},
        {"office.epj", "998.2", "998,2", 11, kReplaceFiles},
        {"office.lin", "[end]", "", 11, kReplaceFiles},
    };
    const auto enterDrawing = [](CatalogueContent& content, const CatalogueContent*) {
        content.drawings = {{7, 2, "second.dwg"}};
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        writeWholeFile(project.folder() / "office.epj", packed.files[0]);
        writeWholeFile(project.folder() / "office.lin", packed.files[1]);
        writeWholeFile(project.folder() / "office.zpk", packed.files[2]);
        replace(each.file, each.old, each.replacement);
        const std::string present = textOf(each.file);
        for (const std::string& file : Catalogue::filesOf(project.file())) {
            win::setLastChangeTime(file, dateOf(each.day));
        }

        // The step passed in is not the one needed, so restore only answers which step that is and
        // leaves the file alone. The second call names that step and has it carried out.
        EXPECT_EQ(Catalogue::restore(project.file(), packed, kWriteFiles, enterDrawing)->step,
                  each.step);
        EXPECT_EQ(textOf(each.file), present);

        const auto restored = Catalogue::restore(project.file(), packed, each.step, enterDrawing);
        EXPECT_EQ(restored->step, each.step);
        const bool packedStays = each.step == kReplaceFiles;
        // The edited name survives only if the edit put it there and the present files stay, which
        // holds for the second case alone.
        EXPECT_EQ(textOf("office.epj").find("Canteen") != std::string::npos,
                  !packedStays && present.find("Canteen") != std::string::npos);
        EXPECT_THAT(textOf("office.epj"), HasSubstr("7|2|second.dwg"));
        for (const std::string& file : Catalogue::filesOf(project.file())) {
            // Replaced files take the packed date, day 10. Files that stay keep their own, even
            // though a drawing has just been entered in one of them.
            EXPECT_EQ(win::lastChangeTime(file), dateOf(packedStays ? kPackedDay : each.day));
        }
    }
}

// Both processes read, alter and write the same files 20 times. A change that did not shut out the
// other process, or did not start from the latest files, would drop products the other had added.
TEST_F(CatalogueFiles, TwoProcessesThatAddProductsLoseNone) {
    constexpr int kProducts = 20;
    const auto addProducts = [&](const std::string& prefix) {
        for (int number = 0; number < kProducts; ++number) {
            const std::string key = prefix + std::to_string(number);
            if (!catalogue.change([&](CatalogueContent& content) { addProductTo(content, key); })) {
                return false;
            }
        }
        return true;
    };
    const pid_t other = fork();
    if (other == 0) {
        // _exit ends the child without running destructors or the rest of the test program, so the
        // project folder is not cleared away under the parent.
        _exit(addProducts("B") ? 0 : 1);
    }

    EXPECT_TRUE(addProducts("A")) << problems;

    int status = -1;
    ASSERT_EQ(waitpid(other, &status, 0), other);
    EXPECT_EQ(status, 0);
    // Reads the files anew, because the catalogue in memory may have missed what the child added
    // last.
    const Catalogue read = Catalogue::read(project.file()).value();
    for (int number = 0; number < kProducts; ++number) {
        EXPECT_TRUE(read.productWithKey("A" + std::to_string(number))) << number;
        EXPECT_TRUE(read.productWithKey("B" + std::to_string(number))) << number;
    }
}

// Joined with a space, both pairs of family and product give "DLA 2 125". The change must accept
// them as two different products, so the keys may not be compared in joined form.
TEST_F(CatalogueFiles, KeysOfTwoPartsAreKeptApart) {
    ASSERT_TRUE(catalogue.change([](CatalogueContent& content) {
        FamilyRow family = content.families.front();
        family.products.resize(1);
        for (const auto& [key, product] : {std::pair("DLA", "2 125"), std::pair("DLA 2", "125")}) {
            family.key = key;
            family.products.front().key = product;
            content.families.push_back(family);
        }
    })) << problems;
    EXPECT_TRUE(catalogue.productWithKey("2 125"));
}

// The name has 33 bytes, and its first 31 must be enough to find the symbol. A longer name that
// starts with the same 31 bytes could then not be told apart, so adding it is refused as a
// duplicate.
TEST_F(CatalogueFiles, ASymbolIsFoundByWhatARecordHoldsOfItsName) {
    const std::string name = "Supply air terminal, square plate";
    ASSERT_TRUE(catalogue.change([&](CatalogueContent& content) {
        SymbolRow symbol = content.symbols.front();
        symbol.name = name;
        content.symbols.push_back(symbol);
    }));
    const SymbolRow* symbol = catalogue.symbol(name);
    ASSERT_TRUE(symbol);
    EXPECT_EQ(catalogue.symbol(name.substr(0, 31)), symbol);

    EXPECT_FALSE(catalogue.change([&](CatalogueContent& content) {
        SymbolRow alike = content.symbols.back();
        alike.name = name + ", large";
        content.symbols.push_back(alike);
    }));
    EXPECT_THAT(problems, AllOf(HasSubstr("office.zpk("), HasSubstr("already")));
}

TEST_F(CatalogueFiles, ANewProjectNeverReplacesAFile) {
    // The name differs from hall.zpk in case only and must still count as taken. Since creation is
    // refused, not even the main file may appear.
    writeWholeFile(project.folder() / "HALL.ZPK", "someone's products");

    EXPECT_FALSE(Catalogue::create(catalogue.folder() + "hall.epj"));

    EXPECT_FALSE(std::filesystem::exists(project.folder() / "hall.epj"));
}

// Here the companion holds proper catalogue text and the main file is absent, so creation goes
// through. Once hall.epj exists, a second attempt is refused.
TEST_F(CatalogueFiles, ANewProjectTakesTheCompanionsThatAnInterruptedOneHasLeft) {
    writeWholeFile(project.folder() / "hall.lin", textOf("office.lin"));

    EXPECT_TRUE(Catalogue::create(catalogue.folder() + "hall.epj"));

    EXPECT_TRUE(Catalogue::read(catalogue.folder() + "hall.epj"));
    EXPECT_FALSE(Catalogue::create(catalogue.folder() + "hall.epj"));
}

TEST_F(CatalogueFiles, AProjectThatCannotBeOpenedLeavesTheCurrentOne) {
    EXPECT_FALSE(Catalogue::open(catalogue.folder() + "hall.epj"));
    EXPECT_EQ(catalogue.baseName(), "office");

    // After closing, the reference held by the fixture remains usable: look-ups find nothing, and
    // a change is refused even if it alters nothing.
    Catalogue::close();
    EXPECT_EQ(catalogue.baseName(), "");
    EXPECT_EQ(catalogue.system(1), nullptr);
    EXPECT_FALSE(catalogue.change([](CatalogueContent&) {}));
}

TEST_F(CatalogueFiles, NamesMatchInAnyCaseAndLookUpsNeedNoFile) {
    const std::string file = project.file();
    std::filesystem::rename(project.folder() / "office.lin", project.folder() / "OFFICE.LIN");
    Catalogue::close();
    ASSERT_TRUE(Catalogue::open(file));
    // With the folder gone, the answers below can come only from memory.
    std::filesystem::remove_all(project.folder().path());

    EXPECT_EQ(catalogue.product(1, "at1", "atd-r-125").product->shownCode, "ATD-R 125");
    EXPECT_EQ(catalogue.serie(SerieKind::kPipe, "Steel")->name, "Steel pipe");
    EXPECT_EQ(catalogue.serie(SerieKind::kDuct, "STEEL"), nullptr);
    // Classes of layers are the exception: here upper and lower case mean different layers.
    EXPECT_NE(catalogue.layerOfClass('d'), catalogue.layerOfClass('D'));
}

// A product read while reads are forbidden goes to the call log and not to the problem listener.
// Looking up a system does not count as one.
TEST_F(CatalogueFiles, ForbiddenProductReadsAreCountedAndNotTold) {
    CallLog::clear();
    CallLog::enable(true);
    Catalogue::forbidProductReads(true);
    catalogue.system(1);
    EXPECT_EQ(CallLog::count("readForbiddenProduct"), 0);
    catalogue.productWithKey("RVK-15");
    // Both switches act on the whole process and are reset before the last checks. The check in
    // between is an EXPECT, so its failure does not skip the reset.
    Catalogue::forbidProductReads(false);
    CallLog::enable(false);

    EXPECT_EQ(CallLog::count("readForbiddenProduct"), 1);
    EXPECT_EQ(problems, "");
}

}  // namespace
