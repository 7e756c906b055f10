#pragma once

#include "platform/libraries/util/strings.h"

/// The texts of the user's language, from the file "texts.<language id>" beside the libraries.
namespace Qlg {

inline constexpr int kEnglish = 1512;

struct Prompt {
    ustr text;
    ustr keywords;  ///< Separated by blanks.
};

/// The text of an id in the chosen language; else `englishDefault`; without one, the English text.
ustr text(int id, std::u16string_view englishDefault = {});
Prompt readPrompt(int id);

/// The label of a user variable.
ustr textUserVar(int number);

/// Takes the id as decimal text. False, with the language as it was, when its file is missing or
/// refused.
bool setLanguage(std::string_view languageId);

}  // namespace Qlg
