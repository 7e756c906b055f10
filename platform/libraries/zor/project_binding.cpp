#include "platform/libraries/zor/project_binding.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/internal/project_search.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// Whichever drives lead there.
bool liesBelow(const std::string& folder, const std::string& path) {
    const auto onNearestDrive = [](const std::string& any) {
        return win::windowsPath(win::nativePath(any).value_or(""));
    };
    const auto way = win::relativePath(onNearestDrive(folder), onNearestDrive(path));
    return way && !way->starts_with("..");
}

}  // namespace

struct ProjectBinding::State {
    std::string drawingPath;
    Catalogue project;
    /// The project stays, whatever the drawing remembers, until another one lists the drawing.
    bool isKept = false;
    bool filesAreWhole = true;
    int number = 0;  ///< 0 unless the drawing is listed.
    int floorId = 0;
    /// Of the rows in which the drawing was looked up.
    std::optional<std::uint64_t> revision;

    /// Of the project that the drawing had last. What it has stored counts from where it, or a copy
    /// of it, was saved, which an undo does not know.
    std::string lastFile;

    /// The last one, if it found no list with the drawing; and what the drawing knew then.
    std::optional<ProjectSearch> search;
    DrawingOfProject searched;

    /// That of the drawing under a new name.
    State renamed(std::string_view path) const {
        State other;
        other.drawingPath = path;
        other.project = project.share();
        other.floorId = floorId;
        other.lastFile = lastFile;
        if (const std::string there = counterpartAt(path); !there.empty()) {
            other.project = Catalogue::readShared(there).value_or(Catalogue());
            other.lastFile = there;
        }
        other.isKept = other.project.isOpen();
        return other;
    }

    /// Another project that lies to the new place as the drawing's own lies to the present one: a
    /// copy by the file manager would work with that. Empty for none. Folders below the project's
    /// own hold older states of it.
    std::string counterpartAt(const win::Text& path) const {
        const std::string own = projectFile();
        const auto way = win::relativePath(win::folderOf(drawingPath), own);
        if (!way || liesBelow(win::folderOf(own), path)) {
            return "";
        }
        std::string there = win::fullPathFrom(win::folderOf(path), *way);
        return win::fileExists(there) && !win::isSamePath(there, own) ? there : "";
    }

    void take(Catalogue other) {
        project = std::move(other);
        lastFile = project.isOpen() ? project.projectFile() : lastFile;
        isKept = false;
        filesAreWhole = true;
        number = 0;
        floorId = 0;
        revision.reset();
    }

    void checkProject() {
        filesAreWhole = project.refresh();
        if (revision != project.revision()) {
            readEntry();
        }
        if (!filesAreWhole && !win::fileExists(project.projectFile())) {
            take({});
        }
    }

    void readEntry() {
        revision = project.revision();
        const DrawingRow* row = drawingPath.empty() ? nullptr : project.drawingAt(drawingPath);
        number = row ? row->number : 0;
        if (row) {
            floorId = row->floor;
            isKept = false;
            search.reset();
        }
    }

    /// Also of one whose files are refused.
    std::string projectFile() const {
        return project.isOpen() ? project.projectFile() : search ? search->damagedFile : "";
    }

    void findProject(const std::function<DrawingOfProject()>& describe) {
        DrawingOfProject drawing = describe();
        if (search && drawing == searched && !search->watch.mayHaveChanged()) {
            return;
        }
        searched = drawing;
        if (win::equalsIgnoringCase(win::stemOf(drawing.projectFile), win::stemOf(lastFile))) {
            drawing.projectFile = lastFile;
        }
        search = searchProjectOf(drawing);
        if (search->isListed || (!isKept && search->damagedFile.empty())) {
            take(search->project.share());
            floorId = project.isOpen() ? drawing.floorId : 0;
            readEntry();
        } else if (!project.isOpen()) {
            lastFile = search->damagedFile;
        }
    }
};

ProjectBinding::ProjectBinding() : state_(std::make_unique<State>()) {}

ProjectBinding::ProjectBinding(ProjectBinding&&) noexcept = default;

ProjectBinding::~ProjectBinding() = default;

void ProjectBinding::find(std::string_view drawingPath,
                          const std::function<DrawingOfProject()>& describe) {
    State& state = *state_;
    if (drawingPath != state.drawingPath) {
        state = state.renamed(drawingPath);
    }
    if (hasProject()) {
        state.checkProject();
    }
    if (state.number == 0 && !drawingPath.empty()) {
        state.findProject(describe);
    }
}

void ProjectBinding::follow(std::string_view drawingPath,
                            const std::function<DrawingOfProject()>& describe) {
    find(drawingPath, describe);
    State& state = *state_;
    state.project.makeCurrent();
    if (state.number != 0) {
        state.project.setCurrentDrawing(state.number);
    } else {
        state.project.setUnlistedDrawing(state.floorId);
    }
}

std::optional<ProjectBinding> ProjectBinding::followCopy(
    std::string_view path, const std::function<DrawingOfProject()>& describe) const {
    if (path == state_->drawingPath) {
        return std::nullopt;
    }
    ProjectBinding copy;
    *copy.state_ = state_->renamed(path);
    copy.find(path, describe);
    const std::string file = copy.projectFile();
    if (file.empty() || win::isSamePath(file, projectFile())) {
        return std::nullopt;
    }
    if (hasProject()) {
        copy.follow(path, describe);
    }
    return copy;
}

void ProjectBinding::keepOpenProject() {
    const Catalogue& open = Catalogue::current();
    state_->take(open.share());
    state_->isKept = true;
    state_->floorId = open.currentFloorId();
}

void ProjectBinding::forget() {
    State forgetful;
    forgetful.lastFile = std::move(state_->lastFile);
    *state_ = std::move(forgetful);
}

bool ProjectBinding::hasProject() const {
    return state_->project.isOpen();
}

bool ProjectBinding::isOpenProject() const {
    if (hasProject()) {
        return state_->project.isCurrent();
    }
    // Files that are refused now may have been read before.
    return isDamaged() &&
           win::isSamePath(state_->projectFile(), Catalogue::current().projectFile());
}

std::optional<ProjectDrawing> ProjectBinding::entry() const {
    if (state_->number == 0) {
        return std::nullopt;
    }
    return ProjectDrawing{ustr::from8bit(state_->project.baseName()),
                          static_cast<std::int16_t>(state_->number),
                          static_cast<std::int16_t>(state_->floorId)};
}

bool ProjectBinding::isDamaged() const {
    return hasProject() ? !state_->filesAreWhole : !state_->projectFile().empty();
}

std::string ProjectBinding::projectFile() const {
    return state_->projectFile();
}

std::string ProjectBinding::proposal() const {
    return state_->search ? state_->search->proposal : "";
}
