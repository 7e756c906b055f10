#pragma once

// The exports of the common module. Nobody links to it; bind them by name:
//
//     win::findExport<decltype(ZipArchive_GetFileW)>(module, "ZipArchive_GetFileW")

#include <cstdint>
#include <string_view>

#include "platform/windows/exports.h"

inline constexpr int kDesignApplication = 0;
inline constexpr int kElectricalApplication = 1;

/// Which application the user works in: the DWORD "ActiveApplication" under the user's key
/// "SOFTWARE\Saldera\Korvex", at first the design application. 0 is success.
MODULE_EXPORT int commonPrj_selectApp(int* application);

// Running indexes. All four answer an `InterfaceResult`.

/// The bracket of one command, in which the user may change several indexes. The abort puts back
/// every index that was changed since the start. Only one runs at a time.
MODULE_EXPORT int riCommon_startAppCommand(int application, int mode, int option);
MODULE_EXPORT int riCommon_endAppCommand(int application, int mode, int option);
MODULE_EXPORT int riCommon_abortAppCommand(int application, int mode, int option);

inline constexpr int kIndexChanged = 0;
inline constexpr int kIndexUnchanged = 2;

/// Has the user give an object one of the project's text formats and a number. Answers one of the
/// two above unless it fails.
MODULE_EXPORT int riCommon_objChangeRI(int application, const char* handle,
                                       const char* drawingPath);

inline constexpr int kZipAdd = 1;
inline constexpr int kZipCreate = 2;

/// Packs a file under its base name, behind `folderInArchive` if that is not empty. `kZipCreate`
/// starts the archive anew. After a failure the archive is as it was.
MODULE_EXPORT bool ZipArchive_AddFileW(const char16_t* archive, const char16_t* folderInArchive,
                                       const char16_t* file, int mode);

/// Writes one entry to `target`, and nowhere else: whole, or not at all. The file gets the date
/// that the packed one had, which archives keep as local time, down to even seconds.
MODULE_EXPORT bool ZipArchive_GetFileW(const char16_t* archive, const char16_t* entry,
                                       const char16_t* target);

/// The entries' names as they are stored, each ended by a zero, and an empty one at the end; sizes
/// count characters. An archive from outside may hold any name: check it before it joins a path.
MODULE_EXPORT bool ZipArchive_GetFileListSizeW(const char16_t* archive, std::uint32_t* size);
MODULE_EXPORT bool ZipArchive_GetFileListW(const char16_t* archive, char16_t* buffer,
                                           std::uint32_t size);

/// All of the above, for who must know that a name means one of them.
inline constexpr std::string_view kCommonModuleExports[] = {
    "commonPrj_selectApp",      "riCommon_startAppCommand",    "riCommon_endAppCommand",
    "riCommon_abortAppCommand", "riCommon_objChangeRI",        "ZipArchive_AddFileW",
    "ZipArchive_GetFileW",      "ZipArchive_GetFileListSizeW", "ZipArchive_GetFileListW",
};
