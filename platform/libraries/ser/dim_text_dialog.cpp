/*
 * Shows the texts of a dimension line in a form and hands the user's changes back. layOut passes
 * each editable value to the form and stores what the form returns, all on a copy that
 * ser_dimTextDialog gives to the caller only on IDOK.
 */
#include "platform/libraries/ser/dim_text_dialog.h"

#include <string>
#include <utility>

#include "platform/libraries/frame/library_dialog.h"

namespace {

constexpr std::size_t kLongestMeasure = 255;

void layOut(DialogForm& form, DimTextRecord& record) {
    // The template and the cells' texts are only shown; nothing is read back for them.
    form.shown("template", record.textTemplate);
    for (std::size_t index = 0; index < record.cells.size(); ++index) {
        DimTextRecord::Cell& cell = record.cells[index];
        const std::string number = std::to_string(index);
        form.shown("cell" + number, cell.text);
        cell.ruleUnder = form.flag("under" + number, cell.ruleUnder);
        cell.ruleOver = form.flag("over" + number, cell.ruleOver);
    }
    for (std::size_t index = 0; index < record.measures.size(); ++index) {
        ustr& measure = record.measures[index];
        // The keys count from one, so measures[0] is "M1".
        measure = form.text('M' + std::to_string(index + 1), measure, kLongestMeasure);
    }
}

}  // namespace

int ser_dimTextDialog(HWND /*parent*/, DimTextRecord& record) {
    constexpr LibraryDialog kDialog{.library = "ZirnSer",
                                    .name = "ser_dimTextDialog",
                                    .title = "Dimension texts",
                                    .cancelCode = 0};
    // layOut writes into the record while the form runs, so without the copy a cancelled dialog
    // would still change the caller's record.
    DimTextRecord edited = record;
    const int code = kDialog.show([&](DialogForm& form) { layOut(form, edited); });
    if (code == IDOK) {
        record = std::move(edited);
    }
    return code;
}
