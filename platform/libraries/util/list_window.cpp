/*
 * Provides a table that holds display text and fetches it from its owner through one callback, and
 * a header that passes clicks on. The classes must be registered before a dialog that uses them is
 * created. listWindow_setUp() stores the callback in the window's user data, then columns are
 * added, and listWindow_refresh() asks for the row count and each cell. Clicks and row changes
 * reach the same callback as requests with another code.
 */
#include "platform/libraries/util/list_window.h"

#include <sstream>

#include "platform/windows/ui/controls.h"

namespace {

constexpr std::string_view kListClass = "QLISTWND";
constexpr std::string_view kHeaderClass = "GWLBHDR";

int ask(ListWindowRequest& request) {
    // The user data belongs to this callback; other code that writes there would break the cast.
    // Without a callback the answer is 0, so a refresh gives an empty table.
    const auto callback = reinterpret_cast<ListWindowCallback>(
        win::windowData(request.list, win::WindowSlot::UserData));
    return callback ? callback(request) : 0;
}

std::string rowText(HWND list, int row) {
    std::string cells;
    for (int column = 0; column < std::ssize(win::columnsOf(list)); ++column) {
        ListWindowRequest request{ListWindowRequest::kCellText, list, row, column};
        cells += column > 0 ? "\t" : "";
        // A refused cell still takes its place between the tabs, so later cells stay under their
        // own headings.
        cells += ask(request) < 0 ? astr() : request.text.to8bit();
    }
    return cells;
}

LRESULT listProcedure(HWND list, unsigned message, WPARAM, LPARAM lParam) {
    if (message == WM_NOTIFY) {
        const NMHDR& notice = *reinterpret_cast<const NMHDR*>(lParam);
        // A heading click carries the column and row -1. Any other notice is passed on as a change
        // of row, with its index as the row.
        ListWindowRequest request =
            notice.code == LVN_COLUMNCLICK
                ? ListWindowRequest{ListWindowRequest::kHeaderClicked, list, -1, notice.index}
                : ListWindowRequest{ListWindowRequest::kRowChanged, list, notice.index};
        ask(request);
    }
    return 0;
}

LRESULT headerProcedure(HWND header, unsigned message, WPARAM wParam, LPARAM lParam) {
    // The header's parent gets the notice unchanged, since the header keeps no callback of its
    // own.
    return message == WM_NOTIFY ? win::sendMessage(win::parentOf(header), message, wParam, lParam)
                                : 0;
}

}  // namespace

void util_registerListWindowClasses() {
    win::registerWindowClass(kListClass, listProcedure);
    win::registerWindowClass(kHeaderClass, headerProcedure);
}

void util_releaseListWindowClasses() {
    win::unregisterWindowClass(kListClass);
    win::unregisterWindowClass(kHeaderClass);
}

void listWindow_setUp(HWND list, ListWindowCallback callback) {
    win::setWindowData(list, win::WindowSlot::UserData, reinterpret_cast<LPARAM>(callback));
    win::setColumns(list, {});
    win::clearItems(list);
}

void listWindow_addColumn(HWND list, int width, const win::Text& heading) {
    // The columns are set as a whole, so the present ones are copied and the new one goes behind
    // them.
    std::vector<win::Column> columns(win::columnsOf(list).begin(), win::columnsOf(list).end());
    columns.push_back({heading, width});
    win::setColumns(list, std::move(columns));
}

void listWindow_refresh(HWND list) {
    // Must be read before the items are cleared, as the selection is put back from it at the end.
    const int current = listWindow_currentRow(list);
    ListWindowRequest request{ListWindowRequest::kRowCount, list};
    const int rows = ask(request);
    win::clearItems(list);
    for (int row = 0; row < rows; ++row) {
        win::addItem(list, {rowText(list, row)});
    }
    win::selectItem(list, current);
}

int listWindow_currentRow(HWND list) {
    return win::selectedItem(list);
}

void listHeader_setColumns(HWND header, const win::Text& headings,
                           std::initializer_list<int> widths) {
    std::istringstream parts(headings);
    std::vector<win::Column> columns;
    // The widths decide how many columns there are: "Name|Size" with three widths gives a third
    // column without heading, and surplus headings are dropped.
    for (const int width : widths) {
        std::string heading;
        std::getline(parts, heading, '|');
        columns.push_back({heading, width});
    }
    win::setColumns(header, std::move(columns));
}
