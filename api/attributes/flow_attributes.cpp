// Flows, pressures and sound. What they mean for a stub depends on its `ExternalFunction`.

#include <algorithm>
#include <array>

#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/sound_bands.h"
#include "api/value_text.h"
#include "parts/part_classify.h"
#include "parts/part_dwp.h"
#include "pathway/device/device.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "platform/windows/text.h"

using enum AttributeId;

namespace {

constexpr double kLargestValue = 1e6;
constexpr double kLeastCurveValue = 1e-6;

/// Flow and pressure drop.
using CurvePoint = std::array<float, 2>;

struct ComputedAttribute {
    AttributeId id;
    std::string_view name;
};

/// What the dialog library computes.
constexpr ComputedAttribute kComputedAttributes[] = {
    {kFireHydrantPressureDrop, "ATT_DP_FIREP_PA"},
    {kCirculationPressureDrop, "ATT_DP_HEATRET_PA"},
    {kFireHydrantPressure, "ATT_P_FIREP_PA"},
    {kCirculationPressure, "ATT_P_HEATRET_PA"},
    {kSizingPressure, "ATT_P_SIZING_PA"},
    {kFireHydrantVelocity, "ATT_V_FIREP_MS"},
    {kCirculationVelocity, "ATT_V_HEATRET_MS"},
    {kSizingVelocity, "ATT_V_SIZING_MS"},
    {kWaterFlowPercent, "ATT_WATERFLOWP"},
    {kWaterDeviceType, "ATT_WP_DEV_TYPE"},
    {kSizingFlow, "ATT_QV_SIZING_LS"},
    {kNominalFlowSum, "ATT_QV_NOMSUM_LS"},
    {kFireHydrantFlow, "ATT_QV_FIREP_LS"},
    {kConstantFlowSum, "ATT_QV_CONST_LS"},
    {kCirculationFlowSum, "ATT_QV_HEATRET_LS"},
    {kHeatingPower, "ATT_HEATPOWER_W"},
};

int functionOf(const ZIRNPathwayObject& object) {
    return object.variables().get(Var::kExternalFunction);
}

/// Nothing, with the last error set, for a value that is no number or out of range.
std::optional<double> readAmount(const AttributeAccessContext& context, double least = 0) {
    const std::optional<double> number = api::scanNumber(context.value());
    if (number && *number >= least && *number <= kLargestValue) {
        return number;
    }
    context.refuse(ApiError::kIllegalValue);
    return std::nullopt;
}

void getComputedAttribute(AttributeAccessContext& context) {
    const auto* computed =
        std::ranges::find(kComputedAttributes, context.id(), &ComputedAttribute::id);
    if (computed == std::end(kComputedAttributes)) {
        return context.refuseAttribute();
    }
    context.getNamedAttributeByName(computed->name);
}

double sizingPressureDrop(const ZIRNPathwayObject& object) {
    const int type = object.baseSystemType();
    return type == SystemType::kColdWater || type == SystemType::kHotWater
               ? PartDwp(object, RecordMode::kGeneral).value4002
               : object.totalPressureDrop();
}

/// A flow node keeps its own, which only its record tells.
double userPressureDrop(const ZIRNPathwayObject& object) {
    return object.entityKind() == EntityKind::kFlowNode
               ? PartDwp(object, RecordMode::kGeneral).userPressureDrop
               : object.getUserPressureDrop();
}

void setUserPressureDrop(AttributeAccessContext& context, ZIRNPathwayObject& object) {
    if (context.value().empty()) {
        object.setUserPressureDrop(0);
        object.removeVariable(Var::kUserPressureDrop);
    } else if (const std::optional<double> drop = readAmount(context)) {
        object.setUserPressureDrop(*drop);
    }
}

// The flow that a user or a caller has given.

void getUserFlow(AttributeAccessContext& context, const ZIRNPathwayObject& object) {
    switch (functionOf(object)) {
        case ExternalFunction::kNone:
            if (!context.as<ZIRNPathwayDevice>()) {
                return context.refuse(ApiError::kNotSupportedForPart);
            }
            if (!PartClassify::isAirDevice(object)) {
                return context.refuseClass(u"Not a supported device");
            }
            [[fallthrough]];
        case ExternalFunction::kPump:
        case ExternalFunction::kTerminalDevice:
        case ExternalFunction::kRadiator:
        case ExternalFunction::kJoint:
        case ExternalFunction::kOtherPipeDevice:
            return context.setValue(api::realText(object.sizingFlow()));
        case ExternalFunction::kWaterDevice:
            return context.setValue(api::realText(PartDwp(object, RecordMode::kGeneral).value4001));
        default:
            return context.refuse(ApiError::kNotSupportedForPart);
    }
}

void storeUserFlow(AttributeAccessContext& context, ZIRNPathwayObject& object, float flow) {
    switch (functionOf(object)) {
        case ExternalFunction::kNone:
            if (!PartClassify::isAirDevice(object)) {
                return context.refuseClass(u"Not an air device");
            }
            [[fallthrough]];
        case ExternalFunction::kTerminalDevice:
        case ExternalFunction::kRadiator:
        case ExternalFunction::kOtherPipeDevice:
            if (context.require<ZIRNPathwayDevice>()) {
                object.setSizingFlow(flow);
            }
            return;
        case ExternalFunction::kWaterDevice:
            if (context.require<ZIRNPathwayDevice>()) {
                object.writableVariables().set(Var::kWaterFlow1, flow);
            }
            return;
        default:
            return context.refuse(ApiError::kNotSupportedForPart);
    }
}

void setUserFlow(AttributeAccessContext& context, ZIRNPathwayObject& object) {
    if (functionOf(object) == ExternalFunction::kNone && !context.as<ZIRNPathwayDevice>()) {
        context.refuseClass(u"Connection stub or device");
    } else if (context.value().empty()) {
        object.removeVariable(Var::kWaterFlow1);
        object.setSizingFlow(0);
    } else if (const std::optional<double> flow = readAmount(context)) {
        storeUserFlow(context, object, static_cast<float>(*flow));
    }
}

// Heating power.

void getHeatingPower(AttributeAccessContext& context, const ZIRNPathwayObject& object) {
    const int function = functionOf(object);
    if (function == ExternalFunction::kNone) {
        getComputedAttribute(context);
    } else if (function == ExternalFunction::kRadiator ||
               ExternalFunction::hasPowerVariable(function)) {
        context.setValue(api::realText(PartDwp(object, RecordMode::kGeneral).heatingPower));
    } else {
        context.refuse(ApiError::kNotSupportedForPart);
    }
}

void storeHeatingPower(AttributeAccessContext& context, ZIRNPathwayObject& stub, float power) {
    if (ExternalFunction::hasPowerVariable(functionOf(stub))) {
        stub.writableVariables().set(Var::kPower, power);
    } else if (functionOf(stub) != ExternalFunction::kRadiator) {
        context.refuse(ApiError::kNotSupportedForPart);
    } else if (auto* radiator = context.require<ZIRNPathwayDevice>()) {
        radiator->setHeatingPower(power);
    }
}

void setHeatingPower(AttributeAccessContext& context, ZIRNPathwayObject& object) {
    if (functionOf(object) == ExternalFunction::kNone) {
        context.refuseAttribute();
    } else if (context.value().empty()) {
        object.removeVariable(Var::kPower);
        if (auto* device = context.as<ZIRNPathwayDevice>()) {
            device->setHeatingPower(0);
        }
    } else if (const std::optional<double> power = readAmount(context)) {
        storeHeatingPower(context, object, static_cast<float>(*power));
    }
}

// The one point of a pressure-drop curve.

std::size_t placeInCurvePoint(const AttributeAccessContext& context) {
    return context.id() == kCurveFlow ? 0 : 1;
}

CurvePoint curvePointOf(const ZIRNPathwayObject& object) {
    CurvePoint point{};
    object.getVariableBlob(Var::kPressureCurve, point.data(), sizeof point);
    return point;
}

void getCurveValue(AttributeAccessContext& context, const ZIRNPathwayObject& object) {
    if (!object.variables().exists(Var::kPressureCurve)) {
        return context.refuse(ApiError::kAttributeNotInObject);
    }
    context.setValue(api::realText(curvePointOf(object)[placeInCurvePoint(context)]));
}

void setCurveValue(AttributeAccessContext& context, ZIRNPathwayObject& object) {
    if (context.value().empty()) {
        object.removeVariable(Var::kPressureCurve);
    } else if (const std::optional<double> value = readAmount(context, kLeastCurveValue)) {
        CurvePoint point = curvePointOf(object);
        // No curve runs through a point on an axis, so the half that is yet to come starts at 1.
        std::ranges::replace_if(
            point, [](float half) { return half < static_cast<float>(kLeastCurveValue); }, 1.0F);
        point[placeInCurvePoint(context)] = static_cast<float>(*value);
        object.writableVariables().setRecords(Var::kPressureCurve, point);
    }
}

// Limits and sound.

std::optional<StringVariable> limitMessageOf(AttributeId id) {
    switch (id) {
        case kFlowLimitMessage:
            return Var::kFlowLimitMessage;
        case kPressureDropLimitMessage:
            return Var::kPressureDropLimitMessage;
        default:
            return std::nullopt;
    }
}

/// Of the attributes of limits that are no message.
DoubleVariable limitOf(AttributeId id) {
    switch (id) {
        case kUpperFlowLimit:
            return Var::kUpperFlowLimit;
        case kLowerFlowLimit:
            return Var::kLowerFlowLimit;
        case kUpperPressureDropLimit:
            return Var::kUpperPressureDropLimit;
        default:
            return Var::kLowerPressureDropLimit;
    }
}

/// Nothing for an object that has no such sound data.
std::optional<BytesVariable> soundVariableOf(AttributeId id, const ZIRNPathwayObject& object) {
    const int function = functionOf(object);
    const bool isTerminal = function == ExternalFunction::kTerminalDevice;
    if (id == kSoundAttenuation) {
        return isTerminal ? std::optional(Var::kSoundAttenuation) : std::nullopt;
    }
    if (isTerminal && Classify::systypeIsDuctwork(object.baseSystemType())) {
        return Var::kSoundGeneration;
    }
    return function == ExternalFunction::kFan ? std::optional(Var::kFanSoundGeneration)
                                              : std::nullopt;
}

/// Null, with the last error set, for what is no stub.
ZIRNPathwayObject* requireStub(const AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (object && !ExternalFunction::isKnown(functionOf(*object))) {
        setLastErrorText(ApiError::kNotSupportedForPart, context.path());
        return nullptr;
    }
    return object;
}

}  // namespace

void getFlowAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    switch (context.id()) {
        case kSizingPressureDrop:
            return context.setValue(api::realText(sizingPressureDrop(*object)));
        case kHeatingPower:
            return getHeatingPower(context, *object);
        case kCurveFlow:
        case kCurvePressureDrop:
            return getCurveValue(context, *object);
        case kUserPressureDrop:
            return context.setValue(api::realText(userPressureDrop(*object)));
        case kUserFlow:
            return getUserFlow(context, *object);
        default:
            return getComputedAttribute(context);
    }
}

void setFlowAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    switch (context.id()) {
        case kHeatingPower:
            return setHeatingPower(context, *object);
        case kCurveFlow:
        case kCurvePressureDrop:
            return setCurveValue(context, *object);
        case kUserPressureDrop:
            return setUserPressureDrop(context, *object);
        case kUserFlow:
            return setUserFlow(context, *object);
        default:
            return context.refuseAttribute();
    }
}

void getFlowLimitAttribute(AttributeAccessContext& context) {
    if (const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>()) {
        const std::optional<StringVariable> message = limitMessageOf(context.id());
        const QVar2& store = object->variables();
        context.setValue(message ? store.get(*message)
                                 : api::realText(store.get(limitOf(context.id()))));
    }
}

void setFlowLimitAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    if (const std::optional<StringVariable> message = limitMessageOf(context.id())) {
        object->writableVariables().setUnlessBlank(*message, context.value());
    } else if (context.value().empty()) {
        object->removeVariable(limitOf(context.id()));
    } else if (const std::optional<double> limit = readAmount(context)) {
        object->writableVariables().set(limitOf(context.id()), *limit);
    }
}

void getSoundAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    const std::optional<BytesVariable> variable = soundVariableOf(context.id(), *object);
    if (!variable) {
        setLastErrorText(ApiError::kNotSupportedForPart, context.path());
    } else if (SoundBands bands{}; object->getVariableBlob(*variable, bands.data(), sizeof bands)) {
        context.setValue(api::listText(bands, api::realText));
    }
}

void setSoundAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    const std::optional<BytesVariable> variable = soundVariableOf(context.id(), *object);
    if (context.value().empty()) {
        if (variable || context.id() == kSoundAttenuation) {
            object->removeVariable(variable.value_or(Var::kSoundAttenuation));
        }
        return;
    }
    const std::optional<SoundBands> bands =
        win::trimmed(context.value()).empty() ? SoundBands() : scanSoundBands(context.value());
    if (!bands) {
        setLastErrorText(ApiError::kIllegalValue, context.path());
    } else if (!variable) {
        setLastErrorText(ApiError::kNotSupportedForPart, context.path());
    } else {
        object->writableVariables().setRecords(*variable, *bands);
    }
}

void getExternalPartAttribute(AttributeAccessContext& context) {
    constexpr std::u16string_view kFunctionNames[] = {
        u"Fan",     u"Pump",  u"TerminalDevice",  u"Radiator",
        u"NBranch", u"Joint", u"OtherPipeDevice", u"WaterDevice"};
    if (const ZIRNPathwayObject* stub = requireStub(context)) {
        context.setValue(context.id() == kParentPart
                             ? api::handleTextOfId(stub->variables().get(Var::kParentPart))
                             : ustr(kFunctionNames[functionOf(*stub) - ExternalFunction::kFan]));
    }
}

void setExternalPartAttribute(AttributeAccessContext& context) {
    if (context.id() != kParentPart) {
        return context.refuseAttribute();
    }
    ZIRNPathwayObject* stub = requireStub(context);
    if (!stub) {
        return;
    }
    const AcDbObjectId parent = api::idOfHandleText(context.value());
    if (!context.value().empty() && (parent.isNull() || parent.isErased())) {
        setLastErrorText(ApiError::kIllegalValue, context.path());
    } else {
        stub->writableVariables().setUnlessBlank(Var::kParentPart, parent);
    }
}
