/*
 * Sorts a drawing entity into one of the numbered classes by which components are counted.
 * Extended data decides first; otherwise the entity is cast to a part, whose system type picks a
 * table and whose letter picks the number in it. The tables are constant, so calls share no state
 * and can come in any order.
 */
#include "pathway/component_type.h"

#include <algorithm>
#include <span>

#include "drawing/extended_data.h"
#include "pathway/base/pathway_object.h"
#include "platform/libraries/util/classify.h"

namespace {

using namespace PartType;

struct TypeOfLetter {
    char letter;
    int type;
};

// clang-format off
constexpr TypeOfLetter kDuctwork[] = {
    {kOtherAirComponent, 2}, {kFireDamper, 3}, {kFlowDamper, 4}, {kSilencer, 5},
    {kLabel, ComponentType::kLabel}, {kFlowNode, 7}};
constexpr TypeOfLetter kHeating[] = {
    {kRadiator, 10}, {kRadiatorValve, 11}, {kZoneValve, 12}, {kStopValve, 13}, {kOtherValve, 14},
    {kOtherPipeComponent, 15}, {kPipeEquipment, 16}, {kFlowNode, 17}};
constexpr TypeOfLetter kWater[] = {
    {kWaterDevice, 21}, {kRadiator, 22}, {kRadiatorValve, 23}, {kZoneValve, 24}, {kStopValve, 25},
    {kOtherValve, 26}, {kOtherPipeComponent, 27}, {kPipeEquipment, 28}, {kFlowNode, 29}};
constexpr TypeOfLetter kSewers[] = {{kSewerComponent, 31}, {kSewerDevice, 32}, {kFlowNode, 33}};
constexpr TypeOfLetter kSprinklers[] = {
    {kSprinkler, 35}, {kZoneValve, 36}, {kStopValve, 37}, {kOtherValve, 38},
    {kOtherPipeComponent, 39}, {kFlowNode, 40}};
// clang-format on

/// The types within one kind of system. A letter that is not listed counts as its duct or pipe.
struct Family {
    int systemType;
    int typeOfRuns;
    std::span<const TypeOfLetter> others;

    int typeOf(char letter) const {
        const auto found = std::ranges::find(others, letter, &TypeOfLetter::letter);
        return found == others.end() ? typeOfRuns : found->type;
    }
};

constexpr Family kDucts{SystemType::kSupplyAir, 0, kDuctwork};
// Systems that share a table differ just in the number of their runs. A stop valve is 13 in
// heating flow and return alike, while an unlisted letter gives 8 in the one and 9 in the other.
constexpr Family kPipes[] = {
    {SystemType::kHeatingFlow, 8, kHeating},     {SystemType::kHeatingReturn, 9, kHeating},
    {SystemType::kColdWater, 18, kWater},        {SystemType::kHotWater, 19, kWater},
    {SystemType::kCirculationWater, 20, kWater}, {SystemType::kSewer, 30, kSewers},
    {SystemType::kSprinkler, 34, kSprinklers},
};

int componentTypeOf(const ZIRNPart& part) {
    // A connector with the letter of a duct or pipe object is looked up as a segment, so it is
    // counted with the runs of its system.
    const bool isFitting = part.entityKind() == EntityKind::kConnector &&
                           Classify::partIsDuctPipeObject(part.partType());
    const char letter = isFitting ? kSegment : part.partType();
    const int systemType = isPathwayKind(part.entityKind()) ? part.baseSystemType() : 0;
    // Must come before the tables, where an unlisted letter would be given the number of a run.
    if (letter == kCustom) {
        return ComponentType::kNone;
    }
    // Air devices are tested apart because their number, 1, stands in no table.
    if (Classify::systypeIsDuctwork(systemType)) {
        return Classify::partIsAirDevice(letter) ? ComponentType::kAirDevice
                                                 : kDucts.typeOf(letter);
    }
    if (const Family* family = std::ranges::find(kPipes, systemType, &Family::systemType);
        family != std::end(kPipes)) {
        return family->typeOf(letter);
    }
    // Reached by system types outside ductwork and kPipes, where a label still has a class.
    return letter == kLabel ? ComponentType::kLabel : ComponentType::kNone;
}

}  // namespace

int classifyComponentType(const AcDbEntity& entity, int& type) {
    // Extended data wins even when the entity is also a part.
    if (hasZirnXData(&entity)) {
        type = ComponentType::kLabelledEntity;
    } else {
        const ZIRNPart* part = ZIRNPart::cast(&entity);
        type = part ? componentTypeOf(*part) : ComponentType::kNone;
    }
    return type == ComponentType::kNone ? kHasNoComponentType : 0;
}
