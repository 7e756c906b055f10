#pragma once

// The main viewport and its options outlast whatever divides and joins the tiles: the host's
// commands, an undo, another host. None of this is a step of the user's.

#include <string_view>

class ZIRNProject;

/// For the end of a host command: makes the viewport records follow one that changes viewports.
void followViewportCommand(ZIRNProject& project, std::string_view command);

/// When the tile of the main viewport has gone, the current tile takes its place. Nothing happens
/// while a layout is shown.
void replaceMainViewportIfGone(ZIRNProject& project);
