/*
 * Copies single objects and later redirects their references. cloneInto opens the source and calls
 * its deepClone or wblockClone, which here both lead to cloneWithOwned: the source is filed into
 * memory, a new object of its class reads that back, the owner takes it in, the mapping gets the
 * pair, and cloneInto is called again for what the source owns. No copy is made of a source that
 * is already mapped or has a namesake at the owner. Copies hold the ids of the source until
 * translateReferences runs, which needs the complete mapping.
 */
#include "platform/host/database/clone/object_clone.h"

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/file/file_filer.h"
#include "platform/host/database/file/stored_objects.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/xref/xref.h"

namespace {

using ClonePointer = AcDbObjectPointer<AcDbObject>;

/// Null when both are the same, or not known.
const AcDbDatabase* otherDestinationOf(const AcDbIdMapping& mapping) {
    AcDbDatabase* source = nullptr;
    AcDbDatabase* destination = nullptr;
    // The statuses can be ignored: an unknown database comes back as null, and two nulls compare
    // equal.
    mapping.origDb(source);
    mapping.destDb(destination);
    return destination == source ? nullptr : destination;
}

// Files a clone out and swaps ids on the way, so that reading the same filer back gives the clone
// its translated references.
class TranslatingFiler : public AcDbMemoryFiler {
public:
    explicit TranslatingFiler(const AcDbIdMapping& mapping)
        : AcDbMemoryFiler(AcDb::kIdXlateFiler),
          mapping_(mapping),
          otherDestination_(otherDestinationOf(mapping)) {}

