#include "platform/host/database/symbol_table.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/windows/code_pages.h"

ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcDbSymbolTableRecord, AcDbObject);
ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcDbSymbolTable, AcDbObject);

const std::string& AcDbSymbolTableRecord::name() const {
    assertReadEnabled();
    return name_;
}

Acad::ErrorStatus AcDbSymbolTableRecord::setName(std::string_view name) {
    assertWriteEnabled();
    if (name.empty()) {
        return Acad::eInvalidInput;
    }
    const auto* table = AcDbSymbolTable::cast(ObjectTable::peek(ownerId()));
    if (database() && table && !table->allowsEqualNames()) {
        const AcDbObjectId holder = acdbSymbolId(ownerId(), name);
        if (!holder.isNull() && holder != objectId()) {
            return Acad::eDuplicateRecordName;
        }
    }
    rename(std::string(name));
    return Acad::eOk;
}

void AcDbSymbolTableRecord::rename(std::string name) {
    const auto* table = AcDbSymbolTable::cast(ObjectTable::peek(ownerId()));
    if (database() && table && name != name_) {
        table->indexStands_ = false;
    }
    name_ = std::move(name);
}

bool AcDbSymbolTableRecord::isDependent() const {
    return name().find('|') != std::string::npos;
}

Acad::ErrorStatus AcDbSymbolTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    return filer.writeString(name_);
}

Acad::ErrorStatus AcDbSymbolTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    std::string name;
    filer.readString(name);
    rename(std::move(name));
    return filer.filerStatus();
}

void AcDbSymbolTable::buildIndex() const {
    index_.clear();
    indexStands_ = true;
    for (const AcDbObjectId id : records_.all()) {
        const AcDbObject* member = ObjectTable::peek(id);
        if (const auto* record = AcDbSymbolTableRecord::cast(member)) {
            index_.emplace(acdbFoldedName(record->name_), id);
        } else if (!member) {
            indexStands_ = false;  // The file is still being read.
        }
    }
}

AcDbObjectId AcDbSymbolTable::idOf(std::string_view name, bool getErased) const {
    assertReadEnabled();
    if (!indexStands_) {
        buildIndex();
    }
    AcDbObjectId lastErased;
    const auto [first, last] = index_.equal_range(acdbFoldedName(name));
    for (auto entry = first; entry != last; ++entry) {
        if (!entry->second.isErased()) {
            return entry->second;
        }
        lastErased = entry->second;
    }
    return getErased ? lastErased : AcDbObjectId();
}

Acad::ErrorStatus AcDbSymbolTable::getAt(std::string_view name, AcDbObjectId& id,
                                         bool getErased) const {
    id = idOf(name, getErased);
    return id.isNull() ? Acad::eKeyNotFound : Acad::eOk;
}

std::string AcDbSymbolTable::nextAnonymousName() {
    std::string name;
    do {
        name = std::string(kAnonymousBlockName) + std::to_string(++lastAnonymous_);
    } while (!idOf(name, true).isNull());
    return name;
}

Acad::ErrorStatus AcDbSymbolTable::add(AcDbObjectId& id, AcDbSymbolTableRecord* record) {
    id.setNull();
    if (!database()) {
        return Acad::eNoDatabase;
    }
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    if (!record || record->name_.empty()) {
        return Acad::eInvalidInput;
    }
    if (!record->isKindOf(recordClass_)) {
        return Acad::eNotThatKindOfClass;
    }
    if (!allowsEqualNames() && has(record->name_)) {
        return Acad::eDuplicateRecordName;
    }
    ObjectTable& objects = database()->objects();
    if (const Acad::ErrorStatus status = objects.add(record, objectId()); status != Acad::eOk) {
        return status;
    }

    if (AcDbBlockTableRecord::cast(record) &&
        acdbFoldedName(record->name_) == kAnonymousBlockName) {
        record->name_ = nextAnonymousName();
    }
    id = record->objectId();
    records_.append(id);
    index_.emplace(acdbFoldedName(record->name_), id);
    objects.announceAppended(*record);
    return Acad::eOk;
}

Acad::ErrorStatus AcDbSymbolTable::add(AcDbSymbolTableRecord* record) {
    AcDbObjectId id;
    return add(id, record);
}

AcDbSymbolTableIterator AcDbSymbolTable::newIterator(bool skipErased) const {
    assertReadEnabled();
    return {objectId(), records_.all(), skipErased};
}

AcDbObjectIdArray AcDbSymbolTable::memberIds() const {
    return records_.living();
}

Acad::ErrorStatus AcDbSymbolTable::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    return records_.dwgOut(filer);
}

Acad::ErrorStatus AcDbSymbolTable::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    indexStands_ = indexStands_ && !MemberList::isFiledBy(filer);
    return records_.dwgIn(filer);
}

AcDbObjectId acdbSymbolId(AcDbObjectId table, std::string_view name) {
    const AcDbObjectPointer<AcDbSymbolTable> opened(table);
    return opened ? opened->idOf(name) : AcDbObjectId();
}

std::string acdbSymbolName(AcDbObjectId record) {
    const AcDbObjectPointer<AcDbSymbolTableRecord> opened(record, AcDb::kForRead, true);
    return opened ? opened->name() : std::string();
}

std::string acdbFoldedName(std::string_view name) {
    return win::toUpper(name);
}
