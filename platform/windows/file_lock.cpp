#include "platform/windows/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <utility>

#include "platform/windows/paths.h"

namespace win {
namespace {

constexpr int kNoDescriptor = -1;
constexpr int kOpenFlags = O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK;

/// Empty for a path that leads nowhere.
std::string lockFileOf(const Text& path) {
    const std::optional<std::string> native = nativePath(path);
    std::error_code error;
    const auto file = native ? std::filesystem::weakly_canonical(*native, error) : "";
    return file.empty() ? std::string() : file.string() + ".lock";
}

/// For writing where that is allowed, since an exclusive lock over NFS holds nothing without.
int openLockFile(const std::string& lockFile, int flags) {
    const int descriptor = open(lockFile.c_str(), O_RDWR | kOpenFlags | flags, 0666);
    return descriptor >= 0 ? descriptor
                           : open(lockFile.c_str(), O_RDONLY | kOpenFlags | flags, 0666);
}

/// In a folder that all may write to, the system may refuse to "make" a file that another user has
/// made already.
int openOrMakeLockFile(const std::string& lockFile) {
    while (true) {
        int descriptor = openLockFile(lockFile, 0);
        if (descriptor < 0 && errno == ENOENT) {
            descriptor = openLockFile(lockFile, O_CREAT | O_EXCL);
        }
        if (descriptor >= 0 || errno != EEXIST) {
            return descriptor;
        }
    }
}

bool isRefused(int descriptor, int operation) {
    return flock(descriptor, operation | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

bool isDeleted(int descriptor) {
    struct stat status;
    return fstat(descriptor, &status) == 0 && status.st_nlink == 0;
}

/// Whatever has content is somebody's own file that happens to have the name.
bool isEmpty(int descriptor) {
    struct stat status;
    return fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode) && status.st_size == 0;
}

}  // namespace

std::optional<FileLock> FileLock::take(const Text& path, Kind kind) {
    const std::string lockFile = lockFileOf(path);
    while (true) {
        const int descriptor = openOrMakeLockFile(lockFile);
        if (descriptor < 0) {
            return FileLock({}, kNoDescriptor);
        }
        const bool refused = isRefused(descriptor, kind == Kind::Shared ? LOCK_SH : LOCK_EX);
        // Its last holder may have deleted it between the two calls.
        if (!refused && !isDeleted(descriptor)) {
            return FileLock(lockFile, descriptor);
        }
        close(descriptor);
        if (refused) {
            return std::nullopt;
        }
    }
}

bool FileLock::isHeld(const Text& path) {
    const int descriptor = openLockFile(lockFileOf(path), 0);
    if (descriptor < 0) {
        return false;
    }
    const bool held = isRefused(descriptor, LOCK_EX);
    close(descriptor);
    return held;
}

FileLock::FileLock(FileLock&& other) noexcept
    : lockFile_(std::move(other.lockFile_)),
      descriptor_(std::exchange(other.descriptor_, kNoDescriptor)) {}

FileLock& FileLock::operator=(FileLock&& other) noexcept {
    FileLock taken(std::move(other));
    std::swap(lockFile_, taken.lockFile_);
    std::swap(descriptor_, taken.descriptor_);
    return *this;
}

FileLock::~FileLock() {
    if (descriptor_ < 0) {
        return;
    }
    if (isEmpty(descriptor_) && !isRefused(descriptor_, LOCK_EX) && !isDeleted(descriptor_)) {
        unlink(lockFile_.c_str());
    }
    close(descriptor_);
}

}  // namespace win
