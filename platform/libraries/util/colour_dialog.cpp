#include "platform/libraries/util/colour_dialog.h"

#include "platform/host/database/color.h"
#include "platform/libraries/frame/library_dialog.h"

int QmColor::GetAcadColorIndexDlg(HWND /*parent*/, int colour) {
    constexpr LibraryDialog kDialog{
        .library = "ZirnUtil", .name = "QmColor::GetAcadColorIndexDlg", .title = "Colour"};
    const int closingCode = kDialog.show([&](DialogForm& form) {
        colour = form.number("colour", colour, AcDb::kColorByBlock, AcDb::kColorByLayer);
    });
    return closingCode == IDOK ? colour : kCancelled;
}
