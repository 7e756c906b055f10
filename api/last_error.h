#pragma once

// The one record, shared by all drawings and callers, of what went wrong in the latest call. Each
// setter answers the code, so that a step can end with `return setLastError(...)`.

#include <cstdint>
#include <string_view>

#include "api/error_codes.h"
#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

std::int32_t clearLastError();
std::int32_t lastErrorCode();

/// Parameter and objects stay as they are.
std::int32_t setLastError(std::int32_t code);
/// The parameter names what the error is about: a path, a value, a short explanation.
std::int32_t setLastErrorText(std::int32_t code, std::u16string_view parameter);
std::int32_t setLastErrorText(std::int32_t code, std::string_view parameter);
/// For what the project should have. When that is missing, the parameter tells so.
std::int32_t setNotInProject(std::int32_t code, std::u16string_view parameter = {});
std::int32_t setLastErrorInt(std::int32_t code, std::int64_t parameter);
std::int32_t setLastErrorObject(std::int32_t code, AcDbObjectId object);
std::int32_t setLastErrorObject(std::int32_t code, AcDbObjectId object,
                                std::u16string_view parameter);

std::int32_t setUnhandledAttribute(std::u16string_view path);
std::int32_t setWrongClassError(AcDbObjectId object, std::u16string_view expectedClass);

/// The error element is empty until a call has used the record.
ustr lastErrorXml();
