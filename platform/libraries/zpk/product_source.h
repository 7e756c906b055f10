#pragma once

// Zpk124: a manufacturer's product data, from which a project takes what it needs. See
// docs/catalogue.md for their form.

#include <optional>
#include <string_view>

#include "platform/libraries/catalogue/rows.h"

/// Needs no project, and is never written. Keys match in any case; what is not there is null.
class ProductSource {
public:
    /// Nothing for data that are cut or wrong. The log then gives `name` and the line.
    static std::optional<ProductSource> fromBytes(std::string_view bytes, std::string_view name);

    const FamilyRow* family(std::string_view classId, std::string_view key) const;
    /// The family's texts, manufacturer and symbol, as an entry without user code. They are those
    /// of the source's first entry for it; without one, its key and name.
    ProductListRow description(const FamilyRow& family) const;
    const SymbolRow* symbol(std::string_view name) const;
    const SerieRow* serie(std::string_view code) const;

private:
    explicit ProductSource(CatalogueContent content) : content_(std::move(content)) {}

    CatalogueContent content_;
};
