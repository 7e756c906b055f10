/*
 * Works out measures that follow from a part's size: casing dimensions, diameters, the product
 * that fits a run, and whether a run is long enough. The series and product tables supply the
 * numbers. Where a table has no answer, a part falls back on its nominal size and a product search
 * gives nothing.
 */
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/records/part_record.h"

namespace {

// The sides are compared in order and never swapped: a product of 400 x 200 does not fit a run of
// 200 x 400. For round sizes only the first number counts.
bool fitsRound(SizeTriple product, SizeTriple run) {
    return product.shape == run.shape && product.first >= run.first &&
           (!run.isRectangular() || product.second >= run.second);
}

}  // namespace

ComponentDimensions duc_componentDimensions(const dwptype& part) {
    const PartDimensions casing =
        za2_componentDimensions(part.size, part.shape.first(part.shapeCount));
    return {casing.length, casing.width, casing.height};
}

void duc_completeRecord(dwptype& part) {
    // Rectangular parts keep their diameter fields as they are.
    if (part.size.isRectangular()) {
        return;
    }
    const SerieRow* serie = ser_findSerie(serieKindOf(part.systemType), part.productCode.str());
    if (serie == nullptr) {
        // A component has no series: all that is known is its nominal size.
        part.dn = static_cast<int16_t>(part.size.first);
        part.innerDiameter = part.size.first;
        // The second number of a round size, if any, is the outer diameter: 100 with 110 gives
        // 110, and 100 with 0 gives 100.
        part.outerDiameter = part.size.second != 0 ? part.size.second : part.size.first;
        return;
    }
    const SerieSizeRow& row = serie->sizeRow(part.size);
    part.dn = static_cast<int16_t>(row.size.first);
    part.innerDiameter = static_cast<float>(row.innerDiameter);
    part.outerDiameter = static_cast<float>(row.outerDiameter);
}

std::optional<ProductRecord> duc_findSeatedProduct(int productIndex, std::string_view productCode,
                                                   std::u16string_view serieId,
                                                   SizeTriple runSize) {
    const auto entry = ser_findProductListEntry(productIndex, productCode, serieId);
    ZpkProductQuery family;
    if (!entry ||
        !family.open(ser_productTableKey(ser_productTableName(productIndex), productCode))) {
        return std::nullopt;
    }
    std::optional<ProductRecord> best;
    // Goes through all rows without stopping at the first fit, since the family need not be sorted
    // by size.
    for (int index = 0; const auto product = family.row(index); ++index) {
        const bool smaller = !best || zpk_compareSizes(product->size, best->size) == 0;
        if (fitsRound(product->size, runSize) && smaller) {
            best = product;
        }
    }
    return best;
}

void duc_recheckWarning(dwptype& run) {
    const int shortest = vyl_serie_get_min_len(serieKindOf(run.systemType), run.productCode.str(),
                                               run.size, run.lockFlags);
    // Only clears a warning and never sets one. A run of exactly the shortest length is long
    // enough.
    if (run.dimensions[0] >= static_cast<float>(shortest)) {
        run.warningCode = 0;
    }
}
