/*
 * Offers file operations on Windows paths by translating each path to its native form and calling
 * POSIX or the standard library. Failures come back as false or an empty optional. One shared
 * state holds the chosen temporary and settings folders, with defaults worked out on demand, and
 * the claims by which parts of this process keep out of each other's files. A FileClaim owns just
 * a ticket into that table and removes its entry when it goes.
 */
#include "platform/windows/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <memory>
#include <utility>

#include "platform/windows/internal/descriptor.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/paths.h"
#include "platform/windows/replace_file.h"

namespace win {
namespace {

namespace fs = std::filesystem;
using internal::Descriptor;

constexpr std::int64_t kSecondsFrom1601To1970 = 11'644'473'600;
// File times count units of 100 nanoseconds from 1601, so the start of 1970 is 11,644,473,600 *
// 10,000,000 = 116,444,736,000,000,000.
constexpr std::int64_t kUnitsASecond = 10'000'000;
constexpr std::int64_t kNanosecondsAUnit = 100;

std::time_t secondsSince1970(std::uint64_t fileTime) {
    // The cast comes before the subtraction, so that times before 1970 turn negative instead of
    // wrapping; file time 0 gives -11,644,473,600. Fractions of a second are dropped.
    return static_cast<std::int64_t>(fileTime / kUnitsASecond) - kSecondsFrom1601To1970;
}

struct Claim {
    std::string nativePath;
    FileAccess access;
    ShareMode share;
};

struct FileState {
    // Native, so that they stay where they are when drives are mapped anew. Empty: the default.
    std::string temporaryFolder;
    std::string settingsFolder;
    std::map<std::uint64_t, Claim> claims;
    // Incremented before use, so the first ticket is 1 and 0 can stand for a claim that holds
    // nothing.
    std::uint64_t lastTicket = 0;
};

FileState& state() {
    return internal::the<FileState>();
}

std::optional<struct stat> statusOf(const Text& path) {
    struct stat status;
    const auto native = nativePath(path);
    return native && stat(native->c_str(), &status) == 0 ? std::optional(status) : std::nullopt;
}

// An unset variable and an empty one look the same to the caller.
std::string fromEnvironment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

std::string defaultSettingsFolder() {
    if (const std::string chosen = fromEnvironment("KORVEX_SETTINGS"); !chosen.empty()) {
        return chosen;
    }
    const std::string configuration = fromEnvironment("XDG_CONFIG_HOME");
    return (configuration.empty() ? fromEnvironment("HOME") + "/.config" : configuration) +
           "/korvex";
}

std::string asFolder(std::string_view native) {
    return joinPath(windowsPath(native), "");
}

// Looks one way only: whether a holder with this share mode refuses that access. FileClaim::take
// asks it in both directions.
bool denies(ShareMode share, FileAccess access) {
    return share == ShareMode::Exclusive ||
           (share == ShareMode::DenyWrite && access == FileAccess::Write);
}

}  // namespace

void internal::resetFiles() {
    // Claims and the ticket counter are left alone, since living FileClaim objects still refer to
    // them.
    state().temporaryFolder.clear();
    state().settingsFolder.clear();
}

bool fileExists(const Text& path) {
    // Counts regular files only, as fileSize does; a folder gives false.
    return fileSize(path).has_value();
}

bool isWritable(const Text& path) {
    const auto native = nativePath(path);
    return native && access(native->c_str(), W_OK) == 0;
}

bool folderExists(const Text& path) {
    const auto status = statusOf(path);
    return status && S_ISDIR(status->st_mode);
}

std::optional<std::uint64_t> fileSize(const Text& path) {
    const auto status = statusOf(path);
    if (!status || !S_ISREG(status->st_mode)) {
        return std::nullopt;
    }
    return status->st_size;
}

std::optional<std::uint64_t> lastChangeTime(const Text& path) {
    const auto status = statusOf(path);
    if (!status) {
        return std::nullopt;
    }
    // Nanoseconds are cut to whole units: 123,456,789 becomes 1,234,567.
    return fileTimeOf(status->st_mtim.tv_sec) + status->st_mtim.tv_nsec / kNanosecondsAUnit;
}

bool setLastChangeTime(const Text& path, std::uint64_t time) {
    const auto native = nativePath(path);
    // The first entry is the time of last access, which stays as it is. The second splits the file
    // time: a remainder of 1,234,567 units becomes 123,456,700 nanoseconds.
    const timespec times[] = {
        {.tv_sec = 0, .tv_nsec = UTIME_OMIT},
        {.tv_sec = secondsSince1970(time),
         .tv_nsec = static_cast<long>(time % kUnitsASecond * kNanosecondsAUnit)}};
    return native && utimensat(AT_FDCWD, native->c_str(), times, 0) == 0;
}

std::uint64_t fileTimeOf(std::time_t time) {
    return (time + kSecondsFrom1601To1970) * kUnitsASecond;
}

std::string fileTimeText(std::uint64_t time) {
    const std::time_t seconds = secondsSince1970(time);
    std::tm local{};
    localtime_r(&seconds, &local);
    char text[40];
    // The length comes from strftime, and the time is shown in the local zone.
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &local)};
}

bool deleteFile(const Text& path) {
    const auto native = nativePath(path);
    return native && unlink(native->c_str()) == 0;
}

