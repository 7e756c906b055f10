/*
 * Holds the data of a section mark: it builds the outline, answers queries, takes edits and
 * styles, and files itself. The section line, the view direction, the depth and the polygon flag
 * are the source, and the outline is derived from them, so a method that changes one of these must
 * rebuild the outline or transform it alongside. The reference point, its flag and level, and the
 * boundary flag live in the variable store instead of members, which lets a value that was never
 * set be told from one that was. Public access asserts that the object is open for reading or
 * writing, as the host requires.
 */
#include "annotations/section/section_mark.h"

#include <cmath>

#include "annotations/annotation_helpers.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/text/messages.h"
#include "parts/connection_info.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/part_types.h"
#include "platform/records/style_records.h"
#include "store/filing.h"
#include "store/variable_ids.h"

// The runtime parent is AcDbEntity, although the C++ base is AnnotationBase, so a runtime class
// check goes from the mark straight to the entity.
ACRX_DXF_DEFINE_MEMBERS(ZIRNSectionMark, AcDbEntity, "ZIRNSECTIONMARK", "\"Korvex\"");

namespace {

// Flattens the UCS Y axis into the plan and brings it to unit length: (0, 0.6, 0.8) becomes (0, 1,
// 0). An axis that stands plumb leaves nothing in the plan, and world Y takes its place.
AcGeVector3d userUpInPlan() {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    const AcGeVector3d userY = drawing ? drawing->ucsydir() : AcGeVector3d::kYAxis;
    const AcGeVector3d inPlan(userY.x, userY.y, 0);
    return inPlan.isZeroLength() ? AcGeVector3d::kYAxis : inPlan.normal();
}

}  // namespace

ZIRNSectionMark::ZIRNSectionMark(const AcGePoint3dArray& sectionLine,
                                 const AcGeVector3d& viewDirection,
                                 const SectionMarkProperties& properties, bool optionFlag,
                                 const AcGePoint3d& referencePoint)
    : sectionLinePoints_(sectionLine),
      viewDirection_(viewDirection),
      upDirection_(userUpInPlan()),
      optionFlag_(optionFlag) {
    // Builds the outline as well, so the section line and the view direction must already be set
    // by the initialisers above.
    setProperties(properties);
    // The properties carry only the flag and the level, so the point is stored separately. Without
    // the flag the argument is dropped.
    if (properties.hasReference) {
        setReferencePoint(referencePoint);
    }
}

// In line mode the strip goes along the section line and comes back behind it. A line from (0, 0)
// to (10, 0), seen along +y with depth 5, gives (0, 0), (10, 0), (10, 5), (0, 5). The way back is
// in reverse order so that the ring does not cross itself. The first point is not repeated at the
// end.
void ZIRNSectionMark::rebuildOutline() {
    boundaryPoints_ = sectionLinePoints_;
    if (isPolygon_) {
        return;
    }
    for (auto point = sectionLinePoints_.rbegin(); point != sectionLinePoints_.rend(); ++point) {
        boundaryPoints_.append(*point + depthOffset());
    }
}

AcGePoint3d ZIRNSectionMark::position() const {
    assertReadEnabled();
    return position_;
}

AcGePoint3dArray ZIRNSectionMark::getSectionLinePoints() const {
    assertReadEnabled();
    return sectionLinePoints_;
}

SectionMarkData ZIRNSectionMark::getSectionData() const {
    assertReadEnabled();
    return {.outline = boundaryPoints_,
            .sectionLine = sectionLinePoints_,
            .lowerLevel = lowerLevel_,
            .upperLevel = upperLevel_,
            .viewDirection = viewDirection_,
            .isPolygon = isPolygon_,
            .depth = depth_,
            .label = label_,
            .textHeight = textHeight_,
            .textStyleName = textStyleName_,
            .placementMatrix = placementMatrix_};
}

SectionMarkProperties ZIRNSectionMark::getProperties() const {
    assertReadEnabled();
    return {.lowerLevel = lowerLevel_,
            .upperLevel = upperLevel_,
            .isPolygon = isPolygon_,
            .depth = depth_,
            .arrowStyle = arrowStyle_,
            .label = label_,
            .textHeight = textHeight_,
            .textStyleName = textStyleName_,
            .secondText = secondText_,
            .hasReference = variables_.get(Var::kMarkHasReference) != 0,
            .referenceLevel = getReferenceLevel()};
}

void ZIRNSectionMark::setProperties(const SectionMarkProperties& properties) {
    assertWriteEnabled();
    lowerLevel_ = properties.lowerLevel;
    upperLevel_ = properties.upperLevel;
    isPolygon_ = properties.isPolygon;
    depth_ = properties.depth;
    arrowStyle_ = properties.arrowStyle;
    label_ = properties.label;
    textHeight_ = properties.textHeight;
    textStyleName_ = properties.textStyleName;
    secondText_ = properties.secondText;
    setHasReferencePoint(properties.hasReference);
    setReferenceLevel(properties.referenceLevel);
    // Comes last because the outline depends on the polygon flag and the depth just stored.
    rebuildOutline();
}

