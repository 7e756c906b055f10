#pragma once

#include <new>
#include <optional>
#include <string>
#include <utility>

#include "platform/windows/files.h"

namespace win {

/// A new file, as `createTemporaryFile` makes it, which goes again unless it is kept.
class TemporaryFile {
public:
    explicit TemporaryFile(const Text& prefix, const Text& folder = {},
                           std::string_view extension = ".tmp")
        : path_(createTemporaryFile(prefix, folder, extension)) {}
    ~TemporaryFile() {
        try {
            if (path_) {
                deleteFile(*path_);
            }
        } catch (const std::bad_alloc&) {}  // Then it stays.
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    /// Whether it could be made.
    explicit operator bool() const { return path_.has_value(); }
    const std::string& path() const { return *path_; }
    std::string keep() { return *std::exchange(path_, std::nullopt); }

private:
    std::optional<std::string> path_;
};

}  // namespace win
