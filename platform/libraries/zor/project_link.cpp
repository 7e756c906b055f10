#include "platform/libraries/zor/project_link.h"

#include <algorithm>
#include <limits>
#include <sstream>
#include <vector>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/registry.h"

namespace {

constexpr std::string_view kProjectExtension = ".epj";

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

/// The project files that a drawing may belong to, the likeliest first.
std::vector<std::string> candidatesFor(const win::Text& drawingPath) {
    const std::string folder = win::folderOf(win::fullPath(drawingPath));
    std::vector<std::string> files = win::listFiles(folder, kProjectExtension);
    for (const std::string& file : usedProjects()) {
        if (win::fileExists(file) && !win::isSamePath(win::folderOf(file), folder)) {
            files.push_back(file);
        }
    }
    return files;
}

bool lists(const std::string& projectFile, const win::Text& drawingPath) {
    const std::optional<Catalogue> project = Catalogue::read(projectFile);
    return project && project->drawingAt(drawingPath);
}

std::optional<ProjectDrawing> makeCurrent(const win::Text& drawingPath) {
    Catalogue& project = Catalogue::current();
    const DrawingRow* row = project.drawingAt(drawingPath);
    if (!row) {
        return std::nullopt;
    }
    project.setCurrentDrawing(row->number);
    return ProjectDrawing{vyp_projectBaseName(), static_cast<std::int16_t>(row->number),
                          static_cast<std::int16_t>(row->floor)};
}

/// A drawing below the project's folder is listed from there, so that the folder can be moved.
std::string listedPathOf(const win::Text& drawingPath) {
    const std::string path = win::fullPath(drawingPath);
    const std::string folder = Catalogue::current().folder();
    const bool liesBelow = win::equalsIgnoringCase(path.substr(0, folder.size()), folder);
    return liesBelow ? path.substr(folder.size()) : path;
}

bool listDrawing(const win::Text& drawingPath, int floorId) {
    Catalogue& project = Catalogue::current();
    const DrawingRow* listed = project.drawingAt(drawingPath);
    const int oldNumber = listed ? listed->number : 0;
    const std::string path = listedPathOf(drawingPath);
    return project.change([&](CatalogueContent& content) {
        int highest = 0;
        for (DrawingRow& row : content.drawings) {
            if (row.number == oldNumber) {
                row.floor = floorId;
                return;
            }
            highest = std::max(highest, row.number);
        }
        if (highest < std::numeric_limits<std::int16_t>::max()) {
            content.drawings.push_back({highest + 1, floorId, path});
        }
    });
}

bool openProjectNamed(const win::Text& name, const win::Text& drawingPath) {
    return !name.empty() && std::ranges::any_of(candidatesFor(drawingPath), [&](const auto& file) {
        return win::equalsIgnoringCase(win::stemOf(file), name) && Catalogue::open(file);
    });
}

std::optional<ProjectDrawing> askForProject(const win::Text& drawingPath) {
    constexpr LibraryDialog kDialog{.library = "ZirnZor",
                                    .name = "vyp_selectProject",
                                    .title = "Select project",
                                    .okCode = 0,
                                    .cancelCode = -1};
    constexpr std::size_t kLongestPath = 4095;
    std::string file;
    int floorId = 1;
    const int closingCode = kDialog.show([&](DialogForm& form) {
        file = form.text("project", file, kLongestPath);
        floorId = form.number("floor", floorId);
    });
    return closingCode == 0 ? vyp_enterDrawing(file, drawingPath, floorId) : std::nullopt;
}

}  // namespace

std::optional<ProjectDrawing> vyp_lookupDrawing(HWND, const win::Text& drawingPath) {
    CallLog::enter("ZirnZor", __func__, 4);
    for (const std::string& file : candidatesFor(drawingPath)) {
        if (lists(file, drawingPath) && Catalogue::open(file)) {
            return makeCurrent(drawingPath);
        }
    }
    Catalogue::current().setCurrentDrawing(0);
    return std::nullopt;
}

bool vyp_createProject(const win::Text& projectFile) {
    CallLog::enter("ZirnZor", __func__);
    return Catalogue::create(projectFile) && Catalogue::open(projectFile);
}

std::optional<ProjectDrawing> vyp_enterDrawing(const win::Text& projectFile,
                                               const win::Text& drawingPath, int floorId) {
    CallLog::enter("ZirnZor", __func__);
    // Checked on a copy, so that a wrong request leaves the open project open.
    const std::optional<Catalogue> project = Catalogue::read(projectFile);
    if (!project || drawingPath.empty()) {
        return std::nullopt;
    }
    if (!project->floor(floorId)) {
        reportLibraryProblem(projectFile + " has no floor " + std::to_string(floorId) + '.');
        return std::nullopt;
    }
    if (!Catalogue::open(projectFile) || !listDrawing(drawingPath, floorId)) {
        return std::nullopt;
    }
    rememberProject(Catalogue::current().projectFile());
    return makeCurrent(drawingPath);
}

int vyp_selectProject(HWND owner, std::u16string_view projectName, std::int16_t& drawingNumber,
                      const win::Text& drawingPath) {
    std::optional<ProjectDrawing> drawing = vyp_lookupDrawing(owner, drawingPath);
    if (!drawing && openProjectNamed(projectName, drawingPath)) {
        Catalogue::current().setCurrentDrawing(drawingNumber);
        return 0;
    }
    if (!drawing) {
        drawing = askForProject(drawingPath);
    }
    if (!drawing) {
        return -1;
    }
    drawingNumber = drawing->number;
    return 0;
}

bool vyp_refresh() {
    CallLog::enter("ZirnZor", __func__, 7);
    return vyp_isProjectOpen() && Catalogue::current().refresh();
}

bool vyp_isProjectOpen() {
    return Catalogue::current().isOpen();
}

ustr vyp_projectFilePath() {
    return ustr::from8bit(Catalogue::current().projectFile());
}

ustr vyp_projectFolder() {
    return ustr::from8bit(Catalogue::current().folder());
}

ustr vyp_projectBaseName() {
    return ustr::from8bit(Catalogue::current().baseName());
}
