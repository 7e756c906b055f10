#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "platform/windows/com.h"

/// The host's menus as automation shows them: application, menu groups, toolbars, items. The
/// application is the active object of its ProgID once a menu file has been loaded.
namespace win {

constexpr const char* kHostApplicationProgId = "AutoCAD.Application";

/// A toolbar button. May be used from any thread.
class ToolbarItem : public IUnknown {
public:
    struct BitmapChange {
        std::uint64_t time;  ///< `tickCount()`
        std::string smallBitmap;
        std::string largeBitmap;
    };

    explicit ToolbarItem(BSTR tag);

    const BSTR& TagString() const { return tag_; }
    HRESULT SetBitmaps(const BSTR& smallBitmap, const BSTR& largeBitmap);

    /// The latest thousand, oldest first.
    std::vector<BitmapChange> bitmapChanges() const;

private:
    ~ToolbarItem() override;

    const BSTR tag_;
    mutable std::mutex mutex_;
    std::vector<BitmapChange> changes_;
};

struct Toolbar {
    std::string name;
    bool visible = true;
    std::vector<ComPtr<ToolbarItem>> items;
};

struct MenuGroup {
    std::string name;
    std::vector<Toolbar> toolbars;
};

class HostApplication : public IUnknown {
public:
    std::vector<MenuGroup> menuGroups;

private:
    ~HostApplication() override;
};

/// Adds the groups of a menu file (docs/dialogs.md), in place of those with the same names.
/// Answers the file, the line and what is wrong when it is refused; then nothing has changed.
std::optional<std::string> loadMenuFile(const Text& path);

}  // namespace win
