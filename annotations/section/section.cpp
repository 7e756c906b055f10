/*
 * Keeps the frame and label of a section view as an entity of the host. Outlines, label, position
 * and directions are stored where they stand in the drawing, and transformBy moves them together
 * while it gathers the same movement in the placement matrix. Construction, mirroring and dragging
 * by the position grip go through it, whereas setters such as setOutlines and setPlacementMatrix
 * replace one part and leave the others to the caller. The reference point, the origin and the
 * third option live in the variable store, where a missing entry has a meaning of its own. Corners
 * of the two outlines belong together by index.
 */
#include "annotations/section/section.h"

#include "annotations/annotation_helpers.h"
#include "drawing/coordinates/geometry.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/messages.h"
#include "parts/connection_info.h"
#include "platform/host/graphics/text_style.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/part_types.h"
#include "platform/records/style_records.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNSection, AcDbEntity, "ZIRNSECTION", "\"Korvex\"");

namespace {

// The values are indices into what getGripPoints appends, so both must keep the same order. The
// reference point comes last because a section may have none.
enum Grip { kPositionGrip, kLabelGrip, kReferenceGrip };

/// Heights that run level but for rounding don't go down.
constexpr double kLevel = 1e-6;

/// In text heights, from the lower outline to the label's base line.
constexpr double kLabelDistance = 2.0;

AcGeVector3d turnedInPlan(AcGeVector3d vector, double angle) {
    return vector.rotateBy(angle, AcGeVector3d::kZAxis);
}

}  // namespace

ZIRNSection::ZIRNSection(const SectionDefinition& definition)
    : parentDrawing_(currentDrawingRelativePath()),
      parentHandle_(definition.mark.handle()),
      position_(definition.position),
      direction_(definition.direction),
      normal_(definition.normal),
      upperOutline_(definition.upperOutline),
      lowerOutline_(definition.lowerOutline),
      planSection_(definition.planSection),
      markValue_(definition.markValue),
      lowerLevel_(definition.lowerLevel),
      upperLevel_(definition.upperLevel),
      ucsAngle_(definition.ucsAngle),
      label_(definition.label),
      textHeight_(definition.textHeight),
      textStyleName_(definition.textStyleName) {
    // Corners are paired by index, so the lower outline may not keep more points than the upper
    // one.
    lowerOutline_.setLogicalLength(upperOutline_.length());
    setOptions(definition.options);
    setOrigin(parentDrawing_);
    if (definition.referencePoint) {
        setReferencePoint(*definition.referencePoint);
    }
    // Needs the outlines and the reference point in place, as they move along: with the position
    // at (10, 5, 0), a corner at (12, 5, 0) goes to (2, 0, 0). The placement matrix takes up the
    // shift too. The label follows afterwards, because its place is worked out from the moved
    // outline.
    ZIRNSection::transformBy(AcGeMatrix3d::translation(-position_.asVector()));
    labelPosition_ = defaultLabelPosition();
}

astr ZIRNSection::labelText() const {
    if (label_.empty()) {
        return {};
    }
    // The label "A" gives "A - A".
    astr text = formatText("%s - %s", label_, label_);
    if (options_.option9 && !parentDrawing_.empty()) {
        const ustr drawing = shownPathOf(parentDrawing_);
        text += formatText(" %s", drawing.slice(drawing.front() == u'\\' ? 1 : 0));
    }
    return text;
}

AcGePoint3d ZIRNSection::defaultLabelPosition() const {
    AcDbObjectId styleId;
    AcGiTextStyle style;
    if (cornerCount() < 2 || getTextStyleId(textStyleName_, styleId) != Acad::eOk ||
        fromAcDbTextStyle(style, styleId) != Acad::eOk) {
        return position_;
    }
    style.setTextSize(textHeight_);
    const AcGeVector3d along = direction_.normal();
    const AcGeVector3d edge = lowerOutline_[1] - lowerOutline_[0];
    // The segment may run against the reading direction. The label then starts from its other end,
    // so that `along` leads into the segment.
    const AcGePoint3d start = lowerOutline_[edge.dotProduct(along) < 0 ? 1 : 0];

    AcGePoint3d position =
        start + along * ((edge.length() - labelWidth(style, labelText())) / 2) +
        along.crossProduct(AcGeVector3d::kZAxis) * (textHeight_ * kLabelDistance);
    if (!planSection_) {
        position.z = upperOutline_[0].z;
    }
    return position;
}

