#include "platform/libraries/zor/project_binding.h"

#include <algorithm>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/internal/project_search.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

struct ProjectBinding::State {
    std::string drawingPath;
    Catalogue project;
    bool isKept = false;  ///< The project stays although it does not list the drawing.
    bool filesAreWhole = true;
    int number = 0;  ///< 0 unless the drawing is listed.
    int floorId = 0;
    /// Of the rows in which the drawing was looked up.
    std::optional<std::uint64_t> revision;
    /// The last one, if it was in vain.
    std::optional<ProjectSearch> search;

    void rename(std::string_view path) {
        drawingPath = path;
        isKept = project.isOpen();
        revision.reset();
        search.reset();
    }

    void take(Catalogue other) {
        project = std::move(other);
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
        const bool isGone = !filesAreWhole && !win::fileExists(project.projectFile());
        if (isGone || (number == 0 && !isKept)) {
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

    void findProject() {
        if (drawingPath.empty() || (search && !search->watch.mayHaveChanged())) {
            return;
        }
        search = searchProjectOf(drawingPath);
        if (!search->projectFile.empty() && Catalogue::open(search->projectFile)) {
            take(Catalogue::current().share());
            readEntry();
        }
    }
};

ProjectBinding::ProjectBinding() : state_(std::make_unique<State>()) {}

ProjectBinding::~ProjectBinding() = default;

void ProjectBinding::follow(std::string_view drawingPath) {
    State& state = *state_;
    if (drawingPath != state.drawingPath) {
        state.rename(drawingPath);
    }
    if (hasProject()) {
        state.checkProject();
    }
    if (state.number == 0) {
        state.findProject();
    }

    state.project.makeCurrent();
    if (state.number != 0) {
        state.project.setCurrentDrawing(state.number);
    } else {
        state.project.setUnlistedDrawing(state.floorId);
    }
}

void ProjectBinding::keepOpenProject() {
    const Catalogue& open = Catalogue::current();
    state_->take(open.share());
    state_->isKept = true;
    state_->floorId = open.currentFloorId();
}

void ProjectBinding::forget() {
    *state_ = {};
}

bool ProjectBinding::hasProject() const {
    return state_->project.isOpen();
}

bool ProjectBinding::isOpenProject() const {
    return hasProject() && state_->project.isCurrent();
}

std::optional<ProjectDrawing> ProjectBinding::entry() const {
    if (state_->number == 0) {
        return std::nullopt;
    }
    return ProjectDrawing{ustr::from8bit(state_->project.baseName()),
                          static_cast<std::int16_t>(state_->number),
                          static_cast<std::int16_t>(state_->floorId)};
}

bool ProjectBinding::isDamaged(const win::Text& projectName) const {
    if (hasProject()) {
        return !state_->filesAreWhole;
    }
    const auto hasName = [&](const std::string& file) {
        return win::equalsIgnoringCase(win::stemOf(file), projectName);
    };
    return state_->search && std::ranges::any_of(state_->search->refusedFiles, hasName);
}
