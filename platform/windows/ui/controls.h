#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/windows/ui/window.h"

// What a program does with the controls of its dialogs. None of these calls notifies anybody;
// only what a user does (user_actions.h) and a change of an edit's text do.

// Notifications in the high word of WM_COMMAND's wParam.
constexpr int BN_CLICKED = 0;
constexpr int CBN_SELCHANGE = 1;
constexpr int LBN_SELCHANGE = 1;
constexpr int EN_CHANGE = 0x0300;

// Codes of WM_NOTIFY.
constexpr int LVN_ITEMCHANGED = -101;
constexpr int LVN_COLUMNCLICK = -108;
constexpr int TVN_SELCHANGED = -451;
constexpr int TCN_SELCHANGE = -551;

/// A control of a registered class gets the two LVN_ codes itself, in place of its parent.
struct NMHDR {
    HWND hwndFrom;
    int idFrom;
    int code;
    int index;  ///< The item or column that it is about.
};

struct MEASUREITEMSTRUCT {
    int CtlID;
    int itemID;
    int itemWidth;
    int itemHeight;
};

struct DRAWITEMSTRUCT {
    int CtlID;
    int itemID;
    HWND hwndItem;
    RECT rcItem;
};

namespace win {

/// Check boxes and radio buttons. Checking a radio button clears the others of its group.
void setChecked(HWND button, bool checked);
bool isChecked(HWND button);
/// Lays picture number `picture` of a bitmap resource, a strip of pictures, on a button.
void setButtonPicture(HWND button, int bitmap, int picture);

/// Edits. The limit holds for what a user types, in characters; 0 is none.
void setReadOnly(HWND edit, bool readOnly);
void limitText(HWND edit, int characters);
/// What the user types next replaces the text.
void selectAllText(HWND edit);

/// An entry of a list, combo box, tab control, tree or list view.
struct Item {
    Text text;  ///< In a control with columns: the cells, parted by tabs.
    LPARAM data = 0;
    int level = 0;  ///< Depth in a tree; the parent is the nearest item before with a lesser one.
};

constexpr int kNoItem = -1;

/// Answers the index. The first tab of a tab control becomes its selection.
int addItem(HWND control, Item item);
void clearItems(HWND control);
/// Valid until the control's items change.
std::span<const Item> itemsOf(HWND control);
int selectedItem(HWND control);
/// An index outside the items selects none. A combo box shows the item's text.
void selectItem(HWND control, int index);

struct Column {
    Text heading;
    int width = 0;
};

void setColumns(HWND control, std::vector<Column> columns);
std::span<const Column> columnsOf(HWND control);

}  // namespace win
