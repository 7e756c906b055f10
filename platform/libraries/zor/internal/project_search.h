#pragma once

// Where the project of a drawing may lie.

#include <string>
#include <vector>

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

/// Looks in the drawing's folder, in the folders above it, and among the user's projects. One
/// project file may be passed over.
ProjectSearch searchProjectOf(const win::Text& drawingPath, const std::string& except = {});
