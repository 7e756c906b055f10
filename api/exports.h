#pragma once

// The programming interface, as sibling modules see it; see docs/interface.md. They bind it by
// name:
//
//     win::findExport<decltype(ITAVCreatePart)>(mainModule, "ITAVCreatePart")
//
// Each call answers 0 or an `ApiError`, and stores the same through `code`. A null text is the
// empty text, and a null output is not written. A text that is handed out is the caller's, to be
// freed with `SysFreeString`. Main thread only, and not re-entrant.

#include <cstdint>

#include "platform/windows/exports.h"

/// Stores the negative of the release number. Leaves the last error alone.
MODULE_EXPORT std::int32_t ITAVGetVersion(std::int32_t* version);
/// Describes the failure of the call before, and forgets it.
MODULE_EXPORT std::int32_t ITAVGetLastError(char16_t** xml);

// XML requests

/// A placement that fails still answers 0 and the handle; only the last error tells.
MODULE_EXPORT std::int32_t ITAVCreatePart(const char16_t* request, char16_t** handle,
                                          std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVCreateConnectionStub(const char16_t* request, char16_t** handle,
                                                    std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVSelectPart(const char16_t* request, char16_t** handles,
                                          std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVErasePart(const char16_t* request, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVMovePart(const char16_t* request, std::int32_t* code);
/// Changes the files of the working drawing's project, and no drawing.
MODULE_EXPORT std::int32_t ITAVManageProductData(const char16_t* request, std::int32_t* code);

// Attributes of the part with a hexadecimal handle, by path

MODULE_EXPORT std::int32_t ITAVGetPartAtt(const char16_t* handle, const char16_t* path,
                                          char16_t** value, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVSetPartAtt(const char16_t* handle, const char16_t* path,
                                          const char16_t* value, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVGetPartAttDouble(const char16_t* handle, const char16_t* path,
                                                double* value, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVSetPartAttDouble(const char16_t* handle, const char16_t* path,
                                                double value, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVGetPartAttPoint(const char16_t* handle, const char16_t* path,
                                               double* x, double* y, double* z, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVSetPartAttPoint(const char16_t* handle, const char16_t* path,
                                               double x, double y, double z, std::int32_t* code);

// Byte buffers 0 to 9, for data that does not fit a text

/// Drops the old content; the new is all zero.
MODULE_EXPORT std::int32_t ITAVSetBinVariableSize(std::int32_t number, std::int32_t size,
                                                  std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVSetBinVariableData(std::int32_t number, std::int32_t offset,
                                                  const char16_t* hexText, std::int32_t* code);
MODULE_EXPORT std::int32_t ITAVFreeBinVariable(std::int32_t number, std::int32_t* code);
