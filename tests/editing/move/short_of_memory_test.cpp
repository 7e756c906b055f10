#include "platform/host/editor/command_line.h"
#include "platform/host/editor/script.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/support/memory/memory_shortage.h"

namespace {

using ShortOfMemory = MoveFixture;

TEST_F(ShortOfMemory, WhatAMoveCannotTakeBackComesBackWithU) {
    constexpr int kTries = 30;
    const std::string move = "MOVE Handle " + Corner().b.handle().ascii() + " \"\" 0,0 0,100";
    const auto before = network::filedParts();
    const std::int64_t atStart = allocations::count();
    run(move);
    const std::int64_t needed = allocations::count() - atStart;
    run("U");

    int halfway = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        {
            const MemoryShortage shortage(needed * attempt / kTries);
            runScriptText(move);
        }
        halfway += takePrintedText().find("MOVE stopped halfway") != std::string::npos;
        if (network::filedParts() != before) {
            run("U");
        }
        ASSERT_EQ(network::filedParts(), before) << attempt;
    }
    EXPECT_GT(halfway, 0);
}

}  // namespace
