#pragma once

#include <cstdint>
#include <functional>
#include <mutex>

#include "platform/windows/handles.h"

std::uint32_t GetCurrentProcessId();

namespace win {

/// Needs no setting up, and a thread may enter it again. Hold it with `std::lock_guard`.
using CriticalSection = std::recursive_mutex;

/// Runs `work` on a thread that nobody has to join: `owner`, the module that holds the code, is not
/// unmapped before it has ended. What `work` throws is recorded in the transcript.
/// False when the system has no thread to give.
bool startThread(HMODULE owner, std::function<void()> work);

/// Returns when the module's threads have ended; those of all modules for null.
void waitForThreads(HMODULE owner = nullptr);

}  // namespace win
