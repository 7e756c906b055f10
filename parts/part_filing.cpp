// The first block of every part's stream, in all layouts that drawings hold.

#include "parts/part.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/records/viewport_records.h"
#include "project/foreign_objects.h"
#include "store/data_records.h"
#include "store/filing.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

namespace {

constexpr std::string_view kDxfMarker = "ZIRNPart";
// savePartVariables and loadPartVariables must use the same index to meet the same list.
constexpr int kReferenceListIndex = 0;

TextEncoding encodingOfFlag(bool legacy) {
    return legacy ? TextEncoding::kAnsi : TextEncoding::kUtf8;
}

// The stream has 16 bits for each value, so values from -32768 to 32767 come back unchanged.
void writeShape(AcDbDwgFiler& filer, const std::vector<std::int32_t>& shape) {
    writeRawArray<std::int16_t>(filer, std::vector<std::int16_t>(shape.begin(), shape.end()));
}

/// A negative count stands for an empty shape.
std::vector<std::int32_t> readShape(AcDbDwgFiler& filer) {
    // Starts at 0, so a count that could not be read gives an empty shape.
    std::int16_t count = 0;
    filer.readInt16(count);
    // The count is checked before memory is set aside for it.
    if (count <= 0 || !filer.checkCount(count, sizeof(std::int16_t))) {
        return {};
    }
    std::vector<std::int16_t> values(count);
    filer.readBytes(values.data(), values.size() * sizeof(std::int16_t));
    return {values.begin(), values.end()};
}

}  // namespace

Acad::ErrorStatus ZIRNPart::dwgOutFields(AcDbDwgFiler& filer) const {
    return savesPreviousRelease() ? dwgOutLegacyFields(filer)
                                  : writeFields(filer, StreamLayout::kCurrent);
}

Acad::ErrorStatus ZIRNPart::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return writeFields(filer, StreamLayout::kPreviousRelease);
}

// The order of the writes is the format: dwgInFields and its helpers read the fields back in the
// same sequence, so a change here needs its counterpart there and a version to tell the two apart.
// The layout decides the version number and the text encoding.
Acad::ErrorStatus ZIRNPart::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    assertReadEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgOutFields(filer); status != Acad::eOk) {
        return status;
    }
    const TextEncoding encoding = encodingOf(layout);

    // Comes before the other fields of this class because the reader needs it to know which fields
    // follow and how the texts are encoded.
    filer.writeInt16(formatVersionOf(layout));
    writeRaw(filer, partType_);
    filer.writeBool(false);  // No update is pending: these layouts have no blocks to apply.
    filer.writePoint3d(position_);
    filer.writeVector3d(direction_);

    writeShortString(filer, serieId_, encoding);
    writeShortString(filer, productCode_, encoding);
    writeShortString(filer, productKey_, encoding);
    writeShortString(filer, shownProductCode_, encoding);
    writeShape(filer, shape_);

    writeShortString(filer, description_, encoding);
    writeShortString(filer, userVariable1_, encoding);
    writeShortString(filer, userVariable2_, encoding);
    references_.dwgOutFields(filer);

    filer.writeUInt32(extraWord_);
    filer.writeInt16(0);  // The count of outline records: the cache is not saved.
    filer.writeHardPointerId(productDataRecord_);
    return filer.writeHardPointerId(productGeometryRecord_);
}

// Also runs on a part that already has contents, as in an undo. Each field is therefore either
// read or reset, and nothing from the earlier state may remain where an older layout has no value
// for it.
Acad::ErrorStatus ZIRNPart::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    if (const Acad::ErrorStatus status = readFormatVersion(filer, formatVersion_);
        status != Acad::eOk) {
        return status;
    }
    const TextEncoding encoding = encodingOfVersion(formatVersion_);

    // An undo may bring back another identity, which the subclass then takes from its store.
    guid_.clear();

    readRaw(filer, partType_);
    // Only remembered here; readOutlineFields acts on it once the old blocks have been read.
    filer.readBool(pendingUpdate_);
    filer.readPoint3d(position_);
    filer.readVector3d(direction_);
    readProductFields(filer);

    readShortString(filer, description_, encoding);
    readShortString(filer, userVariable1_, encoding);
    readShortString(filer, userVariable2_, encoding);
    references_.dwgInFields(filer);
    readOutlineFields(filer);

    // Older layouts end before these two ids, so they are nulled first.
    productDataRecord_.setNull();
    productGeometryRecord_.setNull();
    if (formatVersion_ >= FormatVersion::kVariableStore) {
        filer.readHardPointerId(productDataRecord_);
        filer.readHardPointerId(productGeometryRecord_);
    }

    // The single reads above go unchecked and the filer is asked once at the end. After an error
    // the part may be partly filled.
    if (filer.filerStatus() != Acad::eOk) {
        return filer.filerStatus();
    }
    // Asked only after the whole block has been read; eMakeMeProxy tells the host to keep the
    // object as a proxy.
    return staysProxyInOtherDrawing(*this) ? Acad::eMakeMeProxy : Acad::eOk;
}

