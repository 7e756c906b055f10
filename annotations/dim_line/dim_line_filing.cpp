// The dimension line in drawings, in all layouts since the first.

#include "annotations/dim_line/dim_line.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "project/project.h"
#include "store/filing.h"
#include "store/legacy_variable_list.h"
#include "store/variable_ids.h"

namespace {

/// That of a stream from before there were versions.
constexpr std::int16_t kNoVersion = 0;
/// Of the frame that a stream with an angle in place of directions stands for.
constexpr std::int16_t kFrameFromAngle = 1;
// Saving and loading must use the same index, or the list does not find its entries again.
constexpr int kAttachedListIndex = 0;

// Takes the axis by value, since `rotateBy` changes the vector it is called on.
AcGeVector3d turned(AcGeVector3d axis, double angle) {
    return axis.rotateBy(angle, AcGeVector3d::kZAxis);
}

AcDb::LineWeight filedLineWeight(const QVar2& store, Int16Variable id) {
    return static_cast<AcDb::LineWeight>(store.get(id, AcDb::kLnWtByLwDefault));
}

}  // namespace

// Up to `kTrueTextHeight` the stored number is a factor: 1.5 with a project height of 100 gives
// 150. Without a project the built-in height takes its place.
double ZIRNDimLine::textHeight() const {
    assertReadEnabled();
    if (version_ >= FormatVersion::kTrueTextHeight) {
        return storedTextHeight_;
    }
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    return storedTextHeight_ *
           (project ? project->record().textHeight : ProjectDisplaySettings::builtIn().textHeight);
}

double ZIRNDimLine::setTextHeight(double height) {
    assertWriteEnabled();
    // Without the current version, `textHeight` would go on multiplying the new height by that of
    // the project. For an old line the value returned is the former factor, not a height.
    version_ = FormatVersion::kCurrent;
    return std::exchange(storedTextHeight_, height);
}

/// Both layouts that are written hold a true height, never a factor.
double ZIRNDimLine::filedTextHeight() const {
    if (version_ >= FormatVersion::kTrueTextHeight) {
        return storedTextHeight_;
    }
    // Uses the settings of the database that holds the line, whereas `textHeight` asks the
    // project. The members stay as they are, so in memory an old line keeps its factor after being
    // saved.
    ProjectDisplaySettings settings;
    getAnnotationSettings(database(), settings);
    return storedTextHeight_ * settings.textHeight;
}

QVar2 ZIRNDimLine::filedVariables() const {
    // Works on a copy, so writing leaves the line unchanged and the current members replace older
    // values under the same ids.
    QVar2 store = variables_;
    store.set(Var::kDimFrameState, frameState_);
    store.set(Var::kDimFrameNormal, frame_.normal);
    store.set(Var::kDimFrameX, frame_.x);
    store.set(Var::kDimFrameY, frame_.y);
    store.set(Var::kDimLineLayer, lineLayer_);
    store.set(Var::kDimRuleLayer, ruleLayer_);
    store.set(Var::kDimTextLineweight, static_cast<std::int16_t>(textLineWeight_));
    store.set(Var::kDimRuleLineweight, static_cast<std::int16_t>(ruleLineWeight_));
    attached_.saveOverflow(store, kAttachedListIndex);
    return store;
}

// Variables that are absent leave the default axes and lineweights. Must follow the reading of
// both the variables and the attached list, and precede `forgetDroppedObjects`, which asks that
// list what was dropped.
void ZIRNDimLine::takeFiledVariables() {
    frameState_ = variables_.get(Var::kDimFrameState);
    frame_ = {variables_.get(Var::kDimFrameNormal, AcGeVector3d::kZAxis),
              variables_.get(Var::kDimFrameX, AcGeVector3d::kXAxis),
              variables_.get(Var::kDimFrameY, AcGeVector3d::kYAxis)};
    lineLayer_ = variables_.get(Var::kDimLineLayer);
    ruleLayer_ = variables_.get(Var::kDimRuleLayer);
    textLineWeight_ = filedLineWeight(variables_, Var::kDimTextLineweight);
    ruleLineWeight_ = filedLineWeight(variables_, Var::kDimRuleLineweight);
    attached_.loadOverflow(variables_, kAttachedListIndex);
}

