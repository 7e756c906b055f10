#pragma once

#include "platform/host/editor/command_call.h"

#include <optional>
#include <string>
#include <string_view>

// Values as they are typed and shown on the command line, whatever the locale.

/// Never infinite, never NaN.
std::optional<double> parseReal(std::string_view text);

/// "x,y" at height `elevation`, "x,y,z", or either after "@" as an offset from `base`.
std::optional<AcGePoint3d> parsePoint(std::string_view text, const AcGePoint3d& base,
                                      double elevation);

/// The global keyword that `typed` stands for, in a list as `acedInitGet` takes it.
std::optional<std::string> matchKeyword(std::string_view typed, std::string_view keywords);

/// As it would be typed.
std::string typedText(const CommandItem& item);
