/*
 * Times calls of the programming interface as the project or the drawing grows: reading a product
 * size, creating a stub, setting an index and listing the indexes. secondsToReadASizeAmong
 * enlarges the catalogue, while NumberedDucts draws ducts and gives each an index. ratio runs one
 * of its methods on a small and a large drawing, each built anew, and divides the times.
 */
#include <algorithm>
#include <stdexcept>

#include "api/flat/index_exports.h"
#include "bench/promise.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

namespace {

using namespace request;

void require(bool condition) {
    if (!condition) {
        throw std::runtime_error("the call failed");
    }
}

// The empty TestBody makes the fixture a class that can be created directly, and NumberedDucts
// inherits it.
class ConnectedDrawing : public ProductFixture {
    void TestBody() override {}
};

/// They come in families of up to 500.
double secondsToReadASizeAmong(int products) {
    const ConnectedDrawing drawing;
    require(Catalogue::current().change([&](CatalogueContent& content) {
        // A copy and not a reference, because emplace_back below may move the families to new
        // storage.
        const FamilyRow pattern = content.families.front();
        for (int left = products; left > 0; left -= 500) {
            FamilyRow& family = content.families.emplace_back(pattern);
            // The number left differs from family to family and so makes the keys unique: 10,000
            // products give 20 families, from F10000 down to F500.
            family.key = "F" + std::to_string(left);
            family.products.assign(std::min(left, 500), pattern.products.front());
            // The index starts again at 0 in each family; the family key in front keeps the
            // product keys apart, as in F9500-0 and F9000-0.
            for (int index = 0; ProductRow & product : family.products) {
                product.key = family.key + '-' + std::to_string(index++);
            }
            auto& list = content.productClasses.front().list;
            // The first entry serves as the pattern and just its family is changed. New entries go
            // behind the existing ones.
            list.emplace_back(ProductListRow(list.front())).family = family.key;
        }
    }));
    return bestSeconds(200, [] {
        require(read("0", "/project/zpkclass[Air terminals]/part[1]/size[9]/ductsize/diameter") ==
                "100");
    });
}

class NumberedDucts : public ConnectedDrawing {
public:
    explicit NumberedDucts(int count) {
        index_.text = u"TK";
        for (int made = 0; made < count; ++made) {
            last_ = network::run({0, made * 500.0, 0}, {1000, made * 500.0, 0}).handle().ascii();
            // Numbers the duct just drawn, so last_ must be set first.
            setIndex();
        }
    }

    double secondsToCreateStub() {
        // Built once before the clock starts, so that the making of the request is not measured.
        const Xml request = stub("TERMINALDEVICE", 1, connection({}, {1, 0, 0}, 200),
                                 flowAndPressureDrop("40", "25"));
        return bestSeconds(100, [&] { createStub(request); });
    }

    double secondsToSetIndex() {
        // Gives the last duct a new and higher number in each call, without drawing another duct.
        return bestSeconds(200, [&] { setIndex(); });
    }

    double secondsToList() {
        return bestSeconds(5, [&] {
            gwarraytype indexes;
            gwarray_init(indexes, sizeof(RI_InstalledIndexC));
            // Holds because the constructor sets one index for each duct, so the last number is
            // also their count. After secondsToSetIndex the number would have run ahead of the
            // ducts.
            require(ri_getInstalledIndexesInActiveDrawing(&indexes) == 0 &&
                    indexes.count() == index_.number);
        });
    }

private:
    void setIndex() {
        // Raised before it is used, so the first duct gets 1.
        ++index_.number;
        require(ri_objSetRI(&index_, last_.c_str(), "") == 0);
    }

    RI_InfoC index_{.groupId = 1, .textFormatId = 1, .number = 0, .digits = 3};
    Handle last_;
};

double ratio(double (NumberedDucts::*measure)(), int fewer) {
    // Measured in a statement of its own, so the small drawing is gone before the one with 100,000
    // ducts is built.
    const double amongFewer = (NumberedDucts(fewer).*measure)();
    return (NumberedDucts(100'000).*measure)() / amongFewer;
}

}  // namespace

BENCH_PROMISE(read_a_size_among_many_products, 2) {
    return secondsToReadASizeAmong(10'000) / secondsToReadASizeAmong(10);
}

BENCH_PROMISE(request_a_stub_among_many, 2) {
    return ratio(&NumberedDucts::secondsToCreateStub, 100);
}

BENCH_PROMISE(set_an_index_among_many, 2) {
    return ratio(&NumberedDucts::secondsToSetIndex, 100);
}

// A list has to visit each index, so this promise compares 10,000 with 100,000 and allows 15,
// where the two before it allow 2 for a thousandfold.
BENCH_PROMISE(list_ten_times_the_indexes, 15) {
    return ratio(&NumberedDucts::secondsToList, 10'000);
}
