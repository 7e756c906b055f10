/*
 * Asks for one linetype name in a modal dialog and stores it in the options once the user
 * confirms.
 */
#include "platform/libraries/a2d/linetype_dialog.h"

#include <vector>

#include "platform/libraries/frame/library_dialog.h"

bool za2_change_all_linetypes(HWND /*parent*/, za2optionstype& options,
                              std::span<const std::string> offered) {
    constexpr LibraryDialog kDialog{
        .library = "ZirnA2D", .name = "za2_change_all_linetypes", .title = "Linetype of all parts"};
    std::vector<DialogChoice> choices = {{""}};
    for (const std::string& name : offered) {
        choices.push_back({name});
    }
    // The form edits this copy, so a cancelled dialog leaves the options untouched; each layout
    // starts from the last choice.
    std::string chosen = options.linetypeName.str();
    const auto layOut = [&](DialogForm& form) {
        chosen = form.choice("linetypeName", chosen, choices);
    };
    if (kDialog.show(layOut) != IDOK) {
        return false;
    }
    options.linetypeName = chosen;
    return true;
}
