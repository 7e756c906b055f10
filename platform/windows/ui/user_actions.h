#pragma once

#include <string>

#include "platform/windows/ui/window.h"

/// Window automation: acts as a user would, so that the program gets the same messages. Every
/// action answers false, and does nothing, on a control that is missing, hidden, disabled or of
/// another kind. Controls are found by id anywhere inside `window`, on its pages too.
namespace win {

/// Anywhere inside `parent`, or among all windows for null; without case. Null when there is none.
HWND windowFindByCaption(HWND parent, const Text& caption, bool matchPart = false);
HWND windowFindByClass(HWND parent, const Text& className, bool matchPart = false);
/// A visible window goes before a hidden one, then an outer before an inner one.
HWND windowFindByID(HWND parent, int id);

/// A push button, check box or radio button.
bool buttonPress(HWND window, int id);
/// Clicks unless the state is there already. A radio button cannot be cleared.
bool radiocheckboxSet(HWND window, int id, bool checked);
bool editSetText(HWND window, int id, const Text& text);

/// These take lists, combo boxes, tab controls, trees, list views and registered classes alike.
bool listSelectIndex(HWND window, int id, int index);
bool listSelectText(HWND window, int id, const Text& text);
inline constexpr auto& comboSelectIndex = listSelectIndex;
inline constexpr auto& comboSelectText = listSelectText;
inline constexpr auto& listviewSelectIndex = listSelectIndex;
/// The first item of that level and text from the selection on, so that a path can be walked down.
bool treeSelectText(HWND window, int id, int level, const Text& text);

/// Drags the lower right corner, as far as the window allows (WM_GETMINMAXINFO, WM_SIZING).
bool windowResize(HWND window, int width, int height);
/// The close box.
bool windowClose(HWND window);
bool activateWindow(HWND window);
std::string windowGetText(HWND window);

/// Keys and mouse are recorded in the transcript. Typed text also reaches the edit with the focus.
bool sendKeys(const Text& text);
bool sendKey(const Text& keyName);
bool mouseMove(int x, int y);
bool mouseLClick(int x, int y);
bool mouseRClick(int x, int y);
bool mouseLDrag(int fromX, int fromY, int toX, int toY);
bool mouseRDrag(int fromX, int fromY, int toX, int toY);
/// On the screen: where the last of those has left the mouse; at first the middle.
POINT mousePosition();

}  // namespace win
