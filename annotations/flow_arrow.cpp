/*
 * Draws flow arrows as a drawing entity with a position, a direction, a style word, a count and an
 * offset. worldDraw and viewportDraw both end in drawArrows, which asks flowArrowShape for flat
 * strokes and has addArrow place them in space once for each arrow. The setters store what they
 * get, and unusual values show their effect only when drawing. writeFields and readFields must
 * keep the same field order, since the stream names no fields. The position is also the one snap
 * and grip point.
 */
#include "annotations/flow_arrow.h"

#include "annotations/annotation_helpers.h"
#include "annotations/flow_arrow_shape.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/text/messages.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/matrix.h"
#include "platform/records/line_kinds.h"
#include "store/filing.h"
#include "store/legacy_variable_list.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNFlowArrow, AcDbEntity, "ZIRNFLOWARROW", "\"Korvex\"");

namespace {

/// In the plane of the UCS, so that the head faces whoever draws in it. Shorter than a unit for an
/// arrow that leaves the plane: its head narrows as its shaft shortens.
AcGeVector3d leftOf(const AcGeVector3d& along) {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    const AcGeVector3d userX = drawing ? drawing->ucsxdir() : AcGeVector3d::kXAxis;
    const AcGeVector3d userY = drawing ? drawing->ucsydir() : AcGeVector3d::kYAxis;
    // The UCS normal crossed with the direction: along X this gives Y. At 60 degrees to the plane
    // the result is 0.5 long. Along the normal it is zero, and the negative X axis serves instead
    // so that the arrow keeps a width.
    const AcGeVector3d left = userX.crossProduct(userY).crossProduct(along);
    return left.isZeroLength() ? -userX : left;
}

void addArrow(GeometryDrawer& drawer, const std::vector<ArrowStroke>& shape,
              const AcGePoint3d& start, const AcGeVector3d& along) {
    const AcGeVector3d left = leftOf(along);
    for (const ArrowStroke& stroke : shape) {
        AcGePoint3dArray points;
        for (const AcGePoint2d& point : stroke.points) {
            // Both directions count from the start: with along on X and left on Y, the shape point
            // (301, 75) lands 301 in X and 75 in Y from it.
            points.append(start + along * point.x + left * point.y);
        }
        if (stroke.filled) {
            // A face list starts with its number of corners; the filled strokes are triangles, so
            // 3 and then the points 0, 1 and 2.
            drawer.addShell(LineKind::kEntity, std::move(points), {3, 0, 1, 2});
        } else {
            drawer.addPolyline(LineKind::kEntity, std::move(points));
        }
    }
}

}  // namespace

ZIRNFlowArrow::ZIRNFlowArrow() {
    if (const AcDbDatabase* drawing = acdbWorkingDatabase()) {
        direction_ = drawing->ucsxdir();
    }
}

AcGePoint3d ZIRNFlowArrow::position() const {
    assertReadEnabled();
    return position_;
}

void ZIRNFlowArrow::setPosition(const AcGePoint3d& position) {
    assertWriteEnabled();
    position_ = position;
}

AcGeVector3d ZIRNFlowArrow::getVector() const {
    assertReadEnabled();
    return direction_;
}

void ZIRNFlowArrow::setVector(const AcGeVector3d& direction) {
    assertWriteEnabled();
    // Kept as given. drawArrows normalises a copy, so the length does not change the arrow's size.
    direction_ = direction;
}

std::int16_t ZIRNFlowArrow::style() const {
    assertReadEnabled();
    return style_;
}

void ZIRNFlowArrow::setStyle(std::int16_t style) {
    assertWriteEnabled();
    style_ = style;
}

std::int16_t ZIRNFlowArrow::arrowCount() const {
    assertReadEnabled();
    return arrowCount_;
}

void ZIRNFlowArrow::setArrowCount(std::int16_t count) {
    assertWriteEnabled();
    // Zero or less draws nothing. From the fifth on, arrows fall on the first four, as each is a
    // quarter turn further.
    arrowCount_ = count;
}

double ZIRNFlowArrow::offset() const {
    assertReadEnabled();
    return offset_;
}

void ZIRNFlowArrow::setOffset(double offset) {
    assertWriteEnabled();
    offset_ = offset;
}

void ZIRNFlowArrow::setShaftLength(double length) {
    assertWriteEnabled();
    variables_.set(Var::kArrowShaftLength, length);
}

int ZIRNFlowArrow::drawSymbol() const {
    assertReadEnabled();
    return 0;
}

