#pragma once

#include "platform/host/geometry/arrays.h"
#include "platform/host/graphics/geometry.h"

namespace GS {

class IDrawGeometryHandler;

/// The host's primitives, as far as they matter to a section, in the coordinates of the model.
class IGeometry {
public:
    using Points = AcGiGeometry::Points;

    virtual ~IGeometry() = default;

    virtual bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                        const AcGePoint3d& third) = 0;
    virtual bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) = 0;
    virtual bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                             const AcGePoint3d& end) = 0;
    virtual bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                             const AcGeVector3d& startVector, double sweep) = 0;
    virtual bool polyline(Points points, const AcGeVector3d* normal) = 0;
    virtual bool polygon(Points points) = 0;
    virtual bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges) = 0;
    virtual bool shell(Points vertices, std::span<const std::int32_t> faceList,
                       const AcGiEdgeData* edges) = 0;
    virtual bool pline(const AcDbPolyline& polyline, unsigned fromIndex, unsigned segments) = 0;

    /// From the model to the world; holds until it is set again.
    virtual void setModelMatrix(const AcGeMatrix3d& matrix) = 0;
    virtual AcGeMatrix3d getModelMatrix() const = 0;
};

/// Carries primitives into the world and reduces them to polylines, circular curves and faces.
///
/// A radius is scaled as the X axis is, bulges are drawn straight and holes are left out. What
/// makes no sense gives nothing; every primitive answers true.
class SectionGeometry : public IGeometry {
public:
    explicit SectionGeometry(IDrawGeometryHandler& handler) : handler_(handler) {}

    bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                const AcGePoint3d& third) override;
    bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) override;
    bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                     const AcGePoint3d& end) override;
    bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep) override;
    bool polyline(Points points, const AcGeVector3d* normal) override;
    bool polygon(Points points) override;
    bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges) override;
    bool shell(Points vertices, std::span<const std::int32_t> faceList,
               const AcGiEdgeData* edges) override;
    bool pline(const AcDbPolyline& polyline, unsigned fromIndex, unsigned segments) override;

    void setModelMatrix(const AcGeMatrix3d& matrix) override { toWorld_ = matrix; }
    AcGeMatrix3d getModelMatrix() const override { return toWorld_; }

private:
    AcGePoint3dArray inWorld(Points points) const;
    double radiusInWorld(double radius) const;
    void shellFace(Points vertices, std::span<const std::int32_t> indices,
                   const AcGiEdgeData* edges, size_t firstEdge);

    IDrawGeometryHandler& handler_;
    AcGeMatrix3d toWorld_;
};

/// For the objects of the electrical module, whose meshes show all their edges in a section.
class QmeSectionGeometry : public SectionGeometry {
public:
    using SectionGeometry::SectionGeometry;

    bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData*) override {
        return SectionGeometry::mesh(rows, columns, vertices, nullptr);
    }
};

}  // namespace GS