    bool changedAny() const { return changedAny_; }

protected:
    Acad::ErrorStatus putId(AcDb::ReferenceType type, AcDbObjectId id) override {
        AcDbObjectId translated = mapping_.contains(id) ? mapping_.valueOf(id) : id;
        // An id of the source drawing must not survive in another one, so whatever has no
        // counterpart becomes null. Ids that already lie in the destination pass unchanged. Within
        // one drawing this test is off, and unmapped references keep their targets.
        if (otherDestination_ && translated.database() != otherDestination_) {
            translated.setNull();
        }
        changedAny_ = changedAny_ || translated != id;
        return AcDbMemoryFiler::putId(type, translated);
    }

private:
    const AcDbIdMapping& mapping_;
    const AcDbDatabase* otherDestination_;
    bool changedAny_ = false;
};

/// Empty for an object that lives in no dictionary.
std::string keyOf(const AcDbObject& object) {
    std::string key;
    if (const AcDbObjectPointer<AcDbDictionary> dictionary{object.ownerId()}) {
        dictionary->nameAt(object.objectId(), key);
    }
    return key;
}

bool isAnonymousBlock(const AcDbObject& object) {
    const auto* block = AcDbBlockTableRecord::cast(&object);
    return block && block->isAnonymous();
}

bool isXref(const AcDbObject& object) {
    const auto* block = AcDbBlockTableRecord::cast(&object);
    return block && block->isFromExternalReference();
}

/// What a table or dictionary already holds under the name of `source`. Of a reference the file
/// counts: drawings of several trades may have one name.
AcDbObjectId namesakeIn(const AcDbObject& owner, const AcDbObject& source) {
    if (const auto* dictionary = AcDbDictionary::cast(&owner)) {
        return dictionary->idOf(keyOf(source));
    }
    if (isXref(source)) {
        return xrefShowing(*owner.database(), xrefFileOf(source.objectId()));
    }
    // A layer copied within its own table finds itself under its name, so it is mapped to itself
    // and not duplicated. When the owner is no table or the source no record, there is no name to
    // compare and a copy is made.
    const auto* table = AcDbSymbolTable::cast(&owner);
    const auto* record = AcDbSymbolTableRecord::cast(&source);
    // The numbers of anonymous blocks mean nothing from one drawing to the next.
    return table && record && !isAnonymousBlock(source) ? table->idOf(record->name())
                                                        : AcDbObjectId();
}

Acad::ErrorStatus handTo(AcDbObject& owner, AcDbObject& clone, const AcDbObject& source) {
    AcDbObjectId id;
    // The kind of owner decides how the clone is added. A block takes only entities and a table
    // only records; an owner of any other kind just becomes the owner of a plain database object.
    if (auto* block = AcDbBlockTableRecord::cast(&owner)) {
        AcDbEntity* entity = AcDbEntity::cast(&clone);
        return entity ? block->appendAcDbEntity(id, entity) : Acad::eNotThatKindOfClass;
    }
    if (auto* table = AcDbSymbolTable::cast(&owner)) {
        AcDbSymbolTableRecord* record = AcDbSymbolTableRecord::cast(&clone);
        // The source is asked, not the clone: the clone is in no database yet, and without one
        // isLayout() cannot compare it with model space. A "*U12" is handed in as bare "*U".
        if (record && isAnonymousBlock(source)) {
            record->setName(kAnonymousBlockName);
        } else if (record && isXref(source)) {
            // namesakeIn has found no reference to the same file, so a record that has this name
            // already is something else, and the newcomer needs a free name.
            record->setName(freeBlockName(*table, record->name()));
        }
        return record ? table->add(id, record) : Acad::eNotThatKindOfClass;
    }
    if (auto* dictionary = AcDbDictionary::cast(&owner)) {
        return dictionary->setAt(keyOf(source), &clone, id);
    }
    return owner.database()->addAcDbObject(id, &clone, owner.objectId());
}

/// Extended data names its applications, and proxies wait for their classes, in each drawing anew.
void settleInOtherDrawing(const AcDbObject& clone) {
    // The chain is held in a local for the whole loop, which walks its raw links.
    const ResultChain xData = clone.xData();
    for (const resbuf* value = xData.get(); value; value = value->rbnext) {
        if (value->restype == AcDb::kDxfRegAppName) {
            acdbRegApp(value->resval.rstring, clone.database());
        }
    }
    if (clone.isAProxy()) {
        watchProxiesOf(*clone.database());
    }
}

Acad::ErrorStatus copyThrough(CloneFiler& filer, const AcDbObject& source, ClonePointer& copy) {
    // A class that cannot create an instance leaves the pointer empty, and the object is reported
    // as not applicable.
    copy.acquire(static_cast<AcDbObject*>(source.isA()->create()));
    if (!copy) {
        return Acad::eNotApplicable;
    }
    Acad::ErrorStatus status = fileFieldsOut(source, filer);
    if (status == Acad::eOk) {
        status = fileFieldsIn(*copy, filer);
    }
    if (status == Acad::eOk) {
        // Extended data is copied separately, as bytes, after the fields have been read.
        status = ObjectTable::setXDataBytes(*copy, ObjectTable::xDataBytes(source));
    }
    return status;
}

/// The object without what it owns. `clone` stays empty when the mapping or the owner has
/// something that stands for it.
Acad::ErrorStatus cloneAlone(const AcDbObject& source, AcDbObject& owner, AcDbIdMapping& mapping,
                             bool isPrimary, CloneFiler& filer, ClonePointer& clone) {
    // Success with an empty `clone` tells the caller that there is nothing further to do, neither
    // for this object nor for what it owns.
    if (mapping.contains(source.objectId())) {
        return Acad::eOk;
    }
    if (const AcDbObjectId namesake = namesakeIn(owner, source); !namesake.isNull()) {
        // Marked as not cloned, so references are redirected to the namesake while translation
        // leaves its own fields alone.
        mapping.assign({source.objectId(), namesake, false, isPrimary});
        return Acad::eOk;
    }
    Acad::ErrorStatus status = copyThrough(filer, source, clone);
    if (status == Acad::eOk) {
        status = handTo(owner, *clone, source);
    }
    if (status != Acad::eOk) {
        return status;
    }
    // The clone has its id only once the owner has taken it in. The pair must be there before the
    // owned objects are cloned, so that a path leading back to this source ends instead of copying
    // it again.
    mapping.assign({source.objectId(), clone->objectId(), true, isPrimary});
    if (clone->database() != source.database()) {
        settleInOtherDrawing(*clone);
    }
    return Acad::eOk;
}

/// A filed ownership counts only when its target agrees.
AcDbObjectIdArray ownedBy(const AcDbObject& source, const CloneFiler& filer) {
    // Joins the members that the object names itself with the ownerships it has filed. An id that
    // turns up in both does no harm, since the second visit finds it in the mapping.
    AcDbObjectIdArray owned = source.memberIds();
    for (const auto& [type, target] : filer.references()) {
        const bool owns = type == AcDb::kHardOwnershipRef || type == AcDb::kSoftOwnershipRef;
        const AcDbObject* object = owns ? ObjectTable::peek(target) : nullptr;
        if (object && !object->isErased() && object->ownerId() == source.objectId()) {
            owned.append(target);
        }
    }
    return owned;
}

Acad::ErrorStatus cloneWithOwned(const AcDbObject& source, AcDbObject* owner, AcDbObject*& result,
                                 AcDbIdMapping& mapping, bool isPrimary, AcDb::FilerType type) {
    result = nullptr;
    source.assertReadEnabled();
    if (!owner || !owner->database() || !source.database()) {
        return Acad::eNoDatabase;
    }
    CloneFiler filer(type);
    ClonePointer clone;
    Acad::ErrorStatus status = cloneAlone(source, *owner, mapping, isPrimary, filer, clone);
    if (status != Acad::eOk || !clone) {
        return status;
    }
    // The filer still holds the references recorded while the source was filed out, so this has to
    // follow cloneAlone and use the same filer. On a failure the copies made so far stay in the
    // database, and taking them back is up to the caller's transaction.
    for (const AcDbObjectId owned : ownedBy(source, filer)) {
        if ((status = cloneInto(owned, clone->objectId(), mapping, false)) != Acad::eOk) {
            return status;
        }
    }
    // The clone is handed over still open, and the caller has to close it, as cloneInto does.
    result = clone.release();
    return Acad::eOk;
}

bool isWriteBlock(const AcDbIdMapping& mapping) {
    const AcDb::DeepCloneType context = mapping.deepCloneContext();
    // Both conditions count: `kDcInsert` within one drawing and `kDcObjects` into another both use
    // deepClone.
    return otherDestinationOf(mapping) &&
           (context == AcDb::kDcWblock || context == AcDb::kDcInsert);
}

}  // namespace

