/*
 * Boils a part down to one character for its class within its system. The object overload finds
 * type and system and hands them to the overload on plain values, which picks that system's table.
 * One type can have several letters: a flow node is '1' in ductwork, '2' in heating, '3' in water,
 * '4' in sewers and '0' in sprinklers. Zero means no class.
 */
#include "parts/part_class_letter.h"

#include <initializer_list>
#include <utility>

#include "parts/part.h"
#include "platform/libraries/util/classify.h"

namespace {

using namespace PartType;

/// What has no letter of its own counts as a run.
char letterOf(char type, char run, std::initializer_list<std::pair<char, char>> letters) {
    for (const auto& [letterType, letter] : letters) {
        if (letterType == type) {
            return letter;
        }
    }
    // With run 'a' and the heating table, a radiator gives 'c', while a type that no pair names
    // gives 'a'.
    return run;
}

char ductworkLetter(char type) {
    // Air devices are recognised by Classify as a group, so they are settled before the table,
    // which matches single types.
    if (Classify::partIsAirDevice(type)) {
        return 'S';
    }
    return letterOf(type, 'D',
                    {{kFlowNode, '1'},
                     {kOtherAirComponent, 'Q'},
                     {kFireDamper, 'F'},
                     {kFlowDamper, 'M'},
                     {kAccessPanel, 'A'},
                     {kLabel, 'L'},
                     {kSilencer, 'N'}});
}

char heatingLetter(char type, char run) {
    return letterOf(type, run,
                    {{kRadiator, 'c'},
                     {kRadiatorValve, 'd'},
                     {kZoneValve, 'e'},
                     {kStopValve, 'f'},
                     {kOtherValve, 'g'},
                     {kOtherPipeComponent, 'h'},
                     {kPipeEquipment, 'i'},
                     {kFlowNode, '2'}});
}

char waterLetter(char type, char run) {
    return letterOf(type, run,
                    {{kWaterDevice, 'm'},
                     {kRadiator, 'n'},
                     {kRadiatorValve, 'o'},
                     {kZoneValve, 'p'},
                     {kStopValve, 'q'},
                     {kOtherValve, 'r'},
                     {kOtherPipeComponent, 's'},
                     {kPipeEquipment, 't'},
                     {kFlowNode, '3'}});
}

char sewerLetter(char type) {
    return letterOf(type, 'u', {{kSewerDevice, 'w'}, {kSewerComponent, 'v'}, {kFlowNode, '4'}});
}

char sprinklerLetter(char type) {
    return letterOf(type, '5',
                    {{kFlowNode, '0'},
                     {kOtherValve, '8'},
                     {kOtherPipeComponent, '9'},
                     {kStopValve, '7'},
                     {kSprinkler, '6'},
                     {kZoneValve, '!'}});
}

}  // namespace

char partClassLetter(char type, int systemType) {
    if (Classify::systypeIsDuctwork(systemType)) {
        return ductworkLetter(type);
    }
    switch (systemType) {
        case SystemType::kHeatingFlow:
            // Flow and return differ in the run letter alone; a radiator is 'c' in both.
            return heatingLetter(type, 'a');
        case SystemType::kHeatingReturn:
            return heatingLetter(type, 'b');
        case SystemType::kColdWater:
            return waterLetter(type, 'j');
        case SystemType::kHotWater:
            return waterLetter(type, 'k');
        case SystemType::kCirculationWater:
            return waterLetter(type, 'l');
        case SystemType::kSewer:
            return sewerLetter(type);
        case SystemType::kSprinkler:
            return sprinklerLetter(type);
        default:
            return type == kLabel ? 'L' : 0;
    }
}

char partClassLetter(const AcDbObject* object) {
    const EntityKind kind = entityKindOf(object);
    // Settled before the cast, so this kind need not be a ZIRNPart; it answers with its type value
    // instead of a table letter.
    if (kind == EntityKind::kVoidProvision) {
        return kVoidProvision;
    }
    const ZIRNPart* part = ZIRNPart::cast(object);
    if (!part) {
        return 0;
    }
    // Only a pathway object is asked for its system; other parts are looked up as supply air,
    // whatever their baseSystemType would answer. The part must be open for read, which partType()
    // asserts.
    return partClassLetter(part->partType(),
                           isPathwayKind(kind) ? part->baseSystemType() : SystemType::kSupplyAir);
}
