#include "annotations/flow_arrow.h"

#include "annotations/annotation_entity.h"
#include "annotations/flow_arrow_shape.h"
#include "drawing/draw_traits_table.h"
#include "drawing/messages.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/matrix.h"
#include "platform/records/line_kinds.h"
#include "project/display_settings.h"
#include "project/project_record.h"
#include "store/filing.h"
#include "store/legacy_variable_list.h"
#include "store/variable_ids.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNFlowArrow, AcDbEntity, "ZIRNFLOWARROW", "\"Korvex\"");

namespace {

/// The UCS's Y axis, turned in plan as its X axis would have to turn to follow the arrow.
AcGeVector3d leftOf(const AcGeVector3d& along) {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    const AcGeVector3d userX = drawing ? drawing->ucsxdir() : AcGeVector3d::kXAxis;
    AcGeVector3d userY = drawing ? drawing->ucsydir() : AcGeVector3d::kYAxis;
    return userY.rotateBy(along.angleTo(userX, -AcGeVector3d::kZAxis), AcGeVector3d::kZAxis);
}

void addArrow(GeometryDrawer& drawer, const std::vector<ArrowStroke>& shape,
              const AcGePoint3d& start, const AcGeVector3d& along) {
    const AcGeVector3d left = leftOf(along);
    for (const ArrowStroke& stroke : shape) {
        AcGePoint3dArray points;
        for (const AcGePoint2d& point : stroke.points) {
            points.append(start + along * point.x + left * point.y);
        }
        if (stroke.filled) {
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
    return lower < position_.z && position_.z < upper;
}

void ZIRNFlowArrow::fillDrawTraits(DrawTraitsTable& table) {
    ProjectDisplaySettings settings;
    getAnnotationSettings(database(), settings);
    const int colour =
        settings.overrideColour != kNoOverrideColour ? settings.overrideColour : colorIndex();
    const AcDbObjectId linetype =
        settings.overrideLinetypeId.isNull() ? linetypeId() : settings.overrideLinetypeId;
    table.setEntry(LineKind::kEntity, {}, linetype, colour, lineWeight());
}

void ZIRNFlowArrow::drawArrows(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const {
    assertReadEnabled();
    const std::vector<ArrowStroke> shape =
        flowArrowShape(style_, variables_.get(Var::kArrowShaftLength));
    AutoDrawer scope(worldDraw, viewportDraw, this);
    AcGeVector3d along = direction_.normal();
    for (int arrow = 0; arrow < arrowCount_; ++arrow) {
        addArrow(scope.drawer(), shape, position_ + along * offset_, along);
        along.rotateBy(AcGe::kHalfPi, normal_);
    }
}

bool ZIRNFlowArrow::worldDraw(AcGiWorldDraw& draw) {
    if (skipsProxyGraphics(*this, draw)) {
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
    direction_ = (matrix * direction_).normal();
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFlowArrow::getOsnapPoints(AcDb::OsnapMode mode, int, const AcGePoint3d&,
                                                const AcGePoint3d&, const AcGeMatrix3d&,
                                                AcGePoint3dArray& snapPoints, AcDbIntArray&) const {
    if (mode == AcDb::kOsModeMid || mode == AcDb::kOsModeCen || mode == AcDb::kOsModeIns ||
        mode == AcDb::kOsModeNear) {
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
    setPosition(position_ + offset);
    return Acad::eOk;
}

Acad::ErrorStatus ZIRNFlowArrow::explode(AcDbEntitySet& pieces) const {
    return explodeOwnEntity(*this, pieces);
}

void ZIRNFlowArrow::list() const {
    printMessage("              Layer       : %s\n", layer());
    if (!objectId().isNull()) {
        printMessage("              Handle      : %s\n", handle().ascii());
    }
    listPoint("              position,", position());
}

Acad::ErrorStatus ZIRNFlowArrow::dwgOutFields(AcDbDwgFiler& filer) const {
    return savesPreviousRelease() ? dwgOutLegacyFields(filer)
                                  : writeFields(filer, StreamLayout::kCurrent);
}

Acad::ErrorStatus ZIRNFlowArrow::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return writeFields(filer, StreamLayout::kPreviousRelease);
}

Acad::ErrorStatus ZIRNFlowArrow::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    assertReadEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgOutFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.writeInt16(formatVersionOf(layout));
    filer.writePoint3d(position_);
    filer.writeVector3d(normal_);
    filer.writeVector3d(direction_);
    filer.writeInt16(style_);
    filer.writeInt16(arrowCount_);
    filer.writeDouble(offset_);
    filer.writeDouble(reserved_);
    return variables_.dwgOutFields(filer, encodingOf(layout));
}

Acad::ErrorStatus ZIRNFlowArrow::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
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
    variables_.clear();
    if (version >= FormatVersion::kAnnotationVariables) {
        readVariablesOfVersion(filer, variables_, version);
    }
    return statusAfterReading(*this, filer);
}

Acad::ErrorStatus ZIRNFlowArrow::dxfOutFields(AcDbDxfFiler& filer) const {
    assertReadEnabled();
    AcDbEntity::dxfOutFields(filer);
    return filer.writeSubclassMarker(desc()->name());
}

Acad::ErrorStatus ZIRNFlowArrow::dxfInFields(AcDbDxfFiler& filer) {
    assertWriteEnabled();
    if (AcDbEntity::dxfInFields(filer) == Acad::eOk && filer.atSubclassData(desc()->name())) {
        return Acad::eInvalidResBuf;
    }
    return filer.filerStatus();
}
