/*
 * Collects text from all threads and hands on each line once it is complete. The overloads for
 * numbers and UTF-16 end in the one for narrow text, which holds the lock while it cuts and emits
 * lines. Threads share the unfinished remainder, so pieces written by two of them at once can end
 * up in one line.
 */
#include "platform/libraries/util/logging.h"

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/util/strings.h"
#include "platform/windows/paths.h"

#include <cstdio>
#include <fstream>
#include <mutex>

namespace {

/// Recursive, since an echo may itself have something to log.
std::recursive_mutex guard;

/// Leads the other libraries' problems into the global log for as long as this one is loaded.
struct ProblemListener {
    ProblemListener() {
        setLibraryProblemListener(
            [](std::string_view line) { Logging::getGlobal() << std::string(line) + '\n'; });
    }
    ~ProblemListener() { setLibraryProblemListener(nullptr); }
} const problemListener;

}  // namespace

Logging& Logging::getGlobal() {
    static Logging log;
    return log;
}

void Logging::Init(std::string_view file, Echo echo, bool append) {
    CallLog::enter("ZirnUtil", "Logging::Init");
    const std::lock_guard lock(guard);
    // A path that cannot be converted counts as no file.
    nativeFile_ = win::nativePath(file).value_or("");
    echo_ = echo;
    // A line begun before the change of target is dropped.
    unfinished_.clear();
    if (!nativeFile_.empty() && !append) {
        // Opening with trunc is what empties the file; nothing needs to be written.
        std::ofstream emptied(nativeFile_, std::ios::trunc);
    }
}

Logging& Logging::operator<<(std::string_view text) {
    const std::lock_guard lock(guard);
    unfinished_ += text;
    for (std::size_t end = 0; (end = unfinished_.find('\n')) != std::string::npos;) {
        const std::string line = unfinished_.substr(0, end + 1);
        // The line must be gone before emit(): an echo that logs comes back into this operator and
        // would otherwise find the same line again.
        unfinished_.erase(0, end + 1);
        emit(line);
    }
    return *this;
}

Logging& Logging::operator<<(std::u16string_view text) {
    return *this << TCHAR2utf8(text);
}

Logging& Logging::operator<<(double number) {
    return *this << formatText("%g", number);
}

void Logging::emit(const std::string& line) const {
    if (!nativeFile_.empty()) {
        // The file is opened and closed for each line, so finished lines do not wait in a buffer
        // of the program.
        std::ofstream(nativeFile_, std::ios::app) << line;
    }
    if (echo_) {
        echo_(utf82TCHAR(line).c_str());
    } else if (nativeFile_.empty()) {
        std::fputs(line.c_str(), stderr);
    }
}
