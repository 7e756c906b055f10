#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/code_pages.h"

inline constexpr std::string_view kProjectExtension = ".epj";

/// What a drawing knows of its project, wherever both lie by now.
struct DrawingOfProject {
    std::string path;
    /// The project file that it remembers, by its full path or as seen from the folder into which
    /// the drawing was written last; empty for none.
    std::string projectFile = {};
    int number = 0;   ///< In the project.
    int floorId = 0;  ///< That of its floor origin.
    /// The folder of that file, as seen from the drawing's own when both are at home. Older
    /// drawings do not know it.
    std::optional<std::string> projectFolder = {};

    bool operator==(const DrawingOfProject&) const = default;
};

/// The full path of the project file that the drawing remembers, from where the drawing is now.
/// Nothing may be there; empty for none.
std::string rememberedProjectFile(const DrawingOfProject& drawing);
/// The same with the other place where it may lie. That counts only if it lists the drawing.
std::vector<std::string> rememberedProjectFiles(const DrawingOfProject& drawing);

/// What a way names after its steps up: "project\" for "..\..\project\". One that names nothing
/// leads to the folder where it begins, or to one above.
std::string foldersNamedBy(const win::Text& way);
