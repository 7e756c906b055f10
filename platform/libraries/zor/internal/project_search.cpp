#include "platform/libraries/zor/internal/project_search.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "platform/libraries/catalogue/internal/catalogue_files.h"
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

/// Whether the project has the name that the drawing remembers.
bool isNamesake(const std::string& projectFile, const DrawingOfProject& drawing) {
    return !drawing.projectFile.empty() &&
           win::equalsIgnoringCase(win::stemOf(projectFile), win::stemOf(drawing.projectFile));
}

/// Those of the remembered name first.
std::vector<std::string> candidatesFor(const DrawingOfProject& drawing,
                                       const std::vector<std::string>& remembered,
                                       const std::vector<std::string>& folders) {
    std::vector<std::string> files;
    const auto add = [&](const std::string& file) {
        const auto isSame = [&](const auto& known) { return win::equalsIgnoringCase(known, file); };
        if (std::ranges::none_of(files, isSame)) {
            files.push_back(file);
        }
    };
    std::ranges::for_each(remembered, add);
    for (const std::string& folder : folders) {
        std::ranges::for_each(win::listFiles(folder, kProjectExtension), add);
    }
    std::ranges::for_each(usedProjects(), add);
    std::ranges::stable_partition(files,
                                  [&](const auto& file) { return isNamesake(file, drawing); });
    return files;
}

/// What a project's files have told when they were read last.
struct KnownProject {
    win::FileWatch files;
    bool isRefused = false;
    /// Also of a refused one, if that table is whole.
    std::vector<DrawingRow> drawings;
};

std::vector<DrawingRow> drawingsOfRefused(const std::string& projectFile) {
    const auto text = win::readFile(projectFile);
    auto list = text ? parseDrawingList(*text) : std::nullopt;
    return list ? std::move(list->drawings) : std::vector<DrawingRow>();
}

void watchProject(const std::string& projectFile, win::FileWatch& watch) {
    for (const std::string& file : Catalogue::filesOf(projectFile)) {
        watch.add(file);
    }
}

/// Users have worked with many projects, so each is read only when its files have changed.
/// `justRead` then holds it for who opens it next.
const KnownProject& askProject(const std::string& file, std::optional<Catalogue>& justRead) {
    static std::map<std::string, KnownProject> projects;
    KnownProject& project = projects[win::nativePath(file).value_or(file)];
    if (project.files.isEmpty() || project.files.mayHaveChanged()) {
        project = {};
        watchProject(file, project.files);
        justRead = Catalogue::readShared(file);
        project.isRefused = !justRead;
        project.drawings = justRead ? justRead->content().drawings : drawingsOfRefused(file);
    }
    return project;
}

/// Of a project of the remembered name that does not list the drawing, or is refused.
bool mayBeItsOwn(const std::string& projectFile, const KnownProject& project,
                 const DrawingOfProject& drawing, const std::vector<std::string>& folders) {
    const auto liesNear = [&](const std::string& path) {
        return std::ranges::any_of(folders, [&](const std::string& folder) {
            return win::equalsIgnoringCase(folder, win::folderOf(path));
        });
    };
    if (win::equalsIgnoringCase(projectFile, drawing.projectFile) || liesNear(projectFile)) {
        return true;
    }
    const std::string projectFolder = win::folderOf(projectFile);
    const auto original = std::ranges::find(project.drawings, drawing.number, &DrawingRow::number);
    return (original != project.drawings.end() &&
            liesNear(Catalogue::fullPathOf(*original, projectFolder))) ||
           Catalogue::findDrawing(project.drawings, projectFolder, drawing.path);
}

/// Projects are renamed with their job. The nearest one that is in use, in the drawing's folder or
/// above, else where its own would lie; empty for none. Who chooses a refused one learns of that.
std::string projectInUseNear(const DrawingOfProject& drawing, std::vector<std::string> folders,
                             win::FileWatch& watch) {
    folders.push_back(win::folderOf(drawing.projectFile));
    watch.add(folders.back());
    for (const std::string& folder : folders) {
        for (const std::string& file : win::listFiles(folder, kProjectExtension)) {
            watchProject(file, watch);
            std::optional<Catalogue> justRead;
            if (!askProject(file, justRead).drawings.empty()) {
                return file;
            }
        }
    }
    return "";
}

}  // namespace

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

ProjectSearch searchProjectOf(DrawingOfProject drawing, std::span<const std::string> passedOver) {
    ProjectSearch search;
    const std::vector<std::string> remembered = rememberedProjectFiles(drawing);
    drawing.projectFile = remembered.empty() ? std::string() : remembered.front();
    const std::vector<std::string> folders = foldersAbove(drawing.path);
    std::ranges::for_each(folders, [&](const auto& folder) { search.watch.add(folder); });
    search.watch.add(win::settingsFolder());

    for (const std::string& file : candidatesFor(drawing, remembered, folders)) {
        const bool hasThatName = isNamesake(file, drawing);
        if (!hasThatName && !search.damagedFile.empty()) {
            break;
        }
        watchProject(file, search.watch);
        const auto isFile = [&](const auto& other) { return win::isSamePath(file, other); };
        if (!win::fileExists(file) || std::ranges::any_of(passedOver, isFile)) {
            continue;
        }

        std::optional<Catalogue> justRead;
        const KnownProject& project = askProject(file, justRead);
        if (!project.isRefused &&
            Catalogue::findDrawing(project.drawings, win::folderOf(file), drawing.path)) {
            search.project = Catalogue::readShared(file).value_or(Catalogue());
            search.isListed = true;
            search.damagedFile.clear();
            break;
        }
        const bool isDecided = search.project.isOpen() || !search.damagedFile.empty();
        if (!hasThatName || isDecided) {
            continue;
        }
        if (mayBeItsOwn(file, project, drawing, folders)) {
            if (project.isRefused) {
                search.damagedFile = file;
            } else {
                search.project = Catalogue::readShared(file).value_or(Catalogue());
            }
        } else if (search.proposal.empty() && !project.isRefused) {
            search.proposal = file;
        }
    }
    if (!search.proposal.empty() && !search.project.isOpen() && search.damagedFile.empty()) {
        const std::string nearer = projectInUseNear(drawing, folders, search.watch);
        search.proposal = nearer.empty() ? search.proposal : nearer;
    }
    return search;
}