bool ZIRNSectionMark::hasReferencePoint(bool& has) const {
    assertReadEnabled();
    const std::uint8_t* stored = variables_.find(Var::kMarkHasReference);
    if (stored) {
        has = *stored != 0;
    }
    return stored != nullptr;
}

void ZIRNSectionMark::setHasReferencePoint(bool has) {
    assertWriteEnabled();
    variables_.set(Var::kMarkHasReference, has);
}

// Needs both the stored point and the flag, and leaves the argument untouched otherwise. Clearing
// the flag does not erase the point, so setting it again brings the old point back.
bool ZIRNSectionMark::getReferencePoint(AcGePoint3d& point) const {
    assertReadEnabled();
    const AcGePoint3d* stored = variables_.find(Var::kMarkReferencePoint);
    if (!stored || variables_.get(Var::kMarkHasReference) == 0) {
        return false;
    }
    point = *stored;
    return true;
}

void ZIRNSectionMark::setReferencePoint(const AcGePoint3d& point) {
    assertWriteEnabled();
    variables_.set(Var::kMarkReferencePoint, point);
}

double ZIRNSectionMark::getReferenceLevel() const {
    assertReadEnabled();
    return variables_.get(Var::kMarkReferenceLevel);
}

void ZIRNSectionMark::setReferenceLevel(double level) {
    assertWriteEnabled();
    variables_.set(Var::kMarkReferenceLevel, level);
}

bool ZIRNSectionMark::isBoundaryDrawn() const {
    assertReadEnabled();
    // A mark that was never told counts as drawn.
    return variables_.get(Var::kSectionBoundaryDrawn, 1) == 1;
}

void ZIRNSectionMark::setBoundaryDrawn(bool drawn) {
    assertWriteEnabled();
    variables_.set(Var::kSectionBoundaryDrawn, drawn);
}

bool ZIRNSectionMark::isNearOutline(const AcGePoint3d& point, double tolerance,
                                    const AcGeVector3d& direction) const {
    return isPickable(*this) &&
           passesOutline(AcGeLine3d(point, direction), boundaryPoints_, tolerance);
}

void ZIRNSectionMark::fillConnectionInfo(ConnectionInfoEx& info) const {
    info.setPartType(PartType::kSectionMark);
    info.setPosition(position());
}

// The answer is the same for the whole mark, so the picked point and direction are not used.
bool ZIRNSectionMark::getConnectionInfo(const AcGePoint3d&, const AcGeVector3d&,
                                        ConnectionInfoEx& info) const {
    fillConnectionInfo(info);
    return true;
}

// Colour, lineweight and linetype are applied even when the layer is not usable; the result tells
// of the layer alone.
bool ZIRNSectionMark::applyStyleRecord(const vyllayerinfotype& record) {
    const bool layerUsable = putOnMainLayer(*this, record);
    setColorIndex(record.colour);
    setLineWeight(static_cast<AcDb::LineWeight>(record.lineweight));
    setLinetypeOrDefaults(*this, record.linetype.str());
    return layerUsable;
}

bool ZIRNSectionMark::applyStyleRecordAfterLayerChanges(const vyllayerinfotype& record) {
    applyCurDwgLayerTableChanges();
    return applyStyleRecord(record);
}

bool ZIRNSectionMark::applyDefaultStyle() {
    vyllayerinfotype record;
    // Without a style for marks the second call is not made, and the mark keeps its present look.
    return findProjectStyle(*this, LayerClass::kSectionMark, record) && applyStyleRecord(record);
}

// Turns and moves the outline itself instead of rebuilding it. The view direction is a vector, so
// it takes the turn but not the move.
Acad::ErrorStatus ZIRNSectionMark::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    transformPoints(boundaryPoints_, matrix);
    transformPoints(sectionLinePoints_, matrix);
    viewDirection_ = matrix * viewDirection_;
    // Only the translation part is gathered: moves by (5, 0, 0) and (0, 3, 0) leave a placement of
    // (5, 3, 0), while a turn about the origin adds nothing.
    placementMatrix_ *= AcGeMatrix3d::translation(matrix.translation());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSectionMark::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                                 AcDbIntArray&) const {
    assertReadEnabled();
    gripPoints.append(sectionLinePoints_);
    if (!isPolygon_) {
        // These grips run in the order of the section line, so that grip i + count lies behind
        // point i. The outline has the same points in reverse, and its indices must not be used
        // for grips.
        for (const AcGePoint3d& point : sectionLinePoints_) {
            gripPoints.append(point + depthOffset());
        }
    }
    return Acad::eOk;
}

