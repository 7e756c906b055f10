/*
 * Measures how long it takes to move one line and undo the move among 100,000 lines, divided by
 * the same time among 100. Each measurement starts a host of its own, fills the model space of a
 * new document with parallel lines and sends the commands through the editor. The ratio may be 2
 * at most, so a cost that grows with the number of lines breaks the promise.
 */
#include <stdexcept>

#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/host/host_context.h"

namespace {

/// Answers the line in the middle.
AcDbObjectId drawLines(AcDbDatabase& drawing, int count) {
    const AcDbObjectPointer<AcDbBlockTableRecord> space(drawing.modelSpaceId(), AcDb::kForWrite);
    for (int index = 0; index < count; ++index) {
        const auto line =
            acdbNewObject<AcDbLine>(AcGePoint3d(index, 0, 0), AcGePoint3d(index, 100, 0));
        space->appendAcDbEntity(line.get());
    }
    return space->memberIds().at(count / 2);
}

double secondsToMoveOneOf(int count) {
    constexpr int kRounds = 10;
    constexpr int kMovesInARound = 200;

    const HostContext host;
    const AcDbObjectId line = drawLines(*acDocManager()->newDocument()->database(), count);
    const std::string handle = line.handle().ascii();
    // Opens the line anew at each call, so it reads what the last command has left.
    const auto height = [&] { return AcDbObjectPointer<AcDbLine>(line)->startPoint().y; };

    const auto moveAndUndo = [&] {
        for (int move = 0; move < kMovesInARound; ++move) {
            acedCommand("_MOVE", "_H", handle, "", "0,0", "0,50");
            const double moved = height();
            acedCommand("_U");
            // The line starts at y = 0, so the move has to give 50 and the undo 0 again. A command
            // that did nothing would otherwise pass as a fast one.
            if (moved != 50 || height() != 0) {
                throw std::runtime_error("the line did not move there and back: " +
                                         takePrintedText());
            }
        }
    };
    return bestSeconds(kRounds, moveAndUndo);
}

}  // namespace

BENCH_PROMISE(move_among_many, 2) {
    return secondsToMoveOneOf(100'000) / secondsToMoveOneOf(100);
}
