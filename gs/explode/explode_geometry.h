#pragma once

#include <utility>

#include "platform/host/database/entity.h"
#include "platform/host/graphics/geometry.h"

/// Turns each primitive into plain entities, which look as the traits say at that moment. It knows
/// no model transforms: everything is drawn in world coordinates.
class ZIRNExplodeGeometryImp final : public AcGiWorldGeometry {
public:
    /// With `flatten` all pieces are projected onto the world's XY plane.
    ZIRNExplodeGeometryImp(const AcGiSubEntityTraits& traits, bool flatten)
        : traits_(traits), flatten_(flatten) {}

    AcDbEntitySet takePieces() { return std::exchange(pieces_, {}); }

    bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) override;
    bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                const AcGePoint3d& third) override;
    /// Gives an ellipse of ratio 1.
    bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep, ArcType type) override;
    bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via, const AcGePoint3d& end,
                     ArcType type) override;
    bool polyline(Points points, const AcGeVector3d* normal, int marker) override;
    /// A triangle gives a face, and when it is level a solid hatch too. Any other polygon gives
    /// its outline, any other shell the chain of its vertices.
    bool polygon(Points points) override;
    bool shell(Points vertices, std::span<const std::int32_t> faceList, const AcGiEdgeData*,
               const AcGiFaceData*, const AcGiVertexData*) override;
    /// A face for each facet, with all edges visible.
    bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData*, const AcGiFaceData*,
              const AcGiVertexData*) override;
    bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, std::string_view message, int length, bool raw,
              const AcGiTextStyle& style) override;
    bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, double height, double widthFactor, double oblique,
              std::string_view message) override;
    bool pline(const AcDbPolyline& polyline, unsigned fromIndex, unsigned segments) override;

    /// Takes a copy of a plain entity. False for one of the product, which has to draw itself, and
    /// for one that cannot be flattened.
    bool draw(AcDbEntity& nested) override;

    // Endless lines leave no piece.
    bool xline(const AcGePoint3d&, const AcGePoint3d&) override { return true; }
    bool ray(const AcGePoint3d&, const AcGePoint3d&) override { return true; }

    void getModelToWorldTransform(AcGeMatrix3d& matrix) const override { matrix.setToIdentity(); }
    void getWorldToModelTransform(AcGeMatrix3d& matrix) const override { matrix.setToIdentity(); }
    bool pushModelTransform(const AcGeMatrix3d&) override { return false; }
    bool pushModelTransform(const AcGeVector3d&) override { return false; }
    bool popModelTransform() override { return false; }
    bool pushClipBoundary(std::span<const AcGePoint2d>) override { return false; }
    void popClipBoundary() override {}
    void setExtents(const AcGePoint3d&, const AcGePoint3d&) override {}
    void startAttributesSegment() override {}

private:
    AcGePoint3d placed(const AcGePoint3d& point) const;
    std::unique_ptr<AcDbEntity> placedCopy(const AcDbEntity& entity) const;
    void add(std::unique_ptr<AcDbEntity> piece);
    void addCurve(std::unique_ptr<AcDbEntity> curve);
    void addLine(const AcGePoint3d& start, const AcGePoint3d& end);
    void addLines(Points points);
    void addTriangle(const AcGePoint3d& first, const AcGePoint3d& second, const AcGePoint3d& third);

    const AcGiSubEntityTraits& traits_;
    bool flatten_;
    AcDbEntitySet pieces_;
};
