/*
 * Times the ZIRNHID command on two kinds of floor: many crossings spread over a grid, and many
 * pipes over a single duct. A fresh FloorToHide is empty; one of the two filling methods draws the
 * ducts and notes a covered one, and secondsToHideAll then hides and looks for its model in the
 * project's store. The order matters, because without filling there is no covered duct to look
 * for.
 */
#include <cmath>
#include <stdexcept>

#include "bench/promise.h"
#include "gs/hide/hide_model_store.h"
#include "project/viewports/viewport_options.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

class FloorToHide : public ProductFixture {
public:
    /// About that many ducts, in pairs that cross, on a square grid.
    void addCrossings(int ducts) {
        constexpr double kPitch = 2000;
        // 5,000 ducts are 2,500 pairs and a side of 50. 50,000 give a side of 158, which makes
        // 24,964 pairs or 49,928 ducts.
        const int side = static_cast<int>(std::lround(std::sqrt(ducts / 2.0)));
        for (int cell = 0; cell < side * side; ++cell) {
            const double x = cell % side * kPitch;
            const double y = cell / side * kPitch;
            // One pitch long, so its end lies where the duct of the next cell begins. The crossing
            // duct runs 500 higher.
            covered_ = network::run({x - kPitch / 2, y, 2000}, {x + kPitch / 2, y, 2000});
            network::run({x, y - kPitch / 2, 2500}, {x, y + kPitch / 2, 2500},
                         network::rectangular(400, 200));
        }
    }

    void addDuctUnderPipes(int pipes) {
        constexpr double kPitch = 200;
        // One pitch longer than the row of pipes, so that the first and the last pipe also lie one
        // pitch inside its ends.
        covered_ = network::run({0, 0, 2000}, {(pipes + 1) * kPitch, 0, 2000});
        for (int pipe = 1; pipe <= pipes; ++pipe) {
            network::run({pipe * kPitch, -500, 2500}, {pipe * kPitch, 500, 2500},
                         network::steelPipe(25));
        }
    }

    double secondsToHideAll() const {
        const double seconds = bestSeconds(3, [] { run("ZIRNHID A"); });
        const int viewport = getCurrentViewportRecord(false, false);
        // Looked up after the timing: a command that did nothing would be fast, but would leave no
        // model for the covered duct.
        if (!project().hideModelStore().findModel(openForRead(covered_).get(), viewport, {}, {})) {
            throw std::runtime_error("nothing was hidden");
        }
        return seconds;
    }

private:
    void TestBody() override {}

    AcDbObjectId covered_;
};

// The member pointer chooses the filling, and each call works in a drawing of its own.
double secondsToHide(void (FloorToHide::*fill)(int), int count) {
    FloorToHide floor;
    (floor.*fill)(count);
    return floor.secondsToHideAll();
}

}  // namespace

BENCH_PROMISE(hide_ten_times_as_large_a_floor, 15) {
    const double few = secondsToHide(&FloorToHide::addCrossings, 5'000);
    return secondsToHide(&FloorToHide::addCrossings, 50'000) / few;
}

// Here all the crossings fall on one duct, so work that grows with the square of the pipes over it
// shows, which the grid with its few crossings per duct would hide.
BENCH_PROMISE(hide_one_duct_under_ten_times_as_many_pipes, 15) {
    const double few = secondsToHide(&FloorToHide::addDuctUnderPipes, 1'000);
    return secondsToHide(&FloorToHide::addDuctUnderPipes, 10'000) / few;
}
