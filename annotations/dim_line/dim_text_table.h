#pragma once

#include <vector>

#include "parts/texts/dim_text_item.h"

/// The lines of a dimension text. On the sheet the table stands on its side: each row is a column
/// of text, and the row's cells are its lines from top to bottom.
class DimTextTable {
public:
    using Row = std::vector<DimTextItem>;

    static constexpr int kMaxRows = 20;
    /// What `compact` counts against; a row may grow longer.
    static constexpr int kNominalRowLength = 30;

    /// Behind the row's last item. Answers 0, or -1 for a row that the table cannot have.
    int addItem(int row, DimTextItem item);

    int rowCount() const { return static_cast<int>(rows_.size()); }
    /// The length of the longest row.
    int columnCount() const { return columnCount_; }
    /// 0 outside the table.
    int rowLength(int row) const;

    Row& operator[](int row) { return rows_[row]; }
    auto begin() { return rows_.begin(); }
    auto end() { return rows_.end(); }

    void translate(const AcGeVector3d& offset);
    /// Drops the items without text; rows stay, also empty ones. Answers how many cells are free.
    int compact();
    /// Both counts stay.
    void clear();

private:
    std::vector<Row> rows_;
    int columnCount_ = 0;
};
