#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// What a script enters into one field of a library's dialog.
struct DialogEntry {
    std::string field;
    std::string text;

    /// The text as a number; 0 when it is none.
    double number() const;
    int integer() const;
};

/// One showing of a dialog, as a user would handle it: some entries, then a button.
struct LibraryDialogAnswer {
    std::vector<DialogEntry> entries;
    int closingCode = 0;
};

/// The libraries' dialogs have no windows: each showing takes the next answer from this queue.
namespace LibraryDialogScript {

void push(LibraryDialogAnswer answer);
std::size_t pendingCount();
void clear();

}  // namespace LibraryDialogScript

/// A field that a dialog offers, and how an entry gets into the record behind it.
struct LibraryDialogField {
    std::string_view name;
    std::function<void(const DialogEntry&)> enter;
};

struct LibraryDialog {
    std::string_view library;
    std::string_view name;
    int ordinal = 0;
    int cancelCode = 0;

    /// Enters the call in the call log, makes the next answer's entries and answers its closing
    /// code. Nothing is entered when that is the cancel code. The dialog is also cancelled when no
    /// answer waits, and, with a line in the log, when the answer names a field that it lacks.
    int show(const std::vector<LibraryDialogField>& fields = {}) const;
};
