/*
 * Tests that damaged files and a shortage of memory never leave the host with half a result. One
 * group starts from a good plan, changes bytes or stored structure, writes the result under
 * another name and expects the open to be refused while the current document stays as it was.
 * Another tries every byte of a small container. The last measures how many allocations a command
 * needs and then lets it fail at points spread over that number.
 */
#include <zlib.h>

#include <cstdlib>
#include <functional>

#include "platform/host/database/file/container.h"
#include "platform/windows/files.h"
#include "tests/platform/host/files/files_fixture.h"
#include "tests/support/memory/memory_shortage.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// These follow docs/drawing-file.md, not the host's codec.
constexpr std::size_t kVersionOffset = 8;
// The word here holds the length of the header values, which begin at byte 24, and the class table
// follows directly behind them.
constexpr std::size_t kHeaderSizeOffset = 20;
constexpr std::size_t kIndexEntrySize = 16;

std::uint32_t wordAt(const std::string& file, std::size_t offset) {
    return ByteReader(bytesOf(file).subspan(offset)).get<std::uint32_t>();
}

void putWord(std::string& file, std::size_t offset, std::uint32_t value) {
    std::memcpy(&file[offset], &value, sizeof value);
}

// With 100 bytes of header values the class count lies at 20 + 4 + 100 = 124.
std::size_t classCountOffset(const std::string& file) {
    return kHeaderSizeOffset + 4 + wordAt(file, kHeaderSizeOffset);
}

// Walks over the class table, since its entries vary in length. Each has three texts with a length
// word in front and one byte at the end: texts of 4, 3 and 5 characters take 8 + 7 + 9 + 1 = 25
// bytes. With one such class and the class count at 124, the index count lies at 153.
std::size_t indexCountOffset(const std::string& file) {
    std::size_t offset = classCountOffset(file) + 4;
    for (std::uint32_t left = wordAt(file, classCountOffset(file)); left > 0; --left, ++offset) {
        for (int text = 0; text < 3; ++text) {
            offset += 4 + wordAt(file, offset);
        }
    }
    return offset;
}

/// Changes a word in front of the records and makes the checksum right again.
void forgeWord(std::string& file, std::size_t offset, std::uint32_t value) {
    // Both sizes must be found before the word is changed. A forged count or length would
    // otherwise send the walk over the class table outside the file.
    const std::size_t count = indexCountOffset(file);
    const std::size_t frontSize = count + 4 + wordAt(file, count) * kIndexEntrySize;
    putWord(file, offset, value);
    // The checksum is the last word of the file and covers everything from the first byte to the
    // end of the index. An index count at 153 with two entries gives 153 + 4 + 32 = 189 bytes.
    putWord(file, file.size() - 4, crc32_z(0, bytesOf(file).data(), frontSize));
}

class DamagedFiles : public FilesFixture {
protected:
    DamagedFiles() {
        for (int count = 0; count < 500; ++count) {
            // Keeps the id of the last node, "node 499", which the tests damage in the file and
            // look up in the open drawing.
            node = addNode({.text = "node " + std::to_string(count)});
        }
        save(kPlan);
    }

    /// Expects that the file C:\other.dwg is refused for that reason, and harms nothing.
    void expectRefusal(Acad::ErrorStatus status, const std::string& reason) {
        SCOPED_TRACE(reason);
        const std::string before = bytesOfFile(kOther);
        AcApDocument* const open = curDoc();
        reports().clear();
        // Throws away the largest allocation so far, so that the next call reports only what the
        // open itself asked for.
        allocations::takeLargest();

        EXPECT_EQ(acDocManager()->openDocument(kOther), status);

        // No single allocation may exceed the size of the file. A reader that reserved room for a
        // forged count before checking it would fail here.
        EXPECT_LE(allocations::takeLargest(), before.size());
        EXPECT_THAT(reports(), ElementsAre(AllOf(HasSubstr("C:\\other.dwg"), HasSubstr(reason))));
        EXPECT_THAT(acDocManager()->documents(), ElementsAre(open));
        // The attempt may make another database current while it reads, so the old one has to be
        // current again afterwards.
        EXPECT_EQ(acdbWorkingDatabase(), open->database());
        EXPECT_EQ(fieldsOf(node).text, "node 499");
        EXPECT_EQ(bytesOfFile(kOther), before);
    }

