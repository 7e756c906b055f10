#include "platform/windows/replace_file.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>

#include "platform/windows/internal/descriptor.h"
#include "platform/windows/paths.h"

namespace win {
namespace {

namespace fs = std::filesystem;
using internal::Descriptor;

std::error_code lastError() {
    return {errno, std::generic_category()};
}

/// Turns the signal that would end the process at its file-size limit into a failed write.
class SizeLimitAsError {
public:
    SizeLimitAsError() {
        struct sigaction ignore {};
        ignore.sa_handler = SIG_IGN;
        sigaction(SIGXFSZ, &ignore, &before_);
    }
    ~SizeLimitAsError() { sigaction(SIGXFSZ, &before_, nullptr); }

private:
    struct sigaction before_;
};

/// The native file behind a path and behind symbolic links; empty when there is no way to it.
fs::path targetOf(const Text& path) {
    const fs::path native = nativePath(path).value_or("");
    std::error_code error;
    const fs::path target = fs::canonical(native, error);
    return error ? native : target;
}

fs::path freshFileOf(fs::path target) {
    return target += ".saving";
}

/// Whoever holds the lock on the fresh file may write, rename or remove it. The lock goes with its
/// process. Where the file system knows no locks, nobody is kept out.
bool takeOver(const Descriptor& file, const fs::path& name) {
    struct stat held;
    struct stat named;
    return (flock(file.get(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) &&
           fstat(file.get(), &held) == 0 && lstat(name.c_str(), &named) == 0 &&
           held.st_ino == named.st_ino;
}

void removeUnlessInUse(const fs::path& fresh) {
    const Descriptor file(open(fresh.c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    if (file.isOpen() && takeOver(file, fresh)) {
        unlink(fresh.c_str());
    }
}

std::error_code writeAndSync(const Descriptor& file, std::span<const std::string_view> pieces) {
    const SizeLimitAsError sizeLimit;
    for (std::string_view rest : pieces) {
        while (!rest.empty()) {
            const ssize_t written = write(file.get(), rest.data(), rest.size());
            if (written < 0 && errno != EINTR) {
                return lastError();
            }
            rest.remove_prefix(std::max<ssize_t>(written, 0));
        }
    }
    return fsync(file.get()) == 0 ? std::error_code() : lastError();
}

/// Makes the new name last. Not every file system can; the file is whole either way.
void syncFolderOf(const fs::path& file) {
    const Descriptor folder(open(file.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder.isOpen()) {
        fsync(folder.get());
    }
}

}  // namespace

std::error_code replaceFile(const Text& path, std::span<const std::string_view> pieces,
                            const std::function<bool()>& mayReplace) {
    const fs::path target = targetOf(path);
    if (target.empty()) {
        return make_error_code(std::errc::no_such_file_or_directory);
    }
    struct stat old;
    const bool exists = stat(target.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) {
        return make_error_code(S_ISDIR(old.st_mode) ? std::errc::is_a_directory
                                                    : std::errc::operation_not_permitted);
    }
    if (exists && access(target.c_str(), W_OK) != 0) {
        return lastError();
    }

    const fs::path fresh = freshFileOf(target);
    removeUnlessInUse(fresh);
    const Descriptor file(open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
    if (!file.isOpen() && errno != EEXIST) {
        return lastError();
    }
    if (!file.isOpen() || !takeOver(file, fresh)) {
        return make_error_code(std::errc::device_or_resource_busy);
    }
    if (exists) {
        fchmod(file.get(), old.st_mode & 0777);
    }

    std::error_code error = writeAndSync(file, pieces);
    if (!error && mayReplace && !mayReplace()) {
        error = make_error_code(std::errc::operation_canceled);
    }
    if (!error && rename(fresh.c_str(), target.c_str()) != 0) {
        error = lastError();
    }
    if (error) {
        unlink(fresh.c_str());
        return error;
    }
    syncFolderOf(target);
    return {};
}

void removeLeftOverOf(const Text& path) {
    if (const fs::path target = targetOf(path); !target.empty()) {
        removeUnlessInUse(freshFileOf(target));
    }
}

}  // namespace win
