#pragma once

// Where the project of a drawing may lie.

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/windows/file_watch.h"

constexpr std::string_view kProjectExtension = ".epj";

/// Those in the drawing's folder, and those that this user has entered drawings into.
std::vector<std::string> projectsKnownTo(const win::Text& drawingPath);
void rememberProject(const std::string& projectFile);

struct ProjectSearch {
    /// The first project that lists the drawing; empty when none does.
    std::string projectFile;
    /// Those that could not be asked.
    std::vector<std::string> refusedFiles;
    /// All that was looked at. Until one of them changes, another search would find the same.
    win::FileWatch watch;
};

/// Answers nothing for a project that is refused, or that is to be passed over.
using ReadProject = std::function<std::optional<Catalogue>(const std::string& projectFile)>;

/// Looks in the drawing's folder, in the folders above it, and among the user's projects.
ProjectSearch searchProjectOf(const win::Text& drawingPath,
                              const ReadProject& readProject = Catalogue::read);
