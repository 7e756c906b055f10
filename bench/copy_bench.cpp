#include <stdexcept>

#include "bench/promise.h"
#include "bench/zigzag.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

/// A connected drawing, and a file with one duct that zigzags: about that many runs and bends.
class NetworkInFile : public ProductFixture {
public:
    explicit NetworkInFile(int parts) {
        fittings_ = zigzag(parts).joints.size();
        run("WBLOCK C:\\p\\network \"\" 0,0 ALL \"\" No");
    }

    double secondsToInsert() {
        bool inserted = false;
        const double seconds = bestSeconds(
            2, [] { run("INSERT *C:\\p\\network 0,5000 1 1 0"); },
            [&] {
                if (std::exchange(inserted, true)) {
                    run("U");
                }
            });
        // The copy has two caps more than its original.
        if (network::connectors().size() != 2 * fittings_ + 2) {
            throw std::runtime_error("the inserted network was not repaired");
        }
        return seconds;
    }

private:
    void TestBody() override {}

    std::size_t fittings_ = 0;
};

}  // namespace

BENCH_PROMISE(insert_ten_times_as_large_a_network, 15) {
    const double few = NetworkInFile(10'000).secondsToInsert();
    return NetworkInFile(100'000).secondsToInsert() / few;
}
