/*
 * Maps a part type and a system type to one class letter. The system type first picks a set of
 * rules: a letter for runs, extra part types that count as runs, and a table for the rest. The
 * part is then tried against these in that order, and a part that matches nowhere gets a default.
 */
#include "pathway/base/class_code.h"

#include <span>
#include <string_view>

#include "platform/records/part_types.h"
#include "platform/records/system_types.h"

namespace {

/// The `PartType` letters in these tables are written bare, as the catalogue's files have them.
struct Rule {
    std::string_view partTypes;
    char classCode;
};

constexpr std::string_view kRunsAndFittings = "DCEJKPRTXYZ_VW";
constexpr char kCustomClass = '-';
constexpr char kFloorOriginClass = '1';
constexpr char kDefaultClass = 'D';

constexpr Rule kDuctwork[] = {{"B", 'B'}, {"F", 'F'}, {"L", 'L'}, {"M", 'M'}, {"N", 'N'},
                              {"Q", 'Q'}, {"S", 'S'}, {"H", 'H'}, {"I", 'I'}, {"G", 'G'},
                              {"6", '/'}, {"8", 'Y'}, {"5", '+'}};
constexpr Rule kHeating[] = {{"r", 'r'},  {"zsvh", 'z'}, {"#", 'v'},
                             {"y+", 'f'}, {"m", 't'},    {"I", 'g'}};
constexpr Rule kWater[] = {{"r", 'j'},  {"zsvh", 'h'}, {"w", 'i'}, {"#", 'w'},
                           {"y+", 'k'}, {"m", 'u'},    {"I", 'l'}};
constexpr Rule kSewer[] = {{"x", 'o'}, {"o", 'p'}, {"I", 'q'}};
constexpr Rule kSprinkler[] = {{"u", '#'}, {"zsvhm", '%'}, {"#", '^'}, {"I", '$'}};

// The defaults describe a system without rules: runs get 'D' and there is no table to search.
struct SystemRules {
    char runClass = kDefaultClass;
    std::string_view stubsLikeRuns;
    std::span<const Rule> otherParts;
};

SystemRules rulesOf(int systemType) {
    // Types that differ only by the offset share their rules.
    switch (SystemType::withoutOffset(systemType)) {
        case SystemType::kHeatingFlow:
            return {'d', "", kHeating};
        case SystemType::kHeatingReturn:
            return {'e', "", kHeating};
        case SystemType::kColdWater:
            // Here '&' and ';' count as runs and get 'a'. In hot water only ';' does, and gets
            // 'b'.
            return {'a', "&;", kWater};
        case SystemType::kHotWater:
            return {'b', ";", kWater};
        case SystemType::kCirculationWater:
            return {'c', "", kWater};
        case SystemType::kSewer:
            return {'m', "", kSewer};
        case SystemType::kSprinkler:
            return {'!', "", kSprinkler};
        default:
            return disciplineOf(systemType) == Discipline::kDuctwork
                       ? SystemRules{kDefaultClass, "", kDuctwork}
                       : SystemRules{};
    }
}

bool isAmong(char partType, std::string_view partTypes) {
    return partTypes.find(partType) != partTypes.npos;
}

}  // namespace

char classCodeOf(char partType, int systemType) {
    if (partType == PartType::kCustom) {
        return kCustomClass;
    }
    const SystemRules rules = rulesOf(systemType);
    // Tested before the table, so a letter found here never reaches it.
    if (isAmong(partType, kRunsAndFittings) || isAmong(partType, rules.stubsLikeRuns)) {
        return rules.runClass;
    }
    // The same part type differs by system: 'z' gives 'z' in heating but 'h' in water.
    for (const Rule& rule : rules.otherParts) {
        if (isAmong(partType, rule.partTypes)) {
            return rule.classCode;
        }
    }
    // The floor origin gets its own letter only if no rule has claimed it.
    return partType == PartType::kFloorOrigin ? kFloorOriginClass : kDefaultClass;
}
