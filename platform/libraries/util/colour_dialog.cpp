/*
 * Asks for a colour index by dialog, or reads one from typed text. Both report failure as a
 * negative number, so a caller must test the sign before using the result.
 */
#include "platform/libraries/util/colour_dialog.h"

#include "platform/host/database/color.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/text.h"

int QmColor::GetAcadColorIndexDlg(HWND /*parent*/, int colour) {
    constexpr LibraryDialog kDialog{
        .library = "ZirnUtil", .name = "QmColor::GetAcadColorIndexDlg", .title = "Colour"};
    const int closingCode = kDialog.show([&](DialogForm& form) {
        colour = form.number("colour", colour, AcDb::kColorByBlock, AcDb::kColorByLayer);
    });
    // The form has already written into the local `colour`, so the closing code decides whether
    // that value counts.
    return closingCode == IDOK ? colour : kCancelled;
}

int QmColor::parse(std::u16string_view text) {
    constexpr std::string_view kNamesByIndex[] = {"ByBlock", "Red",  "Yellow",  "Green",
                                                  "Cyan",    "Blue", "Magenta", "White"};
    const std::string name = win::toUtf8(win::trimmed(text));
    if (name.empty()) {
        return AcDb::kColorWhite;
    }
    if (win::equalsIgnoringCase(name, "ByLayer")) {
        return AcDb::kColorByLayer;
    }
    for (int index = 0; index < std::ssize(kNamesByIndex); ++index) {
        if (win::equalsIgnoringCase(name, kNamesByIndex[index])) {
            return index;
        }
    }
    // "300" becomes -1, and "-5" passes through as -5, which is negative too and so also means a
    // refusal.
    const int number = win::strictNumber<int>(name).value_or(-1);
    return number <= AcDb::kColorByLayer ? number : -1;
}
