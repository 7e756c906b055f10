#pragma once

#include <cstddef>
#include <vector>

#include "platform/host/database/open_object.h"

/// Walks the records of a table or the entities of a block in the order of appending.
///
/// It holds nothing open and outlasts the closing of its container; what is appended meanwhile is
/// visited too. Once the database is gone it is done. It also serves a range-for over the ids.
class AcDbMemberIterator {
public:
    AcDbMemberIterator() = default;
    AcDbMemberIterator(AcDbObjectId container, const std::vector<AcDbObjectId>& members,
                       bool skipErased);

    void start();
    bool done() const;
    void step();
    /// Goes to that member. `eKeyNotFound`, and no move, when the container does not hold it.
    Acad::ErrorStatus seek(AcDbObjectId member);

    /// Null when done.
    AcDbObjectId objectId() const;
    /// Opens the member; the caller closes it.
    template <class T>
    Acad::ErrorStatus getObject(T*& object, AcDb::OpenMode mode = AcDb::kForRead) const {
        return acdbOpenObject(object, objectId(), mode, !skipErased_);
    }

    struct End {};
    AcDbMemberIterator begin() const { return *this; }
    End end() const { return {}; }
    AcDbObjectId operator*() const { return objectId(); }
    void operator++() { step(); }
    bool operator==(End) const { return done(); }

private:
    void passErased();

    AcDbObjectId container_;
    const std::vector<AcDbObjectId>* members_ = nullptr;
    std::size_t position_ = 0;
    bool skipErased_ = true;
};

using AcDbSymbolTableIterator = AcDbMemberIterator;
using AcDbBlockTableRecordIterator = AcDbMemberIterator;

/// The members of a table or block. The list only grows: what leaves it is erased.
class MemberList {
public:
    void append(AcDbObjectId id) { ids_.push_back(id); }
    const std::vector<AcDbObjectId>& all() const { return ids_; }
    AcDbObjectIdArray living() const;

    /// Whether a filer of this type gets the members of containers.
    static bool isFiledBy(const AcDbDwgFiler& filer);
    Acad::ErrorStatus dwgOut(AcDbDwgFiler& filer) const;
    Acad::ErrorStatus dwgIn(AcDbDwgFiler& filer);

private:
    std::vector<AcDbObjectId> ids_;
};
