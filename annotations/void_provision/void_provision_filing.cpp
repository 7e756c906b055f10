/*
 * Files a void in drawings as one fixed sequence of fields, which the writer and the reader must
 * keep in step. A version number comes first; on writing it goes with the chosen layout, on
 * reading it decides the encoding of every text after it. The id lists file themselves and pass
 * their overflow through the variables, which therefore come last. DXF gets a marker only.
 */
#include "annotations/void_provision/void_provision.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "store/filing.h"
#include "store/variable_ids.h"

namespace {

/// The id lists, in the order of the stream.
enum ListIndex { kWalls, kObjects, kReferences };

void writeText(AcDbDwgFiler& filer, const ustr& text, StreamLayout layout) {
    if (layout == StreamLayout::kCurrent) {
        writeUString(filer, text, TextEncoding::kUtf8);
    } else {
        writeLegacyTerminatedString(text, filer);
    }
}

void writeTexts(AcDbDwgFiler& filer, const std::vector<ustr>& texts, StreamLayout layout) {
    if (layout == StreamLayout::kCurrent) {
        writeStringList(texts, filer);
    } else {
        writeLegacyTerminatedStringList(filer, texts);
    }
}

/// A choice that this release does not know counts as 0.
std::int32_t readChoice(AcDbDwgFiler& filer, std::int32_t highest) {
    std::int32_t choice = 0;
    filer.readInt32(choice);
    // For a highest value of 2, both 3 and -1 become 0, so later code meets only shapes and states
    // it has names for.
    return choice >= 0 && choice <= highest ? choice : 0;
}

}  // namespace

void ZIRNVoidProvision::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    filer.writeInt16(layout == StreamLayout::kCurrent ? FormatVersion::kCurrent
                                                      : FormatVersion::kPreviousReleaseOfVoids);
    writeText(filer, guid_, layout);
    filer.writePoint3d(position_);
    filer.writeVector3d(normal_);
    filer.writeVector3d(direction_);
    filer.writeInt32(shape_);
    filer.writeDouble(length_);
    filer.writeDouble(height_);
    filer.writeDouble(width_);
    filer.writeUInt32(disciplines_);
    writeText(filer, ownerText_, layout);
    filer.writeInt32(existing_);
    writeText(filer, note_, layout);
    filer.writeInt32(constructorStatus_);
    writeText(filer, constructorFeedback_, layout);

    links_.walls.dwgOutFields(filer);
    links_.objects.dwgOutFields(filer);
    // Names and handles alternate here, wall before ducts each time, unlike the order of the
    // struct's members. The reader follows the same sequence.
    writeText(filer, links_.wallXrefName, layout);
    writeTexts(filer, links_.ductXrefNames, layout);
    writeText(filer, links_.wallXrefHandle, layout);
    writeTexts(filer, links_.ductXrefHandles, layout);
    references_.dwgOutFields(filer);

    // The overflow goes into a copy, because this method is const and the void's own variables
    // must not pick up filing entries. The list index keeps the three apart, and all must be saved
    // before the copy is written.
    QVar2 filed = variables_;
    links_.walls.saveOverflow(filed, kWalls);
    links_.objects.saveOverflow(filed, kObjects);
    references_.saveOverflow(filed, kReferences);
    filed.dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus ZIRNVoidProvision::readFields(AcDbDwgFiler& filer) {
    std::int16_t version = 0;
    // Leaves before any field is touched if the version cannot be accepted.
    if (const Acad::ErrorStatus status = readFormatVersion(filer, version); status != Acad::eOk) {
        return status;
    }
    // One reader serves both layouts: only the encoding differs, and it must be known before the
    // first text, the GUID.
    const TextEncoding encoding =
        version >= FormatVersion::kUtf8OfVoids ? TextEncoding::kUtf8 : TextEncoding::kAnsi;

    readUString(filer, guid_, encoding);
    filer.readPoint3d(position_);
    filer.readVector3d(normal_);
    filer.readVector3d(direction_);
    shape_ = readChoice(filer, VoidShape::kRound);
    filer.readDouble(length_);
    filer.readDouble(height_);
    filer.readDouble(width_);
    filer.readUInt32(disciplines_);
    readUString(filer, ownerText_, encoding);
    existing_ = readChoice(filer, 1);
    readUString(filer, note_, encoding);
    constructorStatus_ = readChoice(filer, ConstructorStatus::kNotAccepted);
    readUString(filer, constructorFeedback_, encoding);

    // The object may already hold links, so reading starts from empty ones.
    links_ = {};
    links_.walls.dwgInFields(filer);
    links_.objects.dwgInFields(filer);
    readUString(filer, links_.wallXrefName, encoding);
    readStringList(links_.ductXrefNames, filer, encoding);
    readUString(filer, links_.wallXrefHandle, encoding);
    readStringList(links_.ductXrefHandles, filer, encoding);
    references_.dwgInFields(filer);

    variables_.dwgInFields(filer, encoding);
    // Possible only now that the variables are in; each list needs the index it was saved under.
    links_.walls.loadOverflow(variables_, kWalls);
    links_.objects.loadOverflow(variables_, kObjects);
    references_.loadOverflow(variables_, kReferences);
    // Only a missing setting becomes 1; a stored one stays, even if it is 0.
    if (!variables_.exists(Var::kVoidSetting)) {
        variables_.set(Var::kVoidSetting, 1);
    }
    // The reads above are not checked one by one; a failure among them shows here.
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNVoidProvision::dxfOutFields(AcDbDxfFiler& filer) const {
    return writeDxfMarker(filer, *desc());
}

// The void's fields keep the values they had before.
Acad::ErrorStatus ZIRNVoidProvision::dxfInFields(AcDbDxfFiler& filer) {
    readDxfMarker(filer, *desc());
    return filer.filerStatus();
}
