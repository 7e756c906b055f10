#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/libraries/zor/project_link.h"

/// Which project files one drawing works with, and on which floor. The libraries work on one
/// project at a time; a binding gives them back its drawing's, whatever they did meanwhile.
///
/// A drawing that is opened, or has got another name, takes the project that lists it, else the one
/// that it remembers. Under another name it keeps the one that it had if there is none. An open
/// drawing goes over to another project when that lists it, or when its own is gone.
class ProjectBinding {
public:
    ProjectBinding();
    ~ProjectBinding();

    /// Makes the drawing's project the open one, as its files are now, or leaves none open. The
    /// path is empty for a drawing that was never saved. Reads nothing unless a file has changed.
    /// `describe` is only asked about a drawing that is on no list.
    void follow(std::string_view drawingPath, const std::function<DrawingOfProject()>& describe);
    /// The same, but the open project stays open. For a reference.
    void find(std::string_view drawingPath, const std::function<DrawingOfProject()>& describe);
    /// The drawing keeps the project and the floor that the libraries have now.
    void keepOpenProject();
    void forget();

    // As of the last `follow` or `find`.

    bool hasProject() const;
    bool isOpenProject() const;
    /// Nothing unless the project lists the drawing.
    std::optional<ProjectDrawing> entry() const;
    /// The files of its project are refused: it works with the rows that were read last, or has no
    /// project.
    bool isDamaged() const;
    /// Also of a damaged one; empty for a drawing without a project.
    std::string projectFile() const;
    /// For a drawing without a project: one that the user may mean, though it may be another's.
    /// Empty for none.
    std::string proposal() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};
