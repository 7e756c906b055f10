#include "platform/windows/ui/window.h"

#include <algorithm>
#include <deque>
#include <exception>
#include <map>
#include <utility>

#include "platform/windows/clock.h"
#include "platform/windows/internal/script.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/internal/window_table.h"
#include "platform/windows/modules.h"
#include "platform/windows/ui/user.h"

using namespace win::internal;

namespace win {
namespace {

constexpr POINT kScreenSize = {1280, 1024};

constexpr std::pair<std::string_view, Kind> kControlClasses[] = {
    {"button", Kind::Button},     {"check", Kind::Check}, {"radio", Kind::Radio},
    {"group", Kind::Group},       {"text", Kind::Text},   {"edit", Kind::Edit},
    {"combo", Kind::Combo},       {"list", Kind::List},   {"tab", Kind::Tab},
    {"listview", Kind::ListView}, {"tree", Kind::Tree},
};

struct PostedMessage {
    HWND window;
    unsigned message;
    WPARAM wParam;
    LPARAM lParam;
};

struct Timer {
    unsigned interval;
    std::uint64_t due;
};

struct Desktop {
    std::map<HWND, Window> windows;          // Handles count up, so this is the order of creation.
    std::map<std::string, WNDPROC> classes;  // By name in capitals.
    std::map<std::pair<HWND, unsigned>, Timer> timers;
    std::deque<PostedMessage> posted;
    std::uintptr_t lastHandle = 0;
    HWND main = nullptr;
    HWND focus = nullptr;
    unsigned cursor = IDC_ARROW;
};

Desktop& desktop() {
    return the<Desktop>();
}

template <class Predicate>
std::vector<HWND> windowsThat(Predicate matches) {
    std::vector<HWND> handles;
    for (const auto& [handle, window] : desktop().windows) {
        if (matches(window)) {
            handles.push_back(handle);
        }
    }
    return handles;
}

/// Whether the window or one that it lies in has the flag.
bool inherits(HWND handle, Style flag) {
    const Window* window = find(handle);
    return window && (window->has(flag) || (window->has(kChild) && inherits(window->parent, flag)));
}

std::string describeException() {
    try {
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (const char* text) {
        return text;
    } catch (int code) {
        return "code " + std::to_string(code);
    } catch (...) {
        return "an unknown exception";
    }
}

void handleByDefault(HWND dialog, unsigned message) {
    if (message == WM_CLOSE) {
        sendMessage(dialog, WM_COMMAND, makeParam(IDCANCEL, BN_CLICKED));
    }
}

void drawForOwner(HWND control) {
    const Window* window = find(control);
    if (!window || !window->has(kOwnerDrawn) || window->has(kHidden)) {
        return;
    }
    const int count = window->hasItems() ? std::ssize(window->items) : 1;
    for (int item = 0; item < count; ++item) {
        DRAWITEMSTRUCT request{controlId(control), item, control, clientRect(control)};
        sendMessage(parentOf(control), WM_DRAWITEM, request.CtlID,
                    reinterpret_cast<LPARAM>(&request));
    }
}

bool liesIn(WNDPROC procedure, HMODULE module) {
    return procedure && moduleAt(reinterpret_cast<const void*>(procedure)) == module;
}

}  // namespace

Window* internal::find(HWND handle) {
    const auto found = desktop().windows.find(handle);
    return found == desktop().windows.end() ? nullptr : &found->second;
}

std::optional<Window> internal::windowOfClass(std::string_view className) {
    for (const auto& [name, kind] : kControlClasses) {
        if (equalsIgnoringCase(name, className)) {
            return Window{.kind = kind, .className = std::string(name)};
        }
    }
    const auto found = desktop().classes.find(toUpper(className));
    if (found == desktop().classes.end()) {
        return std::nullopt;
    }
    return Window{.className = std::string(className), .procedure = found->second};
}

HWND internal::add(Window window) {
    const auto handle = reinterpret_cast<HWND>(++desktop().lastHandle);
    desktop().windows.emplace(handle, std::move(window));
    return handle;
}

std::vector<HWND> internal::descendantsOf(HWND parent) {
    std::vector<HWND> all = childrenOf(parent);
    for (std::size_t i = 0; i < all.size(); ++i) {
        std::ranges::copy(childrenOf(all[i]), std::back_inserter(all));
    }
    return all;
}

bool internal::isReachable(HWND handle) {
    return isWindowVisible(handle) && !inherits(handle, kDisabled);
}

HWND internal::findControl(HWND parent, int id, const std::function<bool(const Window&)>& suits) {
    std::vector<HWND> candidates = descendantsOf(parent);
    std::erase_if(candidates, [&](HWND handle) { return controlId(handle) != id; });
    const auto best = std::ranges::max_element(candidates, {}, [&](HWND handle) {
        return std::pair(suits(*find(handle)), isWindowVisible(handle));
    });
    return best == candidates.end() ? nullptr : *best;
}

void internal::resetWindows() {
    for (const HWND handle : windowsThat([](const Window&) { return true; })) {
        DestroyWindow(handle);
    }
    enableWindow(desktop().main, true);
    desktop().timers.clear();
    desktop().posted.clear();
    desktop().focus = nullptr;
    desktop().cursor = IDC_ARROW;
}

bool registerWindowClass(const Text& name, WNDPROC procedure) {
    return procedure && !windowOfClass(name) &&
           desktop().classes.emplace(toUpper(name), procedure).second;
}

bool unregisterWindowClass(const Text& name) {
    return desktop().classes.erase(toUpper(name)) > 0;
}

HWND createWindow(const WindowOptions& options) {
    std::optional<Window> window = windowOfClass(options.className);
    if (!window || (options.isChild && !isWindow(options.parent))) {
        return nullptr;
    }
    window->parent = options.parent;
    window->id = options.id;
    window->text = options.text;
    window->rect = options.rect;
    window->set(kChild, options.isChild);
    window->set(kHidden, !options.isVisible);
    const HWND handle = add(std::move(*window));
    sendMessage(handle, WM_CREATE, 0, options.parameter);
    return isWindow(handle) ? handle : nullptr;
}

HWND mainWindow() {
    if (!desktop().main) {
        desktop().main = add({.className = "main", .rect = {0, 0, kScreenSize.x, kScreenSize.y}});
    }
    return desktop().main;
}

POINT screenSize() {
    return kScreenSize;
}

bool isWindow(HWND window) {
    return find(window) != nullptr;
}

HWND parentOf(HWND window) {
    return isWindow(window) ? find(window)->parent : nullptr;
}

std::vector<HWND> childrenOf(HWND parent) {
    return windowsThat([&](const Window& window) {
        return (window.has(kChild) ? window.parent : nullptr) == parent;
    });
}

int controlId(HWND window) {
    return isWindow(window) ? find(window)->id : 0;
}

std::string classNameOf(HWND window) {
    return isWindow(window) ? find(window)->className : std::string();
}

std::string windowText(HWND window) {
    return isWindow(window) ? find(window)->text : std::string();
}

void setWindowText(HWND handle, const Text& text) {
    Window* window = find(handle);
    if (!window) {
        return;
    }
    window->text = text;
    window->isTextSelected = false;
    if (window->kind == Kind::Edit) {
        sendMessage(window->parent, WM_COMMAND, makeParam(window->id, EN_CHANGE),
                    reinterpret_cast<LPARAM>(handle));
    }
}

void showWindow(HWND handle, bool show) {
    if (Window* window = find(handle)) {
        window->set(kHidden, !show);
    }
}

void enableWindow(HWND handle, bool enable) {
    if (Window* window = find(handle)) {
        window->set(kDisabled, !enable);
    }
}

bool isWindowVisible(HWND window) {
    return isWindow(window) && !inherits(window, kHidden);
}

bool isWindowEnabled(HWND window) {
    return isWindow(window) && !find(window)->has(kDisabled);
}

HWND setFocus(HWND window) {
    const HWND before = focusedWindow();
    if (isWindowEnabled(window)) {
        desktop().focus = window;
    }
    return before;
}

HWND focusedWindow() {
    return isWindow(desktop().focus) ? desktop().focus : nullptr;
}

RECT windowRect(HWND handle) {
    const Window* window = find(handle);
    if (!window) {
        return {};
    }
    return window->has(kChild) ? window->rect.movedBy(clientToScreen(window->parent, {}))
                               : window->rect;
}

RECT clientRect(HWND window) {
    const RECT rect = rectInParent(window);
    return {0, 0, rect.width(), rect.height()};
}

RECT rectInParent(HWND window) {
    return isWindow(window) ? find(window)->rect : RECT();
}

POINT clientToScreen(HWND window, POINT point) {
    const RECT rect = windowRect(window);
    return {point.x + rect.left, point.y + rect.top};
}

POINT screenToClient(HWND window, POINT point) {
    const RECT rect = windowRect(window);
    return {point.x - rect.left, point.y - rect.top};
}

void moveWindow(HWND window, const RECT& rect) {
    if (!isWindow(window)) {
        return;
    }
    const RECT before = std::exchange(find(window)->rect, rect);
    if (rect.left != before.left || rect.top != before.top) {
        sendMessage(window, WM_MOVE, 0, makeParam(rect.left, rect.top));
    }
    if (rect.width() != before.width() || rect.height() != before.height()) {
        sendMessage(window, WM_SIZE, SIZE_RESTORED, makeParam(rect.width(), rect.height()));
    }
}

LPARAM windowData(HWND window, WindowSlot slot) {
    return isWindow(window) ? find(window)->slots[static_cast<int>(slot)] : 0;
}

void setWindowData(HWND handle, WindowSlot slot, LPARAM value) {
    if (Window* window = find(handle)) {
        window->slots[static_cast<int>(slot)] = value;
    }
}

void setWindowIcon(HWND handle, int icon) {
    if (Window* window = find(handle)) {
        window->icon = icon;
    }
}

LRESULT sendMessage(HWND handle, unsigned message, WPARAM wParam, LPARAM lParam) {
    const Window* window = find(handle);
    if (!window) {
        return 0;
    }
    const bool isDialog = window->kind == Kind::Dialog;
    LRESULT answer = 0;
    try {
        answer = window->procedure ? window->procedure(handle, message, wParam, lParam) : 0;
    } catch (...) {
        reportFailure("window " + inQuotes(windowText(handle)) + " failed at message " +
                      std::to_string(message) + ": " + describeException());
    }
    if (isDialog && answer == 0) {
        handleByDefault(handle, message);
    }
    return answer;
}

bool postMessage(HWND window, unsigned message, WPARAM wParam, LPARAM lParam) {
    if (isWindow(window)) {
        desktop().posted.push_back({window, message, wParam, lParam});
    }
    return isWindow(window);
}

void pumpMessages() {
    // Even an empty copy takes memory, and a host that has run out of it must still get round.
    if (desktop().posted.empty() && desktop().timers.empty()) {
        return;
    }
    // What the handlers post or start waits for the next round, so that this one ends.
    for (const PostedMessage& posted : std::exchange(desktop().posted, {})) {
        sendMessage(posted.window, posted.message, posted.wParam, posted.lParam);
    }
    const std::uint64_t now = tickCount();
    for (const auto& [key, timer] : std::map(desktop().timers)) {
        if (timer.due <= now && desktop().timers.contains(key)) {
            desktop().timers[key].due = now + timer.interval;
            sendMessage(key.first, WM_TIMER, key.second);
        }
    }
}

void updateWindow(HWND window) {
    if (!isWindowVisible(window)) {
        return;
    }
    sendMessage(window, WM_PAINT);
    drawForOwner(window);
    for (const HWND child : childrenOf(window)) {
        updateWindow(child);
    }
}

bool setTimer(HWND window, unsigned id, unsigned milliseconds) {
    if (isWindow(window)) {
        desktop().timers[{window, id}] = {milliseconds, tickCount() + milliseconds};
    }
    return isWindow(window);
}

unsigned setCursor(unsigned cursor) {
    return std::exchange(desktop().cursor, cursor);
}

unsigned currentCursor() {
    return desktop().cursor;
}

void dropWindowsOf(HMODULE module) {
    for (const HWND handle :
         windowsThat([&](const Window& window) { return liesIn(window.procedure, module); })) {
        DestroyWindow(handle);
    }
    std::erase_if(desktop().classes,
                  [&](const auto& entry) { return liesIn(entry.second, module); });
}

}  // namespace win

bool DestroyWindow(HWND handle) {
    Window* window = find(handle);
    if (!window || window->isDying || handle == win::desktop().main) {
        return false;
    }
    window->isDying = true;
    win::sendMessage(handle, WM_DESTROY);
    for (const HWND inner :
         win::windowsThat([&](const Window& other) { return other.parent == handle; })) {
        DestroyWindow(inner);
    }
    std::erase_if(win::desktop().timers,
                  [&](const auto& timer) { return timer.first.first == handle; });
    win::desktop().windows.erase(handle);
    return true;
}
