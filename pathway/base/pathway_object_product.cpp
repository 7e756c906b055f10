// The product that a pathway object stands for: its names, its data and its models.

#include "pathway/base/pathway_object.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "store/data_object.h"
#include "store/data_records.h"

namespace {

/// Without the characters that a dictionary's key must not have.
astr asRecordName(astr name) {
    // One character stands for one character: "A;B=C|D" becomes "A_B#C!D". Filing and finding must
    // both use this form, or a record would not be found again.
    std::ranges::replace(name, ';', '_');
    std::ranges::replace(name, '=', '#');
    std::ranges::replace(name, '|', '!');
    return name;
}

/// Hands the store of a data record, of either class, to `read`. False when it does not open.
template <class Read>
bool readDataRecord(AcDbObjectId id, Read read) {
    // The two classes are opened in turn, and the second is tried only if the id does not open as
    // the first.
    if (const AcDbObjectPointer<DataObject2> record{id}) {
        read(record->store());
        return true;
    }
    if (const AcDbObjectPointer<DataObject> record{id}) {
        read(record->store());
        return true;
    }
    return false;
}

AcDbObjectId fileProductBody(const ustr& name, AcDbDatabase* drawing, const gm_model& body) {
    const AcDbObjectId id = createDataRecord(name, drawing);
    if (const AcDbObjectPointer<DataObject2> record{id, AcDb::kForWrite}) {
        // getGeometryModel reads the body back from this same variable.
        record->storeForWrite().setGeometryRecords(Var::kProductGeometry, body);
    }
    return id;
}

/// A drawing holds one body for each set of parameters of a parametric product. Makes that of the
/// object's present ones, if it is the first to have them.
void ensureProductBody(ZIRNPathwayObject& object) {
    const ustr name = narrowToUstr(object.geometryModelKey());
    const AcDbObjectId linked = object.productGeometryRecordId();
    AcDbObjectId record = findDataRecord(name, object.database());
    // Nothing is to be done if the body exists and the object reaches it, either by name, when it
    // has no link, or because its link leads there already.
    if (!record.isNull() && (linked.isNull() || linked == record)) {
        return;
    }
    // Without model data the product is not parametric, and a present link stays as it is.
    const std::unique_ptr<ParametricModel> model = object.productModelValue();
    if (!model) {
        return;
    }
    if (record.isNull()) {
        // The parameters are the second and third code joined by a semicolon. They are also part
        // of the record's name, so a body is found only under the values it was made from.
        model->setParameters(object.getProductName());
        record = fileProductBody(name, object.database(), model->evaluate());
    }
    // Only an object that already has a link gets a new one. The others go on finding the body by
    // name.
    if (!linked.isNull() && !record.isNull()) {
        object.setProductGeometryRecordId(record);
    }
}

}  // namespace

const astr& ZIRNPathwayObject::productCode1() const {
    assertReadEnabled();
    return productCodes_[0];
}

const astr& ZIRNPathwayObject::productCode2() const {
    assertReadEnabled();
    return productCodes_[1];
}

const astr& ZIRNPathwayObject::productCode3() const {
    assertReadEnabled();
    return productCodes_[2];
}

// Sets the three codes together but makes no body for them. That is the work of productChanged,
// which needs the new codes in place.
void ZIRNPathwayObject::setProductCodes(astr first, astr second, astr third) {
    assertWriteEnabled();
    productCodes_ = {std::move(first), std::move(second), std::move(third)};
}

// The semicolon is there even when a code is empty, so two empty codes give ";" and not an empty
// name.
astr ZIRNPathwayObject::getProductName() const {
    return productCode2() + ";" + productCode3();
}

// An empty buffer gives 0 and is not written to.
int ZIRNPathwayObject::getProductNameText(std::span<char> buffer) const {
    return buffer.empty() ? 0 : static_cast<int>(QM_strcpy_s(buffer, getProductName()));
}

ustr ZIRNPathwayObject::getNationalCode() const {
    return ser_insulationNationalCode(serieKindOf(systemType()), serieKey_);
}

ustr ZIRNPathwayObject::getMaterial() const {
    return ser_insulationMaterial(serieKindOf(systemType()), serieKey_);
}

// Only ducts have a value; for every other system it is 0.
double ZIRNPathwayObject::serieProductValue() const {
    return Classify::systypeIsDuctwork(systemType()) ? ser_ductArea(getProductCode(), getDuctSize())
                                                     : 0;
}

// An object outside a drawing has no place to file a body, and one without a first code has no
// product to make it from. Both are passed over, and the result is 0 in any case.
int ZIRNPathwayObject::productChanged() {
    assertWriteEnabled();
    if (database() && !productCode1().empty()) {
        ensureProductBody(*this);
    }
    return 0;
}

