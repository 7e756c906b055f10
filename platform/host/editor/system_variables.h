#pragma once

#include "platform/host/result_buffer.h"

#include <string>
#include <string_view>
#include <vector>

// The variables of the current drawing, listed in docs/host.md. Names compare without case.

/// The bit of UNDOCTL that tells of an open undo group.
constexpr short kUndoGroupOpen = 8;

/// RTNORM, or RTERROR for an unknown name and without a drawing. A text lies on the C heap, for the
/// caller to free.
int acedGetVar(std::string_view name, resbuf& value);

/// RTERROR also for a variable that is read only, a wrong type and a value out of range.
int acedSetVar(std::string_view name, const resbuf& value);

std::vector<std::string> systemVariableNames();
bool isVariableReadOnly(std::string_view name);

/// Makes `acedGetVar` refuse a variable, so that a test reaches its caller's fallback.
void setVariableUnreadable(std::string_view name, bool unreadable = true);
