#pragma once

// A modal table of texts. The user can sort it, and zoom the drawing to the point of a row.
// There is one report at a time: `reportInit`, a `reportAddRow` for each row, then `reportShow`.

#include <string_view>
#include <vector>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

struct ReportColumn {
    float width = 0;  ///< In characters.
    ustr heading;
};

struct ReportDefinition {
    std::vector<ReportColumn> columns;
    char16_t separator = 0;  ///< Parts the cells in a row's text; 0 stands for '|'.
};

void reportInit(const ReportDefinition& definition);

/// The point is in world coordinates. A text of 2000 characters or more gives empty cells.
void reportAddRow(std::u16string_view text, double x, double y, double z, bool zoomable);

/// Afterwards the rows are gone.
void reportShow(HWND parent, bool zoomEnabled);
