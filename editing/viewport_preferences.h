#pragma once

// Changing the options of the current viewport, inside a product command.

class ZIRNProject;

/// Brings the project's viewport records up to date. False, after a message, on the paper of a
/// layout, which has no options.
bool prepareViewportOptions(ZIRNProject& project);

/// Runs the dialog from that tab on, stores what the user has chosen, and redraws.
void editViewportOptions(ZIRNProject& project, int initialTab = 0);
