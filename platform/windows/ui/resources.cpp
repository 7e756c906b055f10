#include "platform/windows/ui/resources.h"

#include <vector>

#include "platform/windows/internal/script.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/modules.h"

namespace win {
namespace {

std::vector<const Resource*>& allResources() {
    return internal::the<std::vector<const Resource*>>();
}

}  // namespace

Resource::Resource(ResourceType type, ResourceName name, std::string_view data)
    : type_(type), name_(std::move(name)), data_(data) {
    allResources().push_back(this);
}

Resource::~Resource() {
    std::erase(allResources(), this);
}

HINSTANCE Resource::module() const {
    return moduleAt(this);
}

std::optional<std::string_view> findResource(HINSTANCE module, ResourceType type,
                                             const ResourceName& name) {
    for (const Resource* resource : allResources()) {
        if (resource->type_ == type && resource->name_.text == name.text &&
            resource->module() == module) {
            return resource->data_;
        }
    }
    return std::nullopt;
}

std::optional<Bitmap> loadBitmap(HINSTANCE module, const ResourceName& name) {
    auto words = internal::wordsOf(findResource(module, ResourceType::Bitmap, name).value_or(""));
    words.resize(2);
    const auto width = strictNumber<int>(words[0]);
    const auto height = strictNumber<int>(words[1]);
    return width && height ? std::optional(Bitmap{name.text, *width, *height}) : std::nullopt;
}

}  // namespace win
