/*
 * Runs the promises and turns their results into an exit status. Static initialisers call
 * registerPromise before main starts, and it wraps each measure function in a Google Benchmark
 * case. The figure and its limit reach the reporter as counters, an exception as the error of the
 * run. The reporter prints the results and keeps the worst outcome for main to return.
 */
#include "bench/promise.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <limits>
#include <string>
#include <vector>

namespace {

constexpr const char* kFigure = "figure";
constexpr const char* kLimit = "limit";

/// What the process answers; bench/run measures again what has missed its limit.
enum class Outcome { kKept = 0, kMissed = 1, kFailed = 2 };

/// Prints one line a promise.
class PromiseReporter : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            // Relies on the order of the enumerators: a failure outranks a missed limit, and that
            // outranks a kept one.
            worst_ = std::max(worst_, report(run));
            std::fflush(stdout);
        }
    }

    /// Of all promises.
    Outcome worst() const { return worst_; }

private:
    static Outcome report(const Run& run) {
        const char* name = run.run_name.function_name.c_str();
        // Has to come before the counters are read: a measurement that threw has set no figure,
        // and at() would throw.
        if (run.error_occurred) {
            std::printf("%-45s %s  FAILED\n", name, run.error_message.c_str());
            return Outcome::kFailed;
        }
        const double figure = run.counters.at(kFigure);
        const double limit = run.counters.at(kLimit);
        // A figure equal to its limit is kept. One that is not a number compares false and so
        // counts as missed.
        const bool kept = figure <= limit;
        std::printf("%-45s %8.2f  limit %-4g %s\n", name, figure, limit, kept ? "ok" : "MISSED");
        return kept ? Outcome::kKept : Outcome::kMissed;
    }

    Outcome worst_ = Outcome::kKept;
};

}  // namespace

double bestSeconds(int calls, const std::function<void()>& work,
                   const std::function<void()>& prepare) {
    using Clock = std::chrono::steady_clock;
    // Any measured time is smaller. With no calls at all, infinity is the answer.
    double best = std::numeric_limits<double>::infinity();
    for (int call = 0; call < calls; ++call) {
        if (prepare) {
            prepare();
        }
        const Clock::time_point start = Clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
    }
    return best;
}

void emptyCaches() {
    constexpr std::size_t kBytes = 256 << 20;
    std::vector<std::uint8_t> other(kBytes);
    for (std::uint8_t& byte : other) {
        ++byte;
    }
    benchmark::DoNotOptimize(other.data());
}

bool registerPromise(const char* name, double limit, double (*measure)()) {
    const auto run = [=](benchmark::State& state) {
        state.counters[kLimit] = limit;
        while (state.KeepRunning()) {
            try {
                state.counters[kFigure] = measure();
            } catch (const std::exception& error) {
                state.SkipWithError(error.what());
            }
        }
    };
    // One iteration is enough, since the measure functions repeat their work themselves.
    benchmark::RegisterBenchmark(name, run)->Iterations(1);
    return true;
}

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    PromiseReporter reporter;
    // Google Benchmark has taken its own flags out of argv by now. The case name goes on after a
    // slash with its iterations, so the slash keeps move_among_many from matching longer names.
    const std::string filter = argc > 1 ? "^" + std::string(argv[1]) + "/" : ".";
    const size_t cases = benchmark::RunSpecifiedBenchmarks(&reporter, filter);
    // A filter that matches nothing counts as a failure, so a mistyped name does not look like a
    // kept promise.
    return static_cast<int>(cases > 0 ? reporter.worst() : Outcome::kFailed);
}
