#pragma once

#include "platform/host/result_buffer.h"

#include <cstddef>
#include <string>
#include <string_view>

class AcGePoint3d;

// Prompts take their answer from the running `acedCommand`, else from the script, else from the
// terminal; a wrong answer asks again. They answer RTNORM, RTNONE (Enter), RTKWORD (see
// `acedGetInput`), RTCAN or RTERROR, and change their result only with RTNORM.

/// Flags of `acedInitGet`.
constexpr int RSG_NONULL = 1;
constexpr int RSG_NOZERO = 2;
constexpr int RSG_NONEG = 4;
constexpr int RSG_DASH = 32;
constexpr int RSG_OTHER = 128;  ///< Any other text is accepted as if it were a keyword.

/// The most characters that `acedGetString` accepts.
constexpr std::size_t kLongestPromptText = 132;

/// Sets flags and keywords for the next prompt alone. Keywords read "Ja Nein _ Yes No": the local
/// words, then the global ones, which are typed with "_" before them and are what the caller gets.
/// A keyword may be cut short down to its capitals.
int acedInitGet(int flags, std::string_view keywords = {});

/// Points are in user coordinates. "@dx,dy" counts from `base`, or else from the last point.
int acedGetPoint(const AcGePoint3d* base, std::string_view prompt, AcGePoint3d& result);
int acedGetCorner(const AcGePoint3d& base, std::string_view prompt, AcGePoint3d& result);

int acedGetReal(std::string_view prompt, double& result);
int acedGetInt(std::string_view prompt, int& result);

/// RTNORM with the global keyword, or RTNONE.
int acedGetKword(std::string_view prompt, std::string& result);

/// One word, or with `allowSpaces` the rest of the line. Enter is RTNORM with the empty text.
int acedGetString(bool allowSpaces, std::string_view prompt, std::string& result);

/// A text of any length: a word, a quoted text, or after "<<END" all lines up to the line "END".
int acedGetLongString(std::string_view prompt, std::string& result);

/// After RTKWORD: the global keyword, or with RSG_OTHER the input as it was typed.
int acedGetInput(std::string& result);

/// Keeps a text under a name of letters, digits and "_": later script lines write it as `$name`.
/// False for any other name.
bool acedKeepText(std::string_view name, std::string_view text);
/// A line that writes the name then ends its script.
void acedForgetText(std::string_view name);
