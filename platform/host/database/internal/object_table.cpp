/*
 * Holds the objects of one database and leads their opening, changing, adding and erasing through
 * shared checks. `ids_` lists the ids by ascending handle, while the object hangs on the entry of
 * its id, so an id stays usable when its object is replaced, erased or not yet read. `find` looks
 * an object up and `openDirect` counts the open; for a write, `prepareWrite` asks for permission,
 * lets the change log take an image and only then tells reactors and attachments. Writes that
 * follow report through `noteWrite`. `reserveId` and `attach` fill the table without recording or
 * notifying.
 */
#include "platform/host/database/internal/object_table.h"

#include <algorithm>
#include <array>
#include <utility>

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/internal/database_state.h"
#include "platform/host/database/internal/id_table.h"
#include "platform/host/database/symbol_records.h"

namespace {

/// In the order of the file.
constexpr std::array kRoots = {
    &DatabaseRoots::blockTable,         &DatabaseRoots::layerTable,
    &DatabaseRoots::linetypeTable,      &DatabaseRoots::textStyleTable,
    &DatabaseRoots::viewportTable,      &DatabaseRoots::regAppTable,
    &DatabaseRoots::namedObjects,       &DatabaseRoots::modelSpace,
    &DatabaseRoots::paperSpace,         &DatabaseRoots::layerZero,
    &DatabaseRoots::byLayerLinetype,    &DatabaseRoots::byBlockLinetype,
    &DatabaseRoots::continuousLinetype,
};

/// Long walks mostly go in the order in which objects were made. In a drawing that outgrows the
/// processor's caches they would wait for memory at each object.
void prefetchSuccessorOf(AcDbObjectId id) {
    // Counted in id values, not bytes: looking up the id with value 100 fetches the object of 108,
    // if it has one.
    constexpr std::uint32_t kAhead = 8;
    constexpr std::size_t kCacheLine = 64;
    const AcDbObjectId successor = AcDbObjectId::fromValue(id.value() + kAhead);
    if (const auto* bytes = reinterpret_cast<const char*>(ObjectTable::peek(successor))) {
        // A prefetch is a hint that cannot fault, so the second line may lie beyond the end of a
        // small object.
        __builtin_prefetch(bytes);
        __builtin_prefetch(bytes + kCacheLine);
    }
}

}  // namespace

AcDbObject* ObjectTable::peek(AcDbObjectId id) {
    const IdEntry* entry = entryOf(id);
    return entry ? entry->object : nullptr;
}

std::size_t ObjectTable::positionOf(AcDbHandle handle) const {
    // Appending in ascending order ends here without a search. It also ensures that the
    // subtraction below cannot go under zero.
    if (ids_.empty() || ids_.back().handle() < handle) {
        return ids_.size();
    }
    // Handles mostly run without gaps, from the start or up to the end.
    const std::uint64_t fromLast = ids_.back().handle().value() - handle.value();
    // With handles 1, 2, 3, 7, 8, 9, handle 2 is found by the first guess at position 1. For 8
    // that guess is 7, which is out of range, and the second gives 6 - 1 - 1 = 4, which is right.
    // A guess that falls below zero wraps to a huge number, and the size test rejects it.
    for (const std::uint64_t guess : {handle.value() - 1, ids_.size() - 1 - fromLast}) {
        if (guess < ids_.size() && ids_[guess].handle() == handle) {
            return guess;
        }
    }
    const auto isBefore = [](AcDbObjectId id, AcDbHandle wanted) { return id.handle() < wanted; };
    // For a handle that is absent this is the position of the next higher one, which is where
    // `reserveId` inserts.
    return std::lower_bound(ids_.begin(), ids_.end(), handle, isBefore) - ids_.begin();
}

AcDbObjectId ObjectTable::idOfHandle(AcDbHandle handle) const {
    if (handle.isNull()) {
        return {};
    }
    // Most often asked for, and before any gap: the first layers, linetypes and blocks.
    if (const std::uint64_t guess = handle.value() - 1;
        guess < ids_.size() && entryOf(ids_[guess])->handle == handle) {
        return ids_[guess];
    }
    const std::size_t position = positionOf(handle);
    // `positionOf` also answers for handles that the table lacks, so the handle there has to be
    // compared.
    const bool found = position < ids_.size() && ids_[position].handle() == handle;
    return found ? ids_[position] : AcDbObjectId();
}

