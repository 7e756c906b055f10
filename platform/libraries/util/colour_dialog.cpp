#include "platform/libraries/util/colour_dialog.h"

#include "platform/host/database/color.h"
#include "platform/libraries/frame/library_dialog.h"

int QmColor::GetAcadColorIndexDlg(HWND /*parent*/, int colour) {
    const LibraryDialog dialog{"ZirnUtil", "QmColor::GetAcadColorIndexDlg", 0, IDCANCEL};
    const int closingCode =
        dialog.show({{"colour", [&](const DialogEntry& entry) { colour = entry.integer(); }}});
    const bool isColour = colour >= AcDb::kColorByBlock && colour <= AcDb::kColorByLayer;
    return closingCode == IDOK && isColour ? colour : kCancelled;
}
