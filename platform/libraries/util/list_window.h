#pragma once

// Two window classes for dialog templates: "QLISTWND", a table that asks its owner for its rows,
// and "GWLBHDR", a row of column headings above a plain list.

#include <initializer_list>

#include "platform/libraries/util/strings.h"
#include "platform/windows/code_pages.h"
#include "platform/windows/handles.h"

void util_registerListWindowClasses();
void util_releaseListWindowClasses();

struct ListWindowRequest {
    enum Code {
        kRowCount = 101,       ///< Answer the number of rows.
        kCellText = 102,       ///< Set `text` for `row` and `column`; answer negative for none.
        kHeaderClicked = 109,  ///< At `column`.
        kRowChanged = 116,     ///< `row` is the current one now.
    };

    Code code;
    HWND list = nullptr;
    int row = -1;
    int column = -1;
    ustr text;
};

using ListWindowCallback = int (*)(ListWindowRequest& request);

/// Starts afresh, without columns and rows.
void listWindow_setUp(HWND list, ListWindowCallback callback);
void listWindow_addColumn(HWND list, int width, const win::Text& heading);
/// Asks for all rows anew. The current row keeps its index while there is such a row.
void listWindow_refresh(HWND list);
/// Negative for none.
int listWindow_currentRow(HWND list);

/// `headings` are parted by "|". A click on one goes to the dialog as WM_NOTIFY.
void listHeader_setColumns(HWND header, const win::Text& headings,
                           std::initializer_list<int> widths);
