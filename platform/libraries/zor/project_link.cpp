/*
 * Ties drawings to the project files that list them: it creates, opens and closes projects, enters
 * a drawing in one and strikes it from others. The work centres on the one current catalogue, so a
 * successful entry or look-up also changes which project is open. `vyp_enterDrawing` checks a
 * request, opens the project, lists the drawing and makes it current; the selection dialog ends
 * there for a saved drawing. `vyp_leaveOtherProjects` spares the current project, so the right one
 * must be open before it is called.
 */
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

// Looks only in the open project. If that does not list the drawing, the current drawing stays as
// it was.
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

/// One that has no file yet is not listed.
bool openForUnsavedDrawing(const std::string& projectFile, int floorId) {
    if (!Catalogue::open(projectFile)) {
        return false;
    }
    // Set after opening, since the floor belongs to the catalogue that is current by then.
    Catalogue::current().setUnlistedDrawing(floorId);
    return true;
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
    // Other extensions count as part of the name: "house.v2" becomes "house.v2.epj", but
    // "house.lin" is refused rather than turned into "house.lin.epj".
    if (isCompanion || win::fileNameOf(name).empty()) {
        reportLibraryProblem(name + ": is no name for a project file, which ends in .epj");
        return std::nullopt;
    }
    return name + std::string(kProjectExtension);
}

std::optional<ProjectDrawing> vyp_lookupDrawing(HWND, const win::Text& drawingPath) {
    CallLog::enter("ZirnZor", __func__, 4);
    const ProjectSearch search = searchProjectOf({.path = drawingPath});
    if (search.project.isOpen()) {
        search.project.makeCurrent();
        return makeCurrent(drawingPath);
    }
    // The open project stays open but has no current drawing, so the floor of the previous one is
    // not taken for this one's.
    Catalogue::current().setCurrentDrawing(0);
    return std::nullopt;
}

bool vyp_createProject(const win::Text& projectName) {
    CallLog::enter("ZirnZor", __func__);
    const std::optional<std::string> file = vyp_projectFileNamed(projectName);
    // Each step runs only if the one before succeeded, so a project that could not be created is
    // not opened.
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
    // Once opened, the project stays open even if the drawing cannot be listed.
    if (!Catalogue::open(*file) || !listDrawing(drawingPath, floorId)) {
        return std::nullopt;
    }
    rememberProject(Catalogue::current().projectFile());
    return makeCurrent(drawingPath);
}

void vyp_leaveOtherProjects(const win::Text& drawingPath) {
    CallLog::enter("ZirnZor", __func__);
    // Projects in this list are passed over. The current one is there from the start, so it keeps
    // its entry. Each project found is added, even if its change failed, so the loop ends: with A
    // open and the drawing also listed in B and C, it visits B and C and then finds none.
    std::vector<std::string> settled = {Catalogue::current().projectFile()};
    while (true) {
        ProjectSearch search = searchProjectOf({.path = drawingPath}, settled);
        if (!search.project.isOpen()) {
            return;
        }
        search.project.change([&, folder = search.project.folder()](CatalogueContent& content) {
            // Rows are compared by full path, worked out from the project's folder, and every row
            // of this drawing goes, not just the first.
            std::erase_if(content.drawings, [&](const DrawingRow& drawing) {
                return win::isSamePath(Catalogue::fullPathOf(drawing, folder), drawingPath);
            });
        });
        settled.push_back(search.project.projectFile());
    }
}

int vyp_selectProject(HWND, DrawingOfProject& drawing) {
    constexpr LibraryDialog kDialog{.library = "ZirnZor",
                                    .name = "vyp_selectProject",
                                    .title = "Select project",
                                    .okCode = 0,
                                    .cancelCode = -1};
    constexpr std::size_t kLongestPath = 4095;
    std::string name = drawing.projectFile;
    // Floor 0 means none is known yet; the dialog then suggests floor 1.
    int floorId = drawing.floorId != 0 ? drawing.floorId : 1;
    const int closingCode = kDialog.show([&](DialogForm& form) {
        name = form.text("project", name, kLongestPath);
        floorId = form.number("floor", floorId);
    });
    const auto file = closingCode == 0 ? vyp_projectFileNamed(name) : std::nullopt;
    if (!file) {
        return -1;
    }
    // A drawing without a path can be on no list, so the project is only opened with the chosen
    // floor, and `drawing` stays unchanged.
    if (drawing.path.empty()) {
        return openForUnsavedDrawing(*file, floorId) ? 0 : -1;
    }
    const std::optional<Catalogue> project = Catalogue::readShared(*file);
    const DrawingRow* row = project ? project->drawingAt(drawing.path) : nullptr;
    // A floor already listed in the chosen project wins over the dialog's: if the drawing is
    // listed on floor 3 and the form says 1, it stays on 3.
    const auto entry = vyp_enterDrawing(*file, drawing.path, row ? row->floor : floorId);
    // Only the number is brought back, and only on success; path, project file and floor stay as
    // the caller gave them.
    drawing.number = entry ? entry->number : drawing.number;
    return entry ? 0 : -1;
}

bool vyp_refresh() {
    CallLog::enter("ZirnZor", __func__, 7);
    return vyp_isProjectOpen() && Catalogue::current().refresh();
}

void vyp_closeProject() {
    Catalogue::close();
}

bool vyp_listsDrawing(const win::Text& drawingPath) {
    // Asks the open project alone; a drawing that only another project lists gives false.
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
