/*
 * Finds a product by opening the table of its class and family and walking the rows until a
 * trimmed key matches.
 */
#include "pathway/base/catalogue_product.h"

#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

std::optional<ProductRecord> findProduct(std::string_view classId, std::string_view familyKey,
                                         std::string_view productKey) {
    ZpkProductQuery products;
    products.open(ser_productTableKey(classId, familyKey));
    // An empty row ends the walk. If several rows share the key, the first one wins.
    for (int index = 0; std::optional<ProductRecord> product = products.row(index); ++index) {
        if (win::equalsIgnoringCase(productKeyOf(*product), productKey)) {
            return product;
        }
    }
    return std::nullopt;
}

astr productKeyOf(const ProductRecord& product) {
    return astr(win::trimmed(product.productKey.str()));
}
