/*
 * Answers from the settings which groups are checked, which pairs are compared and how much
 * clearance a group has. The pair flags are laid out as a symmetric table with one row per
 * category, and the questions about groups and pairs are read from those rows. Nothing is stored
 * between calls.
 */
#include "editing/collision/collision_rules.h"

#include <algorithm>
#include <array>

#include "platform/libraries/util/classify.h"
#include "platform/records/system_types.h"

namespace {

using enum CollisionCategory;

/// The groups of building services; they come first.
constexpr int kServiceGroups = 4;

/// The flags that set a group against each of the six, in the order of the categories.
std::array<std::int16_t, 6> flagsOf(const CollisionSettings& s, CollisionCategory category) {
    // clang-format off
    switch (category) {
        // Each row must follow the category numbers, because a flag is looked up at the number
        // less one. A flag for two groups stands in both their rows: ductworkPipeLow is second
        // here and first in the row of kPipeLow.
        case kDuctwork:
            return {s.ductworkDuctwork, s.ductworkPipeLow, s.ductworkPipeHigh, s.ductworkElectrical,
                    s.withArchitecture, s.withOther};
        case kPipeLow:
            return {s.ductworkPipeLow, s.pipeLowPipeLow, s.pipeLowPipeHigh, s.pipeLowElectrical,
                    s.withArchitecture, s.withOther};
        case kPipeHigh:
            return {s.ductworkPipeHigh, s.pipeLowPipeHigh, s.pipeHighPipeHigh, s.pipeHighElectrical,
                    s.withArchitecture, s.withOther};
        case kElectrical:
            return {s.ductworkElectrical, s.pipeLowElectrical, s.pipeHighElectrical,
                    s.electricalElectrical, s.withArchitecture, s.withOther};
        // One setting, withArchitecture, answers for all four services. Architecture against
        // itself and against other objects has flags of its own.
        case kArchitecture:
            return {s.withArchitecture, s.withArchitecture, s.withArchitecture, s.withArchitecture,
                    s.architectureArchitecture, s.architectureOther};
        case kOther:
            break;
    }
    // The row of kOther stands after the switch so that every path returns a value.
    return {s.withOther, s.withOther, s.withOther, s.withOther, s.architectureOther, s.otherOther};
    // clang-format on
}

/// A service that is checked against no service is not checked against walls either.
bool isLeftOut(const CollisionSettings& settings, CollisionCategory category) {
    // With the four service flags of ductwork at 0 and withArchitecture at 1, ducts are still left
    // out. Architecture and other objects lie above kElectrical and are never left out here.
    const auto flags = flagsOf(settings, category);
    return category <= kElectrical &&
           std::count(flags.begin(), flags.begin() + kServiceGroups, 0) == kServiceGroups;
}

// The system types are compared by number, so the order of the tests matters: ductwork is taken
// out first, then the low pipes and sprinklers, and only what remains up to kSewer is kPipeHigh.
std::optional<CollisionCategory> groupOf(int systemType) {
    if (Classify::systypeIsDuctwork(systemType)) {
        return kDuctwork;
    }
    if (systemType <= SystemType::kCirculationWater || systemType == SystemType::kSprinkler) {
        return kPipeLow;
    }
    return systemType <= SystemType::kSewer ? std::optional(kPipeHigh) : std::nullopt;
}

}  // namespace

CollisionSettings firstCollisionSettings() {
    // Members that are not named here keep their defaults.
    return {.ductworkDuctwork = 1,
            .ductworkPipeLow = 1,
            .ductworkPipeHigh = 1,
            .ductworkElectrical = 1,
            .pipeLowPipeLow = 1,
            .pipeLowPipeHigh = 1,
            .pipeLowElectrical = 1,
            .pipeHighPipeHigh = 1,
            .pipeHighElectrical = 1,
            .electricalElectrical = 1};
}

std::optional<CollisionCategory> categoryOfSystemType(const CollisionSettings& settings,
                                                      int systemType) {
    const std::optional<CollisionCategory> group = groupOf(systemType);
    // The collector makes no record for a pathway object without a category, so a group left out
    // here never reaches the comparison.
    return group && !isLeftOut(settings, *group) ? group : std::nullopt;
}

bool isPairDisabled(const CollisionSettings& settings, CollisionCategory first,
                    CollisionCategory second) {
    // Reading one row is enough because the table is symmetric. kPipeLow against kElectrical reads
    // index 3 of its row, the reverse reads index 1 of the electrical row, and both hold
    // pipeLowElectrical.
    return isLeftOut(settings, first) || isLeftOut(settings, second) ||
           flagsOf(settings, first)[static_cast<int>(second) - 1] == 0;
}

// Architecture and other objects have none; against a duct, the clearance of the duct alone then
// counts.
std::int32_t clearanceOf(const CollisionSettings& settings, CollisionCategory category) {
    switch (category) {
        case kDuctwork:
            return settings.ductworkClearance;
        case kPipeLow:
            return settings.pipeLowClearance;
        case kPipeHigh:
            return settings.pipeHighClearance;
        case kElectrical:
            return settings.electricalClearance;
        default:
            return 0;
    }
}
