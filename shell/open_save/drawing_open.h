#pragma once

/// For the working drawing, just read from its file: loads its project, and converts what older
/// releases have written. The conversions last only if the drawing is saved. `silent` leaves out
/// the boxes that warn of an older or a newer release.
void takeInOpenedDrawing(bool silent);

/// The same for a working drawing that has not had it, since it was opened before the module was
/// loaded. Conversions end its undo history.
void takeInDrawingIfNew();

/// For a working drawing whose project was away when it was opened. No U takes this back.
void takeInRestoredProject();

/// After an undo or redo, which may bring parts back as they were without that project.
void takeInUndoneParts();