AcGePoint3d ZIRNSection::position() const {
    assertReadEnabled();
    return position_;
}

AcGePoint3d ZIRNSection::labelPosition() const {
    assertReadEnabled();
    return labelPosition_;
}

const AcGePoint3dArray& ZIRNSection::upperOutline() const {
    assertReadEnabled();
    return upperOutline_;
}

const AcGePoint3dArray& ZIRNSection::lowerOutline() const {
    assertReadEnabled();
    return lowerOutline_;
}

AcGeMatrix3d ZIRNSection::placementMatrix() const {
    assertReadEnabled();
    return placementMatrix_;
}

// Stores the matrix and moves nothing. Outlines and label must already stand where it says, or be
// set to match.
void ZIRNSection::setPlacementMatrix(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    placementMatrix_ = matrix;
}

bool ZIRNSection::isMirrored() const {
    assertReadEnabled();
    // Seen from above, the images of X and Y still turn counter-clockwise unless there was a
    // reflection. Flipping X alone gives z = -1, while a half turn flips both and gives 1.
    return placementMatrix_.xAxis().crossProduct(placementMatrix_.yAxis()).z < 0;
}

// Reflects whatever it finds without asking isMirrored, so a section that is not mirrored would
// become so. The mirror plane passes through the middle of the first segment's rectangle, which
// therefore stays in place.
void ZIRNSection::mirrorBack() {
    assertWriteEnabled();
    if (cornerCount() < 2) {
        return;
    }
    const AcGeVector3d up = turnedInPlan(AcGeVector3d::kYAxis, ucsAngle_);
    const AcGeVector3d heights = (placementMatrix_ * up).normal();
    // Compares where heights run now with where they ran in the UCS of the section. A dot product
    // of -1 is upside down; one of -1e-9 is rounding and leads to the left-right reflection.
    const bool isUpsideDown = heights.dotProduct(up) < -kLevel;
    transformBy(AcGeMatrix3d::mirroring(
        midpoint(lowerOutline_[0], upperOutline_[1]),
        isUpsideDown ? heights : heights.crossProduct(AcGeVector3d::kZAxis)));
}

double ZIRNSection::ucsAngle() const {
    assertReadEnabled();
    return ucsAngle_;
}

AcGePlane ZIRNSection::basePlane() const {
    assertReadEnabled();
    return {upperOutline_.length() < 2 ? AcGePoint3d::kOrigin : upperOutline_[0],
            AcGeVector3d::kZAxis};
}

void ZIRNSection::getParentInfo(ustr& drawing, AcDbHandle& mark) const {
    assertReadEnabled();
    drawing = parentDrawing_;
    mark = parentHandle_;
}

void ZIRNSection::setParentDrawing(ustr drawing) {
    assertWriteEnabled();
    parentDrawing_ = std::move(drawing);
}

void ZIRNSection::setMark(AcDbHandle mark) {
    assertWriteEnabled();
    parentHandle_ = mark;
}

std::optional<ustr> ZIRNSection::origin() const {
    assertReadEnabled();
    const ustr* drawing = variables_.find(Var::kSectionOrigin);
    return drawing ? std::optional(*drawing) : std::nullopt;
}

void ZIRNSection::setOrigin(const std::optional<ustr>& drawing) {
    assertWriteEnabled();
    if (drawing) {
        variables_.set(Var::kSectionOrigin, *drawing);
    } else {
        // A missing entry and an empty path are different answers of origin(), so nothing is
        // stored here in place of the path.
        variables_.erase(Var::kSectionOrigin);
    }
}

bool ZIRNSection::isPlanSection() const {
    assertReadEnabled();
    return planSection_;
}

SectionOptions ZIRNSection::getOptions() const {
    SectionOptions options = options_;
    // The variable decides on this option; the copy in options_ may be out of date after
    // setOption3.
    options.option3 = option3();
    return options;
}

void ZIRNSection::setOptions(const SectionOptions& options) {
    setOption3(options.option3);
    options_ = options;
}

