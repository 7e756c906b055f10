#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/code_pages.h"

namespace win {

enum class RegistryRoot { CurrentUser, LocalMachine };

/// A key of the registry, by its path ("Software\Maker\Product"); keys and value names compare
/// without case. Each root is one text file in `settingsFolder()`, replaced whole at every change.
/// A damaged file is reported with its line, reads as empty and is never overwritten.
class RegistryKey {
public:
    /// Nothing when the key does not exist.
    static std::optional<RegistryKey> open(RegistryRoot root, const Text& path);
    /// Opens the key or makes it. Nothing when it cannot be stored.
    static std::optional<RegistryKey> create(RegistryRoot root, const Text& path);

    /// Nothing when the value is absent or of the other type. The empty name is the key's default.
    std::optional<std::uint32_t> dword(const Text& name) const;
    std::optional<std::string> text(const Text& name) const;

    /// False, and no change, when the file cannot be written.
    bool setDword(const Text& name, std::uint32_t value) const;
    bool setText(const Text& name, const Text& value) const;
    /// Removes the key with all below it.
    bool remove() const;

    /// The names of the keys directly below.
    std::vector<std::string> subkeys() const;
    const std::string& path() const { return path_; }

private:
    RegistryKey(RegistryRoot root, std::string path) : root_(root), path_(std::move(path)) {}

    RegistryRoot root_;
    std::string path_;
};

}  // namespace win
