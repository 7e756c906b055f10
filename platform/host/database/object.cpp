/*
 * Decides who may read or write a database object, and files, copies and erases it. Access comes
 * from direct opens, a transaction, host access or a null id, and any one of them is enough. A
 * write that passes its check is reported to the `ObjectTable` of the database, which also carries
 * out upgrades and erasures. `dwgOut` and `dwgIn` put owner and extended data before the virtual
 * field methods, and `clone` runs one after the other through memory.
 */
#include "platform/host/database/object.h"

#include "platform/host/barrier.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/internal/id_table.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/memory_filer.h"

namespace {

[[noreturn]] void throwNotOpen(const AcDbObject& object, const char* purpose) {
    throw OpenModeError(std::string(object.isA()->name()) + " " + object.handle().ascii() +
                        " is not open for " + purpose);
}

}  // namespace

ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcDbObject, AcRxObject);

AcDbObject::AcDbObject() = default;

AcDbObject::~AcDbObject() {
    // A module that deletes what belongs to a database must not leave a pointer behind.
    if (IdEntry* entry = entryOf(id_); entry && entry->object == this) {
        entry->object = nullptr;
    }
}

bool AcDbObject::isReadEnabled() const {
    return directOpens_ > 0 || transactionAccess_ != Access::None || hostAccess_ || id_.isNull();
}

bool AcDbObject::isWriteEnabled() const {
    return directWrite_ || transactionAccess_ == Access::Write || hostAccess_ || id_.isNull();
}

void AcDbObject::assertReadEnabled() const {
    if (!isReadEnabled()) {
        throwNotOpen(*this, "read");
    }
}

void AcDbObject::assertWriteEnabled(bool autoUndo, bool recordModified) {
    if (!isWriteEnabled()) {
        throwNotOpen(*this, "write");
    }
    // A new object has no database and host access is silent by design, so neither is recorded.
    if (AcDbDatabase* home = hostAccess_ ? nullptr : database()) {
        home->objects().noteWrite(*this, autoUndo, recordModified);
    }
}

Acad::ErrorStatus AcDbObject::upgradeOpen() {
    AcDbDatabase* home = database();
    return home ? home->objects().upgrade(*this) : Acad::eOk;
}

Acad::ErrorStatus AcDbObject::downgradeOpen() {
    // The count of opens stays, so the object is still open for read and needs its `close`.
    directWrite_ = false;
    return Acad::eOk;
}

Acad::ErrorStatus AcDbObject::close() {
    // A writer is always the first to open, so its access lasts until the last close.
    if (directOpens_ > 0 && --directOpens_ == 0) {
        directWrite_ = false;
    }
    return Acad::eOk;
}

Acad::ErrorStatus AcDbObject::erase(bool erasing) {
    AcDbDatabase* home = database();
    if (!home) {
        return Acad::eNoDatabase;
    }
    if (!isWriteEnabled()) {
        return Acad::eNotOpenForWrite;
    }
    // Asking for the state it already has records nothing: erasing twice answers `eWasErased`,
    // reviving a living object `eOk`.
    if (erased_ == erasing) {
        return erasing ? Acad::eWasErased : Acad::eOk;
    }
    return home->objects().setErased(*this, erasing);
}

AcDbObject* AcDbObject::clone() const {
    assertReadEnabled();
    std::unique_ptr<AcDbObject> copy;
    const Acad::ErrorStatus status = statusBehindBarrier(Callee::of(*this), "clone", [&] {
        copy.reset(static_cast<AcDbObject*>(isA()->create()));
        if (!copy) {
            return Acad::eNotApplicable;
        }
        AcDbMemoryFiler filer(AcDb::kCopyFiler);
        const Acad::ErrorStatus written = dwgOut(filer);
        // The filer reads from its own position, still at the first byte after writing, so no
        // rewind is needed.
        return written == Acad::eOk ? copy->dwgIn(filer) : written;
    });
    if (status != Acad::eOk) {
        return nullptr;
    }
    // The copy has a null id, so `dwgIn` gave it the owner of the source, to which it does not
    // belong.
    copy->owner_.setNull();
    return copy.release();
}

Acad::ErrorStatus AcDbObject::dwgOutFields(AcDbDwgFiler& filer) const {
    assertReadEnabled();
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbObject::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbObject::dwgOut(AcDbDwgFiler& filer) const {
    assertReadEnabled();
    const std::string_view extendedData = ObjectTable::xDataBytes(*this);
    // `dwgIn` reads in this same order. With 12 bytes of extended data the stream holds the owner,
    // the number 12, those bytes and then the fields.
    filer.writeSoftPointerId(owner_);
    filer.writeUInt32(static_cast<std::uint32_t>(extendedData.size()));
    filer.writeBytes(extendedData.data(), extendedData.size());

    const Acad::ErrorStatus status = dwgOutFields(filer);
    return status == Acad::eOk ? filer.filerStatus() : status;
}

Acad::ErrorStatus AcDbObject::dwgIn(AcDbDwgFiler& filer) {
    // Must come before the host access, under which it would pass for a closed object and report
    // nothing. After it, the checks in the field readers no longer report one by one.
    assertWriteEnabled();
    const HostAccess access(*this);

    AcDbObjectId owner;
    std::uint32_t size = 0;
    filer.readSoftPointerId(owner);
    filer.readUInt32(size);
    // A size that fails the check is taken as 0, so it never becomes an allocation.
    std::string extendedData(filer.checkCount(size, 1) ? size : 0, '\0');
    if (filer.readBytes(extendedData.data(), extendedData.size()) == Acad::eOk) {
        // Damaged extended data becomes the status of the filer, and the test below then stops
        // before owner and fields are changed.
        filer.setFilerStatus(ObjectTable::setXDataBytes(*this, extendedData));
    }
    if (filer.filerStatus() != Acad::eOk) {
        return filer.filerStatus();
    }
    // Taking on the state of another object does not move one out of its container.
    if (id_.isNull() || filer.filerType() != AcDb::kCopyFiler) {
        owner_ = owner;
    }

    const Acad::ErrorStatus status = dwgInFields(filer);
    return status == Acad::eOk ? filer.filerStatus() : status;
}

Acad::ErrorStatus AcDbObject::dxfOutFields(AcDbDxfFiler& filer) const {
    // Overrides that call their base first get the access check from here.
    assertReadEnabled();
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbObject::dxfInFields(AcDbDxfFiler& filer) {
    assertWriteEnabled();
    return filer.filerStatus();
}
