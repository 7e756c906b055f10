/*
 * Edits the products, series, symbols and product lists of the open project, inside the callback
 * that Catalogue::change runs. A ProductDatabase holds only a reference to the content being
 * changed, and its methods find rows in the content's vectors and add, overwrite or erase them in
 * place. Adding or erasing can move the rows of a vector, so pointers to them have to be fetched
 * anew afterwards. Symbols and list entries depend on each other: an entry names its symbol, and
 * deleting the last entry of an allocated symbol removes the symbol too.
 */
#include "platform/libraries/ser/product_database.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/catalogue/find_row.h"

namespace {

constexpr std::size_t kLongestProductList = 500;
/// A number follows.
constexpr std::string_view kAllocatedSymbolPrefix = "ALLOCATED-";

// Overwrites the whole row that has this key, or appends an empty row and fills that.
template <class Row>
void addOrReplace(std::vector<Row>& rows, std::string Row::*key, const Row& row) {
    Row* present = findRow(rows, key, row.*key);
    (present ? *present : rows.emplace_back()) = row;
}

// The place is computed from the address, so `row` must be an element of this very vector; an
// equal copy will not do. The reference no longer names that row afterwards.
template <class Row>
void eraseRow(std::vector<Row>& rows, const Row& row) {
    rows.erase(rows.begin() + (&row - rows.data()));
}

}  // namespace

bool ProductDatabase::change(const std::function<void(ProductDatabase&)>& edit) {
    return Catalogue::current().change([&](CatalogueContent& content) {
        // This object lives only as long as the callback, so `edit` must not keep a reference to
        // it.
        ProductDatabase database(content);
        edit(database);
    });
}

bool ProductDatabase::hasFamily(std::string_view key) const {
    return findRow(content_.families, &FamilyRow::key, key) != nullptr;
}

// An unknown family answers false, just as an unknown product does.
bool ProductDatabase::hasProduct(std::string_view familyKey, std::string_view key) const {
    const FamilyRow* family = findRow(content_.families, &FamilyRow::key, familyKey);
    return family && findRow(family->products, &ProductRow::key, key);
}

void ProductDatabase::copyFamily(const FamilyRow& family) {
    // The record goes first, so that the lookup below finds a family and can be dereferenced.
    copyFamilyRecord(family);
    std::vector<ProductRow>& products =
        findRow(content_.families, &FamilyRow::key, family.key)->products;
    // The map saves a search through all present products for each one copied. It holds places and
    // not pointers, because appending may move the rows, and upper-case keys, so that "ab1" meets
    // "AB1". Of equal keys, the first place counts.
    std::unordered_map<std::string, std::size_t> placeOfKey;
    for (std::size_t place = 0; place < products.size(); ++place) {
        placeOfKey.emplace(win::toUpper(products[place].key), place);
    }
    for (const ProductRow& product : family.products) {
        const auto place = placeOfKey.find(win::toUpper(product.key));
        (place == placeOfKey.end() ? products.emplace_back() : products[place->second]) = product;
    }
}

void ProductDatabase::copyFamilyRecord(const FamilyRow& family) {
    FamilyRow* present = findRow(content_.families, &FamilyRow::key, family.key);
    // One of another class is not this family: both stay, and the change is refused for its key.
    if (!present || !win::equalsIgnoringCase(present->productClass, family.productClass)) {
        // Key and class are set only for a new row; a family that is present keeps its own
        // spelling of both. The new row starts without products.
        present = &content_.families.emplace_back();
        present->productClass = family.productClass;
        present->key = family.key;
    }
    present->name = family.name;
    present->sizingMode = family.sizingMode;
    present->parametricModel = family.parametricModel;
}

void ProductDatabase::copyProduct(std::string_view familyKey, const ProductRow& product) {
    addOrReplace(findRow(content_.families, &FamilyRow::key, familyKey)->products, &ProductRow::key,
                 product);
}