bool createFolder(const Text& path) {
    if (const auto native = nativePath(path)) {
        std::error_code ignored;
        fs::create_directories(*native, ignored);
    }
    // The answer depends on what is there afterwards, so a folder that existed before counts as
    // success.
    return folderExists(path);
}

std::vector<std::string> listFiles(const Text& folder, std::string_view extension) {
    // The standard library's iterator ends the process when the memory runs out.
    const std::string native = nativePath(folder).value_or("");
    // A folder that cannot be opened leaves this null; the loop then ends at once and the list is
    // empty.
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(native.c_str()), closedir);
    std::vector<std::string> files;
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr) {
        const std::string name = entry->d_name;
        struct stat status;
        // The name is tested first, which saves a status call for other files. The status follows
        // links, so a link to a regular file is listed too.
        if ((extension.empty() || equalsIgnoringCase(extensionOf(name), extension)) &&
            fstatat(dirfd(entries.get()), entry->d_name, &status, 0) == 0 &&
            S_ISREG(status.st_mode)) {
            files.push_back(joinPath(fullPath(folder), name));
        }
    }
    // The system hands out entries in no particular order.
    std::ranges::sort(files);
    return files;
}

std::optional<std::string> readFile(const Text& path) {
    // Keeps out anything but regular files; opening a pipe, for one, would wait for a writer.
    if (!fileExists(path)) {
        return std::nullopt;
    }
    const Descriptor file(open(nativePath(path).value_or("").c_str(), O_RDONLY | O_CLOEXEC));
    std::string bytes;
    char block[16384];
    while (file.isOpen()) {
        const ssize_t count = read(file.get(), block, sizeof block);
        if (count == 0) {
            return bytes;
        }
        if (count < 0 && errno != EINTR) {
            break;
        }
        // An interrupted read arrives here with -1, adds nothing and is tried again. Any other
        // error gives up what was read so far, so a partial text is not returned.
        bytes.append(block, std::max<ssize_t>(count, 0));
    }
    return std::nullopt;
}

bool writeFile(const Text& path, std::string_view bytes) {
    // A result of replaceFile that converts to true means failure, hence the negation.
    return !replaceFile(path, {&bytes, 1});
}

std::string temporaryFolder() {
    if (!state().temporaryFolder.empty()) {
        return asFolder(state().temporaryFolder);
    }
    std::error_code ignored;
    return asFolder(fs::temp_directory_path(ignored).native());
}

void setTemporaryFolder(const Text& folder) {
    // A path without native form clears the setting, which brings the default back.
    state().temporaryFolder = nativePath(folder).value_or("");
}

std::optional<std::string> createTemporaryFile(const Text& prefix, const Text& folder,
                                               std::string_view extension) {
    const std::string home = folder.empty() ? temporaryFolder() : fullPath(folder);
    const auto nativeHome = nativePath(home);
    if (!nativeHome) {
        return std::nullopt;
    }
    std::string native = *nativeHome + '/' + fileNameOf(prefix) + "XXXXXX" += extension;
    // Replaces the six X in place and creates the file, so the name is taken from then on. The
    // length given keeps the extension out of it: "docXXXXXX.tmp" has a suffix of 4. The file
    // stays when the descriptor closes.
    const Descriptor file(mkostemps(native.data(), extension.size(), O_CLOEXEC));
    return file.isOpen() ? std::optional(joinPath(home, fileNameOf(native))) : std::nullopt;
}

std::string settingsFolder() {
    return asFolder(state().settingsFolder.empty() ? defaultSettingsFolder()
                                                   : state().settingsFolder);
}

void setSettingsFolder(const Text& folder) {
    state().settingsFolder = nativePath(folder).value_or("");
}

std::optional<FileClaim> FileClaim::take(const Text& path, FileAccess access, ShareMode share) {
    std::error_code error;
    std::string native = nativePath(path).value_or(fullPath(path));
    // Resolves links and dots so that different spellings of one file meet in the same claim. The
    // weak form also accepts a file that does not exist yet; on an error the path stays as it was.
    if (const fs::path canonical = fs::weakly_canonical(native, error); !error) {
        native = canonical;
    }
    for (const auto& [ticket, held] : state().claims) {
        // Each side must tolerate the other. Two claims that don't write and share with DenyWrite
        // can coexist, but a writer is refused beside either, whichever came first.
        if (held.nativePath == native &&
            (denies(held.share, access) || denies(share, held.access))) {
            return std::nullopt;
        }
    }
    state().claims[++state().lastTicket] = {native, access, share};
    return FileClaim(state().lastTicket);
}

FileClaim::FileClaim(FileClaim&& other) noexcept : ticket_(std::exchange(other.ticket_, 0)) {}

FileClaim& FileClaim::operator=(FileClaim&& other) noexcept {
    if (this != &other) {
        // The inner exchange runs first: with ticket 3 here and 5 in the other, this one takes 5,
        // the other gets 0, and claim 3 is erased.
        state().claims.erase(std::exchange(ticket_, std::exchange(other.ticket_, 0)));
    }
    return *this;
}

FileClaim::~FileClaim() {
    // After a move the ticket is 0, which is no key in the table, so nothing is erased.
    state().claims.erase(ticket_);
}

}  // namespace win
