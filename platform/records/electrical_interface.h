#pragma once

// How the programming interface passes attributes on to the electrical module.

#include <array>
#include <cstdint>

class AcDbDatabase;
class AcDbEntity;

constexpr std::int32_t kElectricalInterfaceVersion = 2008030;

/// Both end with a 0.
using ElectricalText = std::array<char16_t, 800>;
using ElectricalMessage = std::array<char16_t, 100>;

/// The type codes of that module's own entities.
constexpr std::int32_t kFirstElectricalType = 3000;
constexpr std::int32_t kLastElectricalType = 3999;

/// Filled by the module. But for the first, its functions answer 0 or an error code of the
/// programming interface, and may explain it in the message.
struct ElectricalFunctions {
    using EntityCall = std::int32_t (*)(AcDbEntity& entity, std::int32_t attribute,
                                        ElectricalText& text, ElectricalMessage& message);
    using ListCall = std::int32_t (*)(AcDbDatabase& database, std::int32_t index,
                                      std::int32_t attribute, ElectricalText& text,
                                      ElectricalMessage& message);
    using ProjectCall = std::int32_t (*)(AcDbDatabase& database, std::int32_t attribute,
                                         ElectricalText& text, ElectricalMessage& message);

    std::int32_t (*getEntityType)(const AcDbEntity& entity) = nullptr;
    EntityCall getAttribute = nullptr;
    EntityCall setAttribute = nullptr;
    ListCall getSystemAttribute = nullptr;
    ListCall setSystemAttribute = nullptr;
    ProjectCall getProjectData = nullptr;
    ProjectCall setProjectData = nullptr;
    ListCall getVariableSetAttribute = nullptr;
    std::array<void (*)(), 5> reserved{};
};
