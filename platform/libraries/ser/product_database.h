#pragma once

// ZirnSer: changing the open project's products, series and product lists.

#include <functional>
#include <string>
#include <string_view>

#include "platform/libraries/catalogue/rows.h"

/// The product classes whose members are series.
inline constexpr int kDuctSeriesClass = 24;
inline constexpr int kPipeSeriesClass = 25;  ///< Sewers too.

/// The project's product data while a change is under way. Keys match in any case; what is not
/// there is null. Rows are good until the next operation that is not const. A product index must be
/// that of one of the project's classes.
class ProductDatabase {
public:
    /// All that `edit` does is written at once. False, with nothing changed, when the outcome would
    /// be refused as a project or cannot be written. Nothing changes either when `edit` throws.
    static bool change(const std::function<void(ProductDatabase&)>& edit);

    // Copying adds rows or replaces those of the same key, and removes none.

    bool hasFamily(std::string_view key) const;
    bool hasProduct(std::string_view familyKey, std::string_view key) const;
    /// With its products.
    void copyFamily(const FamilyRow& family);
    /// Without them.
    void copyFamilyRecord(const FamilyRow& family);
    /// Into a family that is there.
    void copyProduct(std::string_view familyKey, const ProductRow& product);
    /// Answers its name here. One that another project has allocated gets a new one.
    std::string copySymbol(const SymbolRow& symbol);

    /// Stores a symbol under a new name, which it answers.
    std::string sym2D_allocateGmmodelInZPK(SymbolRow symbol);

    const SerieRow* findSerie(std::string_view code) const;
    /// With its sizes and fitting rules. `code` becomes its code and its id.
    void addSerie(SerieRow serie, const std::string& code);
    void deleteSerie(const SerieRow& serie);

    // The product lists.

    bool zppg_productlist_QBREC_overflow(int productIndex) const;
    ProductListRow* findEntry(int productIndex, std::string_view userCode,
                              std::string_view familyKey);
    void addEntry(int productIndex, ProductListRow entry);
    /// With a symbol that was allocated for it. The family stays.
    void zppg_delete_full(int productIndex, const ProductListRow& entry);

private:
    explicit ProductDatabase(CatalogueContent& content) : content_(content) {}

    std::vector<ProductListRow>& listOf(int productIndex) const;
    bool isListed(std::string_view symbol) const;

    CatalogueContent& content_;
};
