// Stands for a module that keeps properties of its own for some parts.

#include <stdexcept>

#include "drawing/text/text_conversion.h"
#include "parts/part.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/windows/faults.h"
#include "store/transaction.h"

namespace {

AcDbObjectId idOf(const char* handle) {
    AcDbObjectId id;
    acdbWorkingDatabase()->getAcDbObjectId(id, AcDbHandle(handle));
    return id;
}

/// Leaves a transaction running and the part open.
void leavePartHalfChanged(const char* handle) {
    // Neither ended nor aborted in this module, so cleaning up falls to whoever called the
    // exported function.
    currentTransactionManager()->startTransaction();
    // release() takes the part away from the smart pointer, whose destructor would otherwise close
    // it at the end of this statement.
    AcDbObjectPointer<ZIRNPart>(idOf(handle), AcDb::kForWrite).release()->setUserVariable1(u"half");
}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
    }
    return AcRx::kRetOK;
}

MODULE_EXPORT void noteHandle(HWND, const char* handle) {
    // Here the temporary pointer keeps the part, and closes it when the statement ends.
    AcDbObjectPointer<ZIRNPart>(idOf(handle), AcDb::kForWrite)
        ->setUserVariable1(narrowToUstr(handle));
}

MODULE_EXPORT void throwHalfway(HWND, const char* handle) {
    leavePartHalfChanged(handle);
    // Leaves the exported function as a C++ exception, with the part still open.
    throw std::runtime_error("The custom function gave up.");
}

MODULE_EXPORT void faultHalfway(HWND, const char* handle) {
    leavePartHalfChanged(handle);
    // The same half-done state, but ended by an access violation instead of an exception.
    win::provokeAccessViolation();
}