Acad::ErrorStatus CloneFiler::putId(AcDb::ReferenceType type, AcDbObjectId id) {
    // The record serves ownedBy and the search for hard targets; the base class keeps the data
    // that the copy reads back.
    references_.push_back({type, id});
    return AcDbMemoryFiler::putId(type, id);
}

Acad::ErrorStatus AcDbObject::deepClone(AcDbObject* owner, AcDbObject*& clone,
                                        AcDbIdMapping& mapping, bool isPrimary) const {
    return cloneWithOwned(*this, owner, clone, mapping, isPrimary, AcDb::kDeepCloneFiler);
}

Acad::ErrorStatus AcDbObject::wblockClone(AcDbObject* owner, AcDbObject*& clone,
                                          AcDbIdMapping& mapping, bool isPrimary) const {
    return cloneWithOwned(*this, owner, clone, mapping, isPrimary, AcDb::kWblockCloneFiler);
}

Acad::ErrorStatus cloneInto(AcDbObjectId sourceId, AcDbObjectId ownerId, AcDbIdMapping& mapping,
                            bool isPrimary) {
    const AcDbObjectPointer<AcDbObject> source(sourceId);
    AcDbObject* owner = ObjectTable::peek(ownerId);
    if (!source || !owner) {
        // A source that cannot be opened is reported first, with its own status, even if the owner
        // is missing too.
        return source ? Acad::eNoOwner : source.openStatus();
    }
    // The owner only gains a member, which needs no image, and others may be holding it open.
    const HostAccess access(*owner);
    AcDbObject* clone = nullptr;
    const bool writeBlock = isWriteBlock(mapping);
    const Acad::ErrorStatus status =
        statusBehindBarrier(Callee::of(*source), writeBlock ? "wblockClone" : "deepClone", [&] {
            return writeBlock ? source->wblockClone(owner, clone, mapping, isPrimary)
                              : source->deepClone(owner, clone, mapping, isPrimary);
        });
    // Null when something else stands for the source. Closed whatever the status, so that a
    // failing method cannot leave its clone open.
    if (clone) {
        clone->close();
    }
    return status;
}

Acad::ErrorStatus cloneEmptyDictionary(AcDbObjectId sourceId, AcDbObjectId ownerId,
                                       AcDbIdMapping& mapping) {
    const AcDbObjectPointer<AcDbDictionary> source(sourceId);
    AcDbObject* owner = ObjectTable::peek(ownerId);
    if (!source || !owner) {
        return source ? Acad::eNoOwner : source.openStatus();
    }
    const HostAccess access(*owner);
    CloneFiler filer(AcDb::kWblockCloneFiler);
    ClonePointer clone;
    // The references that the filer gathers are dropped here, which is why no entry is cloned.
    return cloneAlone(*source, *owner, mapping, false, filer, clone);
}

Acad::ErrorStatus translateReferences(AcDbObject& clone, const AcDbIdMapping& mapping) {
    TranslatingFiler filer(mapping);
    Acad::ErrorStatus status = fileFieldsOut(clone, filer);
    // If no id changed, the clone already holds the right references, and both the reading back
    // and the announcement are spared.
    if (status == Acad::eOk && filer.changedAny()) {
        status = fileFieldsIn(clone, filer);
        clone.database()->objects().announceChanged(clone);
    }
    return status;
}
