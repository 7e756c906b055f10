#pragma once

#include <string>
#include <string_view>

struct BuiltInCommand;

enum class CommandOutcome { kEnded, kCancelled, kFailed, kUnknown };

/// Finds what a typed name means and runs it between its notifications. It throws nothing, and
/// prints why a command failed or is unknown.
CommandOutcome runCommand(std::string_view typedName);

/// The same at a prompt, where a command that is not transparent counts as unknown.
CommandOutcome runTransparentCommand(std::string_view typedName);

/// In capitals, without "_", "." and "'" before it.
std::string bareCommandName(std::string_view typedName);

/// A prompt was cancelled: the running command ends as cancelled unless it fails.
void noteCancel();

/// `name` in capitals; null when the host has no such command.
const BuiltInCommand* findBuiltInCommand(std::string_view name);
