/*
 * Fetches a part's parametric model through a part operation and regenerates the part's geometry
 * from the edited variables.
 */
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/records/part_record.h"

std::optional<ParametricSymbol> ParametricSymbol::open(const dwptype& part) {
    ProductModelRequest product;
    util_partOperation(part, kGetProductModelOperation, &product, sizeof product);
    if (!product.model) {
        return std::nullopt;
    }
    return ParametricSymbol(std::move(product));
}

void ParametricSymbol::rebuild(dwptype& part) {
    product_.model->setParameters(product_.parameters);
    // The swap leaves the part's former geometry in the temporary, which is destroyed with it.
    product_.model->evaluate().swap(part.model);
}
