/*
 * Empties the shared set of makers, so edits get no collectors.
 */
#include "shell/edit_collector_makers.h"

#include "project/edit_collectors.h"

void installEditCollectorMakers() {
    EditCollectorMakers& makers = editCollectorMakers();
    makers = {};
}
