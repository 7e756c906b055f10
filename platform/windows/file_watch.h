#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/code_pages.h"

namespace win {

/// Tells one state of a file's content from another, and a file from one that took its name.
struct FileStamp {
    std::uint64_t node = 0;
    std::int64_t size = 0;
    std::int64_t time = 0;  ///< In nanoseconds.

    bool operator==(const FileStamp&) const = default;
};

/// With the time of the last write. Nothing for a file that is not there.
std::optional<FileStamp> stampOfFile(const Text& path);

/// Tells whether files or folders have changed, without reading them and without resolving their
/// paths again. A folder changes when an entry comes, goes or is renamed.
class FileWatch {
public:
    /// Call it before reading, so that no change falls between the two. The file need not exist.
    void add(const Text& path);
    bool isEmpty() const { return entries_.empty(); }

    /// Errs towards yes: file times are coarse, so what had only just changed when it was added
    /// may have changed again unseen.
    bool mayHaveChanged() const;

private:
    struct Entry {
        std::string nativePath;
        FileStamp stamp;
    };

    std::vector<Entry> entries_;
    bool anyWasFresh_ = false;
};

}  // namespace win
