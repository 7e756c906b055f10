/*
 * Shows a modal table whose rows are gathered beforehand in one file-wide report. The definition
 * must come first, because adding a row splits its text by the definition's separator and column
 * count. While the dialog runs, the list window asks back for the row count and the cell texts, so
 * sorting the rows and refreshing the list is enough to reorder it. Closing the dialog empties the
 * report.
 */
#include "drawing/user/report_dialog.h"

#include <algorithm>
#include <cmath>

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/database_queries.h"
#include "drawing/styles/layers.h"
#include "drawing/user/command_environment.h"
#include "drawing/user/module_instance.h"
#include "drawing/user/warning_cross.h"
#include "platform/host/editor/command_call.h"
#include "platform/libraries/util/dialog_position.h"
#include "platform/libraries/util/list_window.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/settings.h"
#include "platform/records/packed_fields.h"
#include "platform/windows/ui/dialog.h"

namespace {

constexpr int kTemplateId = 1206;
enum Control { kList = 120, kZoomButton = 202 };
enum Text { kCloseText = 26228, kZoomText = 26246, kCaptionText = 26247 };

const win::Resource kTemplate(win::ResourceType::Dialog, kTemplateId, R"(
    dialog "#Korvex - Flownode Viewer" 420 200 resizable
    font "MS Shell Dlg" 8
    QLISTWND 120 ""               7   7 406 165
    button   202 "#Zoom center" 296 179  60  14
    button     2 "#Close"       363 179  50  14
)");

constexpr const char* kPositionSetting = "Window/QMReportDlg";
constexpr DialogPositionService::Limits kSizeLimits = {60, 500, 60, 500};
constexpr DialogPositionService::Control kFollowingControls[] = {
    {kList, DialogPositionService::kResizes},
    {kZoomButton, DialogPositionService::kMoves},
    {IDCANCEL, DialogPositionService::kMoves},
};

constexpr char16_t kDefaultSeparator = u'|';
constexpr std::size_t kLongestRow = 1999;
constexpr std::size_t kLongestCell = 400;

struct Row {
    std::vector<ustr> cells;  ///< One for each column.
    AcGePoint3d point;
    bool zoomable;
};

struct Report {
    ReportDefinition definition;
    std::vector<Row> rows;
    bool zoomEnabled = false;
    /// While the list is filled or a command is handled; what arrives meanwhile is ignored.
    bool busy = false;
    DialogPositionService position{kSizeLimits, kFollowingControls};

