#pragma once

#include <cstdint>

/// What flows in a run. The numbers are filed in drawings.
namespace SystemType {

inline constexpr std::int16_t kNone = -1;
inline constexpr std::int16_t kSupplyAir = 0;
inline constexpr std::int16_t kExtractAir = 1;
/// Outdoor and exhaust air occur as secondary types only.
inline constexpr std::int16_t kOutdoorAir = 2;
inline constexpr std::int16_t kExhaustAir = 3;
inline constexpr std::int16_t kHeatingFlow = 20;
inline constexpr std::int16_t kHeatingReturn = 21;
inline constexpr std::int16_t kColdWater = 30;
inline constexpr std::int16_t kHotWater = 31;
inline constexpr std::int16_t kCirculationWater = 32;
inline constexpr std::int16_t kSewer = 40;
inline constexpr std::int16_t kSprinkler = 60;

/// Types below this one are ductwork.
inline constexpr std::int16_t kFirstPipeType = 20;

/// A part may carry its type raised by this much; it then keeps its level in a value of its own.
inline constexpr std::int16_t kOffset = 100;

constexpr int withoutOffset(int type) {
    return type >= kOffset ? type - kOffset : type;
}

}  // namespace SystemType

/// The trade that a system belongs to, also called its group.
enum class Discipline : std::int16_t {
    kNone = -1,
    kDuctwork = 0,
    kHeating = 1,
    kWater = 2,
    kSewer = 3,
    kSprinkler = 5,
    kAll = 99,  ///< In queries only.
};

/// Which list of series, and of insulations, serves a system.
enum class SerieKind : std::int16_t { kNone = -1, kDuct = 0, kPipe = 1, kSewer = 2 };

constexpr Discipline disciplineOf(int systemType) {
    const int type = SystemType::withoutOffset(systemType);
    switch (type) {
        case SystemType::kHeatingFlow:
        case SystemType::kHeatingReturn:
            return Discipline::kHeating;
        case SystemType::kColdWater:
        case SystemType::kHotWater:
        case SystemType::kCirculationWater:
            return Discipline::kWater;
        case SystemType::kSewer:
            return Discipline::kSewer;
        case SystemType::kSprinkler:
            return Discipline::kSprinkler;
        default:
            return type >= 0 && type < SystemType::kFirstPipeType ? Discipline::kDuctwork
                                                                  : Discipline::kNone;
    }
}

constexpr SerieKind serieKindOf(int systemType) {
    switch (disciplineOf(systemType)) {
        case Discipline::kDuctwork:
            return SerieKind::kDuct;
        case Discipline::kHeating:
        case Discipline::kWater:
        case Discipline::kSprinkler:
            return SerieKind::kPipe;
        case Discipline::kSewer:
            return SerieKind::kSewer;
        default:
            return SerieKind::kNone;
    }
}

/// Which of its system's three colours and linetypes a run takes: 0 flow or cold water,
/// 1 return or hot water, 2 circulation.
constexpr int systemLineIndexOf(int systemType) {
    switch (SystemType::withoutOffset(systemType)) {
        case SystemType::kHeatingReturn:
        case SystemType::kHotWater:
            return 1;
        case SystemType::kCirculationWater:
            return 2;
        default:
            return 0;
    }
}

/// Which of its system's three colours a part takes: that of its line, but a sprinkler the second.
constexpr int systemColourIndexOf(int systemType) {
    return disciplineOf(systemType) == Discipline::kSprinkler ? 1 : systemLineIndexOf(systemType);
}
