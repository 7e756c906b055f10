#pragma once

// Dimension styles. Their table is an optional one.

#include "platform/host/database/symbol_table.h"
#include "platform/host/database/tables/optional_tables.h"

/// Names the blocks of the two arrowheads; null is the host's own open arrow. Such a block has its
/// tip at its origin, points along X and is 1 long.
class AcDbDimStyleTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbDimStyleTableRecord)

    AcDbObjectId dimblk1() const;
    AcDbObjectId dimblk2() const;
    void setArrowheads(AcDbObjectId first, AcDbObjectId second);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    AcDbObjectId firstArrowhead_;
    AcDbObjectId secondArrowhead_;
};

class AcDbDimStyleTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbDimStyleTable)
    AcDbDimStyleTable() : AcDbSymbolTable(AcDbDimStyleTableRecord::desc()) {}
};