// With a section line of three points, grips 0 and 1 move the whole mark, grip 2 moves its own
// point, and grips 3 to 5 change the depth.
Acad::ErrorStatus ZIRNSectionMark::moveGripPointsAt(const AcDbIntArray& indices,
                                                    const AcGeVector3d& offset) {
    assertWriteEnabled();
    // Checked before the rest and returned from at once. If other grips are dragged along, the
    // mark still moves just once.
    if (indices.contains(0) || indices.contains(1)) {
        return transformBy(AcGeMatrix3d::translation(offset));
    }
    const int count = sectionLinePoints_.length();
    // A flag rather than a change inside the loop, so that several depth grips dragged together
    // apply the offset once.
    bool movesDepth = false;
    for (const int index : indices) {
        if (index >= 0 && index < count) {
            sectionLinePoints_[index] += offset;
        } else if (index >= count && index < 2 * count && !isPolygon_) {
            movesDepth = true;
        }
    }
    if (movesDepth) {
        // Only the part of the drag along the view direction counts; sideways movement leaves the
        // depth as it is. The absolute value keeps it from going negative: depth 5 dragged back by
        // 8 becomes 3.
        depth_ = std::abs(depth_ + offset.dotProduct(viewDirection_.normal()));
    }
    // Brings the outline into line with moved points and a new depth alike.
    rebuildOutline();
    return Acad::eOk;
}

void ZIRNSectionMark::list() const {
    assertReadEnabled();
    AcDbEntity::list();
    printMessage("  Number of bounding points=%9d\n", boundaryPoints_.length());
    for (int index = 0; index < boundaryPoints_.length(); ++index) {
        listPoint(formatText("       Point %d at point,", index), boundaryPoints_[index]);
    }
    printMessage("        Lower/Upper limits: %9.4f -  %9.4f\n", lowerLevel_, upperLevel_);
    // The reference point is listed only when the mark is told to use it, not merely when one is
    // stored.
    if (AcGePoint3d reference; getReferencePoint(reference)) {
        listPoint("        Reference point:", reference);
    }
}

// The order and the types here are the file format, and readFields repeats them step by step. The
// unused fields are filed too, because the reader counts on their places.
void ZIRNSectionMark::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    const TextEncoding encoding = encodingOf(layout);
    filer.writeInt16(formatVersionOf(layout));
    filer.writePoint3d(position_);
    for (const AcGeVector3d& vector : spareVectors_) {
        filer.writeVector3d(vector);
    }
    for (const double value : {lowerLevel_, upperLevel_, depth_, textHeight_}) {
        filer.writeDouble(value);
    }
    filer.writeInt16(arrowStyle_);
    filer.writeVector3d(viewDirection_);
    filer.writeVector3d(upDirection_);
    filer.writeBool(optionFlag_);
    filer.writeBool(isPolygon_);
    writeMatrix(filer, placementMatrix_);
    writePointArray(filer, boundaryPoints_);
    writePointArray(filer, sectionLinePoints_);
    writeUString(filer, label_, encoding);
    writeUString(filer, textStyleName_, encoding);
    writeUString(filer, secondText_, encoding);
    // Carries the reference point, its flag and level, and the boundary flag, which have no places
    // of their own in the stream.
    variables_.dwgOutFields(filer, encoding);
}

Acad::ErrorStatus ZIRNSectionMark::readFields(AcDbDwgFiler& filer) {
    std::int16_t version = 0;
    // On a refused version the mark keeps its present values, as no member has been read yet.
    if (const Acad::ErrorStatus status = readFormatVersion(filer, version); status != Acad::eOk) {
        return status;
    }
    const TextEncoding encoding = encodingOfVersion(version);
    filer.readPoint3d(position_);
    for (AcGeVector3d& vector : spareVectors_) {
        filer.readVector3d(vector);
    }
    for (double* value : {&lowerLevel_, &upperLevel_, &depth_, &textHeight_}) {
        filer.readDouble(*value);
    }
    filer.readInt16(arrowStyle_);
    filer.readVector3d(viewDirection_);
    filer.readVector3d(upDirection_);
    filer.readBool(optionFlag_);
    filer.readBool(isPolygon_);
    readMatrix(filer, placementMatrix_);
    // The outline is taken from the stream as it was filed, not rebuilt from the section line, so
    // the two agree after loading only if they did when saved.
    readPointArray(filer, boundaryPoints_);
    readPointArray(filer, sectionLinePoints_);
    readUString(filer, label_, encoding);
    readUString(filer, textStyleName_, encoding);
    readUString(filer, secondText_, encoding);
    variables_.dwgInFields(filer, encoding);
    // The first and only look at the filer's state after the version, so on an error the members
    // may be partly replaced.
    return filer.filerStatus();
}
