#include "platform/windows/ui/user.h"

#include <deque>
#include <mutex>
#include <utility>

#include "platform/windows/internal/script.h"
#include "platform/windows/internal/state.h"

namespace win {
namespace {

constexpr std::size_t kLongestTranscript = 10'000;

struct Seat {
    User* user = nullptr;
    std::deque<std::string> queued;
    std::vector<std::string> failures;
    std::mutex transcriptMutex;
    std::deque<std::string> transcript;
};

Seat& seat() {
    return internal::the<Seat>();
}

std::string firstWordOf(std::string_view line) {
    const auto words = internal::wordsOf(line);
    return words.empty() ? std::string() : words.front();
}

}  // namespace

void internal::resetUser() {
    seat().queued.clear();
    clearTranscript();
}

std::optional<std::string> takeScriptLine(bool (*isMine)(std::string_view)) {
    const bool isQueued = !seat().queued.empty();
    std::optional<std::string> line;
    if (isQueued) {
        line = seat().queued.front();
    } else if (seat().user) {
        line = seat().user->peekScriptLine();
    }
    if (!line || !isMine(firstWordOf(*line))) {
        return std::nullopt;
    }
    if (isQueued) {
        seat().queued.pop_front();
    } else {
        seat().user->takeScriptLine();
    }
    return line;
}

std::optional<std::string> askUser(std::string_view prompt) {
    return seat().user ? seat().user->ask(prompt) : std::nullopt;
}

User* setUser(User* user) {
    return std::exchange(seat().user, user);
}

void queueScript(std::initializer_list<std::string_view> lines) {
    for (const std::string_view line : lines) {
        queueScriptLine(line);
    }
}

void queueScriptLine(std::string_view line) {
    seat().queued.emplace_back(line);
}

std::size_t queuedScriptLines() {
    return seat().queued.size();
}

std::vector<std::string> transcript() {
    const std::lock_guard lock(seat().transcriptMutex);
    return {seat().transcript.begin(), seat().transcript.end()};
}

std::vector<std::string> scriptFailures() {
    return seat().failures;
}

void clearTranscript() {
    seat().failures.clear();
    const std::lock_guard lock(seat().transcriptMutex);
    seat().transcript.clear();
}

void record(std::string_view line) {
    const std::lock_guard lock(seat().transcriptMutex);
    if (seat().transcript.size() == kLongestTranscript) {
        seat().transcript.pop_front();
    }
    seat().transcript.emplace_back(line);
}

void show(std::string_view line) {
    record(line);
    if (seat().user) {
        seat().user->show(line);
    }
}

void reportFailure(std::string_view reason) {
    record(reason);
    seat().failures.emplace_back(reason);
    if (seat().user) {
        seat().user->fail(reason);
    }
}

}  // namespace win