    AcDbObjectId node;
};

TEST_F(DamagedFiles, WrongBytesAreRefusedWithTheReason) {
    // The largest signed 32-bit value, far beyond what any count or offset in these files can be.
    constexpr std::uint32_t kHuge = 0x7FFFFFFF;
    struct Case {
        std::function<void(std::string&)> damage;
        std::string reason;
        Acad::ErrorStatus status = Acad::eDamagedData;
    };
    // Cases that change bytes directly leave the checksums wrong, while those that use forgeWord
    // get past the checksum and reach the check behind it. Flipping one bit turns the "n" of "node
    // 499" into "o", which only the checksum of that object can show.
    const Case cases[] = {
        {[](auto& file) { file.resize(file.size() / 2); }, "cut short"},
        {[](auto& file) { file += "more"; }, "behind its end"},
        {[](auto& file) { file[file.find("node 499")] ^= 1; },
         "object " + node.handle().ascii() + " has a wrong checksum"},
        {[](auto& file) { file[kHeaderSizeOffset + 5] ^= 1; }, "header has a wrong checksum"},
        {[](auto& file) { forgeWord(file, indexCountOffset(file), kHuge); },
         "handle index is longer"},
        {[](auto& file) { forgeWord(file, classCountOffset(file), kHuge); },
         "class table is longer"},
        {[](auto& file) { forgeWord(file, kHeaderSizeOffset, kHuge); }, "header values"},
        {[](auto& file) {
             // Skips the index count and the whole first entry and goes 8 bytes into the second,
             // where the forged value sends the record outside the file.
             forgeWord(file, indexCountOffset(file) + 4 + kIndexEntrySize + 8, kHuge);
         },
         "outside the file"},
        {[](auto& file) { file.replace(0, 6, "AC1021"); }, "real DWG", Acad::eNotADrawing},
        {[](auto& file) { file.replace(0, 5, "Hello"); }, "not a drawing", Acad::eNotADrawing},
        {[](auto& file) { forgeWord(file, kVersionOffset, 2); }, "newer host", Acad::eNotADrawing},
    };
    for (const Case& each : cases) {
        // Each case starts from a fresh copy of the good plan, so damage does not add up.
        std::string file = bytesOfFile(kPlan);
        each.damage(file);
        win::writeFile(kOther, file);
        expectRefusal(each.status, each.reason);
    }
}

TEST_F(DamagedFiles, WrongStructureIsRefusedThoughAllChecksumsAreRight) {
    const AcDbHandle last = node.handle();
    const AcDbHandle model = drawing().modelSpaceId().handle();
    const AcDbHandle layer = drawing().layerZero().handle();
    // Each case breaks one relation between objects: a handle used twice, a node that owns itself,
    // or a next handle that is already taken. Two of them give the same reason, because the model
    // space block still lists a node that now belongs elsewhere or is no longer an entity.
    const std::pair<std::function<void(StoredDrawing&)>, std::string> cases[] = {
        {[&](auto& file) { file.objects.push_back(file[last]); }, "is there twice"},
        {[&](auto& file) { file[last].owner = last; }, "has no owner"},
        {[&](auto& file) { file.nextHandle = last; }, "has a wrong handle"},
        {[&](auto& file) { file[last].references.back().offset = 1 << 20; }, "list of references"},
        {[&](auto& file) { file[last].extendedData = "?"; }, "damaged extended data"},
        {[&](auto& file) { file[last].owner = layer; }, "lists what it does not own"},
        {[&](auto& file) { file[last].storedClass.isEntity = false; },
         "lists what it does not own"},
        {[&](auto& file) { file[layer].storedClass.name = "Unknown"; }, "tables is missing"},
        {[&](auto& file) { file.headerValues.resize(20); }, "header values cannot be read"},
        {[&](auto& file) {
             // The references go first, because some could point beyond the 100 bytes that remain
             // and the file would be refused for its list of references instead.
             file[model].references.clear();
             file[model].fields.resize(100);
         },
         "(AcDbBlockTableRecord) cannot be read"},
    };
    for (const auto& [damage, reason] : cases) {
        StoredDrawing file(kPlan);
        damage(file);
        file.writeTo(kOther);
        expectRefusal(Acad::eDamagedData, reason);
    }
}

