/*
 * Calls another module through a table of functions that the module fills in when first needed.
 * Every call starts with `connect`, which is cheap once bound, and then picks its function from
 * the table by member pointer. `read` and `write` add a text buffer of fixed size behind the
 * arguments, and `call` adds the message buffer behind that. The message is shared by all calls of
 * the object and emptied at the start of each, so it belongs to the latest one only.
 */
#include "api/electrical_api.h"

#include <algorithm>

#include "api/error_codes.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"

namespace {

/// Trusts no closing 0 from the other module.
ustr textIn(std::span<const char16_t> buffer) {
    // Without a 0 the search ends at the end of the buffer, and the whole of it is taken;
    // otherwise the text stops before the first 0.
    return std::u16string(buffer.begin(), std::ranges::find(buffer, u'\0'));
}

}  // namespace

std::int32_t ElectricalApi::connect() {
    message_.front() = 0;
    // Only success is remembered. After a failure the next call looks for the module again, so one
    // that is loaded later can still be bound.
    if (bound_) {
        return ApiError::kNone;
    }
    const HMODULE module = win::moduleByName("ROD16.UDE");
    auto* connectModule = module ? win::findExport<decltype(qmeif_connect_interface)>(
                                       module, "qmeif_connect_interface")
                                 : nullptr;
    if (!connectModule) {
        QM_wcscpy_s(message_, u"Korvex Electrical Module Not Available");
        return ApiError::kElectricalNotLoaded;
    }
    // The module compares the version with its own and answers other than 0 to decline. The table
    // must not be used then, which is why `bound_` is set only afterwards.
    if (connectModule(&functions_, kElectricalInterfaceVersion) != 0) {
        QM_wcscpy_s(message_, u"Korvex Electrical Module is not compatible version");
        return ApiError::kElectricalIncompatible;
    }
    bound_ = true;
    return ApiError::kNone;
}

// The arguments are taken by reference, so callers pass named variables and not literals. The
// function is not called when there is no binding.
template <class Function, class... Arguments>
std::int32_t ElectricalApi::call(Function ElectricalFunctions::*function, Arguments&... arguments) {
    const std::int32_t refusal = connect();
    return refusal != ApiError::kNone ? refusal : (functions_.*function)(arguments..., message_);
}

// `text` stands before the arguments because a parameter pack is deduced only at the end of the
// list. The module still gets its buffer after them: for an attribute it receives entity, id,
// buffer, message.
template <class Function, class... Arguments>
std::int32_t ElectricalApi::read(Function ElectricalFunctions::*function, ustr& text,
                                 Arguments&... arguments) {
    ElectricalText buffer{};
    const std::int32_t code = call(function, arguments..., buffer);
    if (code == ApiError::kNone) {
        text = textIn(buffer);
    }
    return code;
}

// The module is given a copy in a buffer of its own type, so the caller's string stays untouched.
template <class Function, class... Arguments>
std::int32_t ElectricalApi::write(Function ElectricalFunctions::*function, const ustr& text,
                                  Arguments&... arguments) {
    ElectricalText buffer;
    QM_wcscpy_s(buffer, text);
    return call(function, arguments..., buffer);
}

// Does not go through `call`, because this function takes no message and returns the type itself
// instead of a code. Without a binding `type` keeps its value.
std::int32_t ElectricalApi::getEntityType(const AcDbEntity& entity, std::int32_t& type) {
    const std::int32_t refusal = connect();
    if (refusal == ApiError::kNone) {
        type = functions_.getEntityType(entity);
    }
    return refusal;
}

bool ElectricalApi::owns(const AcDbEntity& entity) {
    std::int32_t type = 0;
    // Both ends of the range count as electrical. The type is compared only after the call has
    // succeeded, so the starting 0 is not taken for an answer.
    return getEntityType(entity, type) == ApiError::kNone && type >= kFirstElectricalType &&
           type <= kLastElectricalType;
}

std::int32_t ElectricalApi::getAttribute(AcDbEntity& entity, std::int32_t id, ustr& text) {
    return read(&ElectricalFunctions::getAttribute, text, entity, id);
}

std::int32_t ElectricalApi::setAttribute(AcDbEntity& entity, std::int32_t id, const ustr& text) {
    return write(&ElectricalFunctions::setAttribute, text, entity, id);
}

std::int32_t ElectricalApi::getSystemAttribute(AcDbDatabase& database, std::int32_t index,
                                               std::int32_t id, ustr& text) {
    return read(&ElectricalFunctions::getSystemAttribute, text, database, index, id);
}

std::int32_t ElectricalApi::setSystemAttribute(AcDbDatabase& database, std::int32_t index,
                                               std::int32_t id, const ustr& text) {
    return write(&ElectricalFunctions::setSystemAttribute, text, database, index, id);
}

std::int32_t ElectricalApi::getProjectData(AcDbDatabase& database, std::int32_t id, ustr& text) {
    return read(&ElectricalFunctions::getProjectData, text, database, id);
}

std::int32_t ElectricalApi::setProjectData(AcDbDatabase& database, std::int32_t id,
                                           const ustr& text) {
    return write(&ElectricalFunctions::setProjectData, text, database, id);
}

std::int32_t ElectricalApi::getVariableSetAttribute(AcDbDatabase& database, std::int32_t index,
                                                    std::int32_t id, ustr& text) {
    return read(&ElectricalFunctions::getVariableSetAttribute, text, database, index, id);
}
