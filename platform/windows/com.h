#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/windows/code_pages.h"

// Component objects inside this process. Failures are status values; negative means failed.

using HRESULT = std::int32_t;

constexpr HRESULT S_OK = 0;
constexpr HRESULT MK_S_MONIKERALREADYREGISTERED = 0x000401E7;
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
constexpr HRESULT REGDB_E_CLASSNOTREG = static_cast<HRESULT>(0x80040154);
constexpr HRESULT CO_E_CLASSSTRING = static_cast<HRESULT>(0x800401F3);
constexpr HRESULT MK_E_UNAVAILABLE = static_cast<HRESULT>(0x800401E3);

/// An automation string.
using BSTR = std::u16string;

struct GUID {
    /// As they are stored: the first three groups of the text are little-endian.
    std::array<std::uint8_t, 16> bytes{};

    /// "{E637E7C6-E8D4-4F7C-BBF8-6963DC6BECB5}"
    std::string text() const;
    auto operator<=>(const GUID&) const = default;
};
using CLSID = GUID;

/// An object with identity and a reference count, which any thread may change. Hold it in a
/// `ComPtr`; the last reference deletes it.
class IUnknown {
public:
    IUnknown() = default;
    IUnknown(const IUnknown&) = delete;
    IUnknown& operator=(const IUnknown&) = delete;

    /// Both answer the new count.
    unsigned AddRef();
    unsigned Release();

protected:
    virtual ~IUnknown();

private:
    std::atomic<unsigned> references_ = 0;
};

template <class Interface>
class ComPtr {
public:
    ComPtr() = default;
    ComPtr(Interface* object) : object_(object) {
        if (object_) {
            object_->AddRef();
        }
    }
    ComPtr(const ComPtr& other) : ComPtr(other.object_) {}
    ComPtr(ComPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ComPtr& operator=(ComPtr other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~ComPtr() {
        if (object_) {
            object_->Release();
        }
    }

    Interface* get() const { return object_; }
    Interface* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

    /// Empty when the object does not have that interface.
    template <class Other>
    ComPtr<Other> query() const {
        return dynamic_cast<Other*>(object_);
    }

private:
    Interface* object_ = nullptr;
};

/// A random identifier.
GUID CoCreateGuid();
HRESULT CLSIDFromString(const win::Text& text, CLSID& classId);
HRESULT CLSIDFromProgID(const win::Text& progId, CLSID& classId);
HRESULT CoCreateInstance(const CLSID& classId, ComPtr<IUnknown>& object);

/// The running object table keeps a reference until the cookie is revoked. A name or class that is
/// there already is entered again, and the answer is MK_S_MONIKERALREADYREGISTERED.
HRESULT RegisterActiveObject(IUnknown* object, const CLSID& classId, std::uint32_t& cookie);
HRESULT RevokeActiveObject(std::uint32_t cookie);
HRESULT GetActiveObject(const CLSID& classId, ComPtr<IUnknown>& object);

namespace win {

/// The name of an object in the running object table.
struct Moniker {
    std::string displayName;
};

HRESULT registerRunningObject(IUnknown* object, const Moniker& moniker, std::uint32_t& cookie);
HRESULT revokeRunningObject(std::uint32_t cookie);
ComPtr<IUnknown> findRunningObject(const Moniker& moniker);
/// The display names in order of registration; an active object has "!" and its class id.
std::vector<std::string> runningObjectNames();

/// For servers: makes a class known by its ProgID. Without `create` it can only be found running.
/// A server revokes its classes before it is unloaded.
void registerComClass(const Text& progId, const CLSID& classId, IUnknown* (*create)());
void revokeComClass(const Text& progId);

}  // namespace win

/// Nothing for an empty item.
std::optional<win::Moniker> CreateItemMoniker(const win::Text& delimiter, const win::Text& item);
