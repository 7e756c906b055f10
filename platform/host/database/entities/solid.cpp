/*
 * Keeps a shape as a vertex list and faces that index into it, and draws, moves and files both.
 * setFaces() and file() hold the faces to the same rule through areFacesOf(), so that drawing can
 * pass the indices on as they are. createBox() builds its eight vertices and six faces and hands
 * them to setFaces().
 */
#include "platform/host/database/entities/solid.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbBody, AcDbEntity, "BODY");
ACRX_DEFINE_HOST_CLASS(AcDb3dSolid, AcDbEntity, "3DSOLID");

namespace {

// No faces at all also pass, so an empty shape is valid.
bool areFacesOf(std::span<const FacedShape::Face> faces, std::size_t vertexCount) {
    const auto isVertex = [&](std::int32_t index) {
        return index >= 0 && static_cast<std::size_t>(index) < vertexCount;
    };
    return std::ranges::all_of(faces, [&](const FacedShape::Face& face) {
        return face.size() >= 3 && std::ranges::all_of(face, isVertex);
    });
}

}  // namespace

Acad::ErrorStatus FacedShape::setFaces(std::vector<AcGePoint3d> vertices, std::vector<Face> faces) {
    if (!areFacesOf(faces, vertices.size())) {
        return Acad::eInvalidInput;
    }
    write(vertices_) = std::move(vertices);
    faces_ = std::move(faces);
    return Acad::eOk;
}

bool FacedShape::worldDraw(AcGiWorldDraw& draw) {
    std::vector<std::int32_t> faceList;
    for (const Face& face : faces()) {
        // Each face is its length followed by its indices: {0, 1, 2} and {2, 1, 3, 4} become 3, 0,
        // 1, 2, 4, 2, 1, 3, 4.
        faceList.push_back(static_cast<std::int32_t>(face.size()));
        faceList.insert(faceList.end(), face.begin(), face.end());
    }
    if (!faceList.empty()) {
        draw.geometry().shell(vertices_, faceList);
    }
    return true;
}

void FacedShape::list() const {
    AcDbEntity::list();
    listValue("Faces", static_cast<double>(faces_.size()));
    if (const AcDbExtents extents = box(); !extents.isEmpty()) {
        listValue("From", extents.minPoint());
        listValue("To", extents.maxPoint());
    }
}

Acad::ErrorStatus FacedShape::transform(const AcGeMatrix3d& matrix) {
    // Zero means that the matrix flattens space, which is refused before a vertex moves.
    const double volumeScale = matrix.det();
    if (volumeScale == 0) {
        return Acad::eDegenerateGeometry;
    }
    for (AcGePoint3d& vertex : vertices_) {
        vertex.transformBy(matrix);
    }
    // A mirroring makes counter-clockwise faces clockwise. Reversing them, {0, 1, 2} to {2, 1, 0},
    // keeps their outer side outside.
    if (volumeScale < 0) {
        std::ranges::for_each(faces_, std::ranges::reverse);
    }
    return Acad::eOk;
}

AcDbExtents FacedShape::box() const {
    return boxAround(vertices_);
}

FacedShape::Points FacedShape::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    return mode == AcDb::kOsModeEnd ? vertices_ : Points{};
}

FacedShape::Points FacedShape::grips() const {
    return vertices_.empty() ? Points{} : Points{vertices_.front()};
}

void FacedShape::file(FieldFiler& fields) {
    fields(vertices_, faces_);
    // Checked after both lists are filed, since the indices only mean something against the vertex
    // count.
    fields.require(areFacesOf(faces_, vertices_.size()));
}

void FacedShape::writeDxf(AcDbDxfFiler& filer) const {
    filer.setFilerStatus(Acad::eInvalidResBuf);
}

Acad::ErrorStatus AcDb3dSolid::createBox(const AcGePoint3d& corner, const AcGePoint3d& opposite) {
    const AcGePoint3d corners[] = {corner, opposite};
    // Sorts the coordinates, so any two opposite corners will do: (3, 0, 5) and (1, 2, 0) give low
    // (1, 0, 0) and high (3, 2, 5).
    const AcDbExtents extents = boxAround(corners);
    const AcGePoint3d low = extents.minPoint();
    const AcGePoint3d high = extents.maxPoint();
    // The thinnest side decides, as one flat direction is enough to leave no volume.
    if (std::min({high.x - low.x, high.y - low.y, high.z - low.z}) <= AcGeTol().equalPoint()) {
        return Acad::eDegenerateGeometry;
    }
    // Vertices 0 to 3 are the lower rectangle and 4 to 7 the upper, each one 4 above its partner.
    // The faces below rely on this order.
    Points vertices = rectangleCorners(low.convert2d(), high.convert2d(), low.z);
    std::ranges::copy(rectangleCorners(low.convert2d(), high.convert2d(), high.z),
                      std::back_inserter(vertices));
    // The bottom is listed backwards so that it runs counter-clockwise when seen from below, as
    // the top does from above.
    return setFaces(
        std::move(vertices),
        {{3, 2, 1, 0}, {4, 5, 6, 7}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}});
}
