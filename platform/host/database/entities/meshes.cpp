/*
 * Draws, explodes and files two kinds of mesh over one shared list of vertices. One kind names the
 * corners of each face by index, and both drawing and exploding resolve these through the same
 * check. The other is a grid whose faces follow from its row and column counts, and both
 * operations start from an expanded copy that repeats the first row or column where the mesh is
 * closed. In DXF both write a head, then a record for each vertex, and an end record.
 */
#include "platform/host/database/entities/meshes.h"

#include <algorithm>
#include <cstdlib>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/face.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/graphics/draw.h"

// Both classes share the DXF name POLYLINE, so the flags in group 70 and the subclass marker tell
// them apart.
ACRX_DEFINE_HOST_CLASS(AcDbPolyFaceMesh, AcDbEntity, "POLYLINE");
ACRX_DEFINE_HOST_CLASS(AcDbPolygonMesh, AcDbEntity, "POLYLINE");

namespace {

// The flags of group 70.
constexpr std::int16_t kClosedInM = 1;
constexpr std::int16_t kPolygonMesh = 16;
constexpr std::int16_t kClosedInN = 32;
constexpr std::int16_t kPolyFaceMesh = 64;
// The same bit as `kPolyFaceMesh`, but set on a vertex record rather than on the head.
constexpr std::int16_t kMeshVertex = 64;
constexpr std::int16_t kPolyFaceVertex = 128;

void writeHead(AcDbDxfFiler& filer, const char* subclass, int flags, std::size_t m, std::size_t n) {
    filer.writeSubclassMarker(subclass);
    filer.writeBool(66, true);
    filer.writePoint3d(10, AcGePoint3d::kOrigin);
    filer.writeInt32(70, flags);
    filer.writeInt32(71, static_cast<std::int32_t>(m));
    filer.writeInt32(72, static_cast<std::int32_t>(n));
}

/// In DXF each vertex and face is a record of its own behind the mesh, as is the end of the row.
void beginRecord(AcDbDxfFiler& filer, const AcDbEntity& mesh, const char* name) {
    filer.writeString(0, name);
    // The qualified call writes the common entity data of the record and bypasses any override
    // that would write the mesh itself.
    mesh.AcDbEntity::dxfOutFields(filer);
}

void writeVertices(AcDbDxfFiler& filer, const BuiltInMesh& mesh, const char* subclass, int flags) {
    for (const AcGePoint3d& vertex : mesh.vertices()) {
        beginRecord(filer, mesh, "VERTEX");
        filer.writeSubclassMarker("AcDbVertex");
        filer.writeSubclassMarker(subclass);
        filer.writePoint3d(10, vertex);
        filer.writeInt32(70, flags);
    }
}

/// The corners as indices from 0; empty when one of them names no vertex.
std::vector<std::int32_t> cornersOf(const AcDbFaceRecord& face, std::size_t vertexCount) {
    std::vector<std::int32_t> corners;
    const std::size_t count = face.corners.back() == 0 ? 3 : 4;
    // Widened to 64 bits so that `abs` of the smallest 32-bit number does not overflow.
    for (const std::int64_t corner : std::span(face.corners).first(count)) {
        if (corner == 0 || static_cast<std::size_t>(std::abs(corner)) > vertexCount) {
            return {};
        }
        // The sign only hides an edge, so it is dropped: {1, -2, 3, 0} becomes 0, 1, 2. Callers
        // ask the record itself for visibility.
        corners.push_back(static_cast<std::int32_t>(std::abs(corner) - 1));
    }
    return corners;
}

}  // namespace

void BuiltInMesh::list() const {
    AcDbEntity::list();
    listValue("Vertices", static_cast<double>(vertices_.size()));
}

Acad::ErrorStatus BuiltInMesh::transform(const AcGeMatrix3d& matrix) {
    for (AcGePoint3d& vertex : vertices_) {
        vertex.transformBy(matrix);
    }
    return Acad::eOk;
}

BuiltInMesh::Points BuiltInMesh::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    return mode == AcDb::kOsModeEnd ? vertices_ : Points{};
}

BuiltInMesh::Points BuiltInMesh::grips() const {
    return vertices_;
}

Acad::ErrorStatus BuiltInMesh::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    for (const int index : indices) {
        // Grips are the vertices in their stored order, so a grip index is a vertex index.
        vertices_[index] += offset;
    }
    return Acad::eOk;
}

bool AcDbPolyFaceMesh::worldDraw(AcGiWorldDraw& draw) {
    std::vector<std::int32_t> faceList;
    std::vector<std::uint8_t> visibility;
    for (const AcDbFaceRecord& face : faces()) {
        const std::vector<std::int32_t> corners = cornersOf(face, vertices_.size());
        const int count = static_cast<int>(corners.size());
        if (count > 0) {
            // The list holds a count and then that many indices for each face: a quadrilateral {1,
            // 2, 3, 4} adds 4, 0, 1, 2, 3. A face without valid corners must add nothing, not even
            // its count.
            faceList.push_back(count);
        }
        for (int index = 0; index < count; ++index) {
            faceList.push_back(corners[index]);
            // One entry for each edge, in the order of the corners, so both lists must grow
            // together.
            visibility.push_back(face.isEdgeVisibleAt(index) ? AcGiEdgeData::kVisible
                                                             : AcGiEdgeData::kHidden);
        }
    }
    if (!faceList.empty()) {
        const AcGiEdgeData edges{visibility};
        draw.geometry().shell(vertices_, faceList, &edges);
    }
    return true;
}

