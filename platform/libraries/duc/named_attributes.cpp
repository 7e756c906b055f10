/*
 * Turns an attribute's name into an id, and the id into a formatted text for one part. One table
 * ties each name to a function that computes the value and to its number of decimals; the place in
 * the table makes the id. The functions answer an optional number, and an absent one becomes an
 * empty text. Velocities and pressures are templates over a flow function, so they are absent
 * wherever that flow is.
 */
#include <numbers>

#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"
#include "platform/records/part_types.h"

namespace {

using Value = std::optional<double>;

/// The record's float variables, by their place in it. Flows are in l/s.
enum class Flow { NominalSum = 1, Constant = 2, FireHydrant = 3, Circulation = 6 };

// A flow counts only in a water system and with its bit set: circulation has place 6, so the mask
// must contain 64.
Value flowOf(const dwptype& part, Flow flow) {
    const auto index = static_cast<int>(flow);
    const bool present = (part.variableMask >> index & 1) != 0;
    return present && Classify::systypeIsWater(part.systemType) ? Value(part.variables[index])
                                                                : std::nullopt;
}

template <Flow flow>
Value flowValue(const dwptype& part) {
    return flowOf(part, flow);
}

// Never absent, so a flow of zero prints as 0.000 and not as an empty text.
Value sizingFlow(const dwptype& part) {
    return part.sizingFlow;
}

/// In mm².
double innerArea(const dwptype& part) {
    if (part.size.isRectangular()) {
        return static_cast<double>(part.size.first) * part.size.second;
    }
    // A round part without an inner diameter is measured by its nominal size.
    const double diameter = part.innerDiameter > 0 ? part.innerDiameter : part.size.first;
    return std::numbers::pi * diameter * diameter / 4;
}

/// In m/s.
template <Value (*flow)(const dwptype&)>
Value velocity(const dwptype& part) {
    // A litre is 1,000,000 mm³, so l/s over mm² times 1000 gives m/s: 0.5 l/s through 500 mm²
    // flows at 1 m/s.
    constexpr double kLitresPerSquareMillimetreInMetres = 1000;
    const Value litres = flow(part);
    const double area = innerArea(part);
    return litres && area > 0 ? Value(*litres / area * kLitresPerSquareMillimetreInMetres)
                              : std::nullopt;
}

/// The pressures of a calculation case exist where its flow does.
template <Value (*flow)(const dwptype&)>
Value pressureDrop(const dwptype& part) {
    return flow(part) ? Value(part.value4002) : std::nullopt;
}

template <Value (*flow)(const dwptype&)>
Value pressure(const dwptype& part) {
    return flow(part) ? Value(part.value4004) : std::nullopt;
}

/// What a water device gets of the flow that it was sized for.
Value waterFlowPercent(const dwptype& part) {
    // The test for a positive flow also guards the division. A sizing flow of 0.15 against a water
    // flow of 0.2 gives 75.
    const bool known = part.typeCode == PartType::kWaterDevice && part.waterFlow > 0;
    return known ? Value(100.0 * part.sizingFlow / part.waterFlow) : std::nullopt;
}

Value waterFlowKind(const dwptype& part) {
    return part.typeCode == PartType::kWaterDevice ? Value(part.waterFlowKind) : std::nullopt;
}

Value heatingPower(const dwptype& part) {
    // A power marked as set wins, even when it is zero; otherwise it follows from the system and
    // the sizing flow.
    return part.heatingPowerSet != 0 ? Value(part.heatingPower)
                                     : vyl_qvcalc_part_power(part.systemId, part.sizingFlow);
}

// Constants, because the templates take their flow function as an argument at compile time.
constexpr auto kFireFlow = flowValue<Flow::FireHydrant>;
constexpr auto kCirculationFlow = flowValue<Flow::Circulation>;

struct NamedAttribute {
    std::u16string_view name;
    Value (*value)(const dwptype&);
    int decimals;
};

// Ids run on from here by table row, so `ATT_P_FIREP_PA` in the third row is 100003. A row put in
// between shifts the ids of all rows after it.
constexpr int kFirstId = 100001;

/// In the order of their ids.
constexpr NamedAttribute kAttributes[] = {
    {u"ATT_DP_FIREP_PA", pressureDrop<kFireFlow>, 1},
    {u"ATT_DP_HEATRET_PA", pressureDrop<kCirculationFlow>, 1},
    {u"ATT_P_FIREP_PA", pressure<kFireFlow>, 1},
    {u"ATT_P_HEATRET_PA", pressure<kCirculationFlow>, 1},
    {u"ATT_P_SIZING_PA", pressure<sizingFlow>, 1},
    {u"ATT_V_FIREP_MS", velocity<kFireFlow>, 2},
    {u"ATT_V_HEATRET_MS", velocity<kCirculationFlow>, 2},
    {u"ATT_V_SIZING_MS", velocity<sizingFlow>, 2},
    {u"ATT_WATERFLOWP", waterFlowPercent, 0},
    {u"ATT_WP_DEV_TYPE", waterFlowKind, 0},
    {u"ATT_QV_SIZING_LS", sizingFlow, 3},
    {u"ATT_QV_NOMSUM_LS", flowValue<Flow::NominalSum>, 3},
    {u"ATT_QV_FIREP_LS", kFireFlow, 3},
    {u"ATT_QV_CONST_LS", flowValue<Flow::Constant>, 3},
    {u"ATT_QV_HEATRET_LS", kCirculationFlow, 3},
    {u"ATT_HEATPOWER_W", heatingPower, 0},
};

}  // namespace

int duc_attributeId(std::string_view name) {
    const ustr wanted = utf82TCHAR(name);
    for (int index = 0; index < std::ssize(kAttributes); ++index) {
        if (qm_wcsicmp(kAttributes[index].name, wanted) == 0) {
            return kFirstId + index;
        }
    }
    return -1;
}

ustr duc_attributeText(const dwptype& part, int attributeId) {
    // The sixteen rows allow 100001 to 100016. The -1 that `duc_attributeId` gives for an unknown
    // name falls outside and ends as an empty text.
    if (attributeId < kFirstId || attributeId >= kFirstId + std::ssize(kAttributes)) {
        return {};
    }
    const NamedAttribute& attribute = kAttributes[attributeId - kFirstId];
    const Value value = attribute.value(part);
    return value ? formatText(u"%.*f", attribute.decimals, *value) : ustr();
}
