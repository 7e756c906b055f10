/*
 * Holds, for one drawing, a share of a project's catalogue and the number and floor under which it
 * lists the drawing. `find` first brings the held project up to date, searches for another only
 * while the drawing is unlisted, and last falls back to the project held under the former path.
 * `follow` does the same and then makes the result current. The queries only read this state, so
 * they answer as of the last call that changed it.
 */
#include "platform/libraries/zor/project_binding.h"

#include <utility>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/internal/project_search.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

struct ProjectBinding::State {
    std::string drawingPath;
    Catalogue project;
    bool filesAreWhole = true;
    int number = 0;  ///< 0 unless the drawing is listed.
    int floorId = 0;
    /// Of the rows in which the drawing was looked up.
    std::optional<std::uint64_t> revision;

    /// The last one, if it found no list with the drawing; and what the drawing knew then.
    std::optional<ProjectSearch> search;
    DrawingOfProject searched;

    // `itsFloorId` counts only while the project does not list the drawing; otherwise `readEntry`
    // replaces it with the listed floor.
    void take(Catalogue other, int itsFloorId) {
        project = std::move(other);
        filesAreWhole = true;
        floorId = project.isOpen() ? itsFloorId : 0;
        readEntry();
    }

    void checkProject() {
        filesAreWhole = project.refresh();
        if (revision != project.revision()) {
            readEntry();
        }
        // Refused files that still exist keep the project, with the rows read last. Only when the
        // project file is gone is it given up; the number is then 0, so `find` goes on to search.
        if (!filesAreWhole && !win::fileExists(project.projectFile())) {
            take({}, 0);
        }
    }

    void readEntry() {
        revision = project.revision();
        const DrawingRow* row = drawingPath.empty() ? nullptr : project.drawingAt(drawingPath);
        number = row ? row->number : 0;
        // An unlisted drawing keeps the floor it had. A listed one needs no search result, and
        // dropping it also withdraws an old proposal or damaged file.
        if (row) {
            floorId = row->floor;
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
        // As when ZIRNDPRJ is redone.
        const bool hasForgotten = drawing.projectFile.empty() && !searched.projectFile.empty();
        // Replaced only now, as the test above still needs what the drawing remembered before.
        searched = std::move(drawing);
        search = searchProjectOf(searched);
        // An open project gives way only to one that lists the drawing, or when the drawing no
        // longer remembers any. Otherwise the result is kept just for its proposal and its watch.
        if (search->isListed || hasForgotten || !project.isOpen()) {
            take(search->project.share(), searched.floorId);
        }
    }
};

ProjectBinding::ProjectBinding() : state_(std::make_unique<State>()) {}

ProjectBinding::~ProjectBinding() = default;

void ProjectBinding::find(std::string_view drawingPath,
                          const std::function<DrawingOfProject()>& describe) {
    State& state = *state_;
    std::optional<State> former;
    if (drawingPath != state.drawingPath) {
        former = std::exchange(state, {.drawingPath = std::string(drawingPath)});
    }
    if (hasProject()) {
        state.checkProject();
    }
    if (state.number == 0 && !drawingPath.empty()) {
        state.findProject(describe);
    }
    // A refused project file counts as a project here, so the former one does not hide the damage.
    if (former && state.projectFile().empty()) {
        state.take(std::move(former->project), former->floorId);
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

// Shares the open catalogue instead of reading it again. The drawing's path stays, so its entry is
// looked up in the new project at once.
void ProjectBinding::keepOpenProject() {
    const Catalogue& open = Catalogue::current();
    state_->take(open.share(), open.currentFloorId());
}

void ProjectBinding::forget() {
    *state_ = {};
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
    // Without an open project, `projectFile` can only name the refused file of the last search, so
    // any name there means damage.
    return hasProject() ? !state_->filesAreWhole : !state_->projectFile().empty();
}

std::string ProjectBinding::projectFile() const {
    return state_->projectFile();
}

std::string ProjectBinding::proposal() const {
    return state_->search ? state_->search->proposal : "";
}
