#include "platform/libraries/zor/project_link.h"

#include <algorithm>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/zor/internal/drawing_list.h"
#include "platform/libraries/zor/internal/project_search.h"
#include "platform/windows/paths.h"

namespace {

constexpr std::string_view kCompanionExtensions[] = {".lin", ".zpk"};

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

bool listDrawing(const win::Text& drawingPath, int floorId) {
    Catalogue& project = Catalogue::current();
    return project.change([&](CatalogueContent& content) {
        DrawingList(content, project.folder()).enter(drawingPath, /*number=*/0, floorId);
    });
}

bool openProjectNamed(const win::Text& name, const win::Text& drawingPath) {
    return !name.empty() &&
           std::ranges::any_of(projectsKnownTo(drawingPath), [&](const auto& file) {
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

std::optional<std::string> vyp_projectFileNamed(const win::Text& name) {
    const std::string extension = win::extensionOf(name);
    if (win::equalsIgnoringCase(extension, kProjectExtension)) {
        return name;
    }
    const bool isCompanion = std::ranges::any_of(kCompanionExtensions, [&](auto companion) {
        return win::equalsIgnoringCase(extension, companion);
    });
    if (isCompanion || win::fileNameOf(name).empty()) {
        reportLibraryProblem(name + ": is no name for a project file, which ends in .epj");
        return std::nullopt;
    }
    return name + std::string(kProjectExtension);
}

std::optional<ProjectDrawing> vyp_lookupDrawing(HWND, const win::Text& drawingPath) {
    CallLog::enter("ZirnZor", __func__, 4);
    const std::string file = searchProjectOf(drawingPath).projectFile;
    if (!file.empty() && Catalogue::open(file)) {
        return makeCurrent(drawingPath);
    }
    Catalogue::current().setCurrentDrawing(0);
    return std::nullopt;
}

bool vyp_createProject(const win::Text& projectName) {
    CallLog::enter("ZirnZor", __func__);
    const std::optional<std::string> file = vyp_projectFileNamed(projectName);
    return file && Catalogue::create(*file) && Catalogue::open(*file);
}

std::optional<ProjectDrawing> vyp_enterDrawing(const win::Text& projectName,
                                               const win::Text& drawingPath, int floorId) {
    CallLog::enter("ZirnZor", __func__);
    const std::optional<std::string> file = vyp_projectFileNamed(projectName);
    // Checked on a copy, so that a wrong request leaves the open project open.
    const std::optional<Catalogue> project = file ? Catalogue::read(*file) : std::nullopt;
    if (!project || drawingPath.empty()) {
        return std::nullopt;
    }
    if (!project->floor(floorId)) {
        reportLibraryProblem(*file + " has no floor " + std::to_string(floorId) + '.');
        return std::nullopt;
    }
    if (!Catalogue::open(*file) || !listDrawing(drawingPath, floorId)) {
        return std::nullopt;
    }
    rememberProject(Catalogue::current().projectFile());
    return makeCurrent(drawingPath);
}

void vyp_leaveOtherProjects(const win::Text& drawingPath) {
    CallLog::enter("ZirnZor", __func__);
    std::vector<std::string> settled = {Catalogue::current().projectFile()};
    const auto readOther = [&](const std::string& file) {
        const bool isSettled = std::ranges::any_of(
            settled, [&](const std::string& each) { return win::isSamePath(each, file); });
        return isSettled ? std::nullopt : Catalogue::read(file);
    };
    while (true) {
        const std::string file = searchProjectOf(drawingPath, readOther).projectFile;
        std::optional<Catalogue> project = file.empty() ? std::nullopt : Catalogue::read(file);
        if (!project) {
            return;
        }
        project->change([&, folder = project->folder()](CatalogueContent& content) {
            std::erase_if(content.drawings, [&](const DrawingRow& drawing) {
                return win::isSamePath(Catalogue::fullPathOf(drawing, folder), drawingPath);
            });
        });
        settled.push_back(file);
    }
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

void vyp_closeProject() {
    Catalogue::close();
}

bool vyp_listsDrawing(int number, const win::Text& drawingPath) {
    const Catalogue& project = Catalogue::current();
    const DrawingRow* row = project.drawing(number);
    return row && win::isSamePath(project.fullPathOf(*row), drawingPath);
}

bool vyp_listsDrawing(const win::Text& drawingPath) {
    return Catalogue::current().drawingAt(drawingPath) != nullptr;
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
