/*
 * Exports the module's version functions and logs its start-up call.
 */
#include "platform/libraries/pmv/zirn_pmv.h"

#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zirnpmv, kLibraryRelease)

void pmv_startUp() {
    CallLog::enter("ZirnPmv", __func__);
}
