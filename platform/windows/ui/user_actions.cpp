#include "platform/windows/ui/user_actions.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "platform/windows/internal/actions.h"
#include "platform/windows/internal/script.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/internal/window_table.h"
#include "platform/windows/ui/user.h"

namespace win {
namespace {

using namespace internal;

struct Mouse {
    std::optional<POINT> position;
};

HWND findByText(HWND parent, std::string (*textOf)(HWND), const Text& wanted, bool matchPart) {
    for (const HWND window : descendantsOf(parent)) {
        const std::string text = toUpper(textOf(window));
        if (matchPart ? text.find(toUpper(wanted)) != std::string::npos : text == toUpper(wanted)) {
            return window;
        }
    }
    return nullptr;
}

HWND listIn(HWND window, int id) {
    return findControl(window, id, &Window::hasItems);
}

bool recordMouse(std::string what, std::initializer_list<POINT> points) {
    for (const POINT point : points) {
        what += ' ' + std::to_string(point.x) + ',' + std::to_string(point.y);
        the<Mouse>().position = point;
    }
    record("mouse " + what);
    return true;
}

}  // namespace

HWND windowFindByCaption(HWND parent, const Text& caption, bool matchPart) {
    return findByText(parent, windowText, caption, matchPart);
}

HWND windowFindByClass(HWND parent, const Text& className, bool matchPart) {
    return findByText(parent, classNameOf, className, matchPart);
}

HWND windowFindByID(HWND parent, int id) {
    return findControl(parent, id, [](const Window&) { return true; });
}

bool buttonPress(HWND window, int id) {
    return click(findControl(window, id, &Window::isClickable));
}

bool radiocheckboxSet(HWND window, int id, bool checked) {
    return clickToState(findControl(window, id, &Window::isCheckable), checked);
}

bool editSetText(HWND window, int id, const Text& text) {
    return typeOver(findControl(window, id, &Window::takesText), text);
}

bool listSelectIndex(HWND window, int id, int index) {
    return choose(listIn(window, id), index);
}

bool listSelectText(HWND window, int id, const Text& text) {
    const HWND list = listIn(window, id);
    return choose(list, indexOfItem(list, text));
}

bool treeSelectText(HWND window, int id, int level, const Text& text) {
    const HWND tree = listIn(window, id);
    const auto items = itemsOf(tree);
    const int start = std::max(selectedItem(tree), 0);
    for (int step = 0; step < std::ssize(items); ++step) {
        const int index = (start + step) % std::ssize(items);
        if (items[index].level == level && items[index].text == text) {
            return choose(tree, index);
        }
    }
    return false;
}

bool windowResize(HWND window, int width, int height) {
    if (!isReachable(window) || !find(window)->has(kResizable)) {
        return false;
    }
    constexpr int kLargest = std::numeric_limits<std::int16_t>::max();
    MINMAXINFO limits{{1, 1}, {kLargest, kLargest}};
    sendMessage(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits));
    const auto [least, most] = limits;
    RECT rect = rectInParent(window);
    rect.right = rect.left + std::max(least.x, std::min(width, most.x));
    rect.bottom = rect.top + std::max(least.y, std::min(height, most.y));
    sendMessage(window, WM_SIZING, 0, reinterpret_cast<LPARAM>(&rect));
    moveWindow(window, rect);
    return true;
}

bool windowClose(HWND window) {
    if (!isReachable(window)) {
        return false;
    }
    sendMessage(window, WM_CLOSE);
    return true;
}

bool activateWindow(HWND window) {
    if (!isReachable(window)) {
        return false;
    }
    setFocus(window);
    return true;
}

std::string windowGetText(HWND window) {
    return windowText(window);
}

bool sendKeys(const Text& text) {
    record("keys " + inQuotes(text));
    if (const Window* focused = find(focusedWindow())) {
        typeOver(focusedWindow(), (focused->isTextSelected ? "" : focused->text) + text);
    }
    return true;
}

bool sendKey(const Text& keyName) {
    record("key " + keyName);
    return true;
}

bool mouseMove(int x, int y) {
    return recordMouse("move", {{x, y}});
}

bool mouseLClick(int x, int y) {
    return recordMouse("left click", {{x, y}});
}

bool mouseRClick(int x, int y) {
    return recordMouse("right click", {{x, y}});
}

bool mouseLDrag(int fromX, int fromY, int toX, int toY) {
    return recordMouse("left drag", {{fromX, fromY}, {toX, toY}});
}

bool mouseRDrag(int fromX, int fromY, int toX, int toY) {
    return recordMouse("right drag", {{fromX, fromY}, {toX, toY}});
}

POINT mousePosition() {
    return the<Mouse>().position.value_or(POINT{screenSize().x / 2, screenSize().y / 2});
}

void internal::resetMouse() {
    the<Mouse>() = {};
}

}  // namespace win
