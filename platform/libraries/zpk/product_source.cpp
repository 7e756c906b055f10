/*
 * Answers lookups in one manufacturer's data, which `fromBytes` parses once and the object then
 * owns. The rows handed out are pointers into that content, so they must not outlive the object,
 * while a description is a copy.
 */
#include "platform/libraries/zpk/product_source.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/catalogue/find_row.h"

std::optional<ProductSource> ProductSource::fromBytes(std::string_view bytes,
                                                      std::string_view name) {
    std::optional<CatalogueContent> content = Catalogue::parseProductSource(bytes, name);
    return content ? std::optional(ProductSource(std::move(*content))) : std::nullopt;
}

// The row is found by its key alone and must then belong to the class, so a known key asked for
// under another class gives null.
const FamilyRow* ProductSource::family(std::string_view classId, std::string_view key) const {
    const FamilyRow* family = findRow(content_.families, &FamilyRow::key, key);
    return family && win::equalsIgnoringCase(family->productClass, classId) ? family : nullptr;
}

ProductListRow ProductSource::description(const FamilyRow& family) const {
    const ProductClassRow* productClass =
        findRow(content_.productClasses, &ProductClassRow::id, family.productClass);
    const ProductListRow* listed = findRow(productClass->list, &ProductListRow::family, family.key);
    ProductListRow entry;
    entry.family = family.key;
    entry.productCode = listed ? listed->productCode : family.key;
    entry.text = listed ? listed->text : family.name;
    // The family row supplies no manufacturer or symbol here, so without a list entry both keep
    // their defaults.
    if (listed) {
        entry.manufacturer = listed->manufacturer;
        entry.symbol = listed->symbol;
    }
    return entry;
}

const SymbolRow* ProductSource::symbol(std::string_view name) const {
    return findRow(content_.symbols, &SymbolRow::name, name);
}

const SerieRow* ProductSource::serie(std::string_view code) const {
    return findRow(content_.series, &SerieRow::code, code);
}
