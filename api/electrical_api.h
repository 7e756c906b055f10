#pragma once

#include <cstdint>

#include "platform/libraries/util/strings.h"
#include "platform/records/electrical_interface.h"

/// The way to the attributes that the electrical module keeps. It binds that module only if it is
/// loaded, and must not outlive the operation that made it, since the module may then go.
///
/// Each call answers 0, the reason why there is no binding, or the module's own code. None touches
/// the last error.
class ElectricalApi {
public:
    std::int32_t connect();

    std::int32_t getEntityType(const AcDbEntity& entity, std::int32_t& type);
    /// False also without a binding.
    bool owns(const AcDbEntity& entity);

    // A read that fails leaves `text` alone.
    std::int32_t getAttribute(AcDbEntity& entity, std::int32_t id, ustr& text);
    std::int32_t setAttribute(AcDbEntity& entity, std::int32_t id, const ustr& text);
    std::int32_t getSystemAttribute(AcDbDatabase& database, std::int32_t index, std::int32_t id,
                                    ustr& text);
    std::int32_t setSystemAttribute(AcDbDatabase& database, std::int32_t index, std::int32_t id,
                                    const ustr& text);
    std::int32_t getProjectData(AcDbDatabase& database, std::int32_t id, ustr& text);
    std::int32_t setProjectData(AcDbDatabase& database, std::int32_t id, const ustr& text);
    std::int32_t getVariableSetAttribute(AcDbDatabase& database, std::int32_t index,
                                         std::int32_t id, ustr& text);

private:
    template <class Function, class... Arguments>
    std::int32_t call(Function ElectricalFunctions::*function, Arguments&... arguments);
    template <class Function, class... Arguments>
    std::int32_t read(Function ElectricalFunctions::*function, ustr& text, Arguments&... arguments);
    template <class Function, class... Arguments>
    std::int32_t write(Function ElectricalFunctions::*function, const ustr& text,
                       Arguments&... arguments);

    bool bound_ = false;
    ElectricalMessage message_{};
    ElectricalFunctions functions_;
};
