// What a component tells of its product, and its property texts.

#include "drawing/coordinates/view_transformation.h"
#include "parts/part_dwp.h"
#include "pathway/base/product_texts.h"
#include "pathway/base/property_fields.h"
#include "pathway/component/component.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/util/keyed_text.h"

namespace {

// At or below this a drop counts as none, and code Pd then shows an empty text instead of a zero.
constexpr double kLeastShownPressureDrop = 0.1;  ///< Pa

/// The types whose product code names data, but no body.
bool isDrawnFromShape(char type) {
    // These letters split parts with a product code between hasProductCode and
    // hasProductCodeForType, so a type added or removed here changes both answers.
    switch (type) {
        case PartType::kFireDamper:
        case PartType::kLabel:
        case PartType::kOtherValve:
        case PartType::kSewerComponent:
        case PartType::kStopValve:
        case PartType::kWaterDevice:
        case PartType::kZoneValve:
            return true;
        default:
            return false;
    }
}

/// The size under which the component's product stands in a table; empty when it is not there.
ustr tableSizeText(const ZIRNPathwayComponent& valve, int productIndex, std::string_view table,
                   const PropertyFormat& format) {
    // Both keys are needed to find the row, so the lookup is skipped when either is missing.
    if (valve.serieId().empty() || valve.productKey().empty()) {
        return {};
    }
    // The row's first size number is shown, not the valve's own size. A product that is not found
    // gives an empty text.
    const auto product = ser_findProduct(productIndex, table, valve.serieId(), valve.productKey());
    return product ? fixedText(product->size.first, format) : ustr();
}

// An empty text and nullopt mean different things here. An empty text says that the code is known
// but has nothing to show, and ends the search. nullopt says that the code is not a valve's, so
// formatPropertyValue goes on to the base class.
std::optional<ustr> valveField(const ZIRNPathwayComponent& valve, PropertyCode code,
                               const PropertyFormat& format) {
    switch (code) {
        // DV takes its table from the part type, while RV below looks in the one fixed valve
        // table. The same valve can therefore show a size for one code and nothing for the other.
        case propertyCode("DV"): {
            const int index = duc_productIndex(valve.partType());
            return tableSizeText(valve, index, ser_productTableName(index), format);
        }
        case propertyCode("RV"):
            return tableSizeText(valve, kValveProductIndex, kValveTable, format);
        // The flow is per second and is shown per hour, so 0.5 becomes 1800.
        case propertyCode("Q4"):
            return fixedText(valve.sizingFlow() * kSecondsPerHour, 0);
        case propertyCode("VU"):
            return valve.serieId();
        default:
            return std::nullopt;
    }
}

// Works out centre, upper and lower level together and lets the field pick the one that its code
// asks for. System types from kOffset upwards have no level text, and the order of the SystemType
// values matters for that test.
ustr levelText(const ZIRNPathwayComponent& component, LevelField field) {
    if (component.systemType() >= SystemType::kOffset) {
        return {};
    }
    const auto [above, below] = component.getVerticalExtents(ViewTransformationHelperDummy());
    const double centre = component.levelAboveFloor(component.position());
    return field.text(field.pick(centre, above, below), component.floorElevation());
}

/// Valves of hot tap water are set for the flow that circulates.
float settingFlow(const ZIRNPathwayComponent& component) {
    const int type = component.systemType();
    return type == SystemType::kHotWater || type == SystemType::kCirculationWater
               ? component.variables().get(Var::kCirculationFlow)
               : component.sizingFlow();
}

// Level codes are tried first, then the codes of every component, and valve codes last. A code
// handled in an earlier step never reaches a later one.
std::optional<ustr> ownField(const ZIRNPathwayComponent& component, PropertyCode code,
                             const PropertyFormat& format) {
    if (const std::optional<LevelField> level = LevelField::of(code)) {
        return levelText(component, *level);
    }
    switch (code) {
        case propertyCode("DC"):
        case propertyCode("DD"):
        case propertyCode("Dd"):
            return sizeText(code, component.getDuctSize(), format);
        case propertyCode("KV"):
            // The coefficient follows from the flow and the pressure drop together, so a hot water
            // valve is rated by its circulation flow and not by its sizing flow.
            return flowCoefficientText(settingFlow(component), component.pressureDrop());
        case propertyCode("A1"):
        case propertyCode("A2"):
            return settingText(component.settingValue(), format);
        case propertyCode("L1"): {
            const auto body = za2_dimensions(PartDwp(component, RecordMode::kGeneral));
            return body ? fixedText(body->length, 0) : ustr();
        }
        // The drop is kept in pascals and divided by 1000 for the text, so 25000 gives 25.
        case propertyCode("Pd"): {
            const double pascals = component.getUserPressureDrop();
            return pascals > kLeastShownPressureDrop ? fixedText(pascals / 1000, 0) : ustr();
        }
        default:
            // For a part that is no valve these codes stay unanswered and pass on to the base
            // class.
            return component.hasValveData() ? valveField(component, code, format) : std::nullopt;
    }
}

}  // namespace

