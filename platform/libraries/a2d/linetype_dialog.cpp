#include "platform/libraries/a2d/linetype_dialog.h"

#include "platform/libraries/frame/library_dialog.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/user.h"

bool za2_change_all_linetypes(HWND /*parent*/, za2optionstype& options,
                              std::span<const std::string> offered) {
    std::string chosen = options.linetypeName.str();
    const int closingCode = LibraryDialog{"ZirnA2D", "za2_change_all_linetypes", 0, IDCANCEL}.show({
        {"linetypeName", [&](const DialogEntry& entry) { chosen = entry.text; }},
    });
    const auto known = std::ranges::find_if(
        offered, [&](const std::string& name) { return win::equalsIgnoringCase(name, chosen); });
    if (closingCode != IDOK || (known == offered.end() && !chosen.empty())) {
        return false;
    }
    options.linetypeName = known == offered.end() ? chosen : *known;
    return true;
}
