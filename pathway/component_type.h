#pragma once

class AcDbEntity;

/// The classes by which running indexes are counted, 0 to 41. Other modules keep these numbers.
namespace ComponentType {
inline constexpr int kAny = -1;  ///< In queries only.
inline constexpr int kNone = -2;
inline constexpr int kAirDevice = 1;
inline constexpr int kLabel = 6;
inline constexpr int kLabelledEntity = 41;
}  // namespace ComponentType

/// What `classifyComponentType` answers for an entity of none of them.
inline constexpr int kHasNoComponentType = -8;

/// 0, or `kHasNoComponentType` with the type `ComponentType::kNone`.
int classifyComponentType(const AcDbEntity& entity, int& type);