// The version decides which texts are present. A layout without a product code leaves it empty,
// and one without a shown code gets the product key in its place. Reading a text that the stream
// does not hold would shift everything after it.
void ZIRNPart::readProductFields(AcDbDwgFiler& filer) {
    const TextEncoding encoding = encodingOfVersion(formatVersion_);
    readShortString(filer, serieId_, encoding);
    if (formatVersion_ >= FormatVersion::kProductCode) {
        readShortString(filer, productCode_, encoding);
    } else {
        productCode_.clear();
    }
    readShortString(filer, productKey_, encoding);
    if (formatVersion_ >= FormatVersion::kShownProductCode) {
        readShortString(filer, shownProductCode_, encoding);
    } else {
        shownProductCode_ = narrowToUstr(productKey_);
    }
    shape_ = readShape(filer);
}

void ZIRNPart::readOutlineFields(AcDbDwgFiler& filer) {
    // The old blocks are read as raw bytes of 9 each, so the struct must have no padding.
    static_assert(sizeof(LegacyBlock) == 9);
    extraWord_ = 0;
    outline_.clear();
    legacyBlocks_.clear();

    // The version that brought the product code also replaced the old blocks by the extra word and
    // the outline records. The count of 0 that writeFields puts there is read here as an empty
    // outline.
    if (formatVersion_ >= FormatVersion::kProductCode) {
        filer.readUInt32(extraWord_);
        readRawArray<std::int16_t>(filer, outline_);
        return;
    }
    // A part that keeps its legacy blocks is left with them and with the pending flag; for the
    // others the update is applied at once.
    if (readRawArray<std::int32_t>(filer, legacyBlocks_) == Acad::eOk && !keepsLegacyBlocks()) {
        applyPendingUpdate();
    }
}

void ZIRNPart::applyPendingUpdate() {
    if (pendingUpdate_) {
        // Leaves an outline of a header without elements. Its state is neither hidden nor
        // complete, so buildDrawModel adds nothing from it and still builds the body.
        setCachedOutline(-AcGeVector3d::kZAxis, Presentation::kDoubleLine,
                         OutlineState::kBesideBody, gm_model());
        finishPendingUpdate();
    }
}

void ZIRNPart::finishPendingUpdate() {
    pendingUpdate_ = false;
    legacyBlocks_ = {};
}

// Changes only the number in memory. What writeFields puts in a stream follows from the layout,
// not from this member.
int ZIRNPart::upgradeVersion() {
    assertWriteEnabled();
    formatVersion_ = FormatVersion::kCurrent;
    return 0;
}

// Puts in the store what the stream written by writeFields has no place for: the references that
// overflow, the room and the device id. Blank texts are left out, but the format id is always set.
void ZIRNPart::savePartVariables(QVar2& filedStore) const {
    references_.saveOverflow(filedStore, kReferenceListIndex);

    filedStore.setUnlessBlank(Var::kRoomCode, roomCode_);
    filedStore.setUnlessBlank(Var::kRoomName, roomName_);
    filedStore.setUnlessBlank(Var::kRoomGuid, roomGuid_);

    filedStore.set(Var::kDeviceIdFormatId, deviceId_.formatId);
    filedStore.setUnlessBlank(Var::kDeviceIdFormatName, deviceId_.formatName);
    filedStore.setUnlessBlank(Var::kDeviceIdFormatText, deviceId_.format);
    filedStore.setUnlessBlank(Var::kDeviceId, deviceId_.text);
}

// Every field is assigned, so the values the part had before do not survive a load.
void ZIRNPart::loadPartVariables(QVar2& store) {
    references_.loadOverflow(store, kReferenceListIndex);

    roomCode_ = store.get(Var::kRoomCode);
    roomName_ = store.get(Var::kRoomName);
    roomGuid_ = store.get(Var::kRoomGuid);
    loadDeviceId(store);
}

// The flag chooses ANSI over UTF-8 and is not itself written, so the reader must pass the same
// one.
Acad::ErrorStatus ZIRNPart::dwgOutWideString(AcDbDwgFiler& filer, const ustr& text, bool legacy) {
    return writeShortString(filer, text, encodingOfFlag(legacy));
}

Acad::ErrorStatus ZIRNPart::dwgInWideString(AcDbDwgFiler& filer, ustr& text, bool legacy) {
    return readShortString(filer, text, encodingOfFlag(legacy));
}

// Takes no flag: narrow text is UTF-8 in both directions here.
Acad::ErrorStatus ZIRNPart::dwgOutNarrowString(AcDbDwgFiler& filer, const astr& text) {
    return writeShortString(filer, text, TextEncoding::kUtf8);
}

Acad::ErrorStatus ZIRNPart::dwgInNarrowString(AcDbDwgFiler& filer, astr& text) {
    return readShortString(filer, text, TextEncoding::kUtf8);
}

