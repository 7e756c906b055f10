/*
 * Gives a millisecond clock that runs with real time until it is stopped, and then moves only when
 * told to. The time is `added` plus, while running, the real time since `start`.
 */
#include "platform/windows/clock.h"

#include <atomic>
#include <chrono>
#include <thread>

#include "platform/windows/internal/state.h"
#include "platform/windows/ui/window.h"

namespace win {
namespace {

// A steady clock, so changes to the system's time don't disturb timers.
std::uint64_t realMilliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

struct Clock {
    std::atomic<std::uint64_t> start = realMilliseconds();
    std::atomic<std::uint64_t> added = 0;
    std::atomic<bool> isStopped = false;
};

Clock& theClock() {
    return internal::the<Clock>();
}

}  // namespace

void internal::resetClock() {
    theClock().start = realMilliseconds();
    theClock().added = 0;
    theClock().isStopped = false;
}

std::uint64_t tickCount() {
    const Clock& clock = theClock();
    return clock.added + (clock.isStopped ? 0 : realMilliseconds() - clock.start);
}

void sleep(unsigned milliseconds) {
    if (theClock().isStopped) {
        theClock().added += milliseconds;
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }
}

void stopClock() {
    // Must precede the flag: once stopped, `tickCount` leaves out the real time. After 500 ms of
    // running, `added` becomes 500 and the clock stays there.
    theClock().added = tickCount();
    theClock().isStopped = true;
}

void advanceClock(unsigned milliseconds) {
    theClock().added += milliseconds;
    pumpMessages();
}

}  // namespace win
