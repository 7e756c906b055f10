/*
 * Wraps a variable store in two database objects, an old and a present one, and files it behind
 * the fields of the base class. The old stream carries no format version and its texts are read as
 * ANSI; the present one starts with a version, from which the reader takes the encoding. The
 * accessors reach the store through `store` or `storeForWrite`, so that the check for access comes
 * first.
 */
#include "store/data_object.h"

#include "platform/libraries/qgeom/model.h"
#include "store/filing.h"

ACRX_DXF_DEFINE_MEMBERS(DataObject, AcDbObject, "DataObject", "Korvex");
ACRX_DXF_DEFINE_MEMBERS(DataObject2, AcDbObject, "DataObject2", "Korvex");

const QVar2& DataObject::store() const {
    assertReadEnabled();
    return store_;
}

bool DataObject::getGeometryRecords(std::int32_t id, gm_model& model) const {
    // Emptied before the test, so that a caller does not keep an earlier model when there is no
    // block.
    gm_empty(model);
    return store().getBytesLength(id) > 0 && store().getGeometryRecords(id, model);
}

Acad::ErrorStatus DataObject::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    // Takes up what `writeOwnerForWblock` put between the base fields and the store; the three
    // steps must keep the order of the writer.
    skipOwnerForWblock(filer);
    return store_.dwgInFields(filer, TextEncoding::kAnsi);
}

Acad::ErrorStatus DataObject::dwgOutFields(AcDbDwgFiler& filer) const {
    return dwgOutLegacyFields(filer);
}

Acad::ErrorStatus DataObject::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    AcDbObject::dwgOutFields(filer);
    writeOwnerForWblock(filer, *this);
    return store_.dwgOutLegacyFields(filer);
}

// Copies the content through the checked accessor, so the old object must be open for reading.
DataObject2::DataObject2(const DataObject& old) : store_(old.store()) {}

const QVar2& DataObject2::store() const {
    assertReadEnabled();
    return store_;
}

QVar2& DataObject2::storeForWrite() {
    // Checked before the reference is handed out, since changes made through it are not checked
    // again.
    assertWriteEnabled();
    return store_;
}

bool DataObject2::getInt16(std::int32_t id, std::int16_t& value) const {
    return store().getInt16(id, value);
}

bool DataObject2::getInt32(std::int32_t id, std::int32_t& value) const {
    return store().getInt32(id, value);
}

int DataObject2::getBytesLength(std::int32_t id) const {
    return store().getBytesLength(id);
}

bool DataObject2::getBytes(std::int32_t id, void* buffer, std::size_t size) const {
    return store().getBytes(id, buffer, size);
}

bool DataObject2::getGeometryRecords(std::int32_t id, gm_model& model) const {
    return store().getGeometryRecords(id, model);
}

bool DataObject2::getBlobArray(std::int32_t id, std::vector<ByteBlock>& blocks) const {
    return store().getBlobArray(id, blocks);
}

bool DataObject2::setInt16(std::int32_t id, std::int16_t value) {
    return storeForWrite().setInt16(id, value);
}

bool DataObject2::setInt32(std::int32_t id, std::int32_t value) {
    return storeForWrite().setInt32(id, value);
}

bool DataObject2::setBytes(std::int32_t id, const void* data, std::size_t length) {
    return storeForWrite().setBytes(id, data, length);
}

bool DataObject2::setBlobArray(std::int32_t id, std::vector<ByteBlock> blocks) {
    // The caller's blocks are moved on, which spares a second copy of their bytes.
    return storeForWrite().setBlobArray(id, std::move(blocks));
}

Acad::ErrorStatus DataObject2::dwgInFields(AcDbDwgFiler& filer) {
    AcDbObject::dwgInFields(filer);
    std::int16_t version = 0;
    // Without a version the encoding of the texts is unknown, so the store is not read then.
    if (readFormatVersion(filer, version) != Acad::eOk) {
        return filer.filerStatus();
    }
    skipOwnerForWblock(filer);
    return store_.dwgInFields(filer, encodingOfVersion(version));
}

Acad::ErrorStatus DataObject2::dwgOutFields(AcDbDwgFiler& filer) const {
    // Both ways end in `writeFields` and differ there only in the layout.
    return savesPreviousRelease() ? dwgOutLegacyFields(filer)
                                  : writeFields(filer, StreamLayout::kCurrent);
}

Acad::ErrorStatus DataObject2::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return writeFields(filer, StreamLayout::kPreviousRelease);
}

// Version and encoding come from the same layout, so that `dwgInFields` can derive the one from
// the other. It reads in this order too, and a change here needs the same change there.
Acad::ErrorStatus DataObject2::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    AcDbObject::dwgOutFields(filer);
    filer.writeInt16(formatVersionOf(layout));
    writeOwnerForWblock(filer, *this);
    return store_.dwgOutFields(filer, encodingOf(layout));
}
