/*
 * Collects the lines of a dimension text in rows that grow on demand, up to 20, and keeps the
 * length of the longest beside them. addItem can only raise that count; compact alone works it out
 * afresh.
 */
#include "annotations/dim_line/dim_text_table.h"

#include <algorithm>

int DimTextTable::addItem(int row, DimTextItem item) {
    if (row < 0 || row >= kMaxRows) {
        return -1;
    }
    // A lower row must not cut the table. Row 3 of an empty table also makes rows 0 to 2, without
    // items.
    rows_.resize(std::max(rowCount(), row + 1));
    rows_[row].push_back(std::move(item));
    columnCount_ = std::max(columnCount_, rowLength(row));
    return 0;
}

int DimTextTable::rowLength(int row) const {
    return row >= 0 && row < rowCount() ? static_cast<int>(rows_[row].size()) : 0;
}

void DimTextTable::translate(const AcGeVector3d& offset) {
    for (Row& row : rows_) {
        for (DimTextItem& item : row) {
            item.anchor += offset;
        }
    }
}

int DimTextTable::compact() {
    int freeCells = kMaxRows * kNominalRowLength;
    columnCount_ = 0;
    for (int row = 0; row < rowCount(); ++row) {
        std::erase_if(rows_[row], [](const DimTextItem& item) { return item.text.empty(); });
        columnCount_ = std::max(columnCount_, rowLength(row));
        freeCells -= rowLength(row);
    }
    // Rows may outgrow 30 cells, so the sum can pass the 600 counted.
    return std::max(freeCells, 0);
}

void DimTextTable::clear() {
    for (Row& row : rows_) {
        row.clear();
    }
}
