/*
 * Connects the project's hooks for edit collectors with the classes that do the work, so that code
 * which knows just the hooks can make them. The set is emptied before it is filled, so no earlier
 * maker stays behind.
 */
#include "shell/events/edit_collector_makers.h"

#include "editing/copy/copy_information.h"
#include "editing/copy/package_clone_completer.h"
#include "editing/repair/erase_information.h"
#include "editing/repair/move_information.h"
#include "project/edit_collectors.h"

void installEditCollectorMakers() {
    EditCollectorMakers& makers = editCollectorMakers();
    makers = {};
    makers.move = [] { return std::make_unique<ZIRNMoveInformation>(); };
    makers.stretch = [] { return std::make_unique<ZIRNStretchInformation>(); };
    makers.erase = [] { return std::make_unique<ZIRNEraseInformation>(); };
    makers.oops = [] { return std::make_unique<ZIRNOopsInformation>(); };
    makers.copy = [] { return std::make_unique<ZIRNCopyInformation>(); };
    makers.copySourcesAreClosed = ZIRNCopyInformation::copySourcesAreClosed;
    makers.cloneTracker = [](AcDbIdMapping& mapping) {
        auto completer = std::make_unique<PackageCloneCompleter>(mapping);
        // Runs while the clone begins; finish follows at its end.
        completer->completePackages();
        return completer;
    };
}
