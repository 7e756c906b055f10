#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "platform/libraries/zor/project_link.h"

/// Which project files one open drawing works with, and on which floor. The libraries work on one
/// project at a time; a binding gives them back its drawing's, whatever they did meanwhile.
///
/// The project is the one that lists the drawing. A drawing that none lists keeps the project that
/// it had under its former name, or the one that was chosen for it. Else it has none.
class ProjectBinding {
public:
    ProjectBinding();
    ~ProjectBinding();

    /// Makes the drawing's project the open one, as its files are now, or leaves none open. The
    /// path is empty for a drawing that was never saved. Reads nothing unless a file has changed.
    void follow(std::string_view drawingPath);
    /// The drawing keeps the project and the floor that the libraries have now.
    void keepOpenProject();
    void forget();

    // As of the last `follow`.

    bool hasProject() const;
    bool isOpenProject() const;
    /// Nothing unless the project lists the drawing.
    std::optional<ProjectDrawing> entry() const;
    /// The files of its project are refused, so that it works with the rows that were read last.
    /// For a drawing without a project: those of a project of that name, which may be its own.
    bool isDamaged(const win::Text& projectName) const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
