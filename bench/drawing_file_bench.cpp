/*
 * Measures what it costs to open and save a drawing file: against the bare work of the entities'
 * filers and of moving the same bytes, against a file a tenth as large, and in heap memory for
 * each line. SavedDrawing builds a drawing and saves it once, after which save() writes it again
 * and open() reads the file into a second database. Where bestSeconds gets a third argument, that
 * step clears up before a call and is not timed.
 */
#include <malloc.h>

#include <fstream>
#include <memory>
#include <stdexcept>
#include <vector>

#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/memory_filer.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/host_context.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "tests/modules/host_test/host_test.h"
#include "tests/support/folders.h"

namespace {

constexpr int kEntities = 100'000;
constexpr int kManyLines = 1'000'000;
constexpr int kCalls = 7;

// Throws instead of asserting, so the call in its argument is made and checked in release builds
// too.
void require(bool succeeded) {
    if (!succeeded) {
        throw std::runtime_error("The host has refused");
    }
}

enum class Content { kLines, kLinesAndNodes };

/// A host with one drawing and its file.
class SavedDrawing {
public:
    SavedDrawing(int count, Content content) {
        require(acrxDynamicLinker()->loadModule(kHostTestModule));
        drawing.setSaveproxygraphics(false);
        const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(),
                                                            AcDb::kForWrite);
        for (int index = 0; index < count; ++index) {
            // Rows of 1,000: index 2345 lies at (345, 2).
            const AcGePoint3d at(index % 1000, index / 1000, 0);
            AcDbObjectPointer<AcDbEntity> entity;
            // Nodes take the odd places, each with a reference to the entity before it. Index 0 is
            // a line, so entities.back() exists when the first node is made.
            if (content == Content::kLinesAndNodes && index % 2 == 1) {
                entity.acquire(new TstNode(
                    {at, 0.5, "Supply air", {entities.back()->objectId()}, drawing.layerZero()}));
            } else {
                entity.acquire(new AcDbLine(at, at + AcGeVector3d::kXAxis));
            }
            require(space->appendAcDbEntity(entity.get()) == Acad::eOk);
            // The drawing owns the entity from here on; the pointer stays good as long as the
            // drawing does.
            entities.push_back(entity.get());
        }
        save();
    }

    void save() { require(drawing.saveAs(path) == Acad::eOk); }

    std::unique_ptr<AcDbDatabase> open() const {
        // The false leaves out the default content, as readDwgFile needs a database without it.
        auto copy = std::make_unique<AcDbDatabase>(false, true);
        require(copy->readDwgFile(path) == Acad::eOk);
        return copy;
    }

    void runWriters(AcDbDwgFiler& filer) const {
        for (const AcDbEntity* entity : entities) {
            const HostAccess access(*entity);
            require(entity->dwgOutFields(filer) == Acad::eOk);
        }
    }

    // The order of these members matters: the host is made before the drawing and outlives it, and
    // path is built from folder.
    const HostContext host;
    const TemporaryFolder folder;
    const std::string path = win::windowsPath((folder / "plan.dwg").native());
    AcDbDatabase drawing;
    std::vector<const AcDbEntity*> entities;
};

/// Closing the drawing of the call before is not counted. Both halves start from memory that the
/// process has yet to get, as after its start: whether a save finds again what the open has given
/// back is the allocator's luck, and not the same for both sizes.
double secondsToOpenAndSave(int lines) {
    const SavedDrawing saved(lines, Content::kLines);
    std::unique_ptr<AcDbDatabase> opened;
    const double opening = bestSeconds(
        kCalls, [&] { opened = saved.open(); },
        [&] {
            // The database goes first, so that the trim can hand its memory back to the system.
            opened.reset();
            malloc_trim(0);
        });
    const double saving = bestSeconds(
        kCalls, [&] { require(opened->saveAs(saved.path) == Acad::eOk); }, [] { malloc_trim(0); });
    return opening + saving;
}

double bytesOnTheHeap() {
    const struct mallinfo2 heap = mallinfo2();
    // Large blocks that malloc maps on their own are counted in hblkhd and not in uordblks, so the
    // sum needs both.
    return static_cast<double>(heap.uordblks + heap.hblkhd);
}

}  // namespace

BENCH_PROMISE(save_against_filers, 3) {
    SavedDrawing saved(kEntities, Content::kLinesAndNodes);
    // The bare write moves as many bytes as a real save, to a file of its own beside the drawing.
    const std::string asManyBytes = win::readFile(saved.path).value();
    const double bare = bestSeconds(kCalls, [&] {
        AcDbMemoryFiler filer(AcDb::kFileFiler);
        saved.runWriters(filer);
        require(win::writeFile(saved.path + ".bare", asManyBytes));
    });
    return bestSeconds(kCalls, [&] { saved.save(); }) / bare;
}

BENCH_PROMISE(open_against_filers, 3) {
    const SavedDrawing saved(kEntities, Content::kLinesAndNodes);
    AcDbMemoryFiler filer(AcDb::kFileFiler);
    saved.runWriters(filer);

    std::vector<std::unique_ptr<AcRxObject>> made;
    const auto readBare = [&] {
        const std::size_t size = win::fileSize(saved.path).value();
        // The buffer is not zeroed first, which would add work that is no part of reading.
        const auto bytes = std::make_unique_for_overwrite<char[]>(size);
        require(std::ifstream(saved.folder / "plan.dwg").read(bytes.get(), size).good());
        // The filer was filled once, before the clock; each call reads it again from the start.
        filer.rewind();
        for (const AcDbEntity* entity : saved.entities) {
            // The filer holds one entity after another, so they must be read in the order of
            // runWriters, each by an object of the class that wrote it.
            AcRxObject& object = *made.emplace_back(entity->isA()->create());
            require(static_cast<AcDbObject&>(object).dwgInFields(filer) == Acad::eOk);
        }
    };
    const double bare = bestSeconds(kCalls, readBare, [&] { made.clear(); });
    // Frees the objects of the last call before the database is measured.
    made.clear();

    std::unique_ptr<AcDbDatabase> opened;
    return bestSeconds(
               kCalls, [&] { opened = saved.open(); }, [&] { opened.reset(); }) /
           bare;
}

BENCH_PROMISE(open_and_save_ten_times_as_many, 12) {
    return secondsToOpenAndSave(kManyLines) / secondsToOpenAndSave(kManyLines / 10);
}

// The limit is in bytes, not a ratio.
BENCH_PROMISE(bytes_for_a_line, 400) {
    const SavedDrawing saved(kManyLines, Content::kLines);
    // Taken when the first drawing is already in memory, so its lines do not count. The opened one
    // must still be alive at the second reading.
    const double before = bytesOnTheHeap();
    const std::unique_ptr<AcDbDatabase> opened = saved.open();
    return (bytesOnTheHeap() - before) / kManyLines;
}
