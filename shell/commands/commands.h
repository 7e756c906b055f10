#pragma once

/// The module's commands, all in one group.
void registerCommands();
/// The functions below go too.
void unregisterCommands();

/// The functions that are typed like commands belong to a drawing: this is for the current one.
void defineLispFunctions();
/// Runs the one that the host is calling.
void invokeLispFunction();
