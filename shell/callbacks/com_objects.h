#pragma once

#include <optional>
#include <string_view>

#include "platform/windows/com.h"

/// An object of the product's COM server that other programs can find while this lives: as the
/// active object of its class, and by a name that tells this process from other hosts.
/// Without the server it is empty, and nobody is told.
class PublishedComObject {
public:
    PublishedComObject(std::string_view progId, const CLSID& classId);
    ~PublishedComObject();
    PublishedComObject(const PublishedComObject&) = delete;
    PublishedComObject& operator=(const PublishedComObject&) = delete;

private:
    ComPtr<IUnknown> object_;
    std::optional<std::uint32_t> activeCookie_;
    std::optional<std::uint32_t> runningCookie_;
};
