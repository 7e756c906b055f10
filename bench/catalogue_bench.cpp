/*
 * Times 100,000 calls of ser_findProduct among 10,000 products and among 10, and returns the
 * ratio. stock fills the catalogue with generated families, and secondsToLookUpAmong asks for the
 * keys that stock has generated, so both must format them alike.
 */
#include "bench/promise.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "tests/support/catalogue.h"

#include <stdexcept>

namespace {

constexpr int kAirTerminals = 1;
constexpr int kProductsPerFamily = 10;
constexpr int kLookUps = 100'000;

/// Lists that many air terminals, in place of all other products.
void stock(CatalogueContent& content, int productCount) {
    content.families.clear();
    // Has to stand before the loop, which adds its entries to productClasses[0].
    content.productClasses = {{kAirTerminals, "ATD", "Air terminals", {}}};
    for (int number = 0; number < productCount; ++number) {
        // Products 0 to 9 go to F00000, and product 10 opens F00010. Number 0 opens a family too,
        // so back() below finds one.
        if (number % kProductsPerFamily == 0) {
            FamilyRow& family = content.families.emplace_back();
            family.productClass = "ATD";
            family.key = formatText("F%05d", number);
            ProductListRow& entry = content.productClasses[0].list.emplace_back();
            // The families share one user code, so it cannot tell them apart and the product key
            // has to decide.
            entry.userCode = "AT1";
            entry.family = family.key;
        }
        content.families.back().products.emplace_back().key = formatText("P%05d", number);
    }
}

/// Asks for all products in turn, so that none is favoured by its place in a list.
double secondsToLookUpAmong(int productCount) {
    const MinimalProject project;
    if (!Catalogue::current().change(
            [&](CatalogueContent& content) { stock(content, productCount); })) {
        throw std::runtime_error("the products were refused");
    }
    // The keys are made before the clock starts, so their formatting is not measured. Among 10
    // products look-up 12 asks for P00002 again: the number of calls is the same for both sizes.
    std::vector<std::string> keys;
    for (int lookUp = 0; lookUp < kLookUps; ++lookUp) {
        keys.push_back(formatText("P%05d", lookUp % productCount));
    }
    return bestSeconds(9, [&] {
        for (const std::string& key : keys) {
            if (!ser_findProduct(kAirTerminals, "ATD", u"AT1", key)) {
                throw std::runtime_error("a product was not found");
            }
        }
    });
}

}  // namespace

BENCH_PROMISE(catalogue_look_up_among_many, 2) {
    return secondsToLookUpAmong(10'000) / secondsToLookUpAmong(10);
}
