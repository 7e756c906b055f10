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

inline constexpr LanguageText kCommandRunning{8932, u"Can't re-enter Korvex command!"};
inline constexpr LanguageText kCannotOpen{9094, u"Cannot open"};
inline constexpr LanguageText kDrawingUnreadable{9095,
                                                 u"Drawing does not exist or cannot be opened."};
inline constexpr LanguageText kLayerUnusable{13776,
                                             u"Layer is off/frozen/locked. Unable to continue."};
inline constexpr LanguageText kCollecting{30800, u"Collecting"};
inline constexpr LanguageText kMakingSection{30801, u"Making section"};
inline constexpr LanguageText kOverridesReset{32000,
                                              u"Colours and linetypes follow the project again."};
inline constexpr LanguageText kViewportPreferences{35502, u"Viewport preferences"};
inline constexpr LanguageText kNoViewportSelected{
    35682, u"Viewport is not selected. Select viewport first."};
inline constexpr LanguageText kSaveAsDefaultsQuestion{
    36065, u"Do you really want to save as default preferences?"};
inline constexpr LanguageText kNoMainViewport{
    36164, u"Main viewport is not selected. Please, select main viewport."};

}  // namespace TextId
