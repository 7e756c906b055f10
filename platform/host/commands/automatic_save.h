#pragma once

#include <string>
#include <vector>

#include "platform/host/editor/documents.h"

/// Saves a copy of the current drawing, in place of its last one, and names the file. Fails the
/// command when no folder takes it.
void saveAutomatically();

/// As `saveDocument` does, but asks a person before it replaces another file. What is saved as the
/// drawing itself has all that is in its automatic saves, so these go.
Acad::ErrorStatus saveCurrentDrawing(const std::string& path, SaveKind kind);

/// Of a drawing that has just been made or opened: names the newest automatic save beside it, until
/// somebody takes or deletes that. Of an automatic save: tells whether it may take the drawing's
/// name, or would replace what has been saved there since. None is opened unasked, since others may
/// write into the folder too.
void tellOfAutomaticSaves(AcApDocument& document);

/// Before these drawings are closed: asks a person whether their changes may go, and cancels the
/// command if not. A script is not asked, but what a person had typed before it is saved
/// automatically.
void confirmDroppingChanges(const std::vector<AcApDocument*>& documents);
