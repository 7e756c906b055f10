/*
 * Records library calls in one shared list while logging is on, and passes on the reasons for
 * refusals. A mutex guards the list, while the switch and the listener are atomics and need no
 * lock.
 */
#include "platform/libraries/frame/call_log.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mutex>

namespace {

std::atomic<bool> isEnabled = false;
std::mutex guard;
std::vector<LibraryCall> entries;
std::atomic<void (*)(std::string_view)> problemListener = nullptr;

}  // namespace

void CallLog::enable(bool on) {
    isEnabled = on;
}

void CallLog::enter(std::string_view library, std::string_view name, int ordinal) {
    // Tested before the lock, so with logging off a call costs no lock and no string copies.
    // Switching off keeps the entries already made.
    if (isEnabled) {
        const std::lock_guard lock(guard);
        entries.push_back({std::string(library), std::string(name), ordinal});
    }
}

std::vector<LibraryCall> CallLog::calls() {
    const std::lock_guard lock(guard);
    // A copy, made under the lock, so the caller can read it while other threads add calls.
    return entries;
}

int CallLog::count(std::string_view name) {
    const std::lock_guard lock(guard);
    return static_cast<int>(std::ranges::count(entries, name, &LibraryCall::name));
}

void CallLog::clear() {
    const std::lock_guard lock(guard);
    entries.clear();
}

void reportLibraryProblem(std::string_view line) {
    // Loaded once, so the pointer that is tested is the one called, even if another thread
    // replaces it meanwhile.
    if (const auto listener = problemListener.load()) {
        listener(line);
    } else {
        // A string view need not end in a null character, hence the explicit length.
        std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
    }
}

void setLibraryProblemListener(void (*listener)(std::string_view)) {
    problemListener = listener;
}
