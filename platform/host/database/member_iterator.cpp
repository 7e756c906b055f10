/*
 * Walks the member list of a table or block by position, and files such lists. The iterator points
 * at the container's own vector and keeps an index, so the vector may grow during a walk. That
 * pointer is good only as long as the container exists, which is why `done` and `seek` look the
 * container up before they touch the list.
 */
#include "platform/host/database/member_iterator.h"

#include <algorithm>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/internal/object_table.h"

AcDbMemberIterator::AcDbMemberIterator(AcDbObjectId container,
                                       const std::vector<AcDbObjectId>& members, bool skipErased)
    : container_(container), members_(&members), skipErased_(skipErased) {
    start();
}

void AcDbMemberIterator::start() {
    position_ = 0;
    passErased();
}

bool AcDbMemberIterator::done() const {
    // The order matters: without a container the list may be gone, and in a default iterator it is
    // null.
    return !ObjectTable::peek(container_) || position_ >= members_->size();
}

void AcDbMemberIterator::step() {
    // Once at the end the position stays put, so a member appended later is not jumped over.
    if (!done()) {
        ++position_;
        passErased();
    }
}

void AcDbMemberIterator::passErased() {
    while (skipErased_ && !done() && (*members_)[position_].isErased()) {
        ++position_;
    }
}

Acad::ErrorStatus AcDbMemberIterator::seek(AcDbObjectId member) {
    if (!ObjectTable::peek(container_)) {
        return Acad::eKeyNotFound;
    }
    // Members are appended when they are new, so their handles rise, unless a file says otherwise.
    const auto isOlder = [](AcDbObjectId a, AcDbObjectId b) { return a.handle() < b.handle(); };
    auto found = std::lower_bound(members_->begin(), members_->end(), member, isOlder);
    // In an unsorted list the binary search may miss, so a full search has the last word.
    if (found == members_->end() || *found != member) {
        found = std::find(members_->begin(), members_->end(), member);
    }
    if (found == members_->end()) {
        return Acad::eKeyNotFound;
    }
    // Does not call `passErased`, so even an iterator that skips erased members can be placed on
    // one.
    position_ = found - members_->begin();
    return Acad::eOk;
}

AcDbObjectId AcDbMemberIterator::objectId() const {
    return done() ? AcDbObjectId() : (*members_)[position_];
}

AcDbObjectIdArray MemberList::living() const {
    AcDbObjectIdArray living(static_cast<int>(ids_.size()));
    std::copy_if(ids_.begin(), ids_.end(), std::back_inserter(living),
                 [](AcDbObjectId id) { return !id.isErased(); });
    return living;
}

bool MemberList::isFiledBy(const AcDbDwgFiler& filer) {
    return filer.filerType() == AcDb::kFileFiler || filer.filerType() == AcDb::kIdFiler;
}

Acad::ErrorStatus MemberList::dwgOut(AcDbDwgFiler& filer) const {
    if (isFiledBy(filer)) {
        const AcDbObjectIdArray members = living();
        // Counts the living only: five members of which two are erased are filed as 3 and three
        // ids.
        filer.writeUInt32(static_cast<std::uint32_t>(members.size()));
        for (const AcDbObjectId id : members) {
            filer.writeHardOwnershipId(id);
        }
    }
    return filer.filerStatus();
}

Acad::ErrorStatus MemberList::dwgIn(AcDbDwgFiler& filer) {
    std::uint32_t count = 0;
    // The count is checked before it sizes the list, so a damaged one causes no huge allocation.
    if (!isFiledBy(filer) || filer.readUInt32(count) != Acad::eOk ||
        !filer.checkCount(count, sizeof(AcDbObjectId))) {
        return filer.filerStatus();
    }
    ids_.assign(count, AcDbObjectId());
    for (AcDbObjectId& id : ids_) {
        filer.readHardOwnershipId(id);
    }
    std::erase(ids_, AcDbObjectId::kNull);
    return filer.filerStatus();
}
