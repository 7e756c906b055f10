/*
 * Holds three function pointers through which library code puts questions to the main module. A
 * setter replaces the pointer that was there, null included, so there is one receiver for each
 * question at a time. The asking functions test their pointer first, so a question that comes
 * before the registration or after the reset gets a fixed answer instead of a call through null.
 */
#include "platform/libraries/util/callbacks.h"

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/util/part_operations.h"
#include "platform/records/part_record.h"

namespace {

PartOperationCallback partOperation = nullptr;
SystemUndefinedCallback systemUndefined = nullptr;
ModelFromProductDataCallback modelFromProductData = nullptr;

}  // namespace

void util_setPartOperationCallback(PartOperationCallback callback) {
    CallLog::enter("ZirnUtil", __func__, 96);
    partOperation = callback;
}

void util_setSystemUndefinedCallback(SystemUndefinedCallback callback) {
    CallLog::enter("ZirnUtil", __func__, 97);
    systemUndefined = callback;
}

void util_setModelFromProductDataCallback(ModelFromProductDataCallback callback) {
    CallLog::enter("ZirnUtil", __func__);
    modelFromProductData = callback;
}

int util_partOperation(const dwptype& part, int code, void* buffer, int size) {
    return partOperation ? partOperation(part.object, part.handle.str().c_str(), code, buffer, size)
                         : -1;
}

bool util_isSystemUndefined(int systemId) {
    return !systemUndefined || systemUndefined(systemId);
}

int util_modelFromProductData(const dwptype& part, gm_model& model) {
    return modelFromProductData ? modelFromProductData(part, model) : -1;
}

CustomPropertiesFunction getCustomPropertiesFunction(const dwptype& part) {
    // Cleared first because the result of the call is not looked at: when there is no callback, or
    // it writes nothing, both texts come out empty.
    PropertiesHandler handler{};
    util_partOperation(part, PartOperation::kPropertiesHandler, &handler, sizeof handler);
    return {handler.module, handler.function};
}