Acad::ErrorStatus AcDbPolyFaceMesh::explode(AcDbEntitySet& pieces) const {
    for (const AcDbFaceRecord& record : faces()) {
        const std::vector<std::int32_t> corners = cornersOf(record, vertices_.size());
        if (corners.empty()) {
            continue;
        }
        auto face = pieceOf<AcDbFace>(*this);
        for (int index = 0; index < AcDbFace::kCorners; ++index) {
            // A triangle repeats its third corner as the fourth: index 3 becomes min(3, 2) = 2.
            // The edge flag is taken from the same corner.
            const int corner = std::min(index, static_cast<int>(corners.size()) - 1);
            face->setVertexAt(index, vertices_[corners[corner]]);
            face->setEdgeVisibleAt(index, record.isEdgeVisibleAt(corner));
        }
        pieces.push_back(std::move(face));
    }
    return Acad::eOk;
}

void AcDbPolyFaceMesh::file(FieldFiler& fields) {
    fields(vertices_, faces_);
}

void AcDbPolyFaceMesh::writeDxf(AcDbDxfFiler& filer) const {
    // Here groups 71 and 72 carry the numbers of vertices and faces, not rows and columns.
    writeHead(filer, "AcDbPolyFaceMesh", kPolyFaceMesh, vertices_.size(), faces_.size());
    // Vertices carry both bits, 192, while the face records below carry 128 alone.
    writeVertices(filer, *this, "AcDbPolyFaceMeshVertex", kPolyFaceVertex | kMeshVertex);
    for (const AcDbFaceRecord& face : faces_) {
        beginRecord(filer, *this, "VERTEX");
        filer.writeSubclassMarker("AcDbFaceRecord");
        filer.writePoint3d(10, AcGePoint3d::kOrigin);
        filer.writeInt16(70, kPolyFaceVertex);
        // The corners go to groups 71 to 74 as stored, with their signs and the 0 of a triangle.
        int code = 71;
        for (const std::int32_t corner : face.corners) {
            filer.writeInt32(code++, corner);
        }
    }
    beginRecord(filer, *this, "SEQEND");
}

AcDbPolygonMesh::AcDbPolygonMesh(std::uint16_t mSize, std::uint16_t nSize,
                                 std::vector<AcGePoint3d> vertices, bool mClosed, bool nClosed)
    : mClosed_(mClosed), nClosed_(nClosed) {
    // Multiplied as `size_t`, since 65535 × 65535 does not fit a 32-bit int. On a mismatch both
    // sizes stay 0, which agrees with the empty vertex list.
    if (vertices.size() == std::size_t{mSize} * nSize) {
        mSize_ = mSize;
        nSize_ = nSize;
        vertices_ = std::move(vertices);
    }
}

AcDbPolygonMesh::Grid AcDbPolygonMesh::grid() const {
    // Also guards the remainders below, because a size of 0 goes with an empty list.
    if (vertices().empty()) {
        return {};
    }
    // A closed direction counts one more. A 3 × 4 mesh closed in M gives 4 rows, and row 3 wraps
    // to 3 % 3 = 0.
    Grid grid{mSize_ + mClosed_, nSize_ + nClosed_};
    for (int row = 0; row < grid.rows; ++row) {
        for (int column = 0; column < grid.columns; ++column) {
            grid.points.push_back(
                vertices_[std::size_t{nSize_} * (row % mSize_) + column % nSize_]);
        }
    }
    return grid;
}

bool AcDbPolygonMesh::worldDraw(AcGiWorldDraw& draw) {
    // A face needs two rows and two columns, so a single row of points draws nothing.
    if (const Grid drawn = grid(); drawn.rows >= 2 && drawn.columns >= 2) {
        draw.geometry().mesh(drawn.rows, drawn.columns, drawn.points);
    }
    return true;
}

Acad::ErrorStatus AcDbPolygonMesh::explode(AcDbEntitySet& pieces) const {
    const Grid drawn = grid();
    const auto at = [&](std::size_t row, int column) {
        return drawn.points[row * drawn.columns + column];
    };
    for (int row = 0; row + 1 < drawn.rows; ++row) {
        for (int column = 0; column + 1 < drawn.columns; ++column) {
            // The corners run around the cell; taking the second row from left to right would
            // cross the face over itself. A 3 × 4 mesh closed both ways has a 4 × 5 grid and gives
            // 3 × 4 = 12 faces.
            pieces.push_back(pieceOf<AcDbFace>(*this, at(row, column), at(row, column + 1),
                                               at(row + 1, column + 1), at(row + 1, column)));
        }
    }
    return Acad::eOk;
}

void AcDbPolygonMesh::file(FieldFiler& fields) {
    fields(mSize_, nSize_, mClosed_, nClosed_, vertices_);
    // The same rule as in the constructor, which `grid` relies on when it indexes the vertices.
    fields.require(vertices_.size() == std::size_t{mSize_} * nSize_);
}

void AcDbPolygonMesh::writeDxf(AcDbDxfFiler& filer) const {
    const int flags = kPolygonMesh | (mClosed_ ? kClosedInM : 0) | (nClosed_ ? kClosedInN : 0);
    // The stored sizes are written, not those of the grid: closing is told by the flags alone, 16
    // + 1 + 32 = 49 when closed both ways.
    writeHead(filer, "AcDbPolygonMesh", flags, mSize_, nSize_);
    writeVertices(filer, *this, "AcDbPolygonMeshVertex", kMeshVertex);
    beginRecord(filer, *this, "SEQEND");
}
