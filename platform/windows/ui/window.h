#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

// Windows without a screen: they have class, text, place and state, and they get the messages that
// a user would cause. Main thread only. Every call takes a null or dead handle and then does
// nothing, or answers zero, false or empty.

struct POINT {
    int x = 0;
    int y = 0;

    bool operator==(const POINT&) const = default;
};

struct RECT {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
    RECT movedBy(POINT by) const { return {left + by.x, top + by.y, right + by.x, bottom + by.y}; }
    bool operator==(const RECT&) const = default;
};

// Messages, with their (wParam, lParam). "a | b" is `makeParam(a, b)`.
constexpr unsigned WM_CREATE = 0x0001;         ///< (0, creation parameter)
constexpr unsigned WM_DESTROY = 0x0002;        ///< The children still exist.
constexpr unsigned WM_MOVE = 0x0003;           ///< (0, x | y)
constexpr unsigned WM_SIZE = 0x0005;           ///< (SIZE_..., client width | height)
constexpr unsigned WM_PAINT = 0x000F;          ///< See painter.h.
constexpr unsigned WM_CLOSE = 0x0010;          ///< The close box.
constexpr unsigned WM_GETMINMAXINFO = 0x0024;  ///< (0, MINMAXINFO*)
constexpr unsigned WM_DRAWITEM = 0x002B;       ///< (control id, DRAWITEMSTRUCT*)
constexpr unsigned WM_MEASUREITEM = 0x002C;    ///< (control id, MEASUREITEMSTRUCT*)
constexpr unsigned WM_NOTIFY = 0x004E;         ///< (control id, NMHDR*)
constexpr unsigned WM_CONTEXTMENU = 0x007B;    ///< (window, screen x | y)
constexpr unsigned WM_INITDIALOG = 0x0110;     ///< (first control to focus, creation parameter)
constexpr unsigned WM_COMMAND = 0x0111;        ///< (control id | notification, control)
constexpr unsigned WM_TIMER = 0x0113;          ///< (timer id, 0)
constexpr unsigned WM_LBUTTONDOWN = 0x0201;    ///< (0, client x | y)
constexpr unsigned WM_LBUTTONDBLCLK = 0x0203;  ///< (0, client x | y)
constexpr unsigned WM_SIZING = 0x0214;         ///< (0, RECT* that the window is about to get)
constexpr unsigned WM_USER = 0x0400;           ///< The first that a window class may define.

constexpr unsigned SIZE_RESTORED = 0;
constexpr unsigned SIZE_MINIMIZED = 1;

struct MINMAXINFO {
    POINT ptMinTrackSize;
    POINT ptMaxTrackSize;
};

constexpr unsigned IDC_ARROW = 32512;
constexpr unsigned IDC_WAIT = 32514;

using WNDPROC = LRESULT (*)(HWND window, unsigned message, WPARAM wParam, LPARAM lParam);

/// Sends WM_DESTROY, then destroys the children and the windows that it owns.
bool DestroyWindow(HWND window);

namespace win {

constexpr std::uint32_t makeParam(int low, int high) {
    return static_cast<std::uint16_t>(low) | static_cast<std::uint32_t>(high) << 16;
}
constexpr int lowWord(std::uintptr_t parameter) {
    return parameter & 0xFFFF;
}
constexpr int highWord(std::uintptr_t parameter) {
    return parameter >> 16 & 0xFFFF;
}

/// Class names compare without case. False when the name is taken. Templates can name the class.
bool registerWindowClass(const Text& name, WNDPROC procedure);
bool unregisterWindowClass(const Text& name);

struct WindowOptions {
    Text className;
    Text text;
    RECT rect;              ///< Of a child in its parent's client coordinates, else on the screen.
    HWND parent = nullptr;  ///< The owner, when the window is no child.
    bool isChild = false;
    bool isVisible = true;
    int id = 0;
    LPARAM parameter = 0;
};

/// Null for a class that is neither registered nor one of the controls.
HWND createWindow(const WindowOptions& options);

/// The program's own window, which fills the screen and cannot be destroyed.
HWND mainWindow();
POINT screenSize();

bool isWindow(HWND window);
/// The parent of a child, the owner of any other.
HWND parentOf(HWND window);
/// In order of creation; for null, the windows that are no children.
std::vector<HWND> childrenOf(HWND parent);
int controlId(HWND window);
std::string classNameOf(HWND window);

std::string windowText(HWND window);
/// An edit tells its parent (EN_CHANGE), whoever changes it.
void setWindowText(HWND window, const Text& text);

void showWindow(HWND window, bool show);
void enableWindow(HWND window, bool enable);
/// Visible means with all its parents; enabled is the window's own flag.
bool isWindowVisible(HWND window);
bool isWindowEnabled(HWND window);

/// Answers the window that had the focus.
HWND setFocus(HWND window);
HWND focusedWindow();

/// On the screen. Windows have no frames: the client area is all of it.
RECT windowRect(HWND window);
RECT clientRect(HWND window);
/// In the coordinates that `moveWindow` takes.
RECT rectInParent(HWND window);
POINT clientToScreen(HWND window, POINT point);
POINT screenToClient(HWND window, POINT point);
/// A child in its parent's client coordinates. Sends WM_MOVE and WM_SIZE for what changed.
void moveWindow(HWND window, const RECT& rect);

/// Two values that a window keeps for its procedure; zero at first.
enum class WindowSlot { UserData, DialogUser };
LPARAM windowData(HWND window, WindowSlot slot);
void setWindowData(HWND window, WindowSlot slot, LPARAM value);

/// The number of an icon among the resources of the window's module; 0 for none.
void setWindowIcon(HWND window, int icon);

/// What the procedure throws stops here: it is reported as a failure, and the answer is 0.
LRESULT sendMessage(HWND window, unsigned message, WPARAM wParam = 0, LPARAM lParam = 0);
bool postMessage(HWND window, unsigned message, WPARAM wParam = 0, LPARAM lParam = 0);
/// Delivers what was posted, then the timers that are due. The host calls it between commands.
void pumpMessages();
/// Paints now: WM_PAINT, and WM_DRAWITEM for the owner-drawn controls in it.
void updateWindow(HWND window);

/// WM_TIMER at this interval until the timer is killed or the window goes.
bool setTimer(HWND window, unsigned id, unsigned milliseconds);

/// Cursors are their resource numbers. Answers the one before.
unsigned setCursor(unsigned cursor);
unsigned currentCursor();

/// Destroys the windows and classes whose procedures lie in a module that is about to go.
void dropWindowsOf(HMODULE module);

}  // namespace win
