#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "platform/libraries/frame/dialog_form.h"
#include "platform/windows/handles.h"

/// One showing of a dialog, as a user would handle it: some entries, then a button.
struct LibraryDialogAnswer {
    std::vector<DialogEntry> entries;
    int closingCode = 0;
};

/// Answers given beforehand by a program. While one waits here, a dialog reads no lines.
namespace LibraryDialogScript {

void push(LibraryDialogAnswer answer);
std::size_t pendingCount();
void clear();

}  // namespace LibraryDialogScript

/// A dialog of the maker's libraries. It has no window: script or terminal drive it with the lines
/// `field`, `expect`, `look` and `button` of docs/dialogs.md.
struct LibraryDialog {
    std::string_view library;
    std::string_view name;  ///< Of the library's function, for the call log.
    int ordinal = 0;
    std::string_view title;
    int okCode = IDOK;
    int cancelCode = IDCANCEL;
    bool isEditable = true;
    bool isReport = false;  ///< Its rows are printed also when no line asks for them.

    using Layout = std::function<void(DialogForm&)>;

    /// Enters the call in the call log and answers the code of the button that closed the dialog;
    /// `cancelCode` when nobody answers. Entries take effect one by one, also those before a
    /// Cancel: let `layOut` work on a copy of what must then stay as it was.
    int show(const Layout& layOut) const;
};
