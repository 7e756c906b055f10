#pragma once

#include <array>

#include "platform/host/database/entities/built_in_entity.h"

/// Four corners in space; a triangle repeats its third. Edge k runs from corner k to the next.
class AcDbFace : public BuiltInEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbFace)

    static constexpr int kCorners = 4;

    AcDbFace() = default;
    AcDbFace(const AcGePoint3d& a, const AcGePoint3d& b, const AcGePoint3d& c, const AcGePoint3d& d)
        : corners_{a, b, c, d} {}
    AcDbFace(const AcGePoint3d& a, const AcGePoint3d& b, const AcGePoint3d& c)
        : AcDbFace(a, b, c, c) {}

    // Indices run from 0 to 3.
    AcGePoint3d vertexAt(int index) const { return read(corners_)[index]; }
    void setVertexAt(int index, const AcGePoint3d& point) { write(corners_)[index] = point; }
    bool isEdgeVisibleAt(int index) const { return (read(hiddenEdges_) & (1 << index)) == 0; }
    void setEdgeVisibleAt(int index, bool visible);

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    std::array<AcGePoint3d, kCorners> corners_;
    std::uint8_t hiddenEdges_ = 0;  ///< A bit for each edge.
};
