#pragma once

#include <cstdint>
#include <string_view>

#include "api/electrical_api.h"

class AcRxClass;

/// Accepts the entities of one class that a selection request may name, and of those derived from
/// it. The name has no case. The empty one accepts everything, an unknown one nothing.
class ClassFilter {
public:
    explicit ClassFilter(std::u16string_view name);

    bool accepts(const AcDbEntity& entity);

private:
    const AcRxClass* class_ = nullptr;
    /// The electrical module's classes are known here only by their type codes.
    bool isElectrical_ = false;
    std::int32_t firstType_ = 0;
    std::int32_t lastType_ = 0;
    ElectricalApi electrical_;
};
