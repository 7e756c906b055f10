#include <stdexcept>

#include "api/exports.h"
#include "api/value_text.h"
#include "bench/promise.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"

namespace {

class LoneDucts : public ProductFixture {
public:
    explicit LoneDucts(int count) {
        AcDbObjectId last;
        for (int index = 0; index < count; ++index) {
            last = network::run({0, index * 500.0, 0}, {1000, index * 500.0, 0});
        }
        handle_ = api::handleTextOfId(last);
    }

    double secondsToRead() const {
        return bestSeconds(200, [&] {
            double length = 0;
            ITAVGetPartAttDouble(handle_.c_str(), u"/part/length", &length, nullptr);
            if (length != 1000) {
                throw std::runtime_error("the length was not read");
            }
        });
    }

private:
    void TestBody() override {}

    ustr handle_;
};

double secondsToReadAmong(int count) {
    return LoneDucts(count).secondsToRead();
}

}  // namespace

BENCH_PROMISE(read_attribute_among_many, 2) {
    return secondsToReadAmong(100'000) / secondsToReadAmong(100);
}
