#include "platform/windows/ui/keyboard.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <string_view>

namespace win {
namespace {

constexpr std::string_view kCancelLine = "^C\n";
/// SIGPIPE comes when nobody reads the output any more.
constexpr int kSignals[] = {SIGINT, SIGHUP, SIGTERM, SIGQUIT, SIGPIPE};

std::atomic<bool> isInterrupted;
std::atomic<bool> isDismissed;
/// Wakes the reader, whichever thread the signal has reached.
std::atomic<int> bell = -1;

void noteSignal(int signal) {
    const int savedError = errno;
    (signal == SIGINT ? isInterrupted : isDismissed) = true;
    eventfd_write(bell, 1);
    errno = savedError;
}

void handleSignalsBy(void (*handler)(int)) {
    struct sigaction action = {};
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    for (const int signal : kSignals) {
        sigaction(signal, &action, nullptr);
    }
}

/// False when a signal has come first.
bool waitForInput() {
    pollfd sources[] = {{.fd = bell, .events = POLLIN}, {.fd = STDIN_FILENO, .events = POLLIN}};
    poll(sources, std::size(sources), -1);
    eventfd_t rings = 0;
    return eventfd_read(bell, &rings) != 0 && sources[1].revents != 0;
}

}  // namespace

Keyboard::Keyboard() {
    bell = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    handleSignalsBy(noteSignal);
}

Keyboard::~Keyboard() {
    handleSignalsBy(SIG_DFL);
    // Whoever has lost his reader still closes his drawings, and tells of it.
    std::signal(SIGPIPE, SIG_IGN);
    close(bell.exchange(-1));
    isInterrupted = false;
    isDismissed = false;
}

Keyboard::int_type Keyboard::underflow() {
    while (!isDismissed) {
        if (takeInterrupt()) {
            std::puts("");  // The terminal echoes no Enter for this line.
            std::fflush(stdout);
            return offer(kCancelLine.copy(buffer_.data(), buffer_.size()));
        }
        if (waitForInput()) {
            const ssize_t count = read(STDIN_FILENO, buffer_.data(), buffer_.size());
            return count > 0 ? offer(count) : traits_type::eof();
        }
    }
    return traits_type::eof();
}

Keyboard::int_type Keyboard::offer(std::size_t count) {
    setg(buffer_.data(), buffer_.data(), buffer_.data() + count);
    return traits_type::to_int_type(buffer_.front());
}

bool takeInterrupt() {
    return isInterrupted.exchange(false) || isDismissed;
}

}  // namespace win
