// The fields that a device gives to a property text.

#include "drawing/coordinates/view_transformation.h"
#include "drawing/text/label_text.h"
#include "drawing/text/text_ids.h"
#include "pathway/base/property_fields.h"
#include "pathway/device/device.h"
#include "platform/libraries/a2d/part_queries.h"
#include "platform/libraries/a2d/shape_registry.h"
#include "platform/libraries/util/classify.h"

namespace {

/// Nothing for a code of another family; the empty text for one that the device has no value for.
using Field = std::optional<ustr>;

constexpr int kSignificantDigits = 2;

// A missing variable gives the empty text and not nullopt, so the code counts as answered and the
// search in formatPropertyValue ends there. The scale is applied before rounding, and callers that
// leave it out show the stored value as it is.
ustr variableText(const QVar2& store, FloatVariable id, const PropertyFormat& format,
                  double scale = 1) {
    return store.exists(id) ? fixedText(store.get(id) * scale, format) : ustr();
}

// Codes differ by case: "ST" is the second value, "St" the free text. A code outside these three
// gives nullopt and goes on to the next family.
Field sprinklerField(const QVar2& store, PropertyCode code, const PropertyFormat& format) {
    switch (code) {
        case propertyCode("SK"):
            return variableText(store, Var::kSprinklerValue1, format);
        case propertyCode("ST"):
            return variableText(store, Var::kSprinklerValue2, format);
        case propertyCode("St"):
            return store.get(Var::kSprinklerText);
        default:
            return std::nullopt;
    }
}

/// Of tap water, the last flow that the calculation has left.
float shownFlow(const ZIRNPathwayDevice& device) {
    const int type = device.baseSystemType();
    if (type != SystemType::kColdWater && type != SystemType::kHotWater) {
        return device.sizingFlow();
    }
    float flow = 0;
    // Each get falls back on the flow found so far, so a later variable overrides an earlier one
    // only if it exists. With 0.2 in kWaterFlow1, 0.3 in kWaterFlow4 and the others absent, the
    // result is 0.3; with none of them it is 0. The order of the list is therefore the order of
    // precedence, the last being the strongest.
    for (const FloatVariable id :
         {Var::kWaterFlow1, Var::kWaterFlow3, Var::kWaterFlow4, Var::kCirculationFlow}) {
        flow = device.variables().get(id, flow);
    }
    return flow;
}

ustr flowCoefficientOf(const ZIRNPathwayDevice& device) {
    const int type = device.systemType();
    // Asks systemType and not baseSystemType, since circulation water has to be told apart here.
    // Both circulating systems use the circulation flow; the others use the sizing flow.
    const bool circulates = type == SystemType::kHotWater || type == SystemType::kCirculationWater;
    const CalculatedValues& values = device.calculatedValues();
    return flowCoefficientText(
        circulates ? device.variables().get(Var::kCirculationFlow) : values.sizingFlow,
        device.partType() == PartType::kRadiator ? values.secondPressureDrop : values.pressureDrop);
}

Field flowField(const ZIRNPathwayDevice& device, PropertyCode code, const PropertyFormat& format) {
    // Builds on sizingFlow and not on shownFlow, so tap water flows from the variables do not show
    // in "Q1" and "Q8". The sign tells the system and not the value: supply air gets a plus, every
    // other system a minus.
    const auto signedFlow = [&](double unit) -> ustr {
        const char16_t* sign = device.baseSystemType() == SystemType::kSupplyAir ? u"+" : u"-";
        return sign + fixedText(device.sizingFlow() * unit * format.scale, format);
    };
    switch (code) {
        case propertyCode("QV"):
            return Classify::systypeIsDuctwork(device.baseSystemType())
                       ? formatSignificant(shownFlow(device), kSignificantDigits)
                       : formatSignificantOneDecimal(shownFlow(device), kSignificantDigits);
        case propertyCode("Q3"):
            return formatSignificant(shownFlow(device) * kCubicMetresPerHour, kSignificantDigits);
        case propertyCode("Q4"):
            return formatSignificant(shownFlow(device) * kSecondsPerHour, kSignificantDigits);
        case propertyCode("Q1"):
            return signedFlow(1);
        case propertyCode("Q8"):
            return signedFlow(kCubicMetresPerHour);
        case propertyCode("KV"):
            return flowCoefficientOf(device);
        default:
            return std::nullopt;
    }
}

Field levelField(const ZIRNPathwayDevice& device, PropertyCode code) {
    const std::optional<LevelField> field = LevelField::of(code);
    if (!field) {
        return std::nullopt;
    }
    // The lower extent is negated before pick chooses among position level, upper and lower
    // extent; the floor elevation only enters in the text.
    const auto [upper, lower] = device.verticalExtents(ViewTransformationHelperDummy());
    return field->text(field->pick(device.levelAboveFloor(device.position()), upper, -lower),
                       device.floorElevation());
}

}  // namespace

bool ZIRNPathwayDevice::formatPropertyValue(PropertyCode code, ustr& text,
                                            const PropertyFormat& format) const {
    const bool isSprinkler = partType() == PartType::kSprinkler;
    // All five fields are worked out before the first is tested, so each function must bear a code
    // that is not its own. The order settles codes that two families know: "PW" of a radiator is
    // its heating power, and the kPower variable of ownPropertyText is used for other devices.
    for (const Field& field :
         {isSprinkler ? sprinklerField(variables(), code, format) : std::nullopt,
          isRadiator() ? radiatorText(code, format) : std::nullopt, ownPropertyText(code, format),
          flowField(*this, code, format), levelField(*this, code)}) {
        // Tests whether there is an answer, not whether it has any text: an empty text is stored
        // too and keeps the base class from being asked.
        if (field) {
            text = *field;
            return true;
        }
    }
    return ZIRNPathwayObject::formatPropertyValue(code, text, format);
}

Field ZIRNPathwayDevice::radiatorText(PropertyCode code, const PropertyFormat& format) const {
    // A shape with too few values gives the empty text instead of a read past its end.
    const auto shapeText = [this](std::size_t index) {
        return index < shape().size() ? fixedText(shape()[index], 0) : ustr();
    };
    switch (code) {
        case propertyCode("L1"):
            return shapeText(RadiatorShape::kWidth);
        case propertyCode("L3"):
            return shapeText(RadiatorShape::kHeight);
        case propertyCode("PW"):
            return fixedText(heatingPower_ * format.scale, format);
        case propertyCode("RV"):
            return variableText(variables(), Var::kRadiatorValveSize, format);
        default:
            return std::nullopt;
    }
}

Field ZIRNPathwayDevice::ownPropertyText(PropertyCode code, const PropertyFormat& format) const {
    switch (code) {
        case propertyCode("LP"):
            return fixedText(value4009_ * format.scale, format);
        case propertyCode("PW"):
            return variableText(variables(), Var::kPower, format, format.scale);
        case propertyCode("VU"):
            return productId_;
        case propertyCode("DC"):
        case propertyCode("DD"):
        case propertyCode("Dd"):
            return sizeText(code, size_, format);
        case propertyCode("A1"):
        case propertyCode("A2"):
            return settingText(setting_, format);
        // A device with two ports and one connection shows the open end text. When the counts
        // agree the answer is the empty text, which still ends the search.
        case propertyCode("OE"):
            return connectionCount() != getPortCount() ? TextId::kOpenEnd.text() : ustr();
        case propertyCode("CD"):
            return fixedText(collarDiameter(), 0);
        default:
            return std::nullopt;
    }
}
