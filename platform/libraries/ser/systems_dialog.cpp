/*
 * Joins the names of the systems into one text, parted by commas, and shows it in a message box;
 * ids that the project does not know are left out.
 */
#include "platform/libraries/ser/systems_dialog.h"

#include <set>

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/windows/ui/message_box.h"

void ser_showSystemsDialog(HWND parent, std::span<const std::int32_t> table) {
    CallLog::enter("ZirnSer", __func__);
    ustr names;
    // The set drops repeated ids and sorts the rest, so a table of 3, 1, 3 shows system 1 and then
    // system 3.
    for (const int id : std::set(table.begin(), table.end())) {
        if (ser_findSystem(id)) {
            names += (names.empty() ? u"" : u", ") + ser_systemName(id);
        }
    }
    win::messageBox(parent, names, "Systems in this drawing");
}
