#pragma once

#include "platform/host/result_buffer.h"

#include <string_view>

/// Defines a function of the current drawing for the module whose entry point is running. Typing
/// "(C:NAME)" or "NAME" then sends that module `kInvkSubrMsg`. RTNORM or RTERROR.
int acedDefun(std::string_view name, int code);
/// Takes it away again, from every drawing in which that module has defined it.
void acedUndef(std::string_view name);

/// The code of the function that is being invoked; RTERROR at any other time.
int acedGetFunCode();