bool ZIRNSection::option3() const {
    assertReadEnabled();
    // A section without the variable has the option on.
    return variables_.get(Var::kSectionOption3, 1) != 0;
}

void ZIRNSection::setOption3(bool on) {
    assertWriteEnabled();
    variables_.set(Var::kSectionOption3, on);
}

void ZIRNSection::setBoundaryDrawState(bool draw) {
    assertWriteEnabled();
    variables_.set(Var::kSectionBoundaryDrawn, draw);
}

bool ZIRNSection::getReferencePoint(AcGePoint3d& point) const {
    assertReadEnabled();
    const AcGePoint3d* stored = variables_.find(Var::kSectionReferencePoint);
    if (stored) {
        point = *stored;
    }
    return stored != nullptr;
}

void ZIRNSection::setReferencePoint(const AcGePoint3d& point) {
    assertWriteEnabled();
    variables_.set(Var::kSectionReferencePoint, point);
}

void ZIRNSection::clearReferencePoint() {
    assertWriteEnabled();
    variables_.erase(Var::kSectionReferencePoint);
}

void ZIRNSection::setLabel(ustr label) {
    assertWriteEnabled();
    label_ = std::move(label);
}

void ZIRNSection::resetPositions() {
    assertWriteEnabled();
    // Everything here follows from the placement matrix, which must be right beforehand: the
    // position is where it takes the view's origin, the direction where it takes the X axis of the
    // UCS. The label comes last because it depends on both.
    position_ = placementMatrix_.origin();
    direction_ = (placementMatrix_ * turnedInPlan(AcGeVector3d::kXAxis, ucsAngle_)).normal();
    normal_ = AcGeVector3d::kZAxis;
    labelPosition_ = defaultLabelPosition();
}

double ZIRNSection::lowerLevel() const {
    assertReadEnabled();
    return lowerLevel_;
}

void ZIRNSection::setLevels(double markValue, double lowerLevel, double upperLevel) {
    assertWriteEnabled();
    if (cornerCount() > 0) {
        // The direction from lower to upper corner holds wherever the section has been turned.
        // Raising the upper level from 3000 to 3500 moves the upper corners by 500 along it. The
        // old levels are needed for these differences and are overwritten only at the end.
        const AcGeVector3d up = (upperOutline_[0] - lowerOutline_[0]).normal();
        for (int corner = 0; corner < cornerCount(); ++corner) {
            upperOutline_[corner] += up * (upperLevel - upperLevel_);
            lowerOutline_[corner] += up * (lowerLevel - lowerLevel_);
        }
        labelPosition_ += up * (lowerLevel - lowerLevel_);
    }
    markValue_ = markValue;
    lowerLevel_ = lowerLevel;
    upperLevel_ = upperLevel;
}

void ZIRNSection::setOutlines(AcGePoint3dArray upper, AcGePoint3dArray lower) {
    assertWriteEnabled();
    upperOutline_ = std::move(upper);
    lowerOutline_ = std::move(lower);
}

void ZIRNSection::extendOutlines(const AcGeVector3dArray& offsets,
                                 const AcGeVector3d& firstSegment) {
    assertWriteEnabled();
    if (cornerCount() < 2) {
        return;
    }
    // Turns the caller's plan onto the present one. If `firstSegment` is along X and the segment
    // now runs along Y, the angle is 90 degrees and an offset of (5, 2, 0) becomes (-2, 5, 0).
    const double angle =
        firstSegment.angleTo(upperOutline_[1] - upperOutline_[0], AcGeVector3d::kZAxis);
    upperOutline_.setLogicalLength(2);
    lowerOutline_.setLogicalLength(2);
    for (AcGeVector3d offset : offsets) {
        offset.rotateBy(angle, AcGeVector3d::kZAxis);
        upperOutline_.append(upperOutline_[0] + offset);
        lowerOutline_.append(lowerOutline_[0] + offset);
    }
}

