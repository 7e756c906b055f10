/*
 * Keeps one shared set of callbacks, emptied again by an unload step.
 */
#include "editing/properties/section_services.h"

#include "store/unload_step.h"

namespace {

const UnloadStep kDropServices([] { sectionServices() = {}; });

}  // namespace

SectionServices& sectionServices() {
    static SectionServices services;
    return services;
}
