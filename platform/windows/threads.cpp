#include "platform/windows/threads.h"

#include <unistd.h>

#include <cstdlib>
#include <future>
#include <list>

#include "platform/windows/internal/state.h"
#include "platform/windows/ui/user.h"

std::uint32_t GetCurrentProcessId() {
    return getpid();
}

namespace win {
namespace {

struct Worker {
    HMODULE owner;
    std::future<void> end;  ///< Destroying it waits for the thread.
};

struct Workers {
    Workers() {
        std::atexit([] { waitForThreads(); });
    }

    std::mutex mutex;
    std::list<Worker> running;
};

template <class Predicate>
void join(Predicate isChosen) {
    auto& workers = internal::the<Workers>();
    std::list<Worker> chosen;  // Outlives the lock: a worker may be starting another.
    const std::lock_guard lock(workers.mutex);
    for (auto next = workers.running.begin(); next != workers.running.end();) {
        if (const auto worker = next++; isChosen(*worker)) {
            chosen.splice(chosen.end(), workers.running, worker);
        }
    }
}

void runGuarded(std::function<void()> work) {
    try {
        work();
    } catch (const std::exception& error) {
        record(std::string("a thread ended with an exception: ") + error.what());
    } catch (...) {
        record("a thread ended with an exception");
    }
}

}  // namespace

bool startThread(HMODULE owner, std::function<void()> work) {
    join([](const Worker& worker) {
        return worker.end.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    });
    auto& workers = internal::the<Workers>();
    const std::lock_guard lock(workers.mutex);
    try {
        workers.running.push_back(
            {owner, std::async(std::launch::async, runGuarded, std::move(work))});
    } catch (const std::system_error&) {
        return false;
    }
    return true;
}

void waitForThreads(HMODULE owner) {
    join([&](const Worker& worker) { return !owner || worker.owner == owner; });
}

}  // namespace win
