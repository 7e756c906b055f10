/*
 * Keeps a two-way index between keys and object ids: one map lists the ids entered under a key,
 * the other leads from an id back to its key. Erased objects stay in both, and lookups filter them
 * out on the way, so erasing or un-erasing an object needs no change here. New entries come from
 * setAt or from dwgInFields, and both use enter, which fills the two maps together.
 */
#include "platform/host/database/dictionary.h"

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/member_iterator.h"

namespace {

/// A key of one character with its terminator, and an id.
constexpr std::size_t kSmallestFiledEntry = 2 + sizeof(AcDbObjectId);

// Searches from the back, where the newest id was appended. With holders A, B and C, of which only
// C is erased, the answer is B; it is a null id when all are erased.
AcDbObjectId newestLiving(const std::vector<AcDbObjectId>& holders) {
    for (auto id = holders.rbegin(); id != holders.rend(); ++id) {
        if (!id->isErased()) {
            return *id;
        }
    }
    return {};
}

}  // namespace

ACRX_DEFINE_HOST_CLASS(AcDbDictionary, AcDbObject, "DICTIONARY");

AcDbObjectId AcDbDictionary::idOf(std::string_view key) const {
    assertReadEnabled();
    const auto found = holders_.find(key);
    return found == holders_.end() ? AcDbObjectId() : newestLiving(found->second);
}

Acad::ErrorStatus AcDbDictionary::getAt(std::string_view key, AcDbObjectId& id) const {
    id = idOf(key);
    return id.isNull() ? Acad::eKeyNotFound : Acad::eOk;
}

Acad::ErrorStatus AcDbDictionary::nameAt(AcDbObjectId id, std::string& key) const {
    const auto found = keys_.find(id);
    // The id stays in the map after its object is erased or loses the key to a newer one, so the
    // key found must lead back to the same id.
    if (found == keys_.end() || idOf(found->second) != id) {
        key.clear();
        return Acad::eKeyNotFound;
    }
    key = found->second;
    return Acad::eOk;
}

void AcDbDictionary::enter(std::string key, AcDbObjectId id) {
    // The view in keys_ must refer to the string stored in the map, not to the parameter, which
    // ends with this call. Nodes of a std::map do not move, so the view stays valid while other
    // keys are added.
    auto& [storedKey, holders] = *holders_.try_emplace(std::move(key)).first;
    holders.push_back(id);
    keys_.emplace(id, storedKey);
}

Acad::ErrorStatus AcDbDictionary::setAt(std::string_view key, AcDbObject* object,
                                        AcDbObjectId& id) {
    id.setNull();
    if (!database()) {
        return Acad::eNoDatabase;
    }
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    // Keys are filed as text that ends at its first zero, so a longer key would come back
    // shortened.
    if (key.empty() || key.find('\0') != std::string_view::npos) {
        return Acad::eInvalidInput;
    }
    ObjectTable& objects = database()->objects();
    // Must be looked up before enter, after which the key leads to the new object.
    AcDbObject* replaced = ObjectTable::peek(idOf(key));
    if (const Acad::ErrorStatus status = objects.add(object, objectId()); status != Acad::eOk) {
        return status;
    }

    id = object->objectId();
    enter(std::string(key), id);
    // The old id stays in the list before the new one. If the new object is erased and the old one
    // un-erased, the key leads to the old one again.
    if (replaced) {
        objects.setErased(*replaced, true);
    }
    objects.announceAppended(*object);
    return Acad::eOk;
}

Acad::ErrorStatus AcDbDictionary::remove(std::string_view key) {
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    AcDbObject* object = ObjectTable::peek(idOf(key));
    return object ? object->database()->objects().setErased(*object, true) : Acad::eKeyNotFound;
}

std::vector<AcDbDictionary::Entry> AcDbDictionary::entries() const {
    std::vector<Entry> living;
    for (const auto& [key, holders] : holders_) {
        if (const AcDbObjectId id = newestLiving(holders); !id.isNull()) {
            living.push_back({key, id});
        }
    }
    return living;
}

AcDbObjectIdArray AcDbDictionary::memberIds() const {
    AcDbObjectIdArray ids;
    for (const Entry& entry : entries()) {
        ids.append(entry.id);
    }
    return ids;
}

Acad::ErrorStatus AcDbDictionary::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    if (MemberList::isFiledBy(filer)) {
        const std::vector<Entry> living = entries();
        filer.writeUInt32(static_cast<std::uint32_t>(living.size()));
        for (const Entry& entry : living) {
            filer.writeString(entry.name);
            filer.writeHardOwnershipId(entry.id);
        }
    }
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbDictionary::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    std::uint32_t count = 0;
    // All of this is tested before the maps are cleared, so a filer without members or a damaged
    // count leaves the present entries alone.
    if (!MemberList::isFiledBy(filer) || filer.readUInt32(count) != Acad::eOk ||
        !filer.checkCount(count, kSmallestFiledEntry)) {
        return filer.filerStatus();
    }
    keys_.clear();
    holders_.clear();
    for (std::uint32_t index = 0; index < count; ++index) {
        Entry entry;
        filer.readString(entry.name);
        filer.readHardOwnershipId(entry.id);
        // After a failure in the middle the filer hands out null ids, so the remaining rounds
        // enter nothing.
        if (!entry.id.isNull()) {
            enter(std::move(entry.name), entry.id);
        }
    }
    return filer.filerStatus();
}