class Container : public FilesFixture {};

TEST_F(Container, NoByteCanChangeOrGoUnnoticed) {
    // One node keeps the file small, which matters because the loop opens it twice for every byte.
    addNode({});
    save(kPlan);
    std::string file = bytesOfFile(kPlan);
    for (std::size_t offset = 0; offset < file.size(); ++offset) {
        file[offset] ^= 1;
        // An error status is nonzero, so true means that the change was noticed.
        EXPECT_TRUE(ContainerReader().open(bytesOf(file))) << "changed at " << offset;
        // Flipping the same bit again restores the byte, so the cut below is the only damage. At
        // offset 0 it leaves an empty file.
        file[offset] ^= 1;
        EXPECT_TRUE(ContainerReader().open(bytesOf(file.substr(0, offset)))) << "cut at " << offset;
    }
}

}  // namespace

namespace {

class ShortOfMemory : public FilesFixture {
protected:
    static constexpr std::size_t kLines = 200;
    static constexpr int kTries = 20;

    ShortOfMemory() {
        for (std::size_t line = 0; line < kLines; ++line) {
            appendNew<AcDbLine>(AcGePoint3d(0, line, 0), AcGePoint3d(1, line, 0));
        }
        // Closing the drawing leaves no document open, so tests begin with an OPEN of their own.
        run("SAVEAS C:\\plan.dwg\nCLOSE");
    }

    // The script really runs, so callers must undo its effect before they try it again.
    std::int64_t allocationsOf(const std::string& script) {
        const std::int64_t before = allocations::count();
        run(script);
        return allocations::count() - before;
    }

    // The shortage ends when this returns, so the checks and the clean-up that follow have memory
    // again.
    bool failsAt(std::int64_t allocation, const std::string& script) {
        const MemoryShortage shortage(allocation);
        return fails(script);
    }
};

TEST_F(ShortOfMemory, AnOpenThatFailsLeavesNoDocument) {
    const std::string open = "OPEN C:\\plan.dwg";
    const std::int64_t needed = allocationsOf(open);
    run("CLOSE");

    int failures = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        // Spreads 19 attempts evenly over the command. If it needs 4000 allocations, the shortage
        // is set to 200, 400 and so on up to 3800.
        if (failsAt(needed * attempt / kTries, open)) {
            ++failures;
        } else {
            // An open may succeed in spite of the shortage, but then the drawing must have all its
            // lines.
            EXPECT_EQ(modelOf(drawing()).size(), kLines) << attempt;
            run("CLOSE");
        }
        ASSERT_EQ(curDoc(), nullptr) << attempt;
    }
    // Without a single failure the loop would have shown nothing about failed opens.
    EXPECT_GT(failures, 0);
}

TEST_F(ShortOfMemory, AnEditThatEndsHalfwaySaysSo) {
    const std::string erase = "ERASE ALL \"\"";
    run("OPEN C:\\plan.dwg");
    const std::int64_t needed = allocationsOf(erase);
    // Brings the lines back, so that the first attempt starts from the same drawing as the
    // measured run.
    run("U");

    int halfway = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        // The result is not used, because the number of lines left tells whether the command
        // stopped before, during or after its work.
        failsAt(needed * attempt / kTries, erase);
        const std::size_t left = modelOf(drawing()).size();
        // Read before U runs, which could print text of its own.
        const std::string told = printed();
        if (left > 0 && left < kLines) {
            ++halfway;
            EXPECT_THAT(told, HasSubstr("ERASE stopped halfway")) << attempt;
        }
        // With all 200 lines still there no erase needs to be undone, so nothing is run. The next
        // attempt relies on a full drawing, which is why the check after this stops the test.
        run(left < kLines ? "U" : "");
        ASSERT_EQ(modelOf(drawing()).size(), kLines) << attempt;
    }
    EXPECT_GT(halfway, 0);
}

}  // namespace
