/*
 * Holds four independent corners in space and a bit mask of hidden edges. With no plane or normal
 * to maintain, transforming and grip editing simply move corners. Grip numbers, edge bits and DXF
 * codes all follow the index of a corner.
 */
#include "platform/host/database/entities/face.h"

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbFace, AcDbEntity, "3DFACE");

void AcDbFace::setEdgeVisibleAt(int index, bool visible) {
    const int bit = 1 << index;
    // A set bit means hidden. Hiding edge 2 of a fully visible face turns the mask from 0 into 4,
    // and showing it again clears just that bit.
    write(hiddenEdges_) =
        static_cast<std::uint8_t>(visible ? hiddenEdges_ & ~bit : hiddenEdges_ | bit);
}

bool AcDbFace::worldDraw(AcGiWorldDraw& draw) {
    // The number of corners comes first, then their indices. A triangle is also sent as four
    // corners, the last two coinciding.
    static constexpr std::int32_t kFaceList[] = {kCorners, 0, 1, 2, 3};
    std::array<std::uint8_t, kCorners> visibility{};
    for (int edge = 0; edge < kCorners; ++edge) {
        visibility[edge] = isEdgeVisibleAt(edge) ? AcGiEdgeData::kVisible : AcGiEdgeData::kHidden;
    }
    const AcGiEdgeData edges{visibility};
    draw.geometry().shell(corners_, kFaceList, &edges);
    return true;
}

void AcDbFace::list() const {
    AcDbEntity::list();
    for (const AcGePoint3d& corner : corners_) {
        listValue("Corner", corner);
    }
}

Acad::ErrorStatus AcDbFace::transform(const AcGeMatrix3d& matrix) {
    for (AcGePoint3d& corner : corners_) {
        corner.transformBy(matrix);
    }
    return Acad::eOk;
}

AcDbFace::Points AcDbFace::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    return polygonSnaps(corners_, mode, sight);
}

AcDbFace::Points AcDbFace::grips() const {
    return {corners_.begin(), corners_.end()};
}

Acad::ErrorStatus AcDbFace::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    for (const int index : indices) {
        // The equal corners 2 and 3 of a triangle are separate grips, so moving just one of them
        // makes it a quadrilateral.
        corners_[index] += offset;
    }
    return Acad::eOk;
}

void AcDbFace::file(FieldFiler& fields) {
    fields(corners_, hiddenEdges_);
}

void AcDbFace::writeDxf(AcDbDxfFiler& filer) const {
    filer.writeSubclassMarker("AcDbFace");
    for (int index = 0; index < kCorners; ++index) {
        // The corners take the codes 10 to 13.
        filer.writePoint3d(10 + index, corners_[index]);
    }
    filer.writeInt16(70, hiddenEdges_);
}
