/*
 * Stores the fields of a section part and reads them back in one fixed sequence, so writeFields
 * and readFields must match item by item. Lineweights, cut kind and the overflow of the reference
 * list have no items of their own: writing places them in a copy of the part's variables, and
 * reading takes them out once those variables are in. The encoding of texts follows from the
 * layout on writing, and from the version number, the first item, on reading.
 */
#include "annotations/section/section_part.h"
#include "store/filing.h"
#include "store/variable_ids.h"

namespace {

// Saving and loading the overflow must name the same index.
constexpr int kReferenceListIndex = 0;

/// In the order of the part's lineweights.
constexpr std::array kLineweightVariables{Var::kEntityLineweight, Var::kFirstLineweightKind2,
                                          Var::kSecondLineweightKind2, Var::kThirdLineweight,
                                          Var::kHiddenLineweight};

/// The count is that of the bytes.
void writeModel(AcDbDwgFiler& filer, const GeometryModel& model) {
    // The records go out as they lie in memory, so a change to the layout of GeometryRecord
    // changes the stored form.
    const std::span<const GeometryRecord> records = model.records();
    writeCount<std::int32_t>(filer, records.size_bytes());
    filer.writeBytes(records.data(), records.size_bytes());
}

/// What is left behind the last whole record is dropped.
void readModel(AcDbDwgFiler& filer, GeometryModel& model) {
    const std::size_t size = readCount<std::int32_t>(filer, 1);
    // The division rounds down: if a record took 100 bytes, a size of 250 would give two records
    // and a remainder of 50.
    const std::span<GeometryRecord> records = gm_resize(model, size / sizeof(GeometryRecord));
    filer.readBytes(records.data(), records.size_bytes());
    GeometryRecord remainder;
    // The remainder is shorter than one record, so it fits. It has to be read even so, or the view
    // cache would start in the middle of it.
    filer.readBytes(&remainder, size % sizeof remainder);
}

}  // namespace

void ZIRNSectionPart::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    const TextEncoding encoding = encodingOf(layout);
    filer.writeInt16(formatVersionOf(layout));
    for (const bool flag : {fromTav_, isPipe_, fromQme_, flat_}) {
        filer.writeBoolean(flag);
    }
    references_.dwgOutFields(filer);
    filer.writeSoftPointerId(section_);
    filer.writeAcDbHandle(sourceHandle_);
    writeModel(filer, model_);
    writeRawArray<std::int32_t>(filer, viewCache_);

    // A copy, since the method is const and the part's own variables need not be up to date with
    // these members.
    QVar2 filed = ownVariables_;
    for (std::size_t index = 0; index < lineweights_.size(); ++index) {
        filed.set(kLineweightVariables[index], lineweights_[index]);
    }
    filed.set(Var::kCutKind, cutKind_);
    // Has to come before the copy is written, or the overflow would be missing from it.
    references_.saveOverflow(filed, kReferenceListIndex);
    filed.dwgOutFields(filer, encoding);
    sourceVariables_.dwgOutFields(filer, encoding);

    for (const std::int16_t colour : colours_) {
        filer.writeInt16(colour);
    }
    filer.writePoint3d(dimLinePosition_);
    writePointArray(filer, pipePoints_);
    writeUString(filer, sourceFile_, encoding);
    filer.writeHardPointerId(linetype_);
    for (const AcDbObjectId id : reservedIds_) {
        filer.writeHardPointerId(id);
    }
}

Acad::ErrorStatus ZIRNSectionPart::readFields(AcDbDwgFiler& filer) {
    std::int16_t version = 0;
    // On failure the fields are still untouched.
    if (const Acad::ErrorStatus status = readFormatVersion(filer, version); status != Acad::eOk) {
        return status;
    }
    const TextEncoding encoding = encodingOfVersion(version);
    for (bool* flag : {&fromTav_, &isPipe_, &fromQme_, &flat_}) {
        filer.readBoolean(*flag);
    }
    references_.dwgInFields(filer);
    filer.readSoftPointerId(section_);
    filer.readAcDbHandle(sourceHandle_);
    readModel(filer, model_);
    readRawArray<std::int32_t>(filer, viewCache_);

    ownVariables_.dwgInFields(filer, encoding);
    for (std::size_t index = 0; index < lineweights_.size(); ++index) {
        // A part stored without one of these variables gets the default lineweight.
        lineweights_[index] =
            ownVariables_.get(kLineweightVariables[index], AcDb::kLnWtByLwDefault);
    }
    cutKind_ = ownVariables_.get(Var::kCutKind, CutKind::kOutline);
    // Completes the list that dwgInFields began above, so it needs both that list and the
    // variables.
    references_.loadOverflow(ownVariables_, kReferenceListIndex);
    sourceVariables_.dwgInFields(filer, encoding);

    for (std::int16_t& colour : colours_) {
        filer.readInt16(colour);
    }
    filer.readPoint3d(dimLinePosition_);
    readPointArray(filer, pipePoints_);
    readUString(filer, sourceFile_, encoding);
    filer.readHardPointerId(linetype_);
    for (AcDbObjectId& id : reservedIds_) {
        filer.readHardPointerId(id);
    }
    // The items after the version are not checked one by one, so on a failure some fields may
    // already hold new values.
    return filer.filerStatus();
}
