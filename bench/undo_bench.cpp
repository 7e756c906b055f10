/*
 * Measures how much memory the undo history takes for a small edit of a large object. A text of a
 * million characters gets 50 edits of its first character, each in an undo record of its own, and
 * the growth of the heap is divided by the edits and by the length. Keeping a full copy for each
 * edit would give about 1.
 */
#include <malloc.h>

#include <string>

#include "bench/promise.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/text.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/host_context.h"

namespace {

/// With what lies in mappings of its own.
std::size_t bytesInUse() {
    const struct mallinfo2 memory = mallinfo2();
    return memory.uordblks + memory.hblkhd;
}

}  // namespace

/// As a share of the object's size.
BENCH_PROMISE(undo_memory_of_an_edit_of_a_long_object, 0.6) {
    constexpr int kEdits = 50;
    const HostContext host;
    AcDbDatabase drawing;
    const auto text = acdbNewObject<AcDbText>();
    AcDbObjectPointer<AcDbBlockTableRecord>(drawing.modelSpaceId(), AcDb::kForWrite)
        ->appendAcDbEntity(text.get());
    std::string words;
    for (int number = 0; words.size() < 1'000'000; ++number) {
        words += std::to_string(number) + ' ';
    }
    text->setTextString(words);
    UndoHistory& history = drawing.undoHistory();
    // Switched on after the long text is set, so that filling it isn't recorded.
    history.setEnabled(true);

    const std::size_t before = bytesInUse();
    for (int edit = 0; edit < kEdits; ++edit) {
        history.beginRecord();
        text->upgradeOpen();
        // Replaces one character by one, so the length stays fixed; the letters run from a to z
        // and start over, so each edit is a real change.
        text->setTextString(words.replace(0, 1, 1, static_cast<char>('a' + edit % 26)));
        text->downgradeOpen();
        history.endRecord();
    }
    return static_cast<double>(bytesInUse() - before) / kEdits / static_cast<double>(words.size());
}
