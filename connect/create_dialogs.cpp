/*
 * Runs one of two creation dialogs, prints its result code whatever it is, and goes on to print
 * the entered values just when the code is IDOK.
 */
#include "connect/create_dialogs.h"

#include <string>

#include "drawing/text/messages.h"
#include "editing/dialogs/manifold_dialog.h"
#include "editing/dialogs/void_provision_dialog.h"

namespace {

bool tellResult(int result) {
    printMessage("\nResult %d\n", result);
    return result == IDOK;
}

}  // namespace

void manifoldDialogCommand() {
    ManifoldDlg dialog;
    if (!tellResult(dialog.run())) {
        return;
    }
    std::string values;
    for (const int value : dialog.description().toManifold().toShape()) {
        // The blank goes before every value but the first, so that 3 and 5 give "3 5" with none at
        // either end.
        values += (values.empty() ? "" : " ") + std::to_string(value);
    }
    printMessage("%s\n", values);
}

void voidDialogCommand() {
    selectCommonModuleApp();
    VoidProvisionDlg dialog(VoidProvisionDlg::Mode::kCreate);
    if (!tellResult(dialog.run())) {
        return;
    }
    const VoidProvisionData& data = dialog.data;
    printMessage(
        "shape %d width %g height %g length %g disciplines %d existing %d owner \"%s\" "
        "note \"%s\"\n",
        data.shape, data.diameterOrWidth, data.height, data.length, data.disciplines, data.existing,
        data.owner, data.note);
}
