// ITAVManageProductData: adds products and series to the open project, changes and deletes them.
// It touches no drawing. A request is one change of the project's files: all of it, or nothing.

#include <algorithm>

#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/requests/product_request.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "platform/libraries/catalogue/find_row.h"
#include "platform/libraries/ser/product_database.h"

using api::refuse;

namespace {

constexpr int kLastSerieNumber = 999998;

// A family's sizing mode says whether one of its products can be added without the others.
constexpr int kModesOfWholeFamilies[] = {0, 3, 4, 5};
constexpr int kModesOfSingleProducts[] = {1, 2, 10, 11};

astr serieCodeOf(int number) {
    return formatText("%6.6d", number);
}

void require(const astr& value, std::string_view path) {
    if (value.empty()) {
        refuse(ApiError::kElementMissing, path);
    }
}

class ProductDataChange {
public:
    ProductDataChange(const ProductDataRequest& request, ProductDatabase& project)
        : request_(request), project_(project) {}

    void add();
    void modify();
    void remove();

private:
    void addSerie();
    void addProduct(const FamilyRow& family);
    void listFamily(const FamilyRow& family);
    void takeEntryValues(ProductListRow& entry) const;

    ProductListRow* findEntry() const;
    ProductListRow& requireEntry() const;
    /// `find` looks a code up. The caller may have left out the zeros of a number.
    template <class Find>
    const SerieRow& requireSerie(Find find) const;

    const ProductDataRequest& request_;
    ProductDatabase& project_;
};

void ProductDataChange::add() {
    if (request_.classIndex == kDuctSeriesClass || request_.classIndex == kPipeSeriesClass) {
        return addSerie();
    }
    if (project_.zppg_productlist_QBREC_overflow(request_.classIndex)) {
        refuse(ApiError::kProductListFull);
    }
    require(request_.familyKey, ProductPath::kFamilyKey);
    require(request_.userCode, ProductPath::kUserCode);
    const FamilyRow* family = request_.source->family(request_.classId, request_.familyKey);
    if (!family) {
        refuse(ApiError::kProjectDataFailed, "Family record not found");
    }

    if (!request_.productKey.empty()) {
        addProduct(*family);
    } else {
        if (const ProductListRow* replaced = findEntry()) {
            project_.zppg_delete_full(request_.classIndex, *replaced);
        }
        project_.copyFamily(*family);
    }
    listFamily(*family);
}

void ProductDataChange::addProduct(const FamilyRow& family) {
    if (std::ranges::count(kModesOfWholeFamilies, family.sizingMode) > 0) {
        return project_.copyFamily(family);
    }
    if (std::ranges::count(kModesOfSingleProducts, family.sizingMode) == 0) {
        refuse(ApiError::kProjectDataFailed, "Unidentified SizingMode attribute in ZPK");
    }
    if (!project_.hasFamily(family.key)) {
        project_.copyFamilyRecord(family);
    }
    if (const auto* product = findRow(family.products, &ProductRow::key, request_.productKey)) {
        project_.copyProduct(family.key, *product);
    } else if (!project_.hasProduct(family.key, request_.productKey)) {
        refuse(ApiError::kProjectDataFailed, "Product record not found");
    }
}

/// An entry that is there already stays as it is.
void ProductDataChange::listFamily(const FamilyRow& family) {
    ProductListRow entry = request_.source->description(family);
    entry.userCode = request_.userCode;
    takeEntryValues(entry);
    if (request_.symbol) {
        entry.symbol = project_.sym2D_allocateGmmodelInZPK(*request_.symbol);
    } else if (const SymbolRow* symbol = request_.source->symbol(entry.symbol)) {
        entry.symbol = project_.copySymbol(*symbol);
    }
    if (!findEntry()) {
        project_.addEntry(request_.classIndex, std::move(entry));
    }
}

void ProductDataChange::takeEntryValues(ProductListRow& entry) const {
    entry.productVariable1 = request_.productVariable1.value_or(entry.productVariable1);
    entry.nationalCode = request_.nationalCode.value_or(entry.nationalCode);
    entry.deviceIdFormat = request_.deviceIdFormat.value_or(entry.deviceIdFormat);
}

void ProductDataChange::addSerie() {
    require(request_.serieId, ProductPath::kSerieId);
    int number = 1;
    while (project_.findSerie(serieCodeOf(number))) {
        if (++number > kLastSerieNumber) {
            refuse(ApiError::kProjectDataFailed, "Too many series, no available ID");
        }
    }
    project_.addSerie(requireSerie([&](const astr& code) { return request_.source->serie(code); }),
                      serieCodeOf(number));
}

void ProductDataChange::modify() {
    takeEntryValues(requireEntry());
}

void ProductDataChange::remove() {
    if (request_.serieId.empty()) {
        project_.zppg_delete_full(request_.classIndex, requireEntry());
    } else {
        project_.deleteSerie(
            requireSerie([&](const astr& code) { return project_.findSerie(code); }));
    }
}

ProductListRow* ProductDataChange::findEntry() const {
    return project_.findEntry(request_.classIndex, request_.userCode, request_.familyKey);
}

ProductListRow& ProductDataChange::requireEntry() const {
    require(request_.familyKey, ProductPath::kFamilyKey);
    require(request_.userCode, ProductPath::kUserCode);
    ProductListRow* entry = findEntry();
    if (!entry) {
        refuse(ApiError::kNoSuchItem,
               formatText("class=%s, usercode=%s, productkey=%s", request_.classId,
                          request_.userCode, request_.familyKey));
    }
    return *entry;
}

template <class Find>
const SerieRow& ProductDataChange::requireSerie(Find find) const {
    const int number = api::toInteger(narrowToUstr(request_.serieId));
    for (const astr& code : {request_.serieId, serieCodeOf(number)}) {
        const SerieRow* serie = find(code);
        if (serie && request_.classIndex ==
                         (serie->kind == SerieKind::kDuct ? kDuctSeriesClass : kPipeSeriesClass)) {
            return *serie;
        }
    }
    refuse(ApiError::kProjectDataFailed, "Serie record not found in product ZPK");
}

void carryOut(const ProductDataRequest& request) {
    const auto change = [&](void (ProductDataChange::*operation)(), std::string_view failure) {
        if (!ProductDatabase::change([&](ProductDatabase& project) {
                (ProductDataChange(request, project).*operation)();
            })) {
            refuse(ApiError::kProjectDataFailed, failure);
        }
    };
    switch (request.operation) {
        case ProductDataRequest::Operation::kAdd:
            return change(&ProductDataChange::add, "Failed to add part to ZPK");
        case ProductDataRequest::Operation::kModify:
            return change(&ProductDataChange::modify, "Failed to modify part to ZPK");
        case ProductDataRequest::Operation::kDelete:
            return change(&ProductDataChange::remove, "Failed to delete part from ZPK");
    }
}

}  // namespace

std::int32_t ITAVManageProductData(const char16_t* request, std::int32_t* code) {
    return api::runCall(code, [request] {
        if (std::optional<XmlRequestReader> reader = XmlRequestReader::parse(ustr(request))) {
            carryOut(ProductDataRequest::read(*reader));
        }
        return lastErrorCode();
    });
}
