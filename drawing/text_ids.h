#pragma once

#include "platform/libraries/util/strings.h"
#include "platform/libraries/util/texts.h"

/// A text for the user: its id in the language files, and what stands where a language lacks it.
struct LanguageText {
    int id;
    const char16_t* english;

    /// In the user's language.
    ustr text() const { return Qlg::text(id, english); }
};

/// All texts of the main module, by rising id: `TextId::kLayerUnusable.text()`.
namespace TextId {

inline constexpr LanguageText kLayerUnusable{13776,
                                             u"Layer is off/frozen/locked. Unable to continue."};

}  // namespace TextId