/// Null ids stand for objects that were erased, or left behind by a write block.
void ZIRNDimLine::forgetDroppedObjects() {
    const std::vector<int>& dropped = attached_.droppedPositions();
    // When no object is left, the first dropped one keeps its attach point and text part, so the
    // line does not lose its whole text. With positions 0, 1 and 2 dropped, 2 and 1 are removed
    // and 0 stays.
    const int kept = attached_.isEmpty() ? 1 : 0;
    // Runs from the back because each removal moves the later entries down. With 1 and 3 dropped,
    // removing 1 first would shift the entry at 3 to 2. This needs the positions in ascending
    // order.
    for (int entry = static_cast<int>(dropped.size()) - 1; entry >= kept; --entry) {
        removePointAndTextPart(dropped[entry]);
    }
}

// `readFields` reads in this same order, so a change here needs its counterpart there, under a
// version test for streams already filed.
void ZIRNDimLine::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    writeUString(filer, text_, encodingOf(layout));
    filer.writeUInt16(ruleColor_);
    filer.writeDouble(filedTextHeight());
    // Holds the place of a value that `readFields` reads in every version.
    filer.writeDouble(0);  // Once the angle of the text.
    filer.writePoint3d(position_);
    filer.writeUInt16(textColor_);
    // The flag tells the reader that a version number follows the flags.
    filer.writeUInt32(flags_ | DimLineFlag::kHasVersion);
    // The version of the layout being written, not `version_`, because text encoding and height
    // have been converted to suit it.
    filer.writeInt16(formatVersionOf(layout));
    filer.writeVector3d(xDirection());
    filer.writeVector3d(normal_);
    filer.writeHardPointerId(textStyle_);
    filer.writeInt16(legacyKind_);
    writePointArray(filer, attachPoints_);
    writePointArray(filer, vertices_);
    attached_.dwgOutFields(filer);
    filedVariables().dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus ZIRNDimLine::readFields(AcDbDwgFiler& filer) {
    // The text comes before the version that tells its encoding.
    std::string textBytes;
    double angle = 0;
    readAstr(filer, textBytes);
    filer.readUInt16(ruleColor_);
    filer.readDouble(storedTextHeight_);
    filer.readDouble(angle);
    filer.readPoint3d(position_);
    filer.readUInt16(textColor_);
    filer.readUInt32(flags_);

    // Must be reset before the test: a new line starts with the current version, and a stream
    // without the flag brings none to replace it.
    version_ = kNoVersion;
    if (hasFlag(DimLineFlag::kHasVersion)) {
        // Without a known version the layout of the remaining fields is unknown, so reading stops
        // here.
        if (const Acad::ErrorStatus status = readFormatVersion(filer, version_);
            status != Acad::eOk) {
            return status;
        }
    }
    flags_ |= DimLineFlag::kHasVersion;
    const bool isAnsi = encodingOfVersion(version_) == TextEncoding::kAnsi;
    text_ = isAnsi ? char2TCHAR(textBytes) : narrowToUstr(textBytes);

    const bool hasDirections = version_ >= FormatVersion::kVariableStore;
    if (hasDirections) {
        filer.readVector3d(xDirection_);
        filer.readVector3d(normal_);
    }
    filer.readHardPointerId(textStyle_);
    filer.readInt16(legacyKind_);
    // Such streams tell the mode by the kind alone. This has to wait until both flags and kind are
    // read, as it changes the flags.
    if (version_ < FormatVersion::kLeaderModes) {
        setLeaderMode(legacyKind_ != 0 ? LeaderMode::kDimension : LeaderMode::kTextOnly);
    }
    readPointArray(filer, attachPoints_);
    readPointArray(filer, vertices_);
    attached_.dwgInFields(filer);

    // Clears what an earlier read may have left, so that a stream without variables yields
    // defaults.
    variables_.clear();
    if (version_ >= FormatVersion::kAnnotationVariables) {
        readVariablesOfVersion(filer, variables_, version_);
    }
    takeFiledVariables();
    forgetDroppedObjects();
    // Comes after `takeFiledVariables`, which would overwrite this frame. An angle of 90 degrees
    // gives X (0, 1, 0) and Y (-1, 0, 0).
    if (!hasDirections) {
        normal_ = AcGeVector3d::kZAxis;
        xDirection_ = turned(AcGeVector3d::kXAxis, angle);
        frame_ = {normal_, xDirection_, turned(AcGeVector3d::kYAxis, angle)};
        frameState_ = kFrameFromAngle;
    }
    // The single reads above are not checked; the filer keeps their failure until here.
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNDimLine::dxfOutFields(AcDbDxfFiler& filer) const {
    return writeDxfMarker(filer, *desc());
}

Acad::ErrorStatus ZIRNDimLine::dxfInFields(AcDbDxfFiler& filer) {
    // A true answer from `readDxfMarker` means failure here.
    return readDxfMarker(filer, *desc()) ? Acad::eInvalidResBuf : filer.filerStatus();
}
