#pragma once

#include <string_view>

/// Where drawings from before 2005 keep their project, in the product's dictionary.
namespace LegacyKey {

inline constexpr std::string_view kData = "ZIRN_DATA";
inline constexpr std::string_view kKeyedValues = "ZIRN_2001";
inline constexpr std::string_view kHeating = "ZIRN_HPO";
inline constexpr std::string_view kWater = "ZIRN_WPO";
inline constexpr std::string_view kSewer = "ZIRN_SEO";
inline constexpr std::string_view kSprinkler = "ZIRN_SPR";
inline constexpr std::string_view kSystems = "ZIRN_SYS";

inline constexpr std::string_view kAll[] = {kData,  kKeyedValues, kHeating, kWater,
                                            kSewer, kSprinkler,   kSystems};

}  // namespace LegacyKey
