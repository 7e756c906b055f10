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
