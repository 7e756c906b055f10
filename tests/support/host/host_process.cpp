/*
 * Starts the host program with its streams redirected, either to files for a run from start to
 * end, or to a pseudo-terminal that a test types into. Both ways go through startHost, which
 * prepares the environment and working folder, and exitCodeOf, which waits for the process and
 * must be called once for each.
 */
#include "tests/support/host/host_process.h"

#include "tests/support/folders.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace {

// The pointers lead into the given strings, which must stay alive and unchanged while they are
// used. The null at the end is how posix_spawn finds the end of the list.
std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts) {
        pointers.push_back(text.data());
    }
    pointers.push_back(nullptr);
    return pointers;
}

/// Of two entries with one name, the first counts.
std::vector<std::string> environmentFor(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder / "temp");
    std::vector<std::string> environment{"KORVEX_SETTINGS=" + (folder / "settings").string(),
                                         "TMPDIR=" + (folder / "temp").string()};
    for (char** entry = environ; *entry; ++entry) {
        environment.emplace_back(*entry);
    }
    return environment;
}

/// The files may be a terminal, which then is the one that sends the process its signals.
pid_t startHost(const std::vector<std::string>& arguments, const std::filesystem::path& folder,
                const std::filesystem::path& in, const std::filesystem::path& out) {
    std::vector<std::string> environment = environmentFor(folder);
    std::vector<std::string> words{binaryFolder() / "achost"};
    words.insert(words.end(), arguments.begin(), arguments.end());

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    // Input and output are the same path only for a terminal. A new session has no controlling
    // terminal yet, so the device opened next becomes it, and Ctrl-C there reaches the host as a
    // signal.
    posix_spawnattr_setflags(&attributes, in == out ? POSIX_SPAWN_SETSID : 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, in.c_str(), O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, out.c_str(), O_WRONLY | O_CREAT,
                                     S_IRUSR | S_IWUSR);
    posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
    // The streams are opened before the folder changes, so relative stream paths would count from
    // the caller's folder, not the host's.
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    pid_t process = 0;
    const int error = posix_spawn(&process, words.front().c_str(), &actions, &attributes,
                                  pointersTo(words).data(), pointersTo(environment).data());
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    // posix_spawn returns its error rather than setting errno. Both helper objects are already
    // destroyed here, whether it failed or not.
    if (error != 0) {
        throw std::runtime_error("Cannot run " + words.front());
    }
    return process;
}

int exitCodeOf(pid_t process) {
    int status = 0;
    waitpid(process, &status, 0);
    // A process ended by SIGTERM, signal 15, gives -15, which can't be mistaken for an exit code.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

}  // namespace

HostRun runHost(const std::vector<std::string>& arguments, const std::filesystem::path& folder,
                std::string_view input) {
    // The streams lie apart from the host's folder, so a test that lists that folder doesn't find
    // them.
    const TemporaryFolder streams;
    writeWholeFile(streams / "in", input);
    const int exitCode = exitCodeOf(startHost(arguments, folder, streams / "in", streams / "out"));
    return {exitCode, readWholeFile(streams / "out")};
}

HostRun runHostScript(std::string_view lines, const std::filesystem::path& folder) {
    writeWholeFile(folder / "test.scr", lines);
    return runHost({"test.scr"}, folder);
}

HostTerminal::HostTerminal(const std::filesystem::path& folder, Output output)
    : terminal_(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC)) {
    if (terminal_ < 0 || grantpt(terminal_) != 0 || unlockpt(terminal_) != 0) {
        throw std::runtime_error("Cannot open a pseudo-terminal");
    }
    const std::filesystem::path device = ptsname(terminal_);
    if (output == Output::kTerminal) {
        process_ = startHost({"-i"}, folder, device, device);
        return;
    }
    // The pipe's name vanishes with this folder when the constructor returns, but ends that are
    // already open stay connected.
    const TemporaryFolder home;
    const std::filesystem::path pipe = home / "pipe";
    if (mkfifo(pipe.c_str(), S_IRUSR | S_IWUSR) != 0) {
        throw std::runtime_error("Cannot make a pipe");
    }
    // Without a reader, the host's side would not open.
    pipe_ = open(pipe.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    process_ = startHost({"-i"}, folder, device, pipe);
}

HostTerminal::~HostTerminal() {
    // A process that was already waited for has id 0, and kill would take 0 as the caller's whole
    // process group.
    if (process_ != 0) {
        kill(process_, SIGKILL);
        waitForExit();
    }
    stopReading();
    hangUp();
}

std::string HostTerminal::type(std::string_view keys, std::string_view awaited) {
    constexpr int kPatienceInMilliseconds = 60'000;
    const int source = pipe_ >= 0 ? pipe_ : terminal_;
    std::string shown;
    bool isAlive = write(terminal_, keys.data(), keys.size()) == std::ssize(keys);
    while (isAlive && shown.find(awaited) == shown.npos) {
        pollfd waiting{.fd = source, .events = POLLIN};
        char next = 0;
        // Reads a single byte at a time, so whatever follows the awaited text stays for the next
        // call. The limit of 60 seconds applies to each byte, not to the whole answer; a timeout,
        // an end of stream and a read error all end the loop.
        isAlive = poll(&waiting, 1, kPatienceInMilliseconds) == 1 && read(source, &next, 1) == 1;
        shown += next;
    }
    if (!isAlive) {
        throw std::runtime_error("No \"" + std::string(awaited) + "\" came, only: " + shown);
    }
    return shown;
}

void HostTerminal::hangUp() {
    if (terminal_ >= 0) {
        // Leaves -1 behind, so the destructor may call this again after a test has done so.
        close(std::exchange(terminal_, -1));
    }
}

void HostTerminal::stopReading() {
    if (pipe_ >= 0) {
        close(std::exchange(pipe_, -1));
    }
}

void HostTerminal::terminate() {
    kill(process_, SIGTERM);
}

int HostTerminal::waitForExit() {
    // Clearing the id tells the destructor that there is nothing left to kill or to wait for.
    return exitCodeOf(std::exchange(process_, 0));
}
