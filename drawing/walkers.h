#pragma once

// Range-for over what a block or a symbol table holds, erased members left out. The caller has
// opened the container. A member that cannot be opened comes as null, and the walk goes on.
//
//     for (const auto entity : BlockRecordWrapperEx(*modelSpace)) { ... }

#include "platform/host/database/block_record.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "store/product_error.h"

/// `Walker` says how a member is opened. Misuse at the end throws a `ProductError`.
template <class Walker>
class WalkIterator {
public:
    /// At the end.
    WalkIterator() = default;
    WalkIterator(AcDbMemberIterator members, AcDb::OpenMode mode)
        : members_(members), mode_(mode) {}

    auto operator*() const {
        if (members_.done()) {
            throw ProductError("Cannot dereference iterator at end");
        }
        return Walker::open(members_.objectId(), mode_);
    }

    WalkIterator& operator++() {
        if (!members_.done()) {
            members_.step();
        } else {
            Walker::stepPastEnd();
        }
        return *this;
    }

    bool operator==(const WalkIterator& other) const {
        return members_.objectId() == other.members_.objectId();
    }

private:
    AcDbMemberIterator members_;
    AcDb::OpenMode mode_ = AcDb::kForRead;
};

template <class Walker, class Container>
class WalkRange {
public:
    using iterator = WalkIterator<Walker>;

    explicit WalkRange(const Container& container, AcDb::OpenMode mode = AcDb::kForRead)
        : container_(container), mode_(mode) {}

    iterator begin() const { return {container_.newIterator(), mode_}; }
    iterator end() const { return {}; }

private:
    const Container& container_;
    AcDb::OpenMode mode_;
};

/// Gives open entities, which the caller closes.
struct BlockRecordWrapper : WalkRange<BlockRecordWrapper, AcDbBlockTableRecord> {
    using WalkRange::WalkRange;

    static AcDbEntity* open(AcDbObjectId id, AcDb::OpenMode mode) {
        return AcDbObjectPointer<AcDbEntity>(id, mode).release();
    }
    static void stepPastEnd() {
        throw ProductError("Cannot increment iterator in BlockRecordWrapper");
    }
};

/// Gives entities that close themselves.
struct BlockRecordWrapperEx : WalkRange<BlockRecordWrapperEx, AcDbBlockTableRecord> {
    using WalkRange::WalkRange;

    static AcDbObjectPointer<AcDbEntity> open(AcDbObjectId id, AcDb::OpenMode mode) {
        return AcDbObjectPointer<AcDbEntity>(id, mode);
    }
    static void stepPastEnd() {
        throw ProductError("Cannot increment iterator in BlockRecordWrapperEx");
    }
};

/// Gives records that close themselves.
struct SymbolTableWrapper : WalkRange<SymbolTableWrapper, AcDbSymbolTable> {
    using WalkRange::WalkRange;

    static AcDbObjectPointer<AcDbSymbolTableRecord> open(AcDbObjectId id, AcDb::OpenMode mode) {
        return AcDbObjectPointer<AcDbSymbolTableRecord>(id, mode);
    }
    static void stepPastEnd() {}
};
