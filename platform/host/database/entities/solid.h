#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/host/database/entities/built_in_entity.h"

/// A shape that is bounded by planar faces. The host has no modeller: the faces are kept, moved
/// and drawn, but never cut, and there is no DXF form. The one grip moves the whole.
class FacedShape : public BuiltInEntity {
public:
    /// Three or more indices into the vertices, counter-clockwise as seen from outside.
    using Face = std::vector<std::int32_t>;

    std::span<const AcGePoint3d> vertices() const { return read(vertices_); }
    std::span<const Face> faces() const { return read(faces_); }

    /// `eInvalidInput`, and nothing changes, when a face is too short or names no vertex.
    Acad::ErrorStatus setFaces(std::vector<AcGePoint3d> vertices, std::vector<Face> faces);

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    AcDbExtents box() const override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    Points vertices_;
    std::vector<Face> faces_;
};

/// Faces that need not close.
class AcDbBody : public FacedShape {
public:
    ACRX_DECLARE_MEMBERS(AcDbBody)
};

/// Faces around a volume.
class AcDb3dSolid : public FacedShape {
public:
    ACRX_DECLARE_MEMBERS(AcDb3dSolid)

    /// Becomes the box along the axes between two opposite corners. `eDegenerateGeometry` when it
    /// would be flat.
    Acad::ErrorStatus createBox(const AcGePoint3d& corner, const AcGePoint3d& opposite);
};
