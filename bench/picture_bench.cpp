#include <malloc.h>

#include <fstream>
#include <random>
#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_builder.h"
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

/// What is shown as bodies.
class Bodies : public ProductFixture {
public:
    double secondsToWritePicture() {
        return bestSeconds(3, [&] { run("SVGOUT C:\\bodies.svg Current"); });
    }

private:
    void TestBody() override {}
};

/// Straight ducts at random under the ceiling of one floor.
class ClashingDucts : public Bodies {
public:
    explicit ClashingDucts(int count) {
        std::mt19937 random(1);
        const auto between = [&](int low, int high) {
            return low + static_cast<double>(random() % (high - low));
        };
        for (int i = 0; i < count; ++i) {
            const AcGePoint3d start(between(0, 50'000), between(0, 30'000), between(2300, 2500));
            const AcGeVector3d& direction =
                i % 2 == 0 ? AcGeVector3d::kXAxis : AcGeVector3d::kYAxis;
            network::run(start, start + direction * between(3000, 15'000));
        }
        run("ZIRNCHVM On D 3D\nVIEW SEiso");
    }
};

/// Equal pipes in a row, seen along the row.
class PipesBehindOneAnother : public Bodies {
public:
    explicit PipesBehindOneAnother(int count) {
        for (int i = 0; i < count; ++i) {
            const AcGePoint3d start(0, i * 100, 700);
            network::run(start, start + AcGeVector3d::kXAxis * 3000, network::steelPipe(50));
        }
        run("ZIRNCHVM On P 3D\nVIEW Front");
    }
};

}  // namespace

BENCH_PROMISE(picture_of_ten_times_the_plan, 12) {
    const double tenth = OpenPlan(kMany / 10).secondsToWritePicture();
    return OpenPlan(kMany).secondsToWritePicture() / tenth;
}

BENCH_PROMISE(picture_memory_against_the_drawing, 1.3) {
    return OpenPlan(kMany).peakMemoryAgainstTheDrawing();
}

/// They have four times the clashes.
BENCH_PROMISE(picture_of_twice_the_clashing_ducts, 10) {
    const double half = ClashingDucts(200).secondsToWritePicture();
    return ClashingDucts(400).secondsToWritePicture() / half;
}

/// Only the nearest is put in order.
BENCH_PROMISE(picture_of_four_times_the_pipes_behind_one_another, 8) {
    const double quarter = PipesBehindOneAnother(64).secondsToWritePicture();
    return PipesBehindOneAnother(256).secondsToWritePicture() / quarter;
}
