/*
 * Measures how saving and reopening a drawing grows with its parts: 100,000 of them may take 12
 * times as long as 10,000. The drawing is filled once for each measurement. A timed call then
 * saves it to a temporary folder and reads the file into a fresh database.
 */
#include <malloc.h>

#include <memory>
#include <stdexcept>

#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/host_context.h"
#include "platform/windows/paths.h"
#include "tests/support/folders.h"
#include "tests/support/product/test_part.h"

namespace {

constexpr int kCalls = 5;
constexpr int kVariablesOfEachKind = 10;
constexpr int kFirstNumberId = 3500;
constexpr int kFirstTextId = 6500;

// Turns a failed status into an exception, so that the promise is reported as failed and no time
// is taken from broken work.
void require(Acad::ErrorStatus status) {
    if (status != Acad::eOk) {
        throw std::runtime_error(acadErrorStatusText(status));
    }
}

void fillWithParts(AcDbDatabase& drawing, int count) {
    const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(), AcDb::kForWrite);
    for (int index = 0; index < count; ++index) {
        // Places the parts in rows of 1000, one unit apart: index 2345 lands at x = 345, y = 2.
        const auto part = acdbNewObject<TestPart>(PartType::kFlowDamper,
                                                  AcGePoint3d(index % 1000, index / 1000, 0));
        for (int variable = 0; variable < kVariablesOfEachKind; ++variable) {
            part->store.setInt32(kFirstNumberId + variable, index);
            part->store.setString(kFirstTextId + variable, u"Supply air");
        }
        require(space->appendAcDbEntity(part.get()));
    }
}

double secondsToSaveAndOpen(int parts) {
    // Declared first and so destroyed last, after both databases.
    const HostContext host;
    TestPart::registerClass();
    const TemporaryFolder folder;
    const std::string path = win::windowsPath((folder / "plan.dwg").native());
    AcDbDatabase drawing;
    drawing.setSaveproxygraphics(false);
    fillWithParts(drawing, parts);

    std::unique_ptr<AcDbDatabase> opened;
    const auto saveAndOpen = [&] {
        require(drawing.saveAs(path));
        opened = std::make_unique<AcDbDatabase>(false, true);
        require(opened->readDwgFile(path));
    };
    return bestSeconds(kCalls, saveAndOpen, [&] {
        // Drops the database read by the previous call before the clock starts, so that its
        // destruction is not timed.
        opened.reset();
        malloc_trim(0);
    });
}

}  // namespace

BENCH_PROMISE(save_and_open_ten_times_as_many_parts, 12) {
    return secondsToSaveAndOpen(100'000) / secondsToSaveAndOpen(10'000);
}