bool ZIRNFlowArrow::isWithinLevels(double lower, double upper) const {
    assertReadEnabled();
    // Both ends are open: at z 0 an arrow is outside the levels 0 to 3000.
    return lower < position_.z && position_.z < upper;
}

void ZIRNFlowArrow::fillDrawTraits(DrawTraitsTable& table) {
    const ShownStyle shown(*this);
    // One entry is enough, as addArrow adds each stroke under LineKind::kEntity.
    table.setEntry(LineKind::kEntity, {}, shown.linetype(), shown.colour(colorIndex()),
                   lineWeight());
}

void ZIRNFlowArrow::drawArrows(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const {
    assertReadEnabled();
    const std::vector<ArrowStroke> shape =
        flowArrowShape(style_, variables_.get(Var::kArrowShaftLength));
    AutoDrawer scope(worldDraw, viewportDraw, this);
    AcGeVector3d along = direction_.normal();
    for (int arrow = 0; arrow < arrowCount_; ++arrow) {
        // The offset is laid along the arrow's own direction. With offset 50, a first direction of
        // X and normal_ on Z, the arrows start 50 off in X, then in Y, then in minus X.
        addArrow(scope.drawer(), shape, position_ + along * offset_, along);
        along.rotateBy(AcGe::kHalfPi, normal_);
    }
}

bool ZIRNFlowArrow::worldDraw(AcGiWorldDraw& draw) {
    if (skipsProxyGraphics(*this, draw)) {
        // True tells the host that no drawing per viewport is needed.
        return true;
    }
    AcDbEntity::worldDraw(draw);
    if (!draw.regenAbort()) {
        drawArrows(&draw, nullptr);
    }
    return true;
}

void ZIRNFlowArrow::viewportDraw(AcGiViewportDraw& draw) {
    AcDbEntity::viewportDraw(draw);
    if (!draw.regenAbort()) {
        drawArrows(nullptr, &draw);
    }
}

Acad::ErrorStatus ZIRNFlowArrow::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    position_ = matrix * position_;
    // Back to unit length, so that scaling by 2 moves the position but leaves the drawn size as it
    // was.
    direction_ = (matrix * direction_).normal();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFlowArrow::getOsnapPoints(AcDb::OsnapMode mode, int, const AcGePoint3d&,
                                                const AcGePoint3d&, const AcGeMatrix3d&,
                                                AcGePoint3dArray& snapPoints, AcDbIntArray&) const {
    if (snapsToPosition(mode)) {
        snapPoints.append(position());
    }
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFlowArrow::getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray&,
                                               AcDbIntArray&) const {
    gripPoints.append(position());
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFlowArrow::moveGripPointsAt(const AcDbIntArray&, const AcGeVector3d& offset) {
    // There is a single grip, so the indices need no look.
    setPosition(position_ + offset);
    return Acad::eOk;
}

void ZIRNFlowArrow::list() const {
    printMessage("              Layer       : %s\n", layer());
    if (!objectId().isNull()) {
        printMessage("              Handle      : %s\n", handle().ascii());
    }
    listPoint("              position,", position());
}

void ZIRNFlowArrow::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    filer.writeInt16(formatVersionOf(layout));
    filer.writePoint3d(position_);
    filer.writeVector3d(normal_);
    filer.writeVector3d(direction_);
    filer.writeInt16(style_);
    filer.writeInt16(arrowCount_);
    filer.writeDouble(offset_);
    filer.writeDouble(reserved_);
    variables_.dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus ZIRNFlowArrow::readFields(AcDbDwgFiler& filer) {
    std::int16_t version = 0;
    if (const Acad::ErrorStatus status = readFormatVersion(filer, version); status != Acad::eOk) {
        return status;
    }
    filer.readPoint3d(position_);
    filer.readVector3d(normal_);
    filer.readVector3d(direction_);
    filer.readInt16(style_);
    filer.readInt16(arrowCount_);
    filer.readDouble(offset_);
    filer.readDouble(reserved_);
    // The object may hold values from earlier use, and an old stream brings none to replace them.
    variables_.clear();
    if (version >= FormatVersion::kAnnotationVariables) {
        readVariablesOfVersion(filer, variables_, version);
    }
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNFlowArrow::dxfOutFields(AcDbDxfFiler& filer) const {
    return writeDxfMarker(filer, *desc());
}

Acad::ErrorStatus ZIRNFlowArrow::dxfInFields(AcDbDxfFiler& filer) {
    return readDxfMarker(filer, *desc()) ? Acad::eInvalidResBuf : filer.filerStatus();
}
