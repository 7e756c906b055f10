#pragma once

#include "platform/windows/handles.h"

#include <string>
#include <vector>

class AcDbDatabase;

// What in the host still leads into a module's code, found by address. None of it may be left when
// the module is unmapped.

/// The first database, but for `except`, with objects of the module's classes, erased ones too.
const AcDbDatabase* databaseWithObjectsOf(HMODULE module, const AcDbDatabase* except = nullptr);

/// Whether one of the module's commands is running.
bool runsCommandOf(HMODULE module);

/// Removes the module's commands, reactors, classes and functions, and names what it should have
/// removed itself: "the command TSTMAKE".
std::vector<std::string> removeRegistrationsOf(HMODULE module);
