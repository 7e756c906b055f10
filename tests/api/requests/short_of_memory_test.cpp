#include <new>

#include "platform/host/editor/script.h"
#include "tests/api/requests/request_fixture.h"
#include "tests/support/memory/memory_shortage.h"

namespace {

using ShortOfMemory = RequestFixture;

TEST_F(ShortOfMemory, WhatARequestLeavesHalfwayGoesWithU) {
    constexpr int kTries = 30;
    const Handle main = straightDuct(high(0, 0), high(4000, 0));
    const Xml branch = duct(spiro(125), on(main, high(2000, 0)), at(high(2000, 3000)));
    const std::string request = "ITAV ITAVCreatePart <<END\n" + branch + "\nEND";
    const auto before = network::filedParts();
    const std::int64_t atStart = allocations::count();
    run(request);
    const std::int64_t needed = allocations::count() - atStart;
    run("U");

    int halfway = 0;
    for (int attempt = 1; attempt < kTries; ++attempt) {
        try {
            const MemoryShortage shortage(needed * attempt / kTries);
            runScriptText(request);
        } catch (const std::bad_alloc&) {
            // The shortage has struck the script itself.
        }
        if (network::filedParts() != before) {
            run("U");
            ++halfway;
        }
        ASSERT_TRUE(network::filedParts() == before) << attempt;
    }
    EXPECT_GT(halfway, 0);
}

}  // namespace
