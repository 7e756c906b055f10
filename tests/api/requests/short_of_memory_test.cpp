/*
 * Runs requests and the message pump while memory is short, and checks that a single U clears away
 * whatever a failed request has left in the drawing.
 */
#include <new>

#include "platform/host/editor/script.h"
#include "platform/windows/ui/window.h"
#include "tests/api/requests/request_fixture.h"
#include "tests/support/memory/memory_shortage.h"

namespace {

using ShortOfMemory = RequestFixture;

TEST_F(ShortOfMemory, WhatARequestLeavesHalfwayGoesWithU) {
    constexpr int kUntilThePartIsInTheDrawing = 400;
    const std::string request = "ITAV ITAVCreatePart <<END\n" + part({'J'}, "") + "\nEND";
    const auto before = network::filedParts();
    int halfway = 0;
    for (int allocation = 1; allocation < kUntilThePartIsInTheDrawing; ++allocation) {
        try {
            const MemoryShortage shortage(allocation);
            runScriptText(request);
        } catch (const std::bad_alloc&) {
            // The shortage has struck the script itself.
        }
        // One U must restore `before`, which is the starting point of the next round too.
        if (network::filedParts() != before) {
            run("U");
            ++halfway;
        }
        ASSERT_TRUE(network::filedParts() == before) << allocation;
    }
    // If no shortage had struck after a part was filed, the loop would pass without having tried
    // U.
    EXPECT_GT(halfway, 0);
}

TEST_F(ShortOfMemory, AHostForWhichNoMessageWaitsNeedsNone) {
    // The very first allocation is the one at stake, so the pump may not make one while its queue
    // is empty.
    const MemoryShortage shortage(1);
    EXPECT_NO_THROW(win::pumpMessages());
}

}  // namespace
