#include <stdexcept>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

constexpr int kMany = 100'000;

/// A connected drawing with one duct that zigzags: about that many runs and bends.
class NetworkToErase : public ProductFixture {
public:
    explicit NetworkToErase(int parts) {
        const std::vector<AcDbObjectId> ducts = zigzag(parts).runs;
        duct_ = ducts[ducts.size() / 2];
    }

    double secondsToEraseOneDuctAndUndo() const {
        return bestSeconds(50, [&] {
            erase("Handle " + duct_.handle().ascii());
            run("U");
        });
    }

    double secondsToEraseAll() const {
        return bestSeconds(
            3, [&] { erase("ALL"); },
            [&] {
                if (duct_.isErased()) {
                    run("U");
                }
            });
    }

private:
    void TestBody() override {}

    void erase(const std::string& selection) const {
        run("ERASE " + selection + " \"\"");
        if (!duct_.isErased()) {
            throw std::runtime_error("the erase was refused");
        }
    }

    AcDbObjectId duct_;
};

}  // namespace

BENCH_PROMISE(erase_one_duct_among_many, 2) {
    const double few = NetworkToErase(100).secondsToEraseOneDuctAndUndo();
    return NetworkToErase(kMany).secondsToEraseOneDuctAndUndo() / few;
}

BENCH_PROMISE(erase_ten_times_as_large_a_network, 15) {
    const double few = NetworkToErase(kMany / 10).secondsToEraseAll();
    return NetworkToErase(kMany).secondsToEraseAll() / few;
}
