/*
 * Keeps the two measured points and the placement of the ready-made picture in step. A transform
 * is applied to all three, and drawing places the block by the result. The measurement is worked
 * out from the points at each call, so it follows a scaling.
 */
#include "platform/host/database/entities/annotations/dimension.h"

#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/symbol_table.h"

ACRX_DEFINE_HOST_CLASS(AcDbDimension, AcDbEntity, "DIMENSION");

bool AcDbDimension::worldDraw(AcGiWorldDraw& draw) {
    drawBlock(draw, dimBlockId(), blockPlacement_);
    return true;
}

void AcDbDimension::list() const {
    AcDbEntity::list();
    listValue("From", first_);
    listValue("To", second_);
    listValue("Measurement", measurement());
    listValue("Style", acdbSymbolName(style_));
}

Acad::ErrorStatus AcDbDimension::transform(const AcGeMatrix3d& matrix) {
    // Checked before any field changes, so a transform that fails leaves the dimension as it was.
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image) {
        return Acad::eDegenerateGeometry;
    }
    first_.transformBy(matrix);
    second_.transformBy(matrix);
    // Multiplied from the left, so that the new transform acts after those already gathered.
    blockPlacement_.preMultBy(matrix);
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbDimension::Points AcDbDimension::grips() const {
    return {first_, second_};
}

void AcDbDimension::file(FieldFiler& fields) {
    fields(first_, second_, blockPlacement_);
    fields.hardPointer(block_);
    fields.hardPointer(style_);
    fileExtrusion(fields);
}
