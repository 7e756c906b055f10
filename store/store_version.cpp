#include "store/store_version.h"

namespace {

std::int32_t storeVersion = 0;

}  // namespace

std::int32_t StoreVersion_GetVersion() {
    return storeVersion;
}

void StoreVersion_SetVersion(std::int32_t version) {
    storeVersion = version;
}
