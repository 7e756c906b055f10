/*
 * Turns the class, family and product named in a request into catalogue data and puts it on a
 * part. applyProductData() narrows step by step: readProductClass() gives the class, the project's
 * list gives the family entry, and that entry leads to the product record. The part is changed
 * only in takeProduct(), once all three are found, so a failed lookup leaves it as it was.
 * Failures come back with the last error set.
 */
#include "api/requests/requested_product.h"

#include "api/last_error.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_dwp.h"
#include "pathway/base/catalogue_product.h"
#include "pathway/base/pathway_object.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

void takeSymbol(ZIRNPathwayObject& part, const SymbolRow& symbol) {
    part.setVariableGeometryModel(Var::kSymbolModel, GeometryModel(symbol.elements));
    part.writableVariables().set(Var::kSymbolLength, symbol.length);
    part.writableVariables().set(Var::kSymbolScaling, symbol.mode);
}

void takeProduct(ZIRNPathwayObject& part, const ProductListEntry& family,
                 const ProductRecord& product) {
    part.setProductKey(productKeyOf(product));
    part.setSerieId(family.userCode.str());
    part.setShownProductCode(product.shownCode.str());
    part.setVariableString(Var::kNationalCode, family.nationalCode.str());
    part.setVariableString(Var::kProductVariable1, family.productVariable1.str());
    part.setShape(product.shape.first(product.shapeCount));

    // Made after the setters above, so that it starts from the part with its new key and shape.
    // Size, converted shape and symbol length are worked out in the record first, and
    // applyPartRecord() then hands them to the part together.
    PartDwp record(part, RecordMode::kGeneral);
    record.size = product.size;
    sym2D_convertShape(record);
    if (const SymbolRow* symbol = sym2D_getGmmodelFromZPK(family.symbolName.str())) {
        takeSymbol(part, *symbol);
        if (record.shapeCount > 0) {
            za2_updateShapeWith1DSymbolLen(record, symbol->length);
        }
    }
    part.applyPartRecord(record, RecordMode::kProperties);
}

}  // namespace

std::optional<RequestedClass> readProductClass(const XmlRequestReader& request,
                                               std::string_view root) {
    const astr namePath = formatText("/%s/ZPKClass/Name", root);
    const astr idPath = formatText("/%s/ZPKClass/ID", root);
    const ustr name = request.readText(namePath);
    astr id = wideToAstr(request.readText(idPath));
    // True both when the two are given and when neither is, since the tests then agree.
    if (name.empty() == id.empty()) {
        setLastErrorText(ApiError::kExactlyOneRequired, formatText("%s or %s", namePath, idPath));
        return std::nullopt;
    }
    if (id.empty()) {
        id = zpkb_zpkclassfromclearname(name);
    }
    const int number = ser_productClassNumber(id);
    if (number < 0) {
        // With an id given the name is empty, so the text is the id alone; otherwise it is the
        // name followed by whatever id was found for it.
        setNotInProject(ApiError::kIllegalValue, name + narrowToUstr(id));
        return std::nullopt;
    }
    return RequestedClass{id, number};
}

std::int32_t applyProductData(const XmlRequestReader& request, ZIRNPathwayObject& part) {
    const std::optional<RequestedClass> productClass = readProductClass(request, "CreatePart");
    if (!productClass) {
        return lastErrorCode();
    }
    const auto& [classId, classNumber] = *productClass;

    const ustr userCode = request.readText("/CreatePart/Usercode");
    const astr familyKey = wideToAstr(request.readText("/CreatePart/ProductFamilyKey"));
    const int position = zppg_find_index_nmb(classNumber, userCode, familyKey);
    // A negative position means no match and must not be used as an index; an entry missing from
    // the list ends in the same error.
    const std::optional<ProductListEntry> family =
        position < 0 ? std::nullopt : ser_productListEntry(classNumber, position);
    if (!family) {
        return setLastErrorText(
            ApiError::kNoSuchItem,
            formatText("class=%s, usercode=%s, productfamilykey=%s", classId, userCode, familyKey));
    }

    const ustr key = request.readText("/CreatePart/ProductKey");
    // Searches with the family key of the entry found, not with the text of the request.
    const std::optional<ProductRecord> product =
        findProduct(classId, family->familyKey.str(), wideToAstr(key));
    if (!product) {
        return setLastErrorText(
            ApiError::kNoSuchItem,
            formatText("class=%s, usercode=%s, productkey=%s", classId, userCode, key));
    }
    takeProduct(part, *family, *product);
    return ApiError::kNone;
}
