#include "platform/windows/ui/menus.h"

#include <stdexcept>

#include "platform/windows/clock.h"
#include "platform/windows/files.h"
#include "platform/windows/internal/script.h"

namespace win {
namespace {

constexpr std::size_t kChangesKept = 1000;
constexpr CLSID kHostApplicationClass = {{0x5D, 0x1C, 0x7B, 0x3E, 0x42, 0x9A, 0x6F, 0x4B, 0x8E,
                                          0x27, 0xC1, 0x60, 0xD4, 0x35, 0xAF, 0x19}};

std::vector<MenuGroup> parseMenus(std::string_view text) {
    std::vector<MenuGroup> groups;
    internal::readLines(text, [&](const std::string& first, internal::Words& words) {
        const std::string name = words.text();
        if (first == "group") {
            groups.push_back({name});
        } else if (first == "toolbar" && !groups.empty()) {
            groups.back().toolbars.push_back({name, words.atEnd() || words.text() != "hidden"});
        } else if (first == "item" && !groups.empty() && !groups.back().toolbars.empty()) {
            groups.back().toolbars.back().items.emplace_back(new ToolbarItem(toUtf16(name)));
        } else {
            throw std::invalid_argument(internal::inQuotes(first) + " cannot stand here");
        }
    });
    return groups;
}

ComPtr<HostApplication> runningApplication() {
    ComPtr<IUnknown> application;
    if (GetActiveObject(kHostApplicationClass, application) != S_OK) {
        application = new HostApplication;
        std::uint32_t cookie = 0;  // Never revoked: it runs as long as the process.
        registerComClass(kHostApplicationProgId, kHostApplicationClass, nullptr);
        RegisterActiveObject(application.get(), kHostApplicationClass, cookie);
    }
    return application.query<HostApplication>();
}

}  // namespace

ToolbarItem::ToolbarItem(BSTR tag) : tag_(std::move(tag)) {}

ToolbarItem::~ToolbarItem() = default;

HRESULT ToolbarItem::SetBitmaps(const BSTR& smallBitmap, const BSTR& largeBitmap) {
    if (smallBitmap.empty() || largeBitmap.empty()) {
        return E_INVALIDARG;
    }
    const std::lock_guard lock(mutex_);
    if (changes_.size() == kChangesKept) {
        changes_.erase(changes_.begin());
    }
    changes_.push_back({tickCount(), toUtf8(smallBitmap), toUtf8(largeBitmap)});
    return S_OK;
}

std::vector<ToolbarItem::BitmapChange> ToolbarItem::bitmapChanges() const {
    const std::lock_guard lock(mutex_);
    return changes_;
}

HostApplication::~HostApplication() = default;

std::optional<std::string> loadMenuFile(const Text& path) {
    const auto text = readFile(path);
    if (!text) {
        return path + ": cannot be read";
    }
    try {
        for (MenuGroup& group : parseMenus(*text)) {
            std::vector<MenuGroup>& groups = runningApplication()->menuGroups;
            std::erase_if(groups, [&](const MenuGroup& old) { return old.name == group.name; });
            groups.push_back(std::move(group));
        }
    } catch (const std::invalid_argument& error) {
        return path + ", " + error.what();
    }
    return std::nullopt;
}

}  // namespace win
