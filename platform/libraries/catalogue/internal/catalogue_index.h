#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/libraries/catalogue/catalogue.h"

/// Points into a `CatalogueContent`, which must outlive it unchanged. Text keys are those of
/// `lookupKey`; of equal keys the first row counts.
struct CatalogueIndex {
    template <class Row>
    using ById = std::unordered_map<int, const Row*>;
    template <class Row>
    using ByKey = std::unordered_map<std::string, const Row*>;

    CatalogueIndex() = default;
    explicit CatalogueIndex(const CatalogueContent& content);

    ById<DrawingRow> drawings;
    ById<SystemRow> systems;
    ByKey<SystemRow> systemsByName;
    std::map<Discipline, std::vector<const SystemRow*>> systemsByDiscipline;
    ById<FloorRow> floors;
    ByKey<FloorRow> floorsByName;
    ById<StatusRow> statuses;
    ById<MediumRow> media;
    ById<DeviceIdFormatRow> deviceIdFormats;
    ByKey<SerieRow> series;
    std::map<SerieKind, std::vector<const SerieRow*>> seriesByKind;
    ById<InsulationRow> insulations;
    std::map<SerieKind, std::vector<const InsulationRow*>> insulationsByKind;
    ByKey<LayerRow> layers;
    ById<LayerRow> layersByClass;
    ById<ProductClassRow> classes;
    ByKey<ProductClassRow> classesById;
    ByKey<ProductClassRow> classesByName;
    ByKey<FamilyRow> families;               ///< By class id and key.
    ByKey<ProductListRow> listEntries;       ///< By class number, user code and family.
    ByKey<ProductListRow> firstListEntries;  ///< By class number and family.
    /// By class number, user code and product key.
    std::unordered_map<std::string, ListedProduct> listedProducts;
    ByKey<ProductRow> products;
    ByKey<SymbolRow> symbols;  ///< By name, and by what `ProductListEntry` holds of it.

private:
    void addProducts(const CatalogueContent& content);
};
