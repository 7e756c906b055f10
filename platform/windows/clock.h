#pragma once

#include <cstdint>

/// The clock of timers and sleepers, in milliseconds since the start or the last `reset`.
namespace win {

std::uint64_t tickCount();

/// From any thread. On a stopped clock it returns at once and moves the clock on instead.
void sleep(unsigned milliseconds);

/// From now on time passes only by `advanceClock` and `sleep`, so that tests neither wait nor race.
void stopClock();

/// Moves the clock on, then delivers the timers that are due.
void advanceClock(unsigned milliseconds);

}  // namespace win
