#include "platform/windows/ui/controls.h"

#include <algorithm>

#include "platform/windows/internal/window_table.h"

namespace win {
namespace {

using namespace internal;

/// The unbroken row of radio buttons in which this one stands.
std::vector<HWND> groupOf(HWND radio) {
    std::vector<HWND> group;
    for (const HWND sibling : childrenOf(parentOf(radio))) {
        const Window& window = *find(sibling);
        if (window.kind != Kind::Radio || window.has(kFirstOfGroup)) {
            if (std::ranges::count(group, radio) > 0) {
                break;
            }
            group.clear();
        }
        if (window.kind == Kind::Radio) {
            group.push_back(sibling);
        }
    }
    return group;
}

}  // namespace

void setChecked(HWND button, bool checked) {
    Window* window = find(button);
    if (!window || !window->isCheckable()) {
        return;
    }
    if (checked && window->kind == Kind::Radio) {
        for (const HWND other : groupOf(button)) {
            find(other)->isChecked = false;
        }
    }
    window->isChecked = checked;
}

bool isChecked(HWND button) {
    return isWindow(button) && find(button)->isChecked;
}

void setButtonPicture(HWND button, int bitmap, int picture) {
    if (Window* window = find(button)) {
        window->picture = std::to_string(bitmap) + '#' + std::to_string(picture);
    }
}

void setReadOnly(HWND edit, bool readOnly) {
    if (Window* window = find(edit)) {
        window->set(kReadOnly, readOnly);
    }
}

void limitText(HWND edit, int characters) {
    if (Window* window = find(edit)) {
        window->textLimit = characters;
    }
}

void selectAllText(HWND edit) {
    if (Window* window = find(edit)) {
        window->isTextSelected = true;
    }
}

int addItem(HWND control, Item item) {
    Window* window = find(control);
    if (!window || !window->hasItems()) {
        return kNoItem;
    }
    window->items.push_back(std::move(item));
    if (window->kind == Kind::Tab && window->items.size() == 1) {
        window->selection = 0;
    }
    return std::ssize(window->items) - 1;
}

void clearItems(HWND control) {
    if (Window* window = find(control)) {
        window->items.clear();
        selectItem(control, kNoItem);
    }
}

std::span<const Item> itemsOf(HWND control) {
    return isWindow(control) ? find(control)->items : std::span<const Item>();
}

int selectedItem(HWND control) {
    return isWindow(control) ? find(control)->selection : kNoItem;
}

void selectItem(HWND control, int index) {
    Window* window = find(control);
    if (!window) {
        return;
    }
    const bool isItem = index >= 0 && index < std::ssize(window->items);
    window->selection = isItem ? index : kNoItem;
    if (window->kind == Kind::Combo) {
        window->text = isItem ? window->items[index].text : Text();
    }
}

void setColumns(HWND control, std::vector<Column> columns) {
    if (Window* window = find(control)) {
        window->columns = std::move(columns);
    }
}

std::span<const Column> columnsOf(HWND control) {
    return isWindow(control) ? find(control)->columns : std::span<const Column>();
}

}  // namespace win