// Of the part's own data only the position goes out, after the marker that dxfInFields looks for.
Acad::ErrorStatus ZIRNPart::dxfOutFields(AcDbDxfFiler& filer) const {
    assertReadEnabled();
    const Acad::ErrorStatus status = AcDbEntity::dxfOutFields(filer);
    return status == Acad::eOk ? dxfOutSection(filer, kDxfMarker, position_) : status;
}

// The marker has to precede the point, since a reader finds its section by it. The filer's status
// covers both writes.
Acad::ErrorStatus ZIRNPart::dxfOutSection(AcDbDxfFiler& filer, std::string_view marker,
                                          const AcGePoint3d& point) {
    filer.writeSubclassMarker(marker);
    filer.writePoint3d(AcDb::kDxfXCoord, point);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPart::dxfInFields(AcDbDxfFiler& filer) {
    assertWriteEnabled();
    // Without the marker nothing is read and the position stays as it was.
    if (AcDbEntity::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInPosition(filer);
}

Acad::ErrorStatus ZIRNPart::dxfInPosition(AcDbDxfFiler& filer) {
    // Starts from the present position, so a section without a point sets the same position again.
    AcGeVector3d fromOrigin = position_.asVector();
    const Acad::ErrorStatus status = dxfInVector(filer, fromOrigin);
    setPosition(AcGePoint3d::kOrigin + fromOrigin);
    return status;
}

// Takes points until another group turns up, the last one winning. Given code 10 with (1, 2, 0)
// and then code 100, the vector becomes (1, 2, 0), the 100 goes back for the next reader and the
// answer is eEndOfFile. That status is the normal end here, not a failure; a read that stops for
// another reason gives eInvalidResBuf.
Acad::ErrorStatus ZIRNPart::dxfInVector(AcDbDxfFiler& filer, AcGeVector3d& vector) {
    DxfGroup group;
    Acad::ErrorStatus status = Acad::eOk;
    while ((status = filer.readItem(group)) == Acad::eOk) {
        if (group.code != AcDb::kDxfXCoord) {
            filer.pushBackItem();
            return Acad::eEndOfFile;
        }
        vector = group.point.asVector();
    }
    return status == Acad::eEndOfFile ? status : Acad::eInvalidResBuf;
}

Acad::ErrorStatus ZIRNPart::deepClone(AcDbObject* owner, AcDbObject*& clone, AcDbIdMapping& mapping,
                                      bool isPrimary) const {
    assertReadEnabled();
    const Acad::ErrorStatus status = AcDbEntity::deepClone(owner, clone, mapping, isPrimary);
    // The host may report success without having made a clone; there is then nothing to link.
    ZIRNPart* copy = status == Acad::eOk ? cast(clone) : nullptr;
    if (!copy) {
        return status;
    }
    // Comes before the return below because a part without linked records is the very one whose
    // records are found by name.
    copyNamedProductRecords(mapping);
    if (productDataRecord_.isNull() && productGeometryRecord_.isNull()) {
        return status;
    }

    AcDbDatabase* source = nullptr;
    AcDbDatabase* destination = nullptr;
    mapping.origDb(source);
    mapping.destDb(destination);
    // A null id stays null, and so does the link if either database is unknown.
    const auto recordOfCopy = [&](AcDbObjectId record) {
        return source && destination && !record.isNull()
                   ? copyDataRecordToDatabase(source, destination, record)
                   : AcDbObjectId();
    };
    // The copy must point to records in its own database, so both ids are replaced by those of the
    // copied records.
    copy->setProductDataRecordId(recordOfCopy(productDataRecord_));
    copy->setProductGeometryRecordId(recordOfCopy(productGeometryRecord_));
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNPart::wblockClone(AcDbObject* owner, AcDbObject*& clone,
                                        AcDbIdMapping& mapping, bool isPrimary) const {
    // The host itself takes along what the part is linked to.
    const Acad::ErrorStatus status = AcDbEntity::wblockClone(owner, clone, mapping, isPrimary);
    if (status == Acad::eOk) {
        copyNamedProductRecords(mapping);
    }
    return status;
}

// Handles records that the part finds without holding their ids. Only a missing id leads to a
// copy, as linked records travel by other means. The new ids are not kept, so the clone has to
// find the records in the same way.
void ZIRNPart::copyNamedProductRecords(const AcDbIdMapping& mapping) const {
    AcDbDatabase* source = nullptr;
    AcDbDatabase* destination = nullptr;
    mapping.origDb(source);
    mapping.destDb(destination);
    // Within one database the clone finds the same records, so there is nothing to copy.
    if (!source || !destination || source == destination) {
        return;
    }
    if (productDataRecord_.isNull()) {
        copyDataRecordToDatabase(source, destination, findProductDataRecord());
    }
    if (productGeometryRecord_.isNull()) {
        copyDataRecordToDatabase(source, destination, findProductGeometryRecord());
    }
}
