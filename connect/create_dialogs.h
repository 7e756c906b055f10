#pragma once

// The dialogs with which the design module begins a new manifold and a new provision for void. Both
// commands print the dialog's result, and after OK what was entered; they make nothing.

/// ZIRNMANIFOLDDLG prints the shape values.
void manifoldDialogCommand();
/// ZIRNVOIDDLG prints the void's data.
void voidDialogCommand();
