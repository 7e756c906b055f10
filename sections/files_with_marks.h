#pragma once

// A drawing remembers under which names it had which section marks, so that a sheet that was made
// of a plan still finds that. A name without marks is not remembered, nor is an automatic save.

#include <string>
#include <vector>

#include "project/database_record.h"

class AcDbDatabase;

/// The last first. Of a drawing that is not open, such as a file that is being inserted, they are
/// those that the file tells.
std::vector<FileWithMarks> filesWithMarksOf(AcDbDatabase& drawing);

// All three are about the working drawing.

void noteMarksAtOpen();
/// Before it is written into that file, which gets the names as they are for it. The project's
/// variables know by then which project that file will belong to.
void storeFilesWithMarks(const std::string& fileName);
/// Once it was written.
void noteMarksAtSave();
