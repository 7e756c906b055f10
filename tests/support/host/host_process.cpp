#include "tests/support/host/host_process.h"

#include "tests/support/folders.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

namespace {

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

}  // namespace

HostRun runHost(const std::vector<std::string>& arguments, const std::filesystem::path& folder,
                std::string_view input) {
    const TemporaryFolder streams;
    const std::filesystem::path in = streams / "in";
    const std::filesystem::path out = streams / "out";
    writeWholeFile(in, input);
    std::vector<std::string> environment = environmentFor(folder);
    std::vector<std::string> words{binaryFolder() / "achost"};
    words.insert(words.end(), arguments.begin(), arguments.end());

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, in.c_str(), O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, out.c_str(), O_WRONLY | O_CREAT,
                                     S_IRUSR | S_IWUSR);
    posix_spawn_file_actions_adddup2(&actions, STDOUT_FILENO, STDERR_FILENO);
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    pid_t process = 0;
    const int error = posix_spawn(&process, words.front().c_str(), &actions, nullptr,
                                  pointersTo(words).data(), pointersTo(environment).data());
    posix_spawn_file_actions_destroy(&actions);

    int status = 0;
    if (error != 0 || waitpid(process, &status, 0) != process) {
        throw std::runtime_error("Cannot run " + words.front());
    }
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status), readWholeFile(out)};
}

HostRun runHostScript(std::string_view lines, const std::filesystem::path& folder) {
    writeWholeFile(folder / "test.scr", lines);
    return runHost({"test.scr"}, folder);
}
