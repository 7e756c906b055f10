#pragma once

#include <optional>
#include <span>

#include "platform/host/database/entities/curve.h"
#include "platform/host/geometry/arc.h"
#include "platform/host/geometry/line.h"

class AcGiGeometry;

/// A corner of a planar outline, in the coordinates of its plane.
struct PolylineVertex {
    AcGePoint2d point;
    /// Of the segment that starts here: the tangent of a quarter of its angle, positive
    /// counter-clockwise, 0 when it is straight.
    double bulge = 0;
};

/// Straight and circular segments in one plane. Its grips are its vertices.
class AcDbPolyline : public AcDbCurve {
public:
    ACRX_DECLARE_MEMBERS(AcDbPolyline)

    AcDbPolyline() = default;
    explicit AcDbPolyline(std::vector<PolylineVertex> vertices, bool closed = false)
        : vertices_(std::move(vertices)), closed_(closed) {}

    std::span<const PolylineVertex> vertices() const { return read(vertices_); }
    unsigned numVerts() const { return static_cast<unsigned>(vertices().size()); }
    /// In world coordinates. The index must be below `numVerts()`.
    AcGePoint3d pointAt(unsigned index) const;

    bool isClosed() const { return read(closed_); }
    void setClosed(bool closed) { write(closed_) = closed; }
    /// The distance of its plane from the world's origin, along the normal.
    double elevation() const { return read(elevation_); }
    void setElevation(double elevation) { write(elevation_) = elevation; }
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    unsigned numSegments() const;
    /// In world coordinates; nothing when there is no such segment or it is of the other kind.
    /// An arc runs from its vertex to the next, so a clockwise one has the opposite normal.
    std::optional<AcGeLineSeg3d> lineSegAt(unsigned index) const;
    std::optional<AcGeCircArc3d> arcSegAt(unsigned index) const;

    /// The origin while there is no vertex.
    AcGePoint3d startPoint() const override;
    AcGePoint3d endPoint() const override;

    /// Draws `count` segments, or with 0 all from `first` on, as polylines and arcs.
    void drawSegments(AcGiGeometry& geometry, unsigned first = 0, unsigned count = 0) const;
    bool worldDraw(AcGiWorldDraw& draw) override;
    /// Into lines and arcs.
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    AcGeLineSeg3d chordAt(unsigned index) const;

    std::vector<PolylineVertex> vertices_;
    double elevation_ = 0;
    bool closed_ = false;
};
