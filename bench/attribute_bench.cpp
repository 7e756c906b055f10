/*
 * Times how long one duct's length takes to read through ITAVGetPartAttDouble while its
 * surroundings grow. LoneDucts draws the ducts and keeps the handle of the last one, which the
 * timed reads then ask for. The promises return a ratio of two times instead of seconds, so the
 * speed of the machine largely cancels out. crowdProject changes the current project and its
 * folder while the drawing stays as it is.
 */
#include <filesystem>
#include <stdexcept>

#include "api/exports.h"
#include "api/value_text.h"
#include "bench/promise.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/windows/paths.h"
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
        // The count must be at least 1; with 0 the loop does not run and the handle would be taken
        // from an id that was never set.
        handle_ = api::handleTextOfId(last);
    }

    double secondsToRead() const {
        return bestSeconds(1000, [&] {
            // Starts at 0, so a call that leaves the value untouched fails the check for 1000, the
            // length of the ducts drawn above.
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

/// Gives the open project 5,000 products, and its folder 20 more projects and 2,000 other files.
void crowdProject() {
    const bool stocked = Catalogue::current().change([](CatalogueContent& content) {
        std::vector<ProductRow>& products = content.families.front().products;
        for (int number = 0; number < 5'000; ++number) {
            products.push_back(ProductRow(products.front()));
            // The copies would otherwise share the key of the first product; number 7 becomes
            // P00007.
            products.back().key = formatText("P%05d", number);
        }
    });
    const std::string folder = Catalogue::current().folder();
    for (int number = 0; number < 20; ++number) {
        // A refused change ends the loop on its first pass, before a project is created. The
        // format puts no separator after the folder, so the folder's text has to end with one.
        if (!stocked || !Catalogue::create(formatText("%sannex%d.epj", folder, number))) {
            throw std::runtime_error("the projects were refused");
        }
    }
    const std::filesystem::path nativeFolder = win::nativePath(folder).value();
    for (int number = 0; number < 2'000; ++number) {
        writeWholeFile(nativeFolder / (std::to_string(number) + ".txt"), "note");
    }
}

}  // namespace

// A search through the drawing would cost about 1,000 times as much among 100,000 ducts as among
// 100.
BENCH_PROMISE(read_attribute_among_many, 2) {
    return secondsToReadAmong(100'000) / secondsToReadAmong(100);
}

BENCH_PROMISE(read_attribute_beside_many_projects, 1.5) {
    const LoneDucts ducts(100);
    // Has to be measured before crowdProject, which is not undone.
    const double plain = ducts.secondsToRead();
    crowdProject();
    return ducts.secondsToRead() / plain;
}

// A read may take a fifth of the time needed to read the project file, so it cannot afford to read
// that file again.
BENCH_PROMISE(read_attribute_against_reading_the_project, 0.2) {
    const LoneDucts ducts(100);
    const std::string file = Catalogue::current().projectFile();
    return ducts.secondsToRead() / bestSeconds(50, [&] { Catalogue::read(file).value(); });
}
