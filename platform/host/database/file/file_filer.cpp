/*
 * Turns the fields of objects into bytes for a file and back. On the way out an id is written as
 * its handle and the offset is noted; on the way in the handle is looked up in the database. The
 * functions at the end run an object's own field methods on a filer and give back the first
 * failure, whether the object or the filer noticed it.
 */
#include "platform/host/database/file/file_filer.h"

#include "platform/host/barrier.h"
#include "platform/host/database/internal/id_table.h"
#include "platform/host/database/internal/object_table.h"

void FileOutFiler::clear() {
    bytes_.clear();
    references_.clear();
    metForeignId_ = false;
    resetFilerStatus();
}

Acad::ErrorStatus FileOutFiler::putBytes(const void* bytes, std::size_t count) {
    // Records count their parts in 32 bits.
    if (count > UINT32_MAX - bytes_.size()) {
        return Acad::eInvalidInput;
    }
    bytes_.putBytes({static_cast<const std::uint8_t*>(bytes), count});
    return Acad::eOk;
}

Acad::ErrorStatus FileOutFiler::putId(AcDb::ReferenceType type, AcDbObjectId id) {
    const IdEntry* entry = entryOf(id);
    const bool isOurs = entry && entry->database == &database_;
    // Once set it stays so until clear, whatever ids follow. A null id does not count as foreign.
    metForeignId_ = metForeignId_ || (!isOurs && !id.isNull());
    // Must come before the handle is written, so that the offset names its first byte: after 12
    // bytes of fields it is 12.
    references_.push_back({type, static_cast<std::uint32_t>(bytes_.size())});
    const AcDbHandle handle = isOurs && !id.isEffectivelyErased() ? entry->handle : AcDbHandle();
    return putBytes(&handle, sizeof handle);
}

const std::string& FileInFiler::drawingFile() const {
    return database_.getFilename();
}

Acad::ErrorStatus FileInFiler::seek(std::size_t offset) {
    if (offset > bytes_.size()) {
        return Acad::eInvalidInput;
    }
    position_ = offset;
    return Acad::eOk;
}

Acad::ErrorStatus FileInFiler::getBytes(void* bytes, std::size_t count) {
    // All or nothing: a read that asks for too much copies nothing and leaves the position where
    // it was.
    if (count > bytesLeft()) {
        return Acad::eEndOfFile;
    }
    std::copy_n(bytes_.data() + position_, count, static_cast<std::uint8_t*>(bytes));
    position_ += count;
    return Acad::eOk;
}

Acad::ErrorStatus FileInFiler::getId(AcDb::ReferenceType, AcDbObjectId& id) {
    AcDbHandle handle;
    const Acad::ErrorStatus status = getBytes(&handle, sizeof handle);
    id = database_.idOfHandle(handle);
    return status;
}

std::string drawingFileOf(const AcDbDwgFiler& filer) {
    if (const auto* out = dynamic_cast<const FileOutFiler*>(&filer)) {
        return out->drawingFile();
    }
    const auto* in = dynamic_cast<const FileInFiler*>(&filer);
    return in ? in->drawingFile() : std::string();
}

Acad::ErrorStatus fileFieldsOut(const AcDbObject& object, AcDbDwgFiler& filer) {
    const HostAccess access(object);
    const Acad::ErrorStatus status = statusBehindBarrier(
        Callee::of(object), "dwgOutFields", [&] { return object.dwgOutFields(filer); });
    return status == Acad::eOk ? filer.filerStatus() : status;
}

Acad::ErrorStatus fileFieldsIn(AcDbObject& object, AcDbDwgFiler& filer) {
    const HostAccess access(object);
    const Acad::ErrorStatus status = statusBehindBarrier(Callee::of(object), "dwgInFields",
                                                         [&] { return object.dwgInFields(filer); });
    return status == Acad::eOk ? filer.filerStatus() : status;
}