    int columnCount() const { return static_cast<int>(definition.columns.size()); }
    bool hasColumn(int column) const { return column >= 0 && column < columnCount(); }
    bool hasRow(int row) const { return row >= 0 && row < std::ssize(rows); }
    bool canZoomTo(int row) const { return zoomEnabled && hasRow(row) && rows[row].zoomable; }
};

// Shared by the dialog procedure and the list's callback, neither of which is handed a pointer to
// its data.
Report report;

// Gives exactly one cell for each column, whatever the text holds. With three columns, "a|b" gives
// "a", "b" and an empty cell; with one column, it gives "a" and the rest is dropped.
std::vector<ustr> splitIntoCells(std::u16string_view text) {
    const char16_t separator =
        report.definition.separator ? report.definition.separator : kDefaultSeparator;
    std::vector<ustr> cells(report.columnCount());
    for (ustr& cell : cells) {
        const std::u16string_view field = text.substr(0, text.find(separator));
        cell = cutAtCharacter(field, kLongestCell);
        // Without a further separator the field is the whole rest, and its size plus 1 would pass
        // the end; the minimum then leaves an empty text for the remaining columns.
        text.remove_prefix(std::min(field.size() + 1, text.size()));
    }
    return cells;
}

/// As texts. The columns that follow, and then those before, decide between equal cells.
void sortRows(int firstColumn) {
    // The sort is stable, so rows with equal texts in all columns keep their order.
    std::ranges::stable_sort(report.rows, [&](const Row& a, const Row& b) {
        for (int step = 0; step < report.columnCount(); ++step) {
            // Wraps round: with three columns and firstColumn 1, the order is 1, 2, 0.
            const int column = (firstColumn + step) % report.columnCount();
            if (const int order = a.cells[column].compare(b.cells[column])) {
                return order < 0;
            }
        }
        return false;
    });
}

void enableZoomButton(HWND list, int row) {
    win::enableWindow(win::dialogItem(win::parentOf(list), kZoomButton), report.canZoomTo(row));
}

void showRows(HWND list) {
    listWindow_refresh(list);
    // After a sort the current row number may stand for another row, which may differ in whether
    // it can be zoomed to.
    enableZoomButton(list, listWindow_currentRow(list));
}

int answerList(ListWindowRequest& request) {
    switch (request.code) {
        case ListWindowRequest::kRowCount:
            return static_cast<int>(report.rows.size());
        case ListWindowRequest::kCellText:
            if (!report.hasRow(request.row) || !report.hasColumn(request.column)) {
                return -1;
            }
            request.text = report.rows[request.row].cells[request.column];
            break;
        case ListWindowRequest::kHeaderClicked:
            // A click during filling or a running command must not reorder the rows, as runCommand
            // finds the point by row number.
            if (!report.busy && report.hasColumn(request.column)) {
                sortRows(request.column);
                showRows(request.list);
            }
            break;
        case ListWindowRequest::kRowChanged:
            enableZoomButton(request.list, request.row);
            break;
    }
    return 0;
}

void fillList(HWND list) {
    listWindow_setUp(list, answerList);
    for (const ReportColumn& column : report.definition.columns) {
        listWindow_addColumn(list, static_cast<int>(std::lround(column.width)), column.heading);
    }
    showRows(list);
}

void open(HWND dialog) {
    vyp_setWindowText(dialog, kCaptionText);
    vyp_setWindowText(win::dialogItem(dialog, kZoomButton), kZoomText);
    vyp_setWindowText(win::dialogItem(dialog, IDCANCEL), kCloseText);
    win::setWindowIcon(dialog, kApplicationIcon);
    report.position.take(dialog);
    vyp_restoreWindowPosition(dialog, kPositionSetting);
    fillList(win::dialogItem(dialog, kList));
}

// Takes a copy of the point, since the conversion below changes it and the row must keep its world
// point for the next zoom.
void zoomTo(AcGePoint3d point) {
    cmdEchoOff();
    if (unlockLayer(kGarbageLayerName) == Acad::eOk) {
        clearGarbageEntities();
        drawWarningCross(point);
        // The cross needs the world point, while commands read points in user coordinates, so the
        // conversion stands between the two.
        wcsToUcs(point);
        acedCommand("_ZOOM", "_C", point, "");  // Enter keeps the height of the view.
    }
    cmdEchoOn();
}

void runCommand(HWND dialog, int command) {
    // Windows can send IDOK for Enter even though the template has no such button, so both
    // commands close the dialog.
    if (command == IDOK || command == IDCANCEL) {
        vyp_saveWindowPosition(dialog, kPositionSetting);
        EndDialog(dialog, IDCANCEL);
    } else if (command == kZoomButton) {
        const int row = listWindow_currentRow(win::dialogItem(dialog, kList));
        if (report.canZoomTo(row)) {
            zoomTo(report.rows[row].point);
        }
    }
}

// Clears the flag on every way out, an exception included, so that the dialog cannot stay deaf.
class BusyScope {
public:
    BusyScope() { report.busy = true; }
    ~BusyScope() { report.busy = false; }
};

LRESULT reportProcedure(HWND dialog, unsigned message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_INITDIALOG && message != WM_COMMAND) {
        return report.position.handle(message, wParam, lParam);
    }
    // Zooming runs a host command, during which further clicks can arrive; they are swallowed here
    // and answered as handled.
    if (!report.busy) {
        const BusyScope busy;
        if (message == WM_INITDIALOG) {
            open(dialog);
        } else {
            runCommand(dialog, win::lowWord(wParam));
        }
    }
    return true;
}

}  // namespace

void reportInit(const ReportDefinition& definition) {
    // Drops rows that were added earlier but never shown.
    report = {};
    report.definition = definition;
}

void reportAddRow(std::u16string_view text, double x, double y, double z, bool zoomable) {
    report.rows.push_back(
        {splitIntoCells(text.size() <= kLongestRow ? text : u""), {x, y, z}, zoomable});
}

void reportShow(HWND parent, bool zoomEnabled) {
    report.zoomEnabled = zoomEnabled;
    DialogBoxParamW(getModuleInstance(), kTemplateId, parent, reportProcedure);
    report = {};
}
