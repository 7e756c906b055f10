#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/host/database/member_iterator.h"

/// A named entry of a symbol table.
class AcDbSymbolTableRecord : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbSymbolTableRecord)

    const std::string& name() const;
    /// Refuses the empty name, and one that another record of the table has.
    Acad::ErrorStatus setName(std::string_view name);
    /// Named "X|N": the record N of the xref X.
    bool isDependent() const;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

protected:
    AcDbSymbolTableRecord() = default;

private:
    friend class AcDbSymbolTable;

    void rename(std::string name);

    std::string name_;
};

/// Records by name. Names compare without case and keep their spelling.
class AcDbSymbolTable : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbSymbolTable)

    /// Null when there is no such record. With `getErased` a living record still comes first.
    AcDbObjectId idOf(std::string_view name, bool getErased = false) const;
    bool has(std::string_view name) const { return !idOf(name).isNull(); }
    /// The same with a status: `eKeyNotFound`.
    Acad::ErrorStatus getAt(std::string_view name, AcDbObjectId& id, bool getErased = false) const;
    /// Opens the record; the caller closes it.
    template <class Record>
    Acad::ErrorStatus getAt(std::string_view name, Record*& record, AcDb::OpenMode mode,
                            bool openErased = false) const {
        record = nullptr;
        const AcDbObjectId id = idOf(name, openErased);
        return id.isNull() ? Acad::eKeyNotFound : acdbOpenObject(record, id, mode, openErased);
    }

    /// Takes a new record, which stays open for write; after a failure it is still the caller's.
    /// A block named "*U" gets the next free number.
    Acad::ErrorStatus add(AcDbObjectId& id, AcDbSymbolTableRecord* record);
    Acad::ErrorStatus add(AcDbSymbolTableRecord* record);

    AcDbSymbolTableIterator newIterator(bool skipErased = true) const;
    AcDbObjectIdArray memberIds() const override;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;

protected:
    explicit AcDbSymbolTable(const AcRxClass* recordClass) : recordClass_(recordClass) {}

    virtual bool allowsEqualNames() const { return false; }

private:
    friend class AcDbSymbolTableRecord;

    void buildIndex() const;
    std::string nextAnonymousName();

    const AcRxClass* recordClass_;
    MemberList records_;
    mutable std::multimap<std::string, AcDbObjectId> index_;  ///< By name in capitals.
    mutable bool indexStands_ = true;
    unsigned lastAnonymous_ = 0;
};

/// The record of that name in a table, without the caller opening anything. Null when there is
/// none.
AcDbObjectId acdbSymbolId(AcDbObjectId table, std::string_view name);
/// The name of a record, erased or not; empty for any other id.
std::string acdbSymbolName(AcDbObjectId record);
/// The form in which names are compared.
std::string acdbFoldedName(std::string_view name);
