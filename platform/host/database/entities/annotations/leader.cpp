/*
 * Draws a leader as a polyline with an arrowhead at its first vertex. The arrowhead is the block
 * that the dimension style names, or else an open arrow of two barbs. Its direction comes from the
 * first two vertices at each drawing, so moving either grip can turn it, while its size is stored
 * and changes with transforms.
 */
#include "platform/host/database/entities/annotations/leader.h"

#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/tables/dim_style.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbLeader, AcDbEntity, "LEADER");

namespace {

/// Of the open arrow, as a share of its length.
constexpr double kHalfArrowWidth = 1.0 / 6;

}  // namespace

bool AcDbLeader::worldDraw(AcGiWorldDraw& draw) {
    // drawArrowhead() reads the first two vertices without asking, so it relies on this check.
    if (vertices().size() < 2) {
        return true;
    }
    // By block leaves the colour in force as it is.
    if (!lineColor_.isByBlock()) {
        draw.subEntityTraits().setColor(lineColor_.colorIndex());
    }
    draw.geometry().polyline(vertices_);
    drawArrowhead(draw);
    return true;
}

void AcDbLeader::drawArrowhead(AcGiWorldDraw& draw) const {
    const AcGePoint3d tip = vertices_[0];
    const AcGeVector3d forward = (tip - vertices_[1]).normal() * arrowSize_;
    const AcGeVector3d across = normal().crossProduct(forward);
    // Happens when the first segment runs along the normal or the arrow size is 0; there is then
    // no plane to spread the arrowhead in.
    if (across.isZeroLength()) {
        return;
    }
    const AcDbObjectPointer<AcDbDimStyleTableRecord> style(style_);
    if (style && !style->dimblk1().isNull()) {
        // The axes carry the arrow size, so a block one unit long comes out that long. Its origin
        // lies at the tip and its X axis points forward.
        drawBlock(draw, style->dimblk1(),
                  AcGeMatrix3d::coordSystem(tip, forward, across, normal() * arrowSize_));
        return;
    }
    // With an arrow size of 3, each barb ends 3 behind the tip and 0.5 to its side.
    const AcGeVector3d barb = across * kHalfArrowWidth;
    draw.geometry().polyline(Points{tip - forward + barb, tip, tip - forward - barb});
}

void AcDbLeader::list() const {
    AcDbEntity::list();
    listValue("Style", acdbSymbolName(style_));
    for (const AcGePoint3d& vertex : vertices_) {
        listValue("Vertex", vertex);
    }
}

Acad::ErrorStatus AcDbLeader::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image) {
        return Acad::eDegenerateGeometry;
    }
    // A transform that distorts circles has no single scale, so the size then stays.
    if (image->keepsCircles) {
        arrowSize_ *= image->scale;
    }
    for (AcGePoint3d& vertex : vertices_) {
        vertex.transformBy(matrix);
    }
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbLeader::Points AcDbLeader::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    // Inner vertices count as ends too.
    return mode == AcDb::kOsModeEnd ? vertices_ : Points{};
}

AcDbLeader::Points AcDbLeader::grips() const {
    return vertices_;
}

Acad::ErrorStatus AcDbLeader::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    // Grips are the vertices in the same order, so an index is a position in both and must be
    // below their number.
    for (const int index : indices) {
        vertices_[index] += offset;
    }
    return Acad::eOk;
}

void AcDbLeader::file(FieldFiler& fields) {
    fields(vertices_, arrowSize_, lineColor_);
    fields.require(lineColor_.colorIndex() <= AcDb::kColorByLayer);
    fields.hardPointer(style_);
    fileExtrusion(fields);
}
