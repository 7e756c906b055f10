#pragma once

#include <cstdint>
#include <optional>

#include "platform/libraries/util/strings.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

/// Whether a path starts at the root of a drive ("C:\"), or at a server ("\\server").
bool FileNameIsLocal(const win::Text& path);
bool FileNameIsUNC(const win::Text& path);

bool FileNamesAreSame(const win::Text& first, const win::Text& second);

/// `path` as seen from the folder of `fromFile`, such as "..\b\c.dwg". It stays whole when it lies
/// on another drive or share.
ustr GetFileRelativePath(const win::Text& fromFile, const win::Text& path);

/// "C:\a\b.dwg" is "C:", "\a\", "b" and ".dwg". The drive of a UNC path is its share.
struct FileNameParts {
    ustr drive;
    ustr folder;
    ustr name;
    ustr extension;
};

FileNameParts FileNameSplitLocal(const win::Text& path);
/// Adds the backslash behind the folder and the dot before the extension where they are missing.
ustr FileNameCombineLocal(const FileNameParts& parts);

/// With the closing backslash. Nothing for a module that is not loaded.
std::optional<ustr> GetModuleDirectory(HMODULE module);

/// A stamp that changes whenever the file does. Nothing when there is no such file.
std::optional<std::uint64_t> GetFileLastUpdate(const win::Text& path);
