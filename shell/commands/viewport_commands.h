#pragma once

// The commands that set the options of the current viewport.

void viewportOptionsCommand();
/// For scripts: sets how ducts or pipes are shown, by three answers on the command line.
void changeViewModeCommand();
