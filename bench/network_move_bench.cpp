#include <stdexcept>
#include <string>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A connected drawing with one duct that zigzags: about that many runs and bends.
class Zigzag : public ProductFixture {
public:
    explicit Zigzag(int parts) {
        const network::Route route = zigzag(parts);
        duct_ = route.runs[route.runs.size() / 4 * 2];
        bend_ = route.joints[route.runs.size() / 4 * 2];
    }

    double secondsToMoveOneDuctAndUndo() {
        const std::string selection = "Handle " + duct_.handle().ascii();
        return bestSeconds(100, [&] {
            move(selection);
            run("U");
        });
    }

    double secondsToMoveAll() {
        return bestSeconds(3, [&] { move("ALL"); });
    }

private:
    void TestBody() override {}

    void move(const std::string& selection) {
        const AcGePoint3d before = openForRead<ZIRNPart>(bend_)->position();
        run("MOVE " + selection + " \"\" 0,0,0 0,100,0");
        if (openForRead<ZIRNPart>(bend_)->position() == before) {
            throw std::runtime_error("the move was refused");
        }
    }

    AcDbObjectId duct_;
    AcDbObjectId bend_;
};

}  // namespace

BENCH_PROMISE(move_one_duct_among_many, 2) {
    const double amongFew = Zigzag(100).secondsToMoveOneDuctAndUndo();
    return Zigzag(kMany).secondsToMoveOneDuctAndUndo() / amongFew;
}

BENCH_PROMISE(move_ten_times_the_network, 15) {
    const double tenth = Zigzag(kMany / 10).secondsToMoveAll();
    return Zigzag(kMany).secondsToMoveAll() / tenth;
}
