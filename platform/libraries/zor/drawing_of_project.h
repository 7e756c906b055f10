#pragma once

#include <string>
#include <string_view>

inline constexpr std::string_view kProjectExtension = ".epj";

/// What a drawing knows of its project, wherever both lie by now.
struct DrawingOfProject {
    std::string path;
    /// The full path of the project file that it remembers, which may be gone; empty for none.
    std::string projectFile = {};
    int number = 0;   ///< In the project.
    int floorId = 0;  ///< That of its floor origin.

    bool operator==(const DrawingOfProject&) const = default;
};
