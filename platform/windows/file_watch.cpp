#include "platform/windows/file_watch.h"

#include <sys/stat.h>

#include <algorithm>
#include <ctime>

#include "platform/windows/paths.h"

namespace win {
namespace {

std::int64_t nanosecondsOf(const timespec& time) {
    return time.tv_sec * std::int64_t{1'000'000'000} + time.tv_nsec;
}

/// No file that changes from now on gets an earlier time.
std::int64_t fileClock() {
    timespec now{};
    clock_gettime(CLOCK_REALTIME_COARSE, &now);
    return nanosecondsOf(now);
}

std::optional<FileStamp> stampBy(timespec stat::*time, const std::string& nativePath) {
    struct stat status;
    if (::stat(nativePath.c_str(), &status) != 0) {
        return std::nullopt;
    }
    return FileStamp{status.st_ino, status.st_size, nanosecondsOf(status.*time)};
}

/// Not by the time of the last write, which a copying program may set back.
FileStamp stampOf(const std::string& nativePath) {
    return stampBy(&stat::st_ctim, nativePath).value_or(FileStamp());
}

}  // namespace

std::optional<FileStamp> stampOfFile(const Text& path) {
    return stampBy(&stat::st_mtim, nativePath(path).value_or(""));
}

void FileWatch::add(const Text& path) {
    const std::int64_t now = fileClock();
    const std::string native = nativePath(path).value_or("");
    entries_.push_back({native, stampOf(native)});
    anyWasFresh_ = anyWasFresh_ || entries_.back().stamp.time >= now;
}

bool FileWatch::mayHaveChanged() const {
    return anyWasFresh_ || std::ranges::any_of(entries_, [](const Entry& entry) {
               return stampOf(entry.nativePath) != entry.stamp;
           });
}

}  // namespace win
