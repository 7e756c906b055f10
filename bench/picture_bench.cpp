#include <malloc.h>

#include <fstream>
#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A line of the process's status: "VmRSS:" is the memory that it has, "VmHWM:" the most it had.
double kilobytesOf(std::string_view name) {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;) {
        if (double kilobytes = 0; word == name && status >> kilobytes) {
            return kilobytes;
        }
    }
    throw std::runtime_error("the process does not tell its memory");
}

void forgetPeakMemory() {
    constexpr char kResetPeak[] = "5";
    if (!(std::ofstream("/proc/self/clear_refs") << kResetPeak << std::flush)) {
        throw std::runtime_error("the peak of memory cannot be reset");
    }
}

/// A drawing of about that many parts, as it is after OPEN.
class OpenPlan : public ProductFixture {
public:
    explicit OpenPlan(int parts) {
        zigzag(parts);
        run("QSAVE CLOSE OPEN " + std::string(kDrawing));
    }

    double secondsToWritePicture() {
        return bestSeconds(3, [&] { writePicture(); });
    }

    double peakMemoryAgainstTheDrawing() {
        malloc_trim(0);
        const double whileOpen = kilobytesOf("VmRSS:");
        forgetPeakMemory();
        writePicture();
        return kilobytesOf("VmHWM:") / whileOpen;
    }

private:
    void TestBody() override {}
    void writePicture() { run("SVGOUT C:\\plan.svg Plan"); }
};

}  // namespace

BENCH_PROMISE(picture_of_ten_times_the_plan, 12) {
    const double tenth = OpenPlan(kMany / 10).secondsToWritePicture();
    return OpenPlan(kMany).secondsToWritePicture() / tenth;
}

BENCH_PROMISE(picture_memory_against_the_drawing, 1.3) {
    return OpenPlan(kMany).peakMemoryAgainstTheDrawing();
}
