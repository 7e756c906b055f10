#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

namespace win {

enum class ResourceType { Dialog, Bitmap, Icon, Cursor, Data };

/// A number, or a name without case.
struct ResourceName {
    ResourceName(int number) : text(std::to_string(number)) {}
    template <class String>
    requires std::convertible_to<const String&, Text> ResourceName(const String& name)
        : text(toUpper(Text(name))) {}

    std::string text;
};

/// A resource of the module in which this object lies. Define it as a constant at file scope,
/// beside the code that uses it; `data` must live as long:
///
///     const win::Resource kTemplate(win::ResourceType::Dialog, 100, R"(dialog "Hello" 120 40
///     ...)");
///
/// Templates and pictures are text, see docs/dialogs.md.
class Resource {
public:
    Resource(ResourceType type, ResourceName name, std::string_view data);
    ~Resource();
    Resource(const Resource&) = delete;
    Resource& operator=(const Resource&) = delete;

    HINSTANCE module() const;

private:
    friend std::optional<std::string_view> findResource(HINSTANCE, ResourceType,
                                                        const ResourceName&);

    ResourceType type_;
    ResourceName name_;
    std::string_view data_;
};

std::optional<std::string_view> findResource(HINSTANCE module, ResourceType type,
                                             const ResourceName& name);

struct Bitmap {
    std::string name;
    int width = 0;
    int height = 0;
};

/// Nothing when the module has no such bitmap, or its data do not begin with width and height.
std::optional<Bitmap> loadBitmap(HINSTANCE module, const ResourceName& name);

}  // namespace win
