/*
 * Builds maps and lists of pointers into a content, so that look-ups need not walk its rows. The
 * initialisers make the plain maps; the constructor's body then joins tables, using the layers and
 * families that are ready by then. `emplace` leaves an existing entry as it is, which makes the
 * first of equal rows count. References between rows are followed with `at`, which throws when the
 * target is missing, so the content must have been checked before.
 */
#include "platform/libraries/catalogue/internal/catalogue_index.h"

#include "platform/libraries/catalogue/internal/lookup_key.h"
#include "platform/records/product_records.h"

namespace {

template <class Row, class Id>
CatalogueIndex::ById<Row> byId(const std::vector<Row>& rows, Id Row::*id) {
    CatalogueIndex::ById<Row> index;
    for (const Row& row : rows) {
        index.emplace(row.*id, &row);
    }
    return index;
}

// Several members make one joint key, as class id and key do for `families`. A look-up must pass
// the same parts in the same order.
template <class Row, class... Keys>
CatalogueIndex::ByKey<Row> byKey(const std::vector<Row>& rows, Keys... keys) {
    CatalogueIndex::ByKey<Row> index;
    for (const Row& row : rows) {
        index.emplace(lookupKey(row.*keys...), &row);
    }
    return index;
}

}  // namespace

CatalogueIndex::CatalogueIndex(const CatalogueContent& content)
    : drawings(byId(content.drawings, &DrawingRow::number)),
      systems(byId(content.systems, &SystemRow::id)),
      systemsByName(byKey(content.systems, &SystemRow::name)),
      floors(byId(content.floors, &FloorRow::id)),
      floorsByName(byKey(content.floors, &FloorRow::name)),
      statuses(byId(content.statuses, &StatusRow::id)),
      media(byId(content.media, &MediumRow::id)),
      deviceIdFormats(byId(content.deviceIdFormats, &DeviceIdFormatRow::id)),
      series(byKey(content.series, &SerieRow::code)),
      insulations(byId(content.insulations, &InsulationRow::id)),
      layers(byKey(content.layers, &LayerRow::name)),
      classes(byId(content.productClasses, &ProductClassRow::number)),
      classesById(byKey(content.productClasses, &ProductClassRow::id)),
      classesByName(byKey(content.productClasses, &ProductClassRow::name)),
      families(byKey(content.families, &FamilyRow::productClass, &FamilyRow::key)),
      symbols(byKey(content.symbols, &SymbolRow::name)) {
    for (const SystemRow& system : content.systems) {
        // Each system goes under its own discipline and under `kAll`, in the order of the content.
        systemsByDiscipline[system.discipline()].push_back(&system);
        systemsByDiscipline[Discipline::kAll].push_back(&system);
    }
    for (const SerieRow& serie : content.series) {
        seriesByKind[serie.kind].push_back(&serie);
    }
    for (const InsulationRow& insulation : content.insulations) {
        insulationsByKind[insulation.kind].push_back(&insulation);
    }
    for (const LayerRuleRow& rule : content.layerRules) {
        layersByClass.emplace(rule.classCode, layers.at(lookupKey(rule.layer)));
    }
    for (const SymbolRow& symbol : content.symbols) {
        using Field = decltype(ProductListEntry::symbolName);
        // The full names are all in the map by now, so a cut name cannot displace one. Of two
        // names cut to the same text, the first symbol's is kept.
        symbols.emplace(lookupKey(Field::cutToFit(symbol.name)), &symbol);
    }
    addProducts(content);
}

void CatalogueIndex::addProducts(const CatalogueContent& content) {
    for (const FamilyRow& family : content.families) {
        for (const ProductRow& product : family.products) {
            products.emplace(lookupKey(product.key), &product);
        }
    }
    for (const ProductClassRow& productClass : content.productClasses) {
        for (const ProductListRow& entry : productClass.list) {
            listEntries.emplace(lookupKey(productClass.number, entry.userCode, entry.family),
                                &entry);
            firstListEntries.emplace(lookupKey(productClass.number, entry.family), &entry);
            // Families name their class by id, whereas the keys of the lists use its number.
            const FamilyRow* family = families.at(lookupKey(productClass.id, entry.family));
            for (const ProductRow& product : family->products) {
                // A family's products are entered once for each user code that lists it: three
                // products under two codes give six entries. When two families listed under one
                // code share a product key, the earlier entry keeps it.
                listedProducts.emplace(lookupKey(productClass.number, entry.userCode, product.key),
                                       ListedProduct{&entry, &product});
            }
        }
    }
}
