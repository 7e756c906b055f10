#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// Runs the host in a process of its own and waits for it. `folder` is its working folder and gets
// its settings and temporary files; drive C: is the real root there. The test program must name
// `achost` among its NEEDS.

struct HostRun {
    int exitCode;        ///< Minus the signal that ended it, if one did.
    std::string output;  ///< Both streams.
};

/// `input` is what the terminal types.
HostRun runHost(const std::vector<std::string>& arguments, const std::filesystem::path& folder,
                std::string_view input = {});

/// Plays the lines as "test.scr".
HostRun runHostScript(std::string_view lines, const std::filesystem::path& folder);

/// `achost -i` on a pseudo-terminal, where Ctrl-C and Ctrl-D are what they are for a person.
class HostTerminal {
public:
    /// `kPipe` is `achost -i | reader`.
    enum class Output { kTerminal, kPipe };

    explicit HostTerminal(const std::filesystem::path& folder, Output output = Output::kTerminal);
    ~HostTerminal();
    HostTerminal(const HostTerminal&) = delete;
    HostTerminal& operator=(const HostTerminal&) = delete;

    /// Answers what was shown up to the end of `awaited`, and throws if that does not come.
    std::string type(std::string_view keys, std::string_view awaited);
    /// As when the terminal's window is closed.
    void hangUp();
    /// As when the program behind the pipe ends.
    void stopReading();
    /// As when the system shuts down.
    void terminate();
    int waitForExit();

private:
    int terminal_;
    int pipe_ = -1;  ///< What is shown comes from here, if it is open.
    int process_ = 0;
};
