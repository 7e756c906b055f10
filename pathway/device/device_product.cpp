// What a device takes from its product: valve, collar, grille and name; and exchanging the product.

#include <algorithm>
#include <cmath>
#include <limits>

#include "drawing/text/text_conversion.h"
#include "parts/part_classify.h"
#include "parts/volume_totals.h"
#include "pathway/base/catalogue_product.h"
#include "pathway/base/product_texts.h"
#include "pathway/device/device.h"
#include "pathway/device/device_refit.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/pipe/zirn_pipe.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/util/keyed_text.h"

namespace {

constexpr std::string_view kProductTag = "ATT_PRODUCTID";
// In characters of the text as it comes in, before conversion.
constexpr std::size_t kLongestProductKey = 30;

/// The keys of a product's parameter text.
namespace Key {
constexpr std::string_view kCollarLength = "CL";
constexpr std::string_view kCollarDiameter = "CLD";
constexpr std::string_view kGrilleAngle = "CA";
constexpr std::string_view kWidth = "B";
constexpr std::string_view kHeight = "H";
constexpr std::string_view kDiameter = "D";
constexpr std::string_view kRadiatorDepth = "W1";
constexpr std::string_view kWallDistance = "W2";
}  // namespace Key

/// A shape holds the grille angle in hundredths of a degree.
constexpr int kShapeUnitsPerDegree = 100;

/// Without its fraction, and within the 16 bits that are filed of a shape value.
std::int32_t asShapeValue(double value) {
    using Limits = std::numeric_limits<std::int16_t>;
    // NaN is caught first because clamping would let it through, and converting it to an integer
    // is undefined. Otherwise 12.9 becomes 12 and 40000 becomes 32767.
    return std::isnan(value)
               ? 0
               : static_cast<std::int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

}  // namespace

// Water and sewer devices answer false even when their first code is filled, so they go by their
// shape and not by a product.
bool ZIRNPathwayDevice::hasProductCode(bool /*flag*/) const {
    return partType() != PartType::kWaterDevice && partType() != PartType::kSewerDevice &&
           !productCode1().empty();
}

ustr ZIRNPathwayDevice::getProductVariable1() const {
    return productVariable1Of(*this);
}

ustr ZIRNPathwayDevice::getDescriptionText() const {
    return descriptionTextOf(*this);
}

// Begins with the product's own parameter text and sets the device's present dimensions in it by
// key. The text is cut one short of kKeyedTextSize, the size that is also given to each key that
// is set.
astr ZIRNPathwayDevice::getProductName() const {
    const astr codes = productCode2() + productCode3();
    std::string name(cutAtCharacter(codes, kKeyedTextSize - 1));
    const auto set = [&name](std::string_view key, double value) {
        util_setKeyNumber(name, kKeyedTextSize, key, value);
    };

    // Components need only their cross-section and return early, so no collar length or grille
    // angle is set for them.
    if (PartClassify::isAirComponent(*this) || PartClassify::isPipeComponent(*this)) {
        if (size_.isRectangular()) {
            set(Key::kWidth, size_.first);
            set(Key::kHeight, size_.second);
        } else if (size_.shape == SizeShape::kRound) {
            set(Key::kDiameter, size_.first);
        }
        return name;
    }

    set(Key::kCollarLength, collarLength());
    set(Key::kGrilleAngle, grilleAngle());
    if (isRadiator()) {
        set(Key::kWidth, shapeValue(RadiatorShape::kWidth));
        set(Key::kHeight, shapeValue(RadiatorShape::kHeight));
    } else if (partType() == PartType::kWaterDevice) {
        set(Key::kWidth, shapeValue(1));
    } else if (partType() == PartType::kSewerDevice) {
        // A shape without a known well size still sets both keys, from a default WellSize.
        const WellSize well = za2_wellSize(shortShape()).value_or(WellSize{});
        set(Key::kDiameter, well.diameter);
        set(Key::kHeight, well.height);
    }
    return name;
}

// The collar diameter is derived anew because the stored one would otherwise outlive the product
// it came from.
int ZIRNPathwayDevice::updateShapeFromProduct() {
    if (PartClassify::isAirDevice(*this) && hasCollarDiameter()) {
        refreshCollarDiameter();
    }
    const double depth = util_getKeyNumber(productCode2(), Key::kRadiatorDepth);
    const double wallDistance = util_getKeyNumber(productCode2(), Key::kWallDistance);
    // Both values must be given: a depth without a wall distance changes neither.
    if (isRadiator() && depth > 0 && wallDistance > 0) {
        for (const auto& [index, value] : {std::pair(RadiatorShape::kDepth, depth),
                                           std::pair(RadiatorShape::kWallDistance, wallDistance)}) {
            // A shape may be too short to have these fields, and then it is left as it is.
            if (index < shape().size()) {
                setShapeValue(static_cast<int>(index), asShapeValue(value));
            }
        }
    }
    return 0;
}

// Radiator and valve.

const ustr& ZIRNPathwayDevice::getProductId() const {
    assertReadEnabled();
    return productId_;
}

void ZIRNPathwayDevice::setProductId(ustr id) {
    assertWriteEnabled();
    productId_ = std::move(id);
    // The valve is found by id and lookup code together, so both setters try. Whichever is called
    // second completes the pair.
    refreshProductValue();
}

const astr& ZIRNPathwayDevice::getProductLookupCode() const {
    assertReadEnabled();
    return lookupCode_;
}

void ZIRNPathwayDevice::setProductLookupCode(astr code) {
    assertWriteEnabled();
    lookupCode_ = std::move(code);
    refreshProductValue();
}

const ustr& ZIRNPathwayDevice::getThirdProductText() const {
    assertReadEnabled();
    return thirdProductText_;
}

void ZIRNPathwayDevice::setThirdProductText(ustr text) {
    assertWriteEnabled();
    thirdProductText_ = std::move(text);
}

// The value is 0 whenever the result is false. An empty id or code ends the search before the
// catalogue is asked.
bool ZIRNPathwayDevice::lookupProductValue(float& value) const {
    value = 0;
    if (getProductId().empty() || lookupCode_.empty()) {
        return false;
    }
    const auto valve = ser_findProduct(kValveProductIndex, kValveTable, productId_, lookupCode_);
    if (valve) {
        value = valve->size.first;
    }
    return valve.has_value();
}

// A failed lookup leaves the stored valve size as it was, so the size of an earlier valve can
// remain.
void ZIRNPathwayDevice::refreshProductValue() {
    if (float value = 0; lookupProductValue(value)) {
        writableVariables().set(Var::kRadiatorValveSize, value);
    }
}

float ZIRNPathwayDevice::heatingPower() const {
    assertReadEnabled();
    return heatingPower_;
}

bool ZIRNPathwayDevice::setHeatingPower(float power) {
    assertWriteEnabled();
    heatingPower_ = power;
    return true;
}

float ZIRNPathwayDevice::settingValue() const {
    assertReadEnabled();
    return setting_;
}

void ZIRNPathwayDevice::setPercentValue(float percent) {
    assertWriteEnabled();
    setting_ = percent;
}

// Only plain radiators add to the totals. Shape values are in millimetres and are passed on in
// metres, so a width of 1000 becomes 1.0. The volume comes back in litres and is added in cubic
// millimetres: 12 litres count as 12,000,000.
void ZIRNPathwayDevice::collectForSection(VolumeTotals& totals) const {
    constexpr double kMetresPerMillimetre = 0.001;
    constexpr double kCubicMillimetresPerLitre = 1e6;
    if (!isPlainRadiator()) {
        return;
    }
    const int type = baseSystemType();
    const char* productClass = Classify::systypeIsHeat(type)    ? "HHR"
                               : Classify::systypeIsWater(type) ? "WRD"
                                                                : "";
    const double litres = pipe_radiatorContentVolume(
        productClass, getProductCode(), shapeValue(RadiatorShape::kWidth) * kMetresPerMillimetre,
        shapeValue(RadiatorShape::kHeight) * kMetresPerMillimetre);
    totals.addRadiatorVolume(litres * kCubicMillimetresPerLitre, static_cast<std::int16_t>(type));
}

// Collar and grille.

std::optional<double> ZIRNPathwayDevice::modelParameter(std::string_view key) const {
    // Empty when there is no model, or when the model does not know the key. The model is created
    // for this one question and freed on return, so asking repeatedly is costly.
    const std::unique_ptr<ParametricModel> model = productModelValue();
    if (!model) {
        return std::nullopt;
    }
    // Must come before the question, so that the answer is for this product's parameters.
    model->setParameters(productCode2());
    return model->parameter(key);
}

// The first source that applies wins: a value set on the device, the shape for a device without
// product code, the product's text, and last its model. A stored 0 counts as set, whereas a 0 from
// the text passes the question on to the model. A collar that cannot be adjusted gives 0 even if a
// value is stored.
double ZIRNPathwayDevice::collarValue(DoubleVariable own, int shapeIndex,
                                      std::string_view key) const {
    if (!PartClassify::canHaveAdjustableCollar(*this)) {
        return 0;
    }
    if (const double* value = variables().find(own)) {
        return *value;
    }
    if (lacksProductCode()) {
        // Field 0 holds the shape code, so an index must be above it to name a dimension.
        return shapeIndex > 0 ? shapeValue(shapeIndex) : 0;
    }
    const double named = util_getKeyNumber(productCode2(), key);
    return named != 0 ? named : modelParameter(key).value_or(0);
}

double ZIRNPathwayDevice::collarLength() const {
    return collarValue(Var::kCollarLength, vylshape_collarlength_index(shortShape()),
                       Key::kCollarLength);
}

double ZIRNPathwayDevice::collarDiameter() const {
    return collarValue(Var::kCollarDiameter, vylshape_collardiameter_index(shortShape()),
                       Key::kCollarDiameter);
}

// For a device with a product code only the stored angle counts; neither text nor model is asked.
// The factor 1.0 keeps the fraction in the division: 4550 gives 45.5, not 45.
double ZIRNPathwayDevice::grilleAngle() const {
    if (const double* angle = variables().find(Var::kGrilleAngle)) {
        return *angle;
    }
    const int index = vylshape_grilleangle_index(shortShape());
    return lacksProductCode() && index > 0 ? 1.0 * shapeValue(index) / kShapeUnitsPerDegree : 0;
}

// With a product code it is enough that the model knows the key; the diameter itself may be 0.
bool ZIRNPathwayDevice::hasCollarDiameter() const {
    return lacksProductCode() ? vylshape_collardiameter_index(shortShape()) > 0
                              : modelParameter(Key::kCollarDiameter).has_value();
}

void ZIRNPathwayDevice::refreshCollarDiameter() {
    // Has to be erased first: collarValue() prefers the stored value and would hand back the old
    // diameter. The new one then stays in force until the next refresh.
    writableVariables().erase(Var::kCollarDiameter);
    const double diameter = collarDiameter();
    writableVariables().set(Var::kCollarDiameter, diameter);
}

// The result tells whether the shape took the value, not whether the length was set: with a
// product code it is false although the length is stored. The variable keeps the fraction and the
// shape loses it, so 120.7 is filed as 120 there.
bool ZIRNPathwayDevice::setCollarLength(double length) {
    writableVariables().set(Var::kCollarLength, length);
    dropCachedGeometry();
    const int index = vylshape_collarlength_index(shortShape());
    return lacksProductCode() && index != kNoShapeField &&
           setShapeValue(index, asShapeValue(length));
}

bool ZIRNPathwayDevice::setGrilleAngle(double degrees) {
    writableVariables().set(Var::kGrilleAngle, degrees);
    dropCachedGeometry();
    const int index = vylshape_grilleangle_index(shortShape());
    // The shape gets whole degrees only: 45.7 is filed as 4500, while the variable, which
    // grilleAngle() reads first, keeps 45.7. From 328 degrees up the shape value is capped at
    // 32767.
    return lacksProductCode() && index != kNoShapeField &&
           setShapeValue(index, asShapeValue(std::trunc(degrees) * kShapeUnitsPerDegree));
}

// Exchanging the product.

int ZIRNPathwayDevice::setAttribute(std::string_view tag, std::u16string_view value) {
    if (tag != kProductTag) {
        return ZIRNPathwayObject::setAttribute(tag, value);
    }
    // A view without data is refused, but an empty text that has data goes on to the search as a
    // key.
    const bool isKey = value.data() && value.size() <= kLongestProductKey;
    return isKey ? changeProduct(value) : AttributeResult::kBadValue;
}

// The family stays and only the key within it changes. Up to the search nothing has been touched,
// so these early results leave the device as it was.
int ZIRNPathwayDevice::changeProduct(std::u16string_view productKey) {
    const astr family = getProductCode();
    if (family.empty()) {
        return AttributeResult::kNoProductFamily;
    }
    const std::optional<ProductRecord> product = findProduct(
        duc_productClassText(partType(), baseSystemType()), family, wideToAstr(productKey));
    if (!product) {
        return AttributeResult::kUnknownProduct;
    }

    // Must be taken before the setters below: it is what still knows the old port, to which the
    // new product is fitted.
    const PartDwp before = recordWithModel(*this);
    setProductKey(productKeyOf(*product));
    setShownProductCode(product->shownCode.str());
    setDuctSize(product->size);
    // Only the filled part of the record's shape array belongs to the product.
    setShape(product->shape.first(product->shapeCount));
    // Comes after the whole group of setters, so that the fit works from the complete new product.
    productChanged();

    if (isSegmentMounted()) {
        // No fit's scope could open the grille while the caller holds it.
        reseatGrille(*this);
    } else if (DeviceConnectionFit(before, recordWithModel(*this))
                   .apply(this, getModelFrames(before, PartSpace::kWorld), /*adjustCollar=*/true,
                          /*keepPort=*/false, /*checkAlignment=*/false) < 0) {
        // The new product is already in place at this point; only the fit to the run has failed,
        // and the dimensions are not renewed.
        return AttributeResult::kRefitFailed;
    }
    redimension();
    return AttributeResult::kOk;
}