void ObjectTable::dropXrefs() {
    // By position: those who hear of it may still append to this drawing.
    for (std::size_t position = 0; position < ids_.size(); ++position) {
        if (auto* block = AcDbBlockTableRecord::cast(peek(ids_[position]))) {
            block->setXrefDatabase(nullptr);
        }
    }
}

void ObjectTable::clear() {
    // Comes first because it finds the block records through `ids_`, which is emptied further
    // down.
    dropXrefs();
    AcDbDatabase::State& state = *database_.state_;
    // The list is moved out before its elements go, so an `announceChanged` that runs meanwhile
    // finds no attachments.
    std::exchange(state.attachments, {}).clear();
    // Transactions may be nested, and they end while the objects they refer to still exist.
    while (state.transactions.numActiveTransactions() > 0) {
        state.transactions.endTransaction();
    }
    log_.clear();
    database_.roots_ = {};
    optionalRoots_.clear();
    database_.header_ = {};
    nextHandle_ = 1;

    // One by one, so that a destructor finds its neighbours either whole or invalid.
    const std::vector<AcDbObjectId> ids = std::exchange(ids_, {});
    for (auto id = ids.rbegin(); id != ids.rend(); ++id) {
        // Takes the object over from its entry before the id is retired. It is deleted at the end
        // of each turn, the highest handle first.
        const std::unique_ptr<AcDbObject> object(peek(*id));
        retireId(*id);
        if (object) {
            // With a null id the destructor looks up no entry, and the object passes its own read
            // and write checks while it is taken down.
            object->id_.setNull();
        }
    }
}

AcDbObjectId ObjectTable::reserveId(AcDbHandle handle) {
    if (handle.isNull()) {
        return {};
    }
    const std::size_t position = positionOf(handle);
    if (position == ids_.size() || ids_[position].handle() != handle) {
        // Keeps `ids_` sorted, on which the searches rely. An insertion in the middle moves all
        // later ids, one at the end moves none.
        ids_.insert(ids_.begin() + position, allocateId(database_, handle));
        // If the next handle is 12, reserving 40 makes it 41, and reserving 7 after that leaves it
        // at 41.
        setNextHandle(AcDbHandle(handle.value() + 1));
    }
    return ids_[position];
}

AcDbObject& ObjectTable::attach(AcDbObjectId id, std::unique_ptr<AcDbObject> object,
                                AcDbObjectId owner) {
    // The id must come from `reserveId` or otherwise have an entry, for the result is not tested.
    IdEntry& entry = *entryOf(id);
    object->id_ = id;
    object->owner_ = owner;
    // The new object is in the entry before the old one is deleted. The destructor of the old one
    // clears the entry only if it still points to itself, so it leaves the successor alone.
    delete std::exchange(entry.object, object.release());
    return *entry.object;
}

std::unique_ptr<AcDbObject> ObjectTable::replace(AcDbObjectId id,
                                                 std::unique_ptr<AcDbObject> object) {
    // Empties the entry first, or `attach` would delete the object that is to be returned.
    std::unique_ptr<AcDbObject> old(std::exchange(entryOf(id)->object, nullptr));
    object->erased_ = old->erased_;
    setXDataBytes(*object, xDataBytes(*old));
    // The old object now belongs to the caller, and deleting it must not touch the entry. Its
    // owner stays readable for the call below.
    old->id_.setNull();
    log_.forgetFields(id);
    announceChanged(attach(id, std::move(object), old->owner_));
    return old;
}

void ObjectTable::setNextHandle(AcDbHandle handle) {
    nextHandle_ = std::max(nextHandle_, handle.value());
}

AcDbObjectId ObjectTable::optionalRoot(std::size_t place) const {
    return place < optionalRoots_.size() ? optionalRoots_[place] : AcDbObjectId();
}

void ObjectTable::addOptionalRoot(std::size_t place, std::unique_ptr<AcDbObject> root) {
    // Places that are passed over get null ids: with two roots, adding place 4 makes the size 5
    // and leaves 2 and 3 null. They are filed as null too, which keeps later roots in their
    // places.
    optionalRoots_.resize(std::max(optionalRoots_.size(), place + 1));
    optionalRoots_[place] = reserveId(nextHandle());
    attach(optionalRoots_[place], std::move(root), {});
}

