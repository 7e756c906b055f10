#pragma once

// Views and user coordinate systems that are kept under a name. Both tables are optional ones.

#include "platform/host/database/symbol_table.h"
#include "platform/host/database/tables/editor_view.h"
#include "platform/host/database/tables/optional_tables.h"

class AcDbViewTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbViewTableRecord)

    const EditorView& view() const;
    void setView(const EditorView& view);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    EditorView view_;
};

/// In world coordinates.
class AcDbUCSTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbUCSTableRecord)

    AcGePoint3d origin() const;
    AcGeVector3d xAxis() const;
    AcGeVector3d yAxis() const;
    void set(const AcGePoint3d& origin, const AcGeVector3d& xAxis, const AcGeVector3d& yAxis);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    AcGePoint3d origin_;
    AcGeVector3d xAxis_ = AcGeVector3d::kXAxis;
    AcGeVector3d yAxis_ = AcGeVector3d::kYAxis;
};

class AcDbViewTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbViewTable)
    AcDbViewTable() : AcDbSymbolTable(AcDbViewTableRecord::desc()) {}
};

class AcDbUCSTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbUCSTable)
    AcDbUCSTable() : AcDbSymbolTable(AcDbUCSTableRecord::desc()) {}
};
