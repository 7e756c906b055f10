/*
 * Times the sizing of one radiator, undone after each call, among about 100,000 parts against 100;
 * the ratio may be 2 at most. The radiator hangs on the branch of a capped riser, and the zigzag
 * duct beside it gives the drawing its size.
 */
#include <stdexcept>
#include <string>
#include <vector>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_devices.h"
#include "tests/support/product/product_fixture.h"

namespace {

/// A radiator at a tee in a riser, beside a duct that zigzags through about that many parts.
class RadiatorAmong : public ProductFixture {
public:
    explicit RadiatorAmong(int parts) {
        zigzag(parts, 3000);

        const AcDbObjectId riser =
            network::run({1000, 0, 0}, {1000, 0, 2000}, network::steelPipe(20));
        network::cap(riser, {1000, 0, 0});
        network::cap(riser, {1000, 0, 2000});
        const network::Tee tee =
            network::tee(riser, {1000, 0, 700}, {300, 0, 700}, network::steelPipe(15));
        network::linkToDevice(radiator_, tee.branch);
    }

    double secondsToSizeAndUndo() {
        const std::string command =
            "ZIRNRADSIZE Handle " + radiator_.handle().ascii() + " \"\" 1000 900 \"\" \"\"";
        return bestSeconds(100, [&] {
            // A refused sizing would be quick and spoil the time, so the printed answer is checked
            // in each call.
            if (run(command).find("Resized.") == std::string::npos) {
                throw std::runtime_error("the sizing was refused");
            }
            run("U");
        });
    }

private:
    void TestBody() override {}

    // Initialised before the constructor's body runs, so the radiator exists before the pipes and
    // can be linked to the branch.
    AcDbObjectId radiator_ = network::radiator({0, 0, 500});
};

}  // namespace

BENCH_PROMISE(size_one_radiator_among_many, 2) {
    const double amongFew = RadiatorAmong(100).secondsToSizeAndUndo();
    return RadiatorAmong(100'000).secondsToSizeAndUndo() / amongFew;
}
