#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/ui/controls.h"
#include "platform/windows/ui/window.h"

namespace win::internal {

enum class Kind {
    Registered,
    Dialog,
    Button,
    Check,
    Radio,
    Group,
    Text,
    Edit,
    Combo,
    List,
    Tab,
    Tree,
    ListView,
};

/// The words that may follow a line of a template.
enum Style : unsigned {
    kHidden = 1 << 0,
    kDisabled = 1 << 1,
    kReadOnly = 1 << 2,
    kDefault = 1 << 3,
    kFirstOfGroup = 1 << 4,
    kOwnerDrawn = 1 << 5,
    kChild = 1 << 6,
    kVisible = 1 << 7,
    kResizable = 1 << 8,
};

struct Window {
    Kind kind = Kind::Registered;
    std::string className;
    WNDPROC procedure = nullptr;
    HWND parent = nullptr;
    int id = 0;
    std::string text;
    RECT rect;
    unsigned style = 0;  ///< kHidden, kDisabled and kReadOnly follow the state.
    LPARAM slots[2] = {};
    int icon = 0;
    bool isDying = false;
    std::optional<std::intptr_t> dialogResult;

    bool isChecked = false;
    std::string picture;
    int textLimit = 0;
    bool isTextSelected = false;
    std::vector<Item> items;
    std::vector<Column> columns;
    int selection = kNoItem;

    bool has(Style flag) const { return style & flag; }
    void set(Style flag, bool on) { style = on ? style | flag : style & ~flag; }
    bool isCheckable() const { return kind == Kind::Check || kind == Kind::Radio; }
    bool isClickable() const { return kind == Kind::Button || isCheckable(); }
    bool takesText() const { return kind == Kind::Edit; }
    bool hasItems() const { return kind >= Kind::Combo || kind == Kind::Registered; }
};

/// Null for a handle that names no window. Any message may destroy the window: look it up again.
Window* find(HWND handle);

/// A window of a control class or a registered class, not yet entered. Nothing for other names.
std::optional<Window> windowOfClass(std::string_view className);

/// Enters the window without sending a message.
HWND add(Window window);

/// All windows inside `parent` (all there are for null), outer ones first.
std::vector<HWND> descendantsOf(HWND parent);

/// Visible, and enabled with all its parents.
bool isReachable(HWND handle);

/// The control that a user would take for `id`: one that `suits` before one that does not, then a
/// visible before a hidden one, then an outer before an inner one.
HWND findControl(HWND parent, int id, const std::function<bool(const Window&)>& suits);

}  // namespace win::internal
