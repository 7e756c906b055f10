/*
 * Manages named data records in one dictionary, which is itself an entry among the drawing's named
 * objects. A lookup goes from the database to that dictionary and on to the record, and a step
 * that finds nothing hands on a null id. Writing takes the same way, but creates the dictionary
 * when it is missing. Names become UTF-8 keys on the way in and are turned back by
 * `dataRecordName`.
 */
#include "store/data_records.h"

#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "store/data_object.h"

namespace {

using Dictionary = AcDbObjectPointer<AcDbDictionary>;

AcDbObjectId namedObjectsOf(const AcDbDatabase* database) {
    if (!database) {
        database = acdbWorkingDatabase();
    }
    return database ? database->namedObjectsDictionaryId() : AcDbObjectId();
}

AcDbObjectId findEntry(AcDbObjectId dictionaryId, std::string_view key) {
    const Dictionary dictionary(dictionaryId);
    return dictionary ? dictionary->idOf(key) : AcDbObjectId();
}

/// The entry that had the key goes only when the new one is in.
template <class Object>
AcDbObjectId setEntry(AcDbObjectId dictionaryId, std::string_view key,
                      AcDbObjectPointer<Object> object) {
    // Stays null when the dictionary cannot be opened for writing, which callers take as failure.
    AcDbObjectId id;
    if (const Dictionary dictionary{dictionaryId, AcDb::kForWrite}) {
        dictionary->setAt(key, object.get(), id);
    }
    return id;
}

AcDbObjectId findDataDictionary(const AcDbDatabase* database) {
    return findEntry(namedObjectsOf(database), kDataDictionaryKey);
}

// Looks first, because setting the key again would replace the dictionary and the records in it.
AcDbObjectId ensureDataDictionary(const AcDbDatabase* database) {
    const AcDbObjectId found = findDataDictionary(database);
    if (!found.isNull()) {
        return found;
    }
    return setEntry(namedObjectsOf(database), kDataDictionaryKey, acdbNewObject<AcDbDictionary>());
}

AcDbObjectId addRecord(const ustr& name, AcDbDatabase* database, const QVar2& content) {
    if (name.empty()) {
        return {};
    }
    auto record = acdbNewObject<DataObject2>();
    // Filled before it enters the dictionary, so that no empty record is to be found under the
    // name in between.
    record->storeForWrite() = content;
    return setEntry(ensureDataDictionary(database), TCHAR2utf8(name), std::move(record));
}

/// An entry of another class is left alone. A proxy may be an old record that could not be read.
bool upgradeEntry(AcDbObjectId dictionary, const AcDbDictionary::Entry& entry) {
    AcDbObjectPointer<AcDbObject> object(entry.id);
    const DataObject* old = DataObject::cast(object.get());
    if (!old) {
        // Another class needs no upgrade and counts as done; a proxy, or an object that cannot be
        // opened, makes the whole upgrade incomplete.
        return object && !object->isAProxy();
    }
    auto upgraded = acdbNewObject<DataObject2>(*old);
    // The new record has its copy of the store by now. The old one must not be held open while
    // `setEntry` replaces it under the same name.
    object.close();
    return !setEntry(dictionary, entry.name, std::move(upgraded)).isNull();
}

}  // namespace

AcDbObjectId createDataRecord(const ustr& name, AcDbDatabase* database) {
    return addRecord(name, database, QVar2());
}

AcDbObjectId findDataRecord(const ustr& name, AcDbDatabase* database) {
    return findEntry(findDataDictionary(database), TCHAR2utf8(name));
}

bool removeDataRecord(const ustr& name, AcDbDatabase* database) {
    // A missing record is noticed before the dictionary is opened for writing.
    if (findDataRecord(name, database).isNull()) {
        return false;
    }
    const Dictionary dictionary(findDataDictionary(database), AcDb::kForWrite);
    return dictionary && dictionary->remove(TCHAR2utf8(name)) == Acad::eOk;
}

ustr dataRecordName(AcDbObjectId record) {
    // Stays empty when the record is no `DataObject2` that can be opened, or when its owner is no
    // dictionary.
    std::string key;
    if (const AcDbObjectPointer<DataObject2> object{record}) {
        if (const Dictionary owner{object->ownerId()}) {
            owner->nameAt(record, key);
        }
    }
    return utf82TCHAR(key);
}

AcDbObjectId copyDataRecordToDatabase(AcDbDatabase* source, AcDbDatabase* destination,
                                      AcDbObjectId record) {
    if (record.isNull() || !destination) {
        return record;
    }
    const ustr name = dataRecordName(record);
    // A record of that name in the destination wins, and its content is neither compared nor
    // changed.
    if (const AcDbObjectId namesake = findDataRecord(name, destination); !namesake.isNull()) {
        return namesake;
    }
    // Reached within one database only when the name leads to no record there.
    if (source == destination) {
        return record;
    }
    const AcDbObjectPointer<DataObject2> original(record);
    // A record without a name gives the null id here, since `addRecord` refuses an empty one.
    return original ? addRecord(name, destination, original->store()) : AcDbObjectId();
}

bool upgradeDataRecords() {
    const AcDbObjectId dictionaryId = findDataDictionary(acdbWorkingDatabase());
    Dictionary dictionary(dictionaryId);
    if (!dictionary) {
        return false;
    }
    const std::vector<AcDbDictionary::Entry> entries = dictionary->entries();
    // The entries are a copy, so the dictionary can be closed; `setEntry` has to open it for
    // writing for each replacement.
    dictionary.close();

    bool complete = true;
    for (const AcDbDictionary::Entry& entry : entries) {
        // The operator does not short-circuit, so the remaining entries are still upgraded after
        // one has failed.
        complete &= upgradeEntry(dictionaryId, entry);
    }
    return complete;
}
