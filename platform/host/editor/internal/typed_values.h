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

struct KeywordMatch {
    std::string global;
    int place;  ///< In its list, from 1.
};

/// The keyword that `typed` stands for, in a list as `acedInitGet` takes it.
std::optional<KeywordMatch> matchKeyword(std::string_view typed, std::string_view keywords);

/// One list with the keywords of both, in order.
std::string joinKeywords(std::string_view first, std::string_view second);

/// As it would be typed.
std::string typedText(const CommandItem& item);
