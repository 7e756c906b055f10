/*
 * Gives slabs, columns and spaces their shape, their listing and their filed sizes. Slab and
 * column hand an outline and two levels to AModeler::Body::prism(), and the base class places and
 * draws the result. A space has no body, so it draws its outline itself. Each readSizes() must
 * take the values in the order in which writeSizes() put them.
 */
#include "platform/architecture/prisms.h"

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/graphics/draw.h"

ACRX_DXF_DEFINE_MEMBERS(AecSlab, AecEntity, "AECSLAB", kAecApplicationName);
ACRX_DXF_DEFINE_MEMBERS(AecColumn, AecEntity, "AECCOLUMN", kAecApplicationName);
ACRX_DXF_DEFINE_MEMBERS(AecSpace, AecEntity, "AECSPACE", kAecApplicationName);

void AecSlab::list() const {
    AecEntity::list();
    outline_.list(placement());
    listValue("Thickness", thickness_);
}

AModeler::Body AecSlab::localBody() const {
    // The outline is the top, so the slab hangs below its own XY plane: a thickness of 0.2 fills Z
    // from -0.2 to 0.
    return AModeler::Body::prism(outline_.corners, -thickness_, 0);
}

void AecSlab::scaleSizes(const AcGeScale3d& factors) {
    outline_.scaleBy(factors);
    thickness_ *= factors.sz;
}

void AecSlab::writeSizes(AcDbDwgFiler& filer) const {
    outline_.write(filer);
    filer.writeDouble(thickness_);
}

void AecSlab::readSizes(AcDbDwgFiler& filer) {
    outline_.read(filer);
    filer.readDouble(thickness_);
}

void AecColumn::list() const {
    AecEntity::list();
    listValue("Centre", placement().origin());
    listValue("Width", width_);
    listValue("Depth", depth_);
    listValue("Height", height_);
}

AModeler::Body AecColumn::localBody() const {
    // Half to either side keeps the origin at the centre, so a width of 0.4 runs from -0.2 to 0.2.
    const double x = width_ / 2;
    const double y = depth_ / 2;
    return AModeler::Body::prism({{-x, -y}, {x, -y}, {x, y}, {-x, y}}, 0, height_);
}

void AecColumn::scaleSizes(const AcGeScale3d& factors) {
    width_ *= factors.sx;
    depth_ *= factors.sy;
    height_ *= factors.sz;
}

void AecColumn::writeSizes(AcDbDwgFiler& filer) const {
    filer.writeDouble(width_);
    filer.writeDouble(depth_);
    filer.writeDouble(height_);
}

void AecColumn::readSizes(AcDbDwgFiler& filer) {
    filer.readDouble(width_);
    filer.readDouble(depth_);
    filer.readDouble(height_);
}

bool AecSpace::worldDraw(AcGiWorldDraw& draw) {
    std::vector<AcGePoint3d> points = outline_.placedBy(placement());
    // front() needs at least one corner, and a space that has not been given an outline has none.
    if (!points.empty()) {
        // The outline does not repeat its first corner, so the line is closed here: four corners
        // draw as five points.
        points.push_back(points.front());
        draw.geometry().polyline(points);
    }
    return true;
}

void AecSpace::list() const {
    AecEntity::list();
    outline_.list(placement());
}