bool ZIRNSection::isWithinPickCircle(const AcGePoint3d& centre, double radius,
                                     const AcGeVector3d& viewDirection) const {
    if (!isPickable(*this)) {
        return false;
    }
    const AcGeLine3d sight(centre, viewDirection);
    for (int corner = 0; corner < cornerCount(); ++corner) {
        // The last corner joins the first again, so the boundary of a plan section is tested all
        // round. With two corners the same face is merely tested twice.
        const int next = (corner + 1) % cornerCount();
        const AcGePoint3d& upper = upperOutline_[corner];
        const AcGePoint3d& lower = lowerOutline_[corner];
        if (passesOutline(sight, {upper, upperOutline_[next], lowerOutline_[next], lower},
                          radius)) {
            return true;
        }
    }
    return false;
}

bool ZIRNSection::getConnectionInfo(const AcGePoint3d&, const AcGeVector3d&,
                                    ConnectionInfoEx& info) const {
    info.setPartType(PartType::kSection);
    info.setPosition(position());
    return true;
}

bool ZIRNSection::applyDisplaySettings(const vyllayerinfotype& record) {
    assertWriteEnabled();
    // Only the main layer decides the result; what becomes of the frame and reference line layers
    // is not reported.
    const bool layerUsable = putOnMainLayer(*this, record);
    ensureLayer(record, LayerKind::kSingleLine, /*forceDefault=*/false, nullptr, frameLayer_);
    ensureLayer(record, LayerKind::kSolid, /*forceDefault=*/false, nullptr, referenceLineLayer_);
    setColorIndex(record.colour);
    setLineWeight(static_cast<AcDb::LineWeight>(record.lineweight));
    labelColour_ = record.firstColour2;
    labelLineWeight_ = record.firstLineweight2;
    referenceLineLineWeight_ = record.secondLineweight2;
    setLinetypeOrDefaults(*this, record.linetype.str());
    return layerUsable;
}

bool ZIRNSection::applyExplicitDisplaySettings(std::u16string_view layer,
                                               std::u16string_view linetype, std::uint16_t colour,
                                               std::uint16_t labelColour, std::int16_t lineweight) {
    // Fields without a parameter keep the values of a fresh record, and these replace the line
    // weights of the label and the reference lines as well.
    vyllayerinfotype record;
    record.layerName = layer;
    record.linetype = linetype;
    record.colour = colour;
    record.firstColour2 = labelColour;
    record.lineweight = lineweight;
    return applyDisplaySettings(record);
}

bool ZIRNSection::applyProjectDisplaySettings() {
    vyllayerinfotype record;
    return findProjectStyle(*this, LayerClass::kSection, record) && applyDisplaySettings(record);
}

Acad::ErrorStatus ZIRNSection::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    position_ = matrix * position_;
    direction_ = matrix * direction_;
    normal_ = matrix * normal_;
    labelPosition_ = matrix * labelPosition_;
    transformPoints(upperOutline_, matrix);
    transformPoints(lowerOutline_, matrix);
    if (AcGePoint3d reference; getReferencePoint(reference)) {
        setReferencePoint(matrix * reference);
    }
    // Multiplied from the left, so the new movement applies after those gathered so far.
    placementMatrix_.preMultBy(matrix);
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSection::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                             AcDbIntArray&) const {
    gripPoints.append(position());
    gripPoints.append(labelPosition_);
    if (AcGePoint3d reference; getReferencePoint(reference)) {
        gripPoints.append(reference);
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNSection::moveGripPointsAt(const AcDbIntArray& indices,
                                                const AcGeVector3d& offset) {
    assertWriteEnabled();
    if (indices.contains(kLabelGrip)) {
        labelPosition_ += offset;
    }
    // Either of these grips takes the whole section along, placement matrix included, and not just
    // the point dragged.
    if (indices.contains(kPositionGrip) || indices.contains(kReferenceGrip)) {
        return transformBy(AcGeMatrix3d::translation(offset));
    }
    return Acad::eOk;
}

void ZIRNSection::list() const {
    AcDbEntity::list();
    listPoint("                at point,", position());
    listVector("               direction,", direction_);
    listVector("                  normal,", normal_);
    if (AcGePoint3d reference; getReferencePoint(reference)) {
        listPoint("         reference point,", reference);
    }
    listPoint("           text at point,", labelPosition_);
    printMessage("              parent .dwg:  %s\n", shownPathOf(parentDrawing_));
    printMessage("            parent handle:  %s\n", parentHandle_.ascii());
}
