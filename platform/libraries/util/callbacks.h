#pragma once

// What only the main module knows, and how the libraries ask it. The module sets each back to
// null before it unloads.

#include "platform/libraries/util/strings.h"

struct dwptype;
struct gm_model;

/// `object` is the open part or null; then its `handle`, in hexadecimal digits, counts.
using PartOperationCallback = int (*)(void* object, const char* handle, int code, void* buffer,
                                      int size);
using SystemUndefinedCallback = bool (*)(int systemId);
using ModelFromProductDataCallback = int (*)(const dwptype& part, gm_model& model);

void util_setPartOperationCallback(PartOperationCallback callback);      // 96
void util_setSystemUndefinedCallback(SystemUndefinedCallback callback);  // 97
void util_setModelFromProductDataCallback(ModelFromProductDataCallback callback);

/// Without a callback these answer -1, true and -1.
int util_partOperation(const dwptype& part, int code, void* buffer, int size);
bool util_isSystemUndefined(int systemId);
int util_modelFromProductData(const dwptype& part, gm_model& model);

/// Who shows the properties that another module keeps of a part. Empty texts for nobody.
struct CustomPropertiesFunction {
    ustr modules;  ///< Parted by ';': any one of them will do.
    ustr function;
};
CustomPropertiesFunction getCustomPropertiesFunction(const dwptype& part);
