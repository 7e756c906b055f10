/*
 * Shows a modal warning about project compatibility unless the user has switched it off. The
 * registry is asked first; then the texts are chosen and travel to the dialog procedure as a
 * pointer in lParam, to be filled into the controls on WM_INITDIALOG. The close button ends the
 * dialog and, if the box is ticked, stores a zero that suppresses later calls. A shared flag keeps
 * the handling of messages from nesting.
 */
#include "loader/compatibility_warning.h"

#include <algorithm>

#include "platform/windows/registry.h"
#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/dialog.h"

namespace {

using win::RegistryKey;
using win::RegistryRoot;

constexpr const char* kSettingsKey = "SOFTWARE\\Saldera\\Korvex";
constexpr const char* kShowWarningValue = "DisplayCompatibilityMsg";
constexpr const char* kLanguageValue = "InterfaceLng";
constexpr int kEnglish = 1512;
constexpr int kRussian = 1528;

constexpr int kTemplateId = 100;
// These have to match the ids in the template below, since the controls are found by number.
enum Control { kWarningLine = 50, kHelpLine = 51, kNotAgainBox = 100, kCloseButton = 200 };

const win::Resource kTemplate(win::ResourceType::Dialog, kTemplateId, R"(
    dialog "" 437 73
    font "MS Shell Dlg" 8
    text    50 ""  12 13 417  8
    text    51 ""  12 26 409  8
    check  100 ""  12 39 417 10
    button 200 "" 379 52  50 14
)");

struct Texts {
    const char* warning;
    const char* help;
    const char* notAgain;
    const char* close;
};

constexpr Texts kEnglishTexts = {
    "IMPORTANT! Project saved with this version will not be compatible with earlier Korvex "
    "versions.",
    "For more information, please read Korvex Help.",
    "Do not show this warning again.",
    "Close",
};

constexpr Texts kUntranslatedTexts = {
    "IMPORTANT! Project saved with this version will not be compatible with earlier Korvex "
    "versions. ",
    kEnglishTexts.help,
    kEnglishTexts.notAgain,
    kEnglishTexts.close,
};

constexpr Texts kRussianTexts = {
    "ВНИМАНИЕ! Проект, сохраненный в текущей версии Korvex нельзя будет открыть в более ранних "
    "версиях программы!",
    "Для более подробной информации, пожалуйста, воспользуйтесь командой Korvex 'Справка'",
    "Не показывать больше это предупреждение.",
    "Закрыть",
};

/// Set while a message is handled, so that a command which that causes is ignored.
bool busy = false;

// A key that does not open gives nullopt, just like a setting without a value, so callers handle
// one case.
std::optional<std::uint32_t> readSetting(RegistryRoot root, const char* name) {
    const auto key = RegistryKey::open(root, kSettingsKey);
    return key ? key->dword(name) : std::nullopt;
}

const Texts& textsInUserLanguage() {
    // The user's own setting goes before that of the machine.
    auto language = readSetting(RegistryRoot::CurrentUser, kLanguageValue);
    if (!language) {
        language = readSetting(RegistryRoot::LocalMachine, kLanguageValue);
    }
    // Just the low word is compared. A missing value, or one other than kRussian, gives English.
    return win::lowWord(language.value_or(kEnglish)) == kRussian ? kRussianTexts : kEnglishTexts;
}

void centreOnOwner(HWND dialog) {
    constexpr int kTaskBarHeight = 20;
    constexpr int kMargin = 2;
    // On a screen 1080 high the usable area ends at 1060.
    const RECT screen = {0, 0, win::screenSize().x, win::screenSize().y - kTaskBarHeight};
    const HWND owner = win::parentOf(dialog);
    const RECT around = owner ? win::windowRect(owner) : screen;
    const RECT size = win::clientRect(dialog);
    const int left = around.left + (around.width() - size.width()) / 2;
    const int top = around.top + (around.height() - size.height()) / 2;
    // Holds the dialog 2 pixels inside the right and bottom edges. On a screen 1920 wide, a dialog
    // of 600 over an owner from 1500 to 1900 would start at 1400 and is moved to 1318.
    win::moveWindow(dialog, size.movedBy({std::min(left, screen.right - kMargin - size.width()),
                                          std::min(top, screen.bottom - kMargin - size.height())}));
}

void open(HWND dialog, const Texts& texts) {
    win::setWindowText(dialog, "Korvex");
    win::setWindowText(win::dialogItem(dialog, kWarningLine), texts.warning);
    win::setWindowText(win::dialogItem(dialog, kHelpLine), texts.help);
    win::setWindowText(win::dialogItem(dialog, kNotAgainBox), texts.notAgain);
    win::setWindowText(win::dialogItem(dialog, kCloseButton), texts.close);
    centreOnOwner(dialog);
}

void close(HWND dialog) {
    if (win::isChecked(win::dialogItem(dialog, kNotAgainBox))) {
        // If the key cannot be created, the choice is not stored, but the dialog still closes.
        if (const auto key = RegistryKey::create(RegistryRoot::CurrentUser, kSettingsKey)) {
            key->setDword(kShowWarningValue, 0);
        }
    }
    EndDialog(dialog, kCloseButton);
}

/// Enter, Escape and the close box do nothing: the user is meant to read it.
LRESULT warningProcedure(HWND dialog, unsigned message, WPARAM wParam, LPARAM lParam) {
    // False leaves the message to the dialog's default handling. Calls made while filling or
    // closing the dialog can send messages back into this procedure, and those are turned away
    // here.
    if (busy || (message != WM_INITDIALOG && message != WM_COMMAND)) {
        return false;
    }
    busy = true;
    if (message == WM_INITDIALOG) {
        // For WM_INITDIALOG lParam is the value given to DialogBoxParamW. In WM_COMMAND it means
        // something else, so the texts have to be set now.
        open(dialog, *reinterpret_cast<const Texts*>(lParam));
    } else if (win::lowWord(wParam) == kCloseButton) {
        close(dialog);
    }
    busy = false;
    return true;
}

}  // namespace

void showCompatibilityWarning(HWND parent, bool translate) {
    // A missing value does not equal 0, so the warning appears until a zero has been stored.
    if (readSetting(RegistryRoot::CurrentUser, kShowWarningValue) == 0u) {
        return;
    }
    const Texts& texts = translate ? textsInUserLanguage() : kUntranslatedTexts;
    // A flag still set would make the procedure ignore WM_INITDIALOG, and the dialog would open
    // without its texts.
    busy = false;
    // Returns after EndDialog. The texts are constants of static lifetime, so the pointer stays
    // valid throughout.
    DialogBoxParamW(kTemplate.module(), kTemplateId, parent, warningProcedure,
                    reinterpret_cast<LPARAM>(&texts));
}
