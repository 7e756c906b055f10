/*
 * Gives the libraries five callbacks and withdraws them by setting null. Three are small functions
 * defined here, two of which pass dimension text formats to and from the project of the current
 * database.
 */
#include "shell/callbacks/library_callbacks.h"

#include "pathway/classification.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/callbacks.h"
#include "project/project.h"
#include "shell/callbacks/part_operations.h"

namespace {

// Answers every request with -1 and leaves the model untouched.
int modelFromProductData(const dwptype& /*part*/, gm_model& /*model*/) {
    constexpr int kNotSupported = -1;
    return kNotSupported;
}

bool setActiveDimFormatToDwg(const DimensionTextFormat& item) {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    if (project) {
        project->setDimensionFormat(item);
    }
    return project != nullptr;
}

bool getActiveDimFormatFromDwg(int kind, DimensionTextFormat& item) {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    // Without a project the answer is false and the item is not written.
    return project && project->getDimensionFormat(kind, item);
}

}  // namespace

void registerLibraryCallbacks() {
    util_setPartOperationCallback(partOperation);
    util_setSystemUndefinedCallback(isSystemUndefined);
    util_setModelFromProductDataCallback(modelFromProductData);
    setSer_SetActiveDimFormatToDwgCallback(setActiveDimFormatToDwg);
    setSer_GetActiveDimFormatFromDwgCallback(getActiveDimFormatFromDwg);
}

// Has to mirror registerLibraryCallbacks: a callback set there but not cleared here would leave a
// library with a pointer into unloaded code.
void unregisterLibraryCallbacks() {
    util_setPartOperationCallback(nullptr);
    util_setSystemUndefinedCallback(nullptr);
    util_setModelFromProductDataCallback(nullptr);
    setSer_SetActiveDimFormatToDwgCallback(nullptr);
    setSer_GetActiveDimFormatFromDwgCallback(nullptr);
}
