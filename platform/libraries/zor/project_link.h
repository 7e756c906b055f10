#pragma once

// Which project is open, and which drawings belong to it. A project is named by the stem of its
// file; it lists its drawings by path, number and floor.

#include <cstdint>
#include <optional>
#include <string>

#include "platform/libraries/util/strings.h"
#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

struct ProjectDrawing {
    ustr projectName;
    std::int16_t number = 0;
    std::int16_t floorId = 0;
};

/// Finds the project that lists the drawing, opens it and makes the drawing its current one. It
/// looks in the drawing's folder and in those above it, then among the projects that this user has
/// entered drawings into. Nothing when none lists it: the open project stays, without a current
/// drawing. What the drawing remembers only a `ProjectBinding` knows.
std::optional<ProjectDrawing> vyp_lookupDrawing(HWND owner, const win::Text& drawingPath);  // 4

/// The project file that a user means: the name may lack its extension. Nothing, and a line in the
/// log, for the name of a companion file.
std::optional<std::string> vyp_projectFileNamed(const win::Text& name);

/// Writes a new project with the minimal set and opens it. See `Catalogue::create`.
bool vyp_createProject(const win::Text& projectName);

/// Opens the project and lists the drawing on that floor, under its old number or a new one; it
/// becomes the current drawing, and `vyp_lookupDrawing` finds it from now on. Nothing for a project
/// that cannot be read or written, or has no such floor.
std::optional<ProjectDrawing> vyp_enterDrawing(const win::Text& projectName,
                                               const win::Text& drawingPath, int floorId);

/// Takes the drawing off the lists of all other projects that `vyp_lookupDrawing` can find and that
/// can be written.
void vyp_leaveOtherProjects(const win::Text& drawingPath);

/// Has the user choose a project for a drawing that has none, opens it and lists the drawing there
/// (library dialog "vyp_selectProject", fields "project" and "floor", 0 = OK). What the drawing
/// knows is proposed. One that the project lists already stays on its floor, and one that was never
/// saved is not listed. Answers 0 and sets the drawing's number, or -1.
int vyp_selectProject(HWND owner, DrawingOfProject& drawing);

/// Takes in what others have changed in the project's files.
bool vyp_refresh();  // 7

void vyp_closeProject();
/// Whether the open project lists that file. It asks the disk about each drawing of the list.
bool vyp_listsDrawing(const win::Text& drawingPath);

bool vyp_isProjectOpen();
// All three are empty while no project is open.
ustr vyp_projectFilePath();  // 15
ustr vyp_projectFolder();    ///< With the closing backslash.
ustr vyp_projectBaseName();
