/*
 * Keeps one store version for the module, 0 until set and put back to 0 by an `UnloadStep`.
 */
#include "store/store_version.h"

#include "store/unload_step.h"

namespace {

std::int32_t storeVersion = 0;

}  // namespace

std::int32_t StoreVersion_GetVersion() {
    return storeVersion;
}

void StoreVersion_SetVersion(std::int32_t version) {
    storeVersion = version;
}

const UnloadStep dropAtUnload([] { storeVersion = 0; });
