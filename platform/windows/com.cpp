/*
 * Implements identity, creation and lookup of component objects from two tables held in one shared
 * state. One table maps ProgIDs to class ids and factories; the other maps cookies to running
 * objects and holds a reference to each. The functions for active objects turn a class id into a
 * moniker and pass it on to the general ones in the namespace below, so both kinds share one table
 * and one set of rules. A class has to be registered before it can be looked up or created.
 */
#include "platform/windows/com.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <random>

#include "platform/windows/internal/state.h"

namespace {

// Serves both as the template that text() fills in and as the exact length that CLSIDFromString
// demands.
constexpr std::string_view kGuidPattern = "{00000000-0000-0000-0000-000000000000}";
/// Where each byte's two digits stand in the text.
constexpr std::size_t kPlaceOfByte[] = {7, 5, 3, 1, 12, 10, 17, 15, 20, 22, 25, 27, 29, 31, 33, 35};

struct ComClass {
    CLSID id;
    IUnknown* (*create)();
};

struct RunningObject {
    std::string name;
    ComPtr<IUnknown> object;
};

struct ComTables {
    std::map<std::string, ComClass> classes;  // By ProgID in capitals.
    std::map<std::uint32_t, RunningObject> running;
    std::uint32_t lastCookie = 0;
};

ComTables& tables() {
    return win::internal::the<ComTables>();
}

// Registering and finding an active object both go through here, so the two names always agree.
win::Moniker monikerOf(const CLSID& classId) {
    return {'!' + classId.text()};
}

}  // namespace

std::string GUID::text() const {
    constexpr std::string_view kDigits = "0123456789ABCDEF";
    std::string text(kGuidPattern);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        // For "{E637E7C6-...", byte 0 is 0xC6 and its digits go to places 7 and 8, while byte 3,
        // 0xE6, goes to places 1 and 2.
        text[kPlaceOfByte[i]] = kDigits[bytes[i] / 16];
        text[kPlaceOfByte[i] + 1] = kDigits[bytes[i] % 16];
    }
    return text;
}

IUnknown::~IUnknown() = default;

unsigned IUnknown::AddRef() {
    return ++references_;
}

unsigned IUnknown::Release() {
    // The atomic decrement also yields the count, so just one thread sees zero and deletes.
    const unsigned left = --references_;
    if (left == 0) {
        delete this;
    }
    return left;
}

GUID CoCreateGuid() {
    std::random_device random;
    GUID guid;
    std::ranges::generate(guid.bytes, [&] { return static_cast<std::uint8_t>(random()); });
    guid.bytes[7] = (guid.bytes[7] & 0x0F) | 0x40;  // Version 4: random.
    guid.bytes[8] = (guid.bytes[8] & 0x3F) | 0x80;  // The standard variant.
    return guid;
}

HRESULT CLSIDFromString(const win::Text& text, CLSID& classId) {
    if (text.size() != kGuidPattern.size()) {
        return CO_E_CLASSSTRING;
    }
    CLSID read;
    for (std::size_t i = 0; i < read.bytes.size(); ++i) {
        const char* digits = text.data() + kPlaceOfByte[i];
        // A bad digit needs no check here: whatever is read from it, "0x" for instance, gives 0
        // and prints as "00", which the comparison below refuses. That comparison also covers
        // braces and hyphens.
        std::from_chars(digits, digits + 2, read.bytes[i], 16);
    }
    if (!win::equalsIgnoringCase(read.text(), text)) {
        return CO_E_CLASSSTRING;
    }
    classId = read;
    return S_OK;
}

HRESULT CLSIDFromProgID(const win::Text& progId, CLSID& classId) {
    const auto found = tables().classes.find(win::toUpper(progId));
    if (found == tables().classes.end()) {
        return CO_E_CLASSSTRING;
    }
    classId = found->second.id;
    return S_OK;
}

HRESULT CoCreateInstance(const CLSID& classId, ComPtr<IUnknown>& object) {
    object = {};
    for (const auto& [progId, known] : tables().classes) {
        // A class without a factory is passed over, so another ProgID with the same id can still
        // supply one.
        if (known.id == classId && known.create) {
            object = known.create();
            break;
        }
    }
    return object ? S_OK : REGDB_E_CLASSNOTREG;
}

HRESULT RegisterActiveObject(IUnknown* object, const CLSID& classId, std::uint32_t& cookie) {
    return win::registerRunningObject(object, monikerOf(classId), cookie);
}

HRESULT RevokeActiveObject(std::uint32_t cookie) {
    return win::revokeRunningObject(cookie);
}

HRESULT GetActiveObject(const CLSID& classId, ComPtr<IUnknown>& object) {
    object = win::findRunningObject(monikerOf(classId));
    return object ? S_OK : MK_E_UNAVAILABLE;
}

std::optional<win::Moniker> CreateItemMoniker(const win::Text& delimiter, const win::Text& item) {
    return item.empty() ? std::nullopt : std::optional(win::Moniker{delimiter + item});
}

namespace win {

void internal::resetCom() {
    // Classes and the cookie counter stay, so old cookies don't come to mean new objects.
    tables().running.clear();
}

HRESULT registerRunningObject(IUnknown* object, const Moniker& moniker, std::uint32_t& cookie) {
    // Cookies start at 1, which leaves 0 to mean that nothing was registered.
    cookie = 0;
    if (!object || moniker.displayName.empty()) {
        return E_INVALIDARG;
    }
    // Must come before the insertion, or the new entry would find itself.
    const bool isTaken = static_cast<bool>(findRunningObject(moniker));
    cookie = ++tables().lastCookie;
    tables().running[cookie] = {moniker.displayName, object};
    return isTaken ? MK_S_MONIKERALREADYREGISTERED : S_OK;
}

HRESULT revokeRunningObject(std::uint32_t cookie) {
    return tables().running.erase(cookie) > 0 ? S_OK : E_INVALIDARG;
}

ComPtr<IUnknown> findRunningObject(const Moniker& moniker) {
    // The map runs by ascending cookie, so of several equal names the earliest still registered
    // wins.
    for (const auto& [cookie, running] : tables().running) {
        if (equalsIgnoringCase(running.name, moniker.displayName)) {
            return running.object;
        }
    }
    return {};
}

std::vector<std::string> runningObjectNames() {
    std::vector<std::string> names;
    for (const auto& [cookie, running] : tables().running) {
        names.push_back(running.name);
    }
    return names;
}

void registerComClass(const Text& progId, const CLSID& classId, IUnknown* (*create)()) {
    tables().classes[toUpper(progId)] = {classId, create};
}

void revokeComClass(const Text& progId) {
    tables().classes.erase(toUpper(progId));
}

}  // namespace win
