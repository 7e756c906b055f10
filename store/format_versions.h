#pragma once

#include <cstdint>

/// What objects write at the head of their streams. Each older name is the first version that has
/// the thing, so a reader asks `version >= FormatVersion::kVariableStore`.
namespace FormatVersion {

constexpr std::int16_t kOldest = 9841;
constexpr std::int16_t kShownProductCode = 9842;
/// Of dimension lines, which before had a kind, and a factor of the project's text height.
constexpr std::int16_t kLeaderModes = 9901;
constexpr std::int16_t kTrueTextHeight = 9901;
/// Also the extra word, outline records, serie name, legacy variable list and port reductions.
constexpr std::int16_t kProductCode = 9911;
/// The legacy variable list of dimension lines and flow arrows.
constexpr std::int16_t kAnnotationVariables = 20011;
/// Also the ids of data records, and the lists of attached devices and connectors.
constexpr std::int16_t kVariableStore = 20054;
constexpr std::int16_t kUtf8 = 20055;
/// Void provisions went over to it later than the other classes.
constexpr std::int16_t kUtf8OfVoids = 20085;

constexpr std::int16_t kPreviousRelease = 20054;
constexpr std::int16_t kPreviousReleaseOfVoids = 20076;
constexpr std::int16_t kCurrent = 20085;

}  // namespace FormatVersion

/// What the records of a drawing's project are stamped with: year, month and two more digits.
namespace ReleaseStamp {

constexpr std::int32_t kOldestProject = 19980330;
constexpr std::int32_t kNamedSystems = 19981028;
constexpr std::int32_t kSystemTableObject = 19991100;
constexpr std::int32_t kKeyedValues = 20010100;
constexpr std::int32_t kProjectRecord = 20050400;
constexpr std::int32_t kUtf8 = 20050401;
constexpr std::int32_t kHideModelStore = 20060206;
constexpr std::int32_t kStylesByKind = 20070300;
constexpr std::int32_t kInsulationStyles = 20070609;
constexpr std::int32_t kNoZeroColours = 20070615;

constexpr std::int32_t kPreviousRelease = 20071100;
constexpr std::int32_t kCurrentRelease = 20080500;
constexpr std::int32_t kCurrentRecord = 20080501;

}  // namespace ReleaseStamp
