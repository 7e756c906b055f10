/*
 * Times four operations on a zigzag network: redimensioning its tee, saving, opening and drawing.
 * Each is timed in a smaller network and then in one of about 100,000 parts, and the figure is the
 * second time divided by the first. The tee is compared with a network of about 100 parts and may
 * take twice as long. The other three are compared with a tenth of the parts, so their limit of 12
 * allows linear growth and a little more.
 */
#include <malloc.h>

#include <memory>
#include <stdexcept>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "platform/host/graphics/pipeline.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kCalls = 3;
constexpr int kMany = 100'000;

/// A connected drawing with one duct that zigzags: about that many runs and bends, and one tee.
class LargeNetwork : public ProductFixture {
public:
    explicit LargeNetwork(int parts) {
        const AcDbObjectId first = zigzag(parts).runs.front();
        tee_ = network::tee(first, {800, 0, 0}, {800, -1000, 0}, network::spiro(160)).fitting;
    }

    /// Each call has work to do, since the tee is pushed along its main in between.
    double secondsToRedimensionTee() {
        double push = 10;
        return bestSeconds(
            200, [&] { network::redimension(tee_); },
            [&] {
                // The first push is -10 and the next 10, so the tee goes back and forth and does
                // not wander along the main in 200 calls.
                push = -push;
                openForWrite(tee_)->transformBy(AcGeMatrix3d::translation({push, 0, 0}));
            });
    }

    double secondsToSave() {
        return bestSeconds(
            kCalls, [] { run("QSAVE"); }, [] { malloc_trim(0); });
    }

    double secondsToOpen() {
        // Saved before the clock runs, since the timed calls read the drawing from its file.
        run("QSAVE");
        std::unique_ptr<AcDbDatabase> opened;
        return bestSeconds(
            kCalls,
            [&] {
                opened = std::make_unique<AcDbDatabase>(false, true);
                requireOk(opened->readDwgFile(kDrawing, AcDb::kDenyNone));
            },
            [&] {
                // Frees the database of the previous call outside the timed part. Otherwise the
                // assignment in the work would destroy it while the clock runs.
                opened.reset();
                malloc_trim(0);
            });
    }

    double secondsToDraw() {
        const GraphicsView plan[1];
        return bestSeconds(kCalls, [&] {
            std::size_t drawn = 0;
            drawViews(drawing(), plan, {}, [&](DrawList& part) { drawn += part.size(); });
            if (drawn == 0) {
                throw std::runtime_error("the network draws nothing");
            }
        });
    }

private:
    void TestBody() override {}

    AcDbObjectId tee_;
};

/// One drawing after the other, since each has a host of its own.
double ratio(double (LargeNetwork::*seconds)(), int fewParts) {
    // A temporary lives to the end of its statement. If both were in one expression, the two
    // networks would exist at the same time.
    const double few = (LargeNetwork(fewParts).*seconds)();
    return (LargeNetwork(kMany).*seconds)() / few;
}

}  // namespace

BENCH_PROMISE(redimension_tee_among_many, 2) {
    return ratio(&LargeNetwork::secondsToRedimensionTee, 100);
}

BENCH_PROMISE(save_ten_times_as_large_a_network, 12) {
    return ratio(&LargeNetwork::secondsToSave, kMany / 10);
}

BENCH_PROMISE(open_ten_times_as_large_a_network, 12) {
    return ratio(&LargeNetwork::secondsToOpen, kMany / 10);
}

BENCH_PROMISE(draw_ten_times_as_large_a_network, 12) {
    return ratio(&LargeNetwork::secondsToDraw, kMany / 10);
}
