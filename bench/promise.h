#pragma once

// A promise about speed or size is one measurement held against a limit. Mostly it is a ratio of
// two times from the same run, so that it means the same on every machine.
//
//     BENCH_PROMISE(move_among_many, 2) {
//         return secondsToMoveOneOf(100'000) / secondsToMoveOneOf(100);
//     }

#include <functional>

/// The time of one call: the best of several, since what disturbs a measurement only adds to it.
/// `prepare` runs before each call and is not counted.
double bestSeconds(int calls, const std::function<void()>& work,
                   const std::function<void()>& prepare = {});

/// For `prepare`, where the work does little more than touch each object. Repeated, a small drawing
/// would be found in the processor's caches and a large one would not, and their ratio would
/// measure the caches.
void emptyCaches();

/// Enters a promise. `measure` answers the figure; it throws when the work itself went wrong.
bool registerPromise(const char* name, double limit, double (*measure)());

#define BENCH_PROMISE(name, limit)                                                       \
    static double measure_##name();                                                      \
    static const bool registered_##name = registerPromise(#name, limit, measure_##name); \
    static double measure_##name()
