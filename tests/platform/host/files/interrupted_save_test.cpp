/*
 * Ends or disturbs a save at chosen moments and checks what is left on disk. The file defines
 * write, fsync and rename itself, and the variables in front of them say when the process is to
 * die or what is to happen during the sync. The fixture saves a drawing with one node and adds a
 * second, so the old and the new state can be told apart. Deaths take place in the child process
 * of a death test, so the variables set there stay unchanged in the parent.
 */
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <functional>
#include <optional>
#include <utility>

#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::Contains;
using testing::HasSubstr;

namespace {

// Where the process is to die. The calls below stand in front of the C library's.
std::optional<std::size_t> bytesUntilDeath;
bool diesAtSync = false;
bool diesAtRename = false;
/// While the first file is being written.
std::function<void()> duringSync;

void dieIf(bool condition) {
    if (condition) {
        // SIGKILL cannot be caught, so no handler or destructor gets to tidy up.
        raise(SIGKILL);
    }
}

}  // namespace

// Cuts the write short at the remaining budget and kills on the next call. With 100 bytes left, a
// write of 4096 stores 100 and returns 100; the caller comes back for the rest and dies. Without a
// budget it passes everything on.
extern "C" ssize_t write(int file, const void* bytes, std::size_t count) {
    if (bytesUntilDeath) {
        dieIf(*bytesUntilDeath == 0);
        count = std::min(count, *bytesUntilDeath);
        *bytesUntilDeath -= count;
    }
    // The raw system call is needed because calling write() here would enter this function again.
    return syscall(SYS_write, file, bytes, count);
}

extern "C" int fsync(int file) {
    dieIf(diesAtSync);
    // The callback is taken out before it runs, so a sync that it causes itself, or a later one,
    // does not start it again.
    if (const auto meanwhile = std::exchange(duringSync, nullptr)) {
        meanwhile();
    }
    return static_cast<int>(syscall(SYS_fsync, file));
}

extern "C" int rename(const char* from, const char* to) noexcept {
    dieIf(diesAtRename);
    return renameat(AT_FDCWD, from, AT_FDCWD, to);
}

namespace {

constexpr std::string_view kLeftOver = "C:\\plan.dwg.saving";

/// The drawing has one node more than its file.
class InterruptedSave : public FilesFixture {
protected:
    InterruptedSave() {
        addNode({});
        save(kPlan);
        oldBytes = bytesOfFile(kPlan);
        addNode({});
    }

    void expectOldFileOpens() {
        EXPECT_EQ(bytesOfFile(kPlan), oldBytes);
        AcDbDatabase side(false, true);
        ASSERT_EQ(side.readDwgFile(kPlan, AcDb::kDenyNone), Acad::eOk);
        EXPECT_EQ(modelOf(side).size(), 1u);
        // The killed save left this file behind; after the drawing has been read it must be gone.
        EXPECT_FALSE(win::fileExists(kLeftOver));
    }

    void saveAndDieAt(int point) {
        constexpr int kPointsWhileWriting = 8;
        if (point < kPointsWhileWriting) {
            // Points 0 to 7 spread the death evenly over the old size: with 7000 bytes, point 3
            // allows 3000 and point 7 allows 7000. Point 8 dies at the sync and point 9 at the
            // rename.
            bytesUntilDeath = oldBytes.size() * point / (kPointsWhileWriting - 1);
        }
        diesAtSync = point == kPointsWhileWriting;
        diesAtRename = point > kPointsWhileWriting;
        save(kPlan);
    }

    std::string oldBytes;
};

TEST_F(InterruptedSave, AKilledProcessLeavesTheOldFileWhole) {
    for (int point = 0; point < 10; ++point) {
        SCOPED_TRACE(point);
        EXPECT_EXIT(saveAndDieAt(point), testing::KilledBySignal(SIGKILL), "");
        EXPECT_TRUE(win::fileExists(kLeftOver));
        expectOldFileOpens();
    }
}

TEST_F(InterruptedSave, TheNextSaveIsNotHinderedByWhatWasLeft) {
    writeWholeFile(driveC() / "plan.dwg.saving", std::string(100'000, 'x'));

    save(kPlan);

    EXPECT_EQ(StoredDrawing(kPlan).objectsOfClass("TstNode").size(), 2u);
    EXPECT_FALSE(win::fileExists(kLeftOver));
}

TEST_F(InterruptedSave, WhatAColleagueSavesAtTheSameMomentIsSpared) {
    // Runs when the new data is written but not yet renamed, so the foreign file appears in the
    // middle of the save.
    duringSync = [] { writeWholeFile(win::nativePath(kPlan).value(), "theirs"); };

    EXPECT_TRUE(fails("QSAVE"));

    EXPECT_THAT(reports(), Contains(HasSubstr("somebody else has changed it meanwhile")));
    EXPECT_EQ(bytesOfFile(kPlan), "theirs");
    EXPECT_FALSE(win::fileExists(kLeftOver));
}

TEST_F(InterruptedSave, AWriteThatFailsHalfWayIsReported) {
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Lowering the soft limit alone keeps the hard one, so the usual value can be restored. A
    // write beyond the limit fails with "File too large", provided that SIGXFSZ does not end the
    // process first.
    const rlimit tight{oldBytes.size() / 2, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tight);
    const bool failed = fails("QSAVE");
    // The limit holds for whatever file the process writes, so it is lifted before the checks.
    setrlimit(RLIMIT_FSIZE, &usual);

    EXPECT_TRUE(failed);
    EXPECT_THAT(reports(), Contains("Cannot save C:\\plan.dwg: File too large."));
    EXPECT_TRUE(drawing().isModified());
    EXPECT_FALSE(win::fileExists(kLeftOver));
    expectOldFileOpens();
}

}  // namespace
