#pragma once

#include <array>
#include <vector>

#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

/// The texts of one dimension line, as its dialog shows them.
struct DimTextRecord {
    struct Cell {
        ustr text;
        bool ruleUnder = false;
        bool ruleOver = false;

        bool operator==(const Cell&) const = default;
    };

    ustr textTemplate;
    /// Row after row, all of one length; a row is a column on the sheet.
    std::vector<Cell> cells;
    /// What stands for "{M1}" to "{M5}".
    std::array<ustr, 5> measures;
};

/// The user changes the cells' rules ("under0", "over0" and so on) and the measures ("M1" to "M5").
/// Answers IDOK, or 0 with the record as it was.
int ser_dimTextDialog(HWND parent, DimTextRecord& record);
