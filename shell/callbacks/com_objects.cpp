/*
 * Creates a COM object from its ProgID and publishes it in two places for the life of one
 * PublishedComObject: as the active object of its class and in the running object table. The
 * constructor stores a cookie for each registration that succeeds, and the destructor revokes by
 * those cookies alone, so a failed or skipped registration needs no cleanup.
 */
#include "shell/callbacks/com_objects.h"

#include "platform/libraries/util/strings.h"
#include "platform/windows/threads.h"

namespace {

bool isRegistered(HRESULT result) {
    // The second code is also a success: the entry was made beside one with an equal moniker, so
    // its cookie must be kept for revoking.
    return result == S_OK || result == MK_S_MONIKERALREADYREGISTERED;
}

ComPtr<IUnknown> createObject(std::string_view progId) {
    CLSID classId;
    ComPtr<IUnknown> object;
    if (CLSIDFromProgID(progId, classId) == S_OK) {
        CoCreateInstance(classId, object);
    }
    return object;
}

bool registerInRunningObjectTable(IUnknown* object, std::string_view name, std::uint32_t& cookie) {
    const std::optional<win::Moniker> moniker = CreateItemMoniker("!", name);
    return moniker && isRegistered(win::registerRunningObject(object, *moniker, cookie));
}

bool registerProcessObject(IUnknown* object, std::string_view progId, std::uint32_t& cookie) {
    // ProgID "Shell.App" in process 412 gives the item "Shell.App-proc-412".
    return registerInRunningObjectTable(
        object, formatText("%s-proc-%u", progId, GetCurrentProcessId()), cookie);
}

}  // namespace

PublishedComObject::PublishedComObject(std::string_view progId, const CLSID& classId)
    : object_(createObject(progId)) {
    if (!object_) {
        return;
    }
    std::uint32_t cookie = 0;
    if (isRegistered(RegisterActiveObject(object_.get(), classId, cookie))) {
        activeCookie_ = cookie;
    }
    if (registerProcessObject(object_.get(), progId, cookie)) {
        runningCookie_ = cookie;
    }
}

PublishedComObject::~PublishedComObject() {
    if (runningCookie_) {
        win::revokeRunningObject(*runningCookie_);
    }
    if (activeCookie_) {
        RevokeActiveObject(*activeCookie_);
    }
}
