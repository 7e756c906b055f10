/*
 * Runs MOVE, U and REDO with too little memory and checks that the drawing can still be brought
 * back. An undisturbed run first counts the allocations that a command needs, and each attempt
 * then gets a growing fraction of that count, so that the shortage strikes at different points.
 * The shortage is confined to a scope of its own, which leaves the checks and the restoring U with
 * normal memory.
 */
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/script.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/support/memory/memory_shortage.h"

namespace {

using ShortOfMemory = MoveFixture;

TEST_F(ShortOfMemory, WhatAMoveCannotTakeBackComesBackWithU) {
    constexpr int kTries = 61;
    const std::string move = "MOVE Handle " + Corner().b.handle().ascii() + " \"\" 0,0 0,100";
    const auto before = network::filedParts();
    const std::int64_t atStart = allocations::count();
    run(move);
    const std::int64_t needed = allocations::count() - atStart;
    const auto after = network::filedParts();
    run("U");

    int halfway = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        {
            // Multiplied before it is divided, so that the steps stay fine; the last attempt gets
            // 60/61 of the count.
            const MemoryShortage shortage(needed * attempt / kTries);
            runScriptText(move);
        }
        const std::string told = takePrintedText();
        const auto parts = network::filedParts();
        // Parts that match neither the state before nor the one after mean a move done in part,
        // and the user must have been told.
        if (parts != before && parts != after) {
            EXPECT_THAT(told, HasSubstr("MOVE stopped halfway")) << attempt;
            ++halfway;
        }
        // An attempt that changed nothing must not be followed by U, which would reach back to an
        // earlier command.
        if (parts != before) {
            run("U");
        }
        ASSERT_EQ(network::filedParts(), before) << attempt;
    }
    // Without a single halfway stop the loop would have proved nothing.
    EXPECT_GT(halfway, 0);
}

TEST_F(ShortOfMemory, WhatUOrRedoLeavesHalfwayIsTakenBackByTheNextU) {
    constexpr int kTries = 30;
    const std::string duct = Corner().b.handle().ascii();
    const auto before = network::filedParts();
    run("MOVE Handle " + duct + " \"\" 0,0 0,100");
    const std::int64_t atStart = allocations::count();
    run("U");
    const std::int64_t needed = allocations::count() - atStart;
    run("REDO");

    int halfway = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        for (const char* command : {"U", "REDO"}) {
            {
                const MemoryShortage shortage(needed * attempt / kTries);
                runScriptText(command);
            }
            if (takePrintedText().find("U takes back the rest") != std::string::npos) {
                ++halfway;
                run("U");
                ASSERT_EQ(network::filedParts(), before) << command << attempt;
            }
        }
        // An attempt can end with the move in place; it is taken back here, so that the REDO below
        // always starts from the same state.
        if (network::filedParts() != before) {
            run("U");
        }
        ASSERT_EQ(network::filedParts(), before) << attempt;
        run("REDO");
        ASSERT_THAT(network::workingDrawing(), IsSoundNetwork()) << attempt;
    }
    EXPECT_GT(halfway, 0);
}

}  // namespace
