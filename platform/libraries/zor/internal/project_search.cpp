#include "platform/libraries/zor/internal/project_search.h"

#include <algorithm>
#include <sstream>

#include "platform/libraries/frame/call_log.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/registry.h"

namespace {

// One path a line, the latest first.
constexpr std::string_view kUsedProjectsKey = "SOFTWARE\\Saldera\\Korvex";
constexpr std::string_view kUsedProjectsValue = "UsedProjects";

std::vector<std::string> usedProjects() {
    const auto key = win::RegistryKey::open(win::RegistryRoot::CurrentUser, kUsedProjectsKey);
    std::istringstream lines(key ? key->text(kUsedProjectsValue).value_or("") : "");
    std::vector<std::string> files;
    for (std::string file; std::getline(lines, file);) {
        files.push_back(file);
    }
    return files;
}

/// The drawing's own folder first, the root last.
std::vector<std::string> foldersAbove(const win::Text& drawingPath) {
    std::vector<std::string> folders{win::folderOf(win::fullPath(drawingPath))};
    while (true) {
        std::string parent = win::joinPath(win::fullPath(folders.back() + ".."), "");
        if (parent == folders.back()) {
            return folders;
        }
        folders.push_back(std::move(parent));
    }
}

void appendUsedProjects(std::vector<std::string>& files) {
    for (const std::string& used : usedProjects()) {
        const auto isUsed = [&](const std::string& file) {
            return win::equalsIgnoringCase(file, used);
        };
        if (std::ranges::none_of(files, isUsed)) {
            files.push_back(used);
        }
    }
}

}  // namespace

std::vector<std::string> projectsKnownTo(const win::Text& drawingPath) {
    std::vector<std::string> files =
        win::listFiles(win::folderOf(win::fullPath(drawingPath)), kProjectExtension);
    appendUsedProjects(files);
    std::erase_if(files, [](const std::string& file) { return !win::fileExists(file); });
    return files;
}

void rememberProject(const std::string& projectFile) {
    std::string lines = projectFile;
    for (const std::string& file : usedProjects()) {
        lines += win::isSamePath(file, projectFile) ? "" : '\n' + file;
    }
    const auto key = win::RegistryKey::create(win::RegistryRoot::CurrentUser, kUsedProjectsKey);
    if (!key || !key->setText(kUsedProjectsValue, lines)) {
        reportLibraryProblem(
            "The user's settings cannot be written: drawings outside the folder of " + projectFile +
            " will not find it.");
    }
}

ProjectSearch searchProjectOf(const win::Text& drawingPath, const ReadProject& readProject) {
    ProjectSearch search;
    std::vector<std::string> candidates;
    for (const std::string& folder : foldersAbove(drawingPath)) {
        search.watch.add(folder);
        std::ranges::move(win::listFiles(folder, kProjectExtension),
                          std::back_inserter(candidates));
    }
    search.watch.add(win::settingsFolder());
    appendUsedProjects(candidates);

    for (const std::string& candidate : candidates) {
        for (const std::string& file : Catalogue::filesOf(candidate)) {
            search.watch.add(file);
        }
        if (!win::fileExists(candidate)) {
            continue;
        }
        const std::optional<Catalogue> project = readProject(candidate);
        if (!project) {
            search.refusedFiles.push_back(candidate);
        } else if (project->drawingAt(drawingPath)) {
            search.projectFile = candidate;
            break;
        }
    }
    return search;
}