std::string ProductDatabase::copySymbol(const SymbolRow& symbol) {
    // An allocated number has meaning only in its own project. Replacing by name could overwrite
    // an unrelated symbol here, so the symbol gets a free number and the caller must go on with
    // the answered name.
    if (symbol.name.starts_with(kAllocatedSymbolPrefix)) {
        return sym2D_allocateGmmodelInZPK(symbol);
    }
    addOrReplace(content_.symbols, &SymbolRow::name, symbol);
    return symbol.name;
}

// Takes the lowest free number, counting from 1: with ALLOCATED-1 and ALLOCATED-3 present, the new
// name is ALLOCATED-2. Numbers of deleted symbols are therefore used again.
std::string ProductDatabase::sym2D_allocateGmmodelInZPK(SymbolRow symbol) {
    int number = 0;
    do {
        symbol.name = std::string(kAllocatedSymbolPrefix) + std::to_string(++number);
    } while (findRow(content_.symbols, &SymbolRow::name, symbol.name));
    return content_.symbols.emplace_back(std::move(symbol)).name;
}

const SerieRow* ProductDatabase::findSerie(std::string_view code) const {
    return findRow(content_.series, &SerieRow::code, code);
}

// Appends without looking for a serie of the same code; findSerie can tell that beforehand.
void ProductDatabase::addSerie(SerieRow serie, const std::string& code) {
    serie.code = serie.id = code;
    content_.series.push_back(std::move(serie));
}

// `serie` must be the stored row, such as findSerie answers, because it is erased by its address.
void ProductDatabase::deleteSerie(const SerieRow& serie) {
    eraseRow(content_.series, serie);
}

// For a number that no class has, the search ends at the size of the vector, and at() throws
// std::out_of_range. The list can be changed although the method is const, since content_ is a
// reference.
std::vector<ProductListRow>& ProductDatabase::listOf(int productIndex) const {
    auto& classes = content_.productClasses;
    return classes
        .at(std::ranges::find(classes, productIndex, &ProductClassRow::number) - classes.begin())
        .list;
}

// True from 500 entries on, so 499 still leave room for one. addEntry does not check this itself,
// nor whether the entry is there already.
bool ProductDatabase::zppg_productlist_QBREC_overflow(int productIndex) const {
    return listOf(productIndex).size() >= kLongestProductList;
}

// User code and family must both match. The answer points to the stored entry, so a caller can
// change it in place.
ProductListRow* ProductDatabase::findEntry(int productIndex, std::string_view userCode,
                                           std::string_view familyKey) {
    for (ProductListRow& entry : listOf(productIndex)) {
        if (win::equalsIgnoringCase(entry.userCode, userCode) &&
            win::equalsIgnoringCase(entry.family, familyKey)) {
            return &entry;
        }
    }
    return nullptr;
}

void ProductDatabase::addEntry(int productIndex, ProductListRow entry) {
    listOf(productIndex).push_back(std::move(entry));
}

// Searches the lists of all classes, since entries of several classes can name the same symbol.
bool ProductDatabase::isListed(std::string_view symbol) const {
    return std::ranges::any_of(content_.productClasses, [&](const ProductClassRow& productClass) {
        return findRow(productClass.list, &ProductListRow::symbol, symbol) != nullptr;
    });
}

void ProductDatabase::zppg_delete_full(int productIndex, const ProductListRow& entry) {
    // Copied first, because `entry` is no longer valid once its row is erased.
    const std::string symbol = entry.symbol;
    eraseRow(listOf(productIndex), entry);
    // The entry must be gone before this question, or it would itself count as a use and the
    // symbol would stay. Symbols without the prefix are kept even when no entry names them.
    if (symbol.starts_with(kAllocatedSymbolPrefix) && !isListed(symbol)) {
        eraseRow(content_.symbols, *findRow(content_.symbols, &SymbolRow::name, symbol));
    }
}
