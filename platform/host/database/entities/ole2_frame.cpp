/*
 * Keeps a rectangle by two opposite corners and draws, snaps and files it. The four corners that
 * grips() derives serve the outline and the snap points alike. Only the two stored corners change
 * in transform(), and file() and writeDxf() pass just these on.
 */
#include "platform/host/database/entities/ole2_frame.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbOle2Frame, AcDbEntity, "OLE2FRAME");

bool AcDbOle2Frame::worldDraw(AcGiWorldDraw& draw) {
    Points frame = grips();
    frame.push_back(frame.front());
    draw.geometry().polyline(frame);
    return true;
}

Acad::ErrorStatus AcDbOle2Frame::transform(const AcGeMatrix3d& matrix) {
    // The frame stays upright.
    const AcGePoint3d center = matrix * midpoint(upperLeft_, lowerRight_);
    // Runs from the centre to the lower right. Axis lengths have no sign, so a mirroring or a turn
    // never swaps the corners: (0, 2) and (4, 0) give (2, -1), and a scale of 3 makes it (6, -3).
    const AcGeVector3d half = (lowerRight_ - upperLeft_) / 2;
    const AcGeVector3d newHalf(half.x * matrix.xAxis().length(), half.y * matrix.yAxis().length(),
                               0);
    upperLeft_ = center - newHalf;
    lowerRight_ = center + newHalf;
    return Acad::eOk;
}

AcDbOle2Frame::Points AcDbOle2Frame::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return polygonSnaps(grips(), mode, sight);
}

AcDbOle2Frame::Points AcDbOle2Frame::grips() const {
    // The y values trade places to give the low and the high corner.
    return rectangleCorners({upperLeft_.x, lowerRight_.y}, {lowerRight_.x, upperLeft_.y},
                            upperLeft_.z);
}

void AcDbOle2Frame::file(FieldFiler& fields) {
    fields(upperLeft_, lowerRight_);
}

void AcDbOle2Frame::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbOle2Frame");
    filer.writeInt16(70, 2);  // The version of OLE.
    filer.writePoint3d(10, upperLeft_);
    filer.writePoint3d(11, lowerRight_);
    filer.writeInt16(71, 2);  // Embedded.
    filer.writeInt32(90, 0);  // The length of the document.
    filer.writeString(1, "OLE");
}