float ZIRNPathwayComponent::settingValue() const {
    assertReadEnabled();
    return setting_;
}

// Stores the number as it comes, without a range check. settingValue and the codes A1 and A2 read
// the same member.
void ZIRNPathwayComponent::setPercentValue(float percent) {
    assertWriteEnabled();
    setting_ = percent;
}

bool ZIRNPathwayComponent::hasValveData() const {
    const char type = partType();
    return type == PartType::kZoneValve || type == PartType::kRadiatorValve ||
           type == PartType::kStopValve || type == PartType::kOtherValve;
}

// Valves and other parts are judged differently. Another part needs a product code and a type that
// is not drawn from its shape, while a valve is judged by the ports of its evaluated model.
bool ZIRNPathwayComponent::hasProductCode(bool /*flag*/) const {
    if (!Classify::partIsValve(partType())) {
        return !isDrawnFromShape(partType()) && !productCode1().empty();
    }
    // Of valves, only those that turn a corner are drawn by their product's model.
    const std::unique_ptr<ParametricModel> model = productModelValue();
    if (!model) {
        return false;
    }
    // The record needs its model, shape and ports before partHasBendPorts can judge it. The swap
    // hands the evaluated model over without copying it.
    PartDwp product;
    model->evaluate().swap(product.model);
    fillRecordShape(product);
    fillRecordPorts(product);
    return Classify::partHasBendPorts(product);
}

bool ZIRNPathwayComponent::hasProductCodeForType() const {
    return isDrawnFromShape(partType()) && !productCode1().empty();
}

bool ZIRNPathwayComponent::lacksProductCode() const {
    return !hasProductCode();
}

astr ZIRNPathwayComponent::getProductName() const {
    // One character is left free within the keyed text's size. The codes are joined and cut first,
    // because the size keys are then set in this same text.
    astr name(cutAtCharacter(productCode2() + productCode3(), kKeyedTextSize - 1));
    // Every shape but the rectangular one is described by a single D, taken from the first size
    // number.
    if (size_.isRectangular()) {
        util_setKeyNumber(name, kKeyedTextSize, "B", size_.first);
        util_setKeyNumber(name, kKeyedTextSize, "H", size_.second);
    } else {
        util_setKeyNumber(name, kKeyedTextSize, "D", size_.first);
    }
    util_setKeyNumber(name, kKeyedTextSize, "L", getDimensions().length);
    return name;
}

ustr ZIRNPathwayComponent::getProductVariable1() const {
    return productVariable1Of(*this);
}

ustr ZIRNPathwayComponent::getDescriptionText() const {
    return descriptionTextOf(*this);
}

bool ZIRNPathwayComponent::formatPropertyValue(PropertyCode code, ustr& text,
                                               const PropertyFormat& format) const {
    // An empty text counts as an answer too: it is handed out with true, and the base class is not
    // asked.
    if (std::optional<ustr> field = ownField(*this, code, format)) {
        text = std::move(*field);
        return true;
    }
    return ZIRNPathwayObject::formatPropertyValue(code, text, format);
}