Acad::ErrorStatus ObjectTable::dwgOutHeader(AcDbDwgFiler& filer) const {
    for (const auto root : kRoots) {
        filer.writeHardPointerId(database_.roots_.*root);
    }
    database_.header_.dwgOut(filer);
    // No count is written. The reader takes ids until the bytes run out, so nothing may follow
    // them.
    for (const AcDbObjectId root : optionalRoots_) {
        filer.writeHardPointerId(root);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ObjectTable::dwgInHeader(AcDbDwgFiler& filer) {
    for (const auto root : kRoots) {
        filer.readHardPointerId(database_.roots_.*root);
    }
    Acad::ErrorStatus status = database_.header_.dwgIn(filer);
    // Appends to the list, so ids land in their places only if it was empty before, as `clear`
    // leaves it.
    while (status == Acad::eOk && filer.bytesLeft() > 0) {
        status = filer.readHardPointerId(optionalRoots_.emplace_back());
    }
    return status;
}

Acad::ErrorStatus ObjectTable::find(AcDbObject*& object, AcDbObjectId id, bool openErased) {
    prefetchSuccessorOf(id);
    object = peek(id);
    if (!object) {
        return id.isNull() ? Acad::eNullObjectId : Acad::eInvalidObjectId;
    }
    // An erased object is still handed out through `object` along with `eWasErased`; callers must
    // go by the status.
    return object->erased_ && !openErased ? Acad::eWasErased : Acad::eOk;
}

Acad::ErrorStatus ObjectTable::openDirect(AcDbObject& object, AcDb::OpenMode mode,
                                          bool onLockedLayer) {
    const bool writes = mode == AcDb::kForWrite;
    // A write needs the object free of direct opens. A read may join others, even a writer: the
    // count is then 2 and `directWrite_` stays true.
    if (writes && object.directOpens_ > 0) {
        return Acad::eOpenConflict;
    }
    const Acad::ErrorStatus status =
        writes ? object.database()->objects().prepareWrite(object, onLockedLayer)
               : object.subOpen(mode);
    // A refused open leaves the count alone, so it must not be closed.
    if (status == Acad::eOk) {
        ++object.directOpens_;
        object.directWrite_ = object.directWrite_ || writes;
    }
    return status;
}

Acad::ErrorStatus ObjectTable::upgrade(AcDbObject& object) {
    // A sole reader turns into the writer in place, with the count still 1. Testing this before
    // `isWriteEnabled` gives the direct open write access of its own even if a transaction already
    // has it.
    if (object.directOpens_ == 1 && !object.directWrite_) {
        const Acad::ErrorStatus status = prepareWrite(object, false);
        object.directWrite_ = status == Acad::eOk;
        return status;
    }
    if (object.isWriteEnabled()) {
        return Acad::eOk;
    }
    if (object.isTransactionResident()) {
        AcDbObject* same = nullptr;
        return database_.transactionManager()->open(same, object.id_, AcDb::kForWrite, true);
    }
    // With two direct readers, neither can be upgraded while the other is there.
    return object.directOpens_ > 0 ? Acad::eOpenConflict : Acad::eNotOpenForRead;
}

bool ObjectTable::closeAll() {
    bool anyWasOpen = false;
    for (const AcDbObjectId id : ids_) {
        if (AcDbObject* object = peek(id); object && object->directOpens_ > 0) {
            // Drops nested opens at once. Access held by transactions is not touched.
            object->directOpens_ = 0;
            object->directWrite_ = false;
            anyWasOpen = true;
        }
    }
    return anyWasOpen;
}

bool ObjectTable::isOnLockedLayer(const AcDbObject& object) {
    const AcDbEntity* entity = AcDbEntity::cast(&object);
    const auto* layer = entity ? AcDbLayerTableRecord::cast(peek(entity->layer_)) : nullptr;
    // Objects that are not entities, and entities whose layer has no record, count as not locked.
    if (!layer) {
        return false;
    }
    // The layer is probably not open, and `isLocked` must still pass its read check.
    const HostAccess access(*layer);
    return layer->isLocked();
}

template <class Call>
void ObjectTable::notifyReactors(AcDbObject& object, std::string_view name, Call call) {
    if (reactors_.empty()) {
        return;
    }
    // In `prepareWrite` the open is not yet counted, so a closed object would throw as soon as a
    // reactor read it. One borrowed open covers the calls, and `close` takes it back.
    const bool opensForRead = !object.isReadEnabled();
    if (opensForRead) {
        ++object.directOpens_;
    }
    reactors_.notify([&](AcDbDatabaseReactor& reactor) {
        behindBarrier(Callee::of(reactor), name, [&] { call(reactor); });
    });
    if (opensForRead) {
        object.close();
    }
}

Acad::ErrorStatus ObjectTable::prepareWrite(AcDbObject& object, bool onLockedLayer) {
    Acad::ErrorStatus status = database_.checkWritable();
    if (status == Acad::eOk) {
        // The checks run before `remember`, so a refused write leaves no image, and the image is
        // taken before a reactor can act on the object.
        status = object.subOpen(AcDb::kForWrite);
    }
    if (status == Acad::eOk && !onLockedLayer && isOnLockedLayer(object)) {
        status = Acad::eOnLockedLayer;
    }
    if (status == Acad::eOk) {
        status = log_.remember(object);
    }
    if (status != Acad::eOk) {
        return status;
    }
    notifyReactors(object, "objectOpenedForModify", [&](AcDbDatabaseReactor& reactor) {
        reactor.objectOpenedForModify(&database_, &object);
    });
    // Opening for write already marks the object as changed; the database itself is marked as
    // modified only in `noteWrite`.
    announceChanged(object);
    return Acad::eOk;
}

void ObjectTable::noteWrite(AcDbObject& object, bool autoUndo, bool recordModified) {
    if (autoUndo) {
        log_.remember(object);
    }
    // Without `recordModified` neither the database nor the object is marked, and no attachment
    // hears of the write.
    if (recordModified) {
        database_.setModified(true);
        announceChanged(object);
    }
}

Acad::ErrorStatus ObjectTable::add(AcDbObject* object, AcDbObjectId owner) {
    if (!object) {
        return Acad::eNullObjectPointer;
    }
    if (!object->id_.isNull()) {
        return Acad::eAlreadyInDb;
    }
    if (const Acad::ErrorStatus status = database_.checkWritable(); status != Acad::eOk) {
        return status;
    }
    // Ownership passes here. After any of the refusals above, the object still belongs to the
    // caller.
    attach(reserveId(nextHandle()), std::unique_ptr<AcDbObject>(object), owner);
    object->directOpens_ = 1;
    object->directWrite_ = true;
    log_.rememberAppended(*object);
    database_.setModified(true);
    return Acad::eOk;
}

void ObjectTable::announceAppended(AcDbObject& object) {
    announceChanged(object);
    notifyReactors(object, "objectAppended", [&](AcDbDatabaseReactor& reactor) {
        reactor.objectAppended(&database_, &object);
    });
}

Acad::ErrorStatus ObjectTable::setErased(AcDbObject& object, bool erased) {
    // A file without one of its roots would not open again.
    const auto isIt = [&](auto root) { return database_.roots_.*root == object.id_; };
    // Only erasing is refused for roots; bringing an object back is not.
    if (erased &&
        (std::ranges::any_of(kRoots, isIt) || std::ranges::count(optionalRoots_, object.id_))) {
        return Acad::eNotApplicable;
    }
    // Must precede the change of the flag, so that the log sees the state before it.
    if (const Acad::ErrorStatus status = log_.remember(object); status != Acad::eOk) {
        return status;
    }
    object.erased_ = erased;
    database_.setModified(true);
    announceChanged(object);
    announceErased(object);
    return Acad::eOk;
}

void ObjectTable::announceErased(AcDbObject& object) {
    // Read once, so all reactors are told the same even if one of them changes the flag.
    const bool erased = object.erased_;
    notifyReactors(object, "objectErased", [&](AcDbDatabaseReactor& reactor) {
        reactor.objectErased(&database_, &object, erased);
    });
}

void ObjectTable::announceChanged(AcDbObject& object) {
    object.changedSinceSave_ = true;
    const auto& attachments = database_.state_->attachments;
    // Goes by index and asks for the size each time, so an attachment added during a call does not
    // upset the loop.
    for (std::size_t index = 0; index < attachments.size(); ++index) {
        attachments[index]->objectChanged(object.id_);
    }
}
