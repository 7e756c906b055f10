#pragma once

#include <vector>

class AcApDocument;

/// Saves a copy of the current drawing, in place of its last one, and names the file. Fails the
/// command when no folder takes it.
void saveAutomatically();

/// Before these drawings are closed: asks a person whether their changes may go, and cancels the
/// command if not. A script is not asked, but what a person had typed before it is saved
/// automatically.
void confirmDroppingChanges(const std::vector<AcApDocument*>& documents);
