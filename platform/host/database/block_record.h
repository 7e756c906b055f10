#pragma once

#include <memory>

#include "platform/host/database/symbol_table.h"
#include "platform/host/database/xref/xref_path.h"
#include "platform/host/geometry/point.h"

class AcDbEntity;

constexpr std::string_view kModelSpaceName = "*Model_Space";
constexpr std::string_view kPaperSpaceName = "*Paper_Space";
constexpr std::string_view kAnonymousBlockName = "*U";

/// Holds entities: model space, the paper of a layout, a block definition. Or it stands for
/// another drawing, an xref.
class AcDbBlockTableRecord : public AcDbSymbolTableRecord {
public:
    ACRX_DECLARE_MEMBERS(AcDbBlockTableRecord)

    AcDbBlockTableRecord();
    ~AcDbBlockTableRecord() override;

    /// Takes a new entity, which stays open for write; after a failure it is still the caller's.
    /// One without layer gets layer "0". The record must be in a database and open for write.
    Acad::ErrorStatus appendAcDbEntity(AcDbObjectId& id, AcDbEntity* entity);
    Acad::ErrorStatus appendAcDbEntity(AcDbEntity* entity);

    AcDbBlockTableRecordIterator newIterator(bool skipErased = true) const;
    AcDbObjectIdArray memberIds() const override;

    AcGePoint3d origin() const;
    void setOrigin(const AcGePoint3d& origin);

    bool isAnonymous() const;
    /// Model space, or the paper of a layout.
    bool isLayout() const;
    AcDbObjectId getLayoutId() const;
    void setLayoutId(AcDbObjectId layout);

    bool isFromExternalReference() const;
    /// The path of an xref, or the file of the xref whose model space this is. For every other
    /// record `eNotApplicable`.
    Acad::ErrorStatus pathName(std::string& path) const;
    /// A path that is not empty makes the record an xref.
    void setPathName(std::string_view path);
    const XrefPath& xrefPath() const;
    /// An xref that the user has unloaded; it stays so when the drawing is opened.
    bool isUnloaded() const;
    void setIsUnloaded(bool unloaded);

    /// The xref's drawing if it is loaded; asking does not load it.
    AcDbDatabase* xrefDatabase() const { return xrefDatabase_.get(); }
    /// XLOADCTL as it was when the xref was loaded.
    int xrefLoadControl() const { return xrefLoadControl_; }
    /// Drops the drawing loaded before. Neither filed nor undone, so any open will do.
    void setXrefDatabase(std::unique_ptr<AcDbDatabase> database, int loadControl = 0);

    /// The block references to this record that are not erased.
    Acad::ErrorStatus getBlockReferenceIds(AcDbObjectIdArray& ids) const;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

private:
    MemberList entities_;
    AcGePoint3d origin_;
    AcDbObjectId layout_;
    XrefPath xrefPath_;
    bool unloaded_ = false;
    int xrefLoadControl_ = 0;
    std::unique_ptr<AcDbDatabase> xrefDatabase_;
};

class AcDbBlockTable : public AcDbSymbolTable {
public:
    ACRX_DECLARE_MEMBERS(AcDbBlockTable)
    AcDbBlockTable() : AcDbSymbolTable(AcDbBlockTableRecord::desc()) {}
};
