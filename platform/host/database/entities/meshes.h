#pragma once

#include <array>
#include <span>

#include "platform/host/database/entities/built_in_entity.h"

/// Vertices and the faces between them. They are values of the mesh, not objects of the database.
/// The grips are the vertices.
class BuiltInMesh : public BuiltInEntity {
public:
    std::span<const AcGePoint3d> vertices() const { return read(vertices_); }

    void list() const override;

protected:
    explicit BuiltInMesh(Points vertices = {}) : vertices_(std::move(vertices)) {}

    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;

    Points vertices_;
};

/// Three or four corners, as indices into the vertices that count from 1. The fourth of a triangle
/// is 0. A negative index hides the edge that starts at that corner.
struct AcDbFaceRecord {
    std::array<std::int32_t, 4> corners{};

    bool isEdgeVisibleAt(int index) const { return corners[index] >= 0; }
};

class AcDbPolyFaceMesh : public BuiltInMesh {
public:
    ACRX_DECLARE_MEMBERS(AcDbPolyFaceMesh)

    AcDbPolyFaceMesh() = default;
    /// A face that names a vertex which is not there is kept, but never drawn.
    AcDbPolyFaceMesh(std::vector<AcGePoint3d> vertices, std::vector<AcDbFaceRecord> faces)
        : BuiltInMesh(std::move(vertices)), faces_(std::move(faces)) {}

    std::span<const AcDbFaceRecord> faces() const { return read(faces_); }

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// Into faces.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;

private:
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    std::vector<AcDbFaceRecord> faces_;
};

/// M rows of N vertices, row by row. It is never smoothed.
class AcDbPolygonMesh : public BuiltInMesh {
public:
    ACRX_DECLARE_MEMBERS(AcDbPolygonMesh)

    AcDbPolygonMesh() = default;
    /// Unless there are `mSize` × `nSize` vertices the mesh is empty.
    AcDbPolygonMesh(std::uint16_t mSize, std::uint16_t nSize, std::vector<AcGePoint3d> vertices,
                    bool mClosed = false, bool nClosed = false);

    int mSize() const { return read(mSize_); }
    int nSize() const { return read(nSize_); }
    /// The last row joins the first.
    bool isMClosed() const { return read(mClosed_); }
    /// The last vertex of each row joins its first.
    bool isNClosed() const { return read(nClosed_); }

    /// The mesh as it is drawn: where it is closed, the first row or column comes again.
    struct Grid {
        int rows = 0;
        int columns = 0;
        std::vector<AcGePoint3d> points;
    };
    Grid grid() const;

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// Into faces.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;

private:
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    std::uint16_t mSize_ = 0;
    std::uint16_t nSize_ = 0;
    bool mClosed_ = false;
    bool nClosed_ = false;
};