// Names the body for one set of parameters. The codes "P", "200" and "L" give "Qgm---P---200_L",
// as the semicolon of the product name is replaced.
astr ZIRNPathwayObject::geometryModelKey() const {
    return asRecordName("Qgm---" + productCode1() + "---" + getProductName());
}

// Takes the first code alone, so products that differ only in their parameters share one data
// record.
astr ZIRNPathwayObject::productDataKey() const {
    return asRecordName("Qmd---" + productCode1());
}

// A link has precedence, and the name is searched only without one. A link is returned as it is,
// even if its record does not open.
AcDbObjectId ZIRNPathwayObject::findProductDataRecord() const {
    const AcDbObjectId linked = productDataRecordId();
    return linked.isNull() ? findDataRecord(narrowToUstr(productDataKey()), database()) : linked;
}

AcDbObjectId ZIRNPathwayObject::findProductGeometryRecord() const {
    const AcDbObjectId linked = productGeometryRecordId();
    return linked.isNull() ? findDataRecord(narrowToUstr(geometryModelKey()), database()) : linked;
}

// The model is emptied first, so it is never left over from an earlier call. A custom device has
// its body in its own variables and succeeds if that has records. For a product, true means that
// the record opened, even if it holds no geometry.
bool ZIRNPathwayObject::getGeometryModel(gm_model& model) const {
    gm_empty(model);
    if (entityKind() == EntityKind::kDevice && partType() == PartType::kCustom) {
        getVariableGeometryModel(Var::kCustomSolidModel, model);
        return model.count > 0;
    }
    // Without a first code the name would identify no product, so no record is looked for.
    if (productCode1().empty()) {
        return false;
    }
    return readDataRecord(findProductGeometryRecord(), [&](const QVar2& store) {
        store.getGeometryRecords(Var::kProductGeometry, model);
    });
}

// The block stays empty when there is no record, and productModelValue takes that as no model.
ByteBlock ZIRNPathwayObject::getProductData() const {
    ByteBlock data;
    readDataRecord(findProductDataRecord(),
                   [&](const QVar2& store) { data = store.get(Var::kProductData); });
    return data;
}

std::unique_ptr<ParametricModel> ZIRNPathwayObject::productModelValue() const {
    const ByteBlock data = getProductData();
    return data.empty() ? nullptr : ParametricModel::fromBytes(data);
}

std::optional<AcDbExtents> ZIRNPathwayObject::getModelExtents() const {
    GeometryModel model;
    getGeometryModel(model);
    return gm_extents(model);
}

std::optional<std::array<AcGePoint3d, 8>> ZIRNPathwayObject::getModelBoxCorners() const {
    const std::optional<AcDbExtents> extents = getModelExtents();
    if (!extents) {
        return std::nullopt;
    }
    // The extents are measured along the axes of the model. Moving the corners, and not the
    // extents, to the world keeps the box turned with the object.
    const AcGeMatrix3d toWorld = gm_frame(position(), getXDirection(), direction());
    const AcGePoint3d low = extents->minPoint();
    const AcGePoint3d high = extents->maxPoint();
    std::array<AcGePoint3d, 8> corners;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        // The bits of the index choose between low and high: bit 0 for x, bit 1 for y, bit 2 for
        // z. Index 5 is binary 101 and gives high x, low y, high z.
        corners[index] =
            toWorld * AcGePoint3d(index & 1 ? high.x : low.x, index & 2 ? high.y : low.y,
                                  index & 4 ? high.z : low.z);
    }
    return corners;
}

GeometryModel ZIRNPathwayObject::getFirstStoredModel() const {
    GeometryModel model;
    getVariableGeometryModel(Var::kSymbolModel, model);
    return model;
}

GeometryModel ZIRNPathwayObject::getSecondStoredModel() const {
    GeometryModel model;
    getVariableGeometryModel(Var::kSecondStoredModel, model);
    return model;
}

// Without a stored model the symbol keeps the defaults of its type, and the length and scaling are
// not looked at.
ProductSymbol ZIRNPathwayObject::setupSymbol() const {
    ProductSymbol symbol{.model = getFirstStoredModel()};
    if (!symbol.model.empty()) {
        const double length = variables_.get(Var::kSymbolLength);
        // A length of 0 means that none was set, so the default takes its place.
        symbol.length = length != 0 ? length : ProductSymbol::kDefaultLength;
        symbol.scaling = static_cast<SymbolScaling>(variables_.get(Var::kSymbolScaling));
    }
    return symbol;
}
