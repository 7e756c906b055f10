#pragma once

#include <optional>
#include <string>

#include "platform/windows/code_pages.h"

namespace win {

/// Tells other processes that a file is in use, for as long as it lives; `FileClaim` does that
/// within this one. The lock is on "<file>.lock", since a save puts a new file in the place of the
/// old. The system drops it with a process that is killed, and the last holder deletes that file,
/// which is empty.
class FileLock {
public:
    enum class Kind { Shared, Exclusive };

    /// Nothing when another holder stands in the way. In a folder that takes no lock file it
    /// succeeds, and holds nothing.
    static std::optional<FileLock> take(const Text& path, Kind kind);
    /// Whether anybody holds one. It makes no file.
    static bool isHeld(const Text& path);

    FileLock(FileLock&& other) noexcept;
    FileLock& operator=(FileLock&& other) noexcept;
    ~FileLock();

private:
    FileLock(std::string lockFile, int descriptor)
        : lockFile_(std::move(lockFile)), descriptor_(descriptor) {}

    std::string lockFile_;  ///< Native.
    int descriptor_;        ///< Negative while it holds nothing.
};

}  // namespace win
