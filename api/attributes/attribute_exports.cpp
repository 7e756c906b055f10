#include <array>

#include "api/attributes/attribute_context.h"
#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "platform/host/editor/documents.h"

namespace {

std::int32_t runAttributeCall(const char16_t* handle, const char16_t* path, std::int32_t* code,
                              const api::CallWork& work) {
    return api::runCall(code, work, [&] {
        setLastErrorObject(ApiError::kInternal, api::idOfHandleText(ustr(handle)), ustr(path));
    });
}

/// `deliver` gets the value whatever the code, unless something is thrown.
std::int32_t read(const char16_t* handle, const char16_t* path, std::int32_t* code,
                  const std::function<void(const ustr& value)>& deliver) {
    return runAttributeCall(handle, path, code, [&] {
        AttributeAccessContext context;
        context.openByHandle(ustr(handle), AcDb::kForRead);
        if (context.setPath(ustr(path)) == ApiError::kNone) {
            context.getAttribute();
        }
        deliver(context.value());
        return lastErrorCode();
    });
}

void openForWrite(AttributeAccessContext& context, const char16_t* handle) {
    const DocumentLock lock;
    context.openByHandle(ustr(handle), AcDb::kForWrite);
}

std::int32_t write(const char16_t* handle, const char16_t* path, std::int32_t* code,
                   const std::function<ustr()>& value) {
    return runAttributeCall(handle, path, code, [&] {
        AttributeAccessContext context;
        openForWrite(context, handle);
        if (context.setPath(ustr(path)) == ApiError::kNone) {
            context.setValue(value());
            context.setAttribute();
        }
        return lastErrorCode();
    });
}

}  // namespace

std::int32_t ITAVGetPartAtt(const char16_t* handle, const char16_t* path, char16_t** value,
                            std::int32_t* code) {
    return read(handle, path, code, [&](const ustr& text) { api::handOut(text, value); });
}

std::int32_t ITAVGetPartAttDouble(const char16_t* handle, const char16_t* path, double* value,
                                  std::int32_t* code) {
    return read(handle, path, code,
                [&](const ustr& text) { api::storeIfWanted(api::toDouble(text), value); });
}

std::int32_t ITAVGetPartAttPoint(const char16_t* handle, const char16_t* path, double* x, double* y,
                                 double* z, std::int32_t* code) {
    std::array<double, 3> point{};
    const std::int32_t result =
        read(handle, path, code, [&](const ustr& text) { api::scanNumbers(text, point); });
    api::storeIfWanted(point[0], x);
    api::storeIfWanted(point[1], y);
    api::storeIfWanted(point[2], z);
    return result;
}

std::int32_t ITAVSetPartAtt(const char16_t* handle, const char16_t* path, const char16_t* value,
                            std::int32_t* code) {
    return write(handle, path, code, [&] { return ustr(value); });
}

std::int32_t ITAVSetPartAttDouble(const char16_t* handle, const char16_t* path, double value,
                                  std::int32_t* code) {
    return write(handle, path, code, [&] { return api::realText(value); });
}

std::int32_t ITAVSetPartAttPoint(const char16_t* handle, const char16_t* path, double x, double y,
                                 double z, std::int32_t* code) {
    return write(handle, path, code, [&] { return api::pointText({x, y, z}); });
}
