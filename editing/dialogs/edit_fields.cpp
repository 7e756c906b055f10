/*
 * Moves texts and numbers between edit controls and variables, and keeps the stored value when the
 * control still holds exactly what was shown for it.
 */
#include "editing/dialogs/edit_fields.h"

#include <cmath>
#include <string>

#include "drawing/text/text_conversion.h"
#include "platform/records/packed_fields.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/controls.h"

namespace {

// Trailing zeros are left out: 50 gives "50" and 12.346 gives "12.35". take() compares with this
// text, so showing and reading must both use it.
astr textOf(double number) {
    // Adding 0 drops the sign of a negative zero.
    return formatText("%.12g", std::round(number * 100) / 100 + 0.0);
}

template <class Number>
bool take(const std::string& text, Number& number, double lowest, double highest) {
    const auto entered = win::strictNumber<Number>(win::trimmed(text));
    if (!entered || *entered < lowest || *entered > highest) {
        return false;
    }
    // With 12.346 stored, an untouched "12.35" leaves 12.346 in place, while typing "12.4" stores
    // 12.4.
    if (text != textOf(number)) {
        number = *entered;
    }
    return true;
}

}  // namespace

void showText(HWND edit, std::u16string_view text, std::size_t longest) {
    win::limitText(edit, static_cast<int>(longest));
    win::setWindowText(edit, cutAtCharacter(text, longest));
}

ustr readText(HWND edit, std::u16string_view present, std::size_t longest) {
    const ustr typed = narrowToUstr(win::windowText(edit));
    // Needs the same limit as showText. With a limit of 40, a text of 55 characters left alone
    // comes back whole; once edited, its hidden end is gone.
    return typed == cutAtCharacter(present, longest) ? present : cutAtCharacter(typed, longest);
}

void showNumber(HWND edit, double number) {
    win::setWindowText(edit, textOf(number));
}

bool readNumber(HWND edit, double& number, double lowest, double highest) {
    return take(win::windowText(edit), number, lowest, highest);
}

bool readNumber(HWND edit, std::int16_t& number, int lowest, int highest) {
    return take(win::windowText(edit), number, lowest, highest);
}
