/*
 * Saves a section to a drawing stream and loads it back. The stream carries no field names, so the
 * writer and the reader must go through the same fields in the same order and with the same types;
 * a field added to one side alone shifts all that follow. The format version comes first because
 * the reader derives the text encoding from it. The variable store comes last and also carries
 * four style fields that have members of their own.
 */
#include "annotations/section/section.h"
#include "store/filing.h"
#include "store/variable_ids.h"

namespace {

/// In the order of the stream.
constexpr bool SectionOptions::*kFiledOptions[] = {
    &SectionOptions::option1, &SectionOptions::option2, &SectionOptions::option5,
    &SectionOptions::option6, &SectionOptions::option7, &SectionOptions::option8,
    &SectionOptions::option9, &SectionOptions::option4};

// A section files its further styles under the ids that parts use for the same fields of a style
// record.
constexpr auto kFrameLayer = Var::kLayerKind1;
constexpr auto kReferenceLineLayer = Var::kLayerKind3;
constexpr auto kLabelLineweight = Var::kFirstLineweightKind2;
constexpr auto kReferenceLineLineweight = Var::kSecondLineweightKind2;

}  // namespace

void ZIRNSection::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    const TextEncoding encoding = encodingOf(layout);
    filer.writeInt16(formatVersionOf(layout));
    filer.writePoint3d(position_);
    filer.writePoint3d(labelPosition_);
    filer.writeVector3d(direction_);
    filer.writeVector3d(normal_);
    filer.writeAcDbHandle(parentHandle_);
    writeUString(filer, parentDrawing_, encoding);
    writePointArray(filer, upperOutline_);
    writePointArray(filer, lowerOutline_);
    writeMatrix(filer, placementMatrix_);
    writeUString(filer, label_, encoding);
    writeUString(filer, textStyleName_, encoding);
    // The shared table keeps both sides in step. Its order is not numeric: option4 is filed last,
    // after option9.
    for (const auto option : kFiledOptions) {
        filer.writeBool(options_.*option);
    }
    filer.writeBool(planSection_);
    for (const double value : {markValue_, lowerLevel_, upperLevel_, textHeight_, ucsAngle_}) {
        filer.writeDouble(value);
    }
    filer.writeUInt16(labelColour_);

    // The reserved values are written back as they were read. They hold their places in the
    // stream, so leaving them out would misplace the variable store behind them.
    for (const double value : reserved_.doubles) {
        filer.writeDouble(value);
    }
    for (const AcGeVector3d& vector : reserved_.vectors) {
        filer.writeVector3d(vector);
    }
    for (const AcGePoint3d& point : reserved_.points) {
        filer.writePoint3d(point);
    }
    for (const AcGeMatrix3d& matrix : reserved_.matrices) {
        writeMatrix(filer, matrix);
    }

    // The four members are laid over a copy, since this method is const. They win over what the
    // store holds: a frame layer changed after loading replaces the older one that variables_
    // still has from the file.
    QVar2 filed = variables_;
    filed.set(kFrameLayer, frameLayer_);
    filed.set(kReferenceLineLayer, referenceLineLayer_);
    filed.set(kLabelLineweight, labelLineWeight_);
    filed.set(kReferenceLineLineweight, referenceLineLineWeight_);
    filed.dwgOutFields(filer, encoding);
}

Acad::ErrorStatus ZIRNSection::readFields(AcDbDwgFiler& filer) {
    std::int16_t version = 0;
    // An unaccepted version ends the reading before any member has been changed.
    if (const Acad::ErrorStatus status = readFormatVersion(filer, version); status != Acad::eOk) {
        return status;
    }
    const TextEncoding encoding = encodingOfVersion(version);
    filer.readPoint3d(position_);
    filer.readPoint3d(labelPosition_);
    filer.readVector3d(direction_);
    filer.readVector3d(normal_);
    filer.readAcDbHandle(parentHandle_);
    readUString(filer, parentDrawing_, encoding);
    readPointArray(filer, upperOutline_);
    readPointArray(filer, lowerOutline_);
    readMatrix(filer, placementMatrix_);
    readUString(filer, label_, encoding);
    readUString(filer, textStyleName_, encoding);
    for (const auto option : kFiledOptions) {
        filer.readBool(options_.*option);
    }
    filer.readBool(planSection_);
    for (double* value : {&markValue_, &lowerLevel_, &upperLevel_, &textHeight_, &ucsAngle_}) {
        filer.readDouble(*value);
    }
    filer.readUInt16(labelColour_);

    for (double& value : reserved_.doubles) {
        filer.readDouble(value);
    }
    for (AcGeVector3d& vector : reserved_.vectors) {
        filer.readVector3d(vector);
    }
    for (AcGePoint3d& point : reserved_.points) {
        filer.readPoint3d(point);
    }
    for (AcGeMatrix3d& matrix : reserved_.matrices) {
        readMatrix(filer, matrix);
    }

    // The store has to be read before the four members can be taken from it.
    variables_.dwgInFields(filer, encoding);
    frameLayer_ = variables_.get(kFrameLayer);
    referenceLineLayer_ = variables_.get(kReferenceLineLayer);
    // A stream without these lineweights gives the default lineweight rather than zero, which
    // would be a lineweight of its own.
    labelLineWeight_ = variables_.get(kLabelLineweight, AcDb::kLnWtByLwDefault);
    referenceLineLineWeight_ = variables_.get(kReferenceLineLineweight, AcDb::kLnWtByLwDefault);
    // Failures along the way are not checked one by one. An error shows only here, when members
    // may already have been overwritten.
    return filer.filerStatus();
}
