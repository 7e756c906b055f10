/*
 * Connects the host's drawing interfaces to the section geometry. An entity calls the host
 * interface it is handed; the shared adapter drops the arguments that a section has no use for and
 * forwards the rest, still in the entity's own coordinates, to its target, which does the
 * transforming. The world and viewport adapters add answers for what their host interfaces ask
 * beyond that. The raw geometry stands apart: it has no target, so nothing drawn through it
 * reaches a section.
 */
#pragma once

// The geometries that an entity is handed when it draws into a section.

#include "gs/chain/section_geometry.h"

namespace GS {

/// Passes the primitives of one of the host's geometry interfaces to an `IGeometry`. Texts and
/// endless lines have no place in a section; transforms, nested entities and clipping are refused.
template <class HostGeometry>
class GeometryAdapter : public HostGeometry {
public:
    using Points = AcGiGeometry::Points;

    // Keeps a reference only, so the target must outlive the adapter. `DrawChain` creates an
    // adapter for one draw and passes a geometry that it owns itself.
    explicit GeometryAdapter(IGeometry& target) : target_(target) {}

    bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) override {
        return target_.circle(center, radius, normal);
    }
    bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                const AcGePoint3d& third) override {
        return target_.circle(first, second, third);
    }
    // The arc type is dropped: whatever closing lines it asks for, only the curve itself is passed
    // on.
    bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep, ArcType) override {
        return target_.circularArc(center, radius, normal, startVector, sweep);
    }
    bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via, const AcGePoint3d& end,
                     ArcType) override {
        return target_.circularArc(start, via, end);
    }
    // The normal may be null and is passed on as it is; the target then treats the polyline as
    // having no direction to be extruded in. The marker at the end is dropped.
    bool polyline(Points points, const AcGeVector3d* normal, int) override {
        return target_.polyline(points, normal);
    }
    bool polygon(Points points) override { return target_.polygon(points); }
    // Of the three kinds of extra data only that of the edges goes on, because it says which edges
    // are hidden. Data on faces and vertices is dropped.
    bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges,
              const AcGiFaceData*, const AcGiVertexData*) override {
        return target_.mesh(rows, columns, vertices, edges);
    }
    bool shell(Points vertices, std::span<const std::int32_t> faceList, const AcGiEdgeData* edges,
               const AcGiFaceData*, const AcGiVertexData*) override {
        return target_.shell(vertices, faceList, edges);
    }
    // Hands over the polyline entity itself, so the target picks the vertices for the range of
    // segments.
    bool pline(const AcDbPolyline& polyline, unsigned fromIndex, unsigned segments) override {
        return target_.pline(polyline, fromIndex, segments);
    }

    // Answers true although nothing is drawn, just as the section geometry does for primitives it
    // leaves out. An entity therefore can't tell from the answer that its text was skipped.
    bool text(const AcGePoint3d&, const AcGeVector3d&, const AcGeVector3d&, std::string_view, int,
              bool, const AcGiTextStyle&) override {
        return true;
    }
    bool text(const AcGePoint3d&, const AcGeVector3d&, const AcGeVector3d&, double, double, double,
              std::string_view) override {
        return true;
    }
    bool xline(const AcGePoint3d&, const AcGePoint3d&) override { return true; }
    bool ray(const AcGePoint3d&, const AcGePoint3d&) override { return true; }

    void getModelToWorldTransform(AcGeMatrix3d&) const override {}
    void getWorldToModelTransform(AcGeMatrix3d&) const override {}
    // The way to the world is set for the whole chain by `DrawChain::setModelMatrix`. An entity
    // can't change it halfway through its drawing, and false tells it that its matrix was not
    // taken.
    bool pushModelTransform(const AcGeMatrix3d&) override { return false; }
    bool pushModelTransform(const AcGeVector3d&) override { return false; }
    bool popModelTransform() override { return false; }
    // A nested entity is not drawn on behalf of the one that contains it.
    bool draw(AcDbEntity&) override { return false; }
    bool pushClipBoundary(std::span<const AcGePoint2d>) override { return false; }
    void popClipBoundary() override {}

private:
    IGeometry& target_;
};

// Extents and attribute segments are accepted and ignored, since the target has no call that could
// take them.
class WorldGeometry : public GeometryAdapter<AcGiWorldGeometry> {
public:
    using GeometryAdapter::GeometryAdapter;

    void setExtents(const AcGePoint3d&, const AcGePoint3d&) override {}
    void startAttributesSegment() override {}
};

/// A section has neither eye nor display coordinates.
class ViewportGeometry : public GeometryAdapter<AcGiViewportGeometry> {
public:
    using GeometryAdapter::GeometryAdapter;

    // These calls never reach the target, and false says so. Only primitives in model coordinates,
    // which come through the base class, can end up in a section from a viewport draw.
    bool polylineEye(Points) override { return false; }
    bool polygonEye(Points) override { return false; }
    bool polylineDc(Points) override { return false; }
    bool polygonDc(Points) override { return false; }
    bool rasterImageDc(const AcGePoint2d&, int, int, std::span<const std::uint32_t>) override {
        return false;
    }
    bool ownerDrawDc(const AcGePoint2d&, const AcGePoint2d&) override { return false; }
};

/// The raw geometry of a viewport draw: what is drawn here is lost.
class ViewportRawGeometry : public AcGiGeometry {
public:
    // Model and world coincide here, whatever matrices have been pushed, because the push calls
    // below store nothing.
    void getModelToWorldTransform(AcGeMatrix3d& matrix) const override { matrix.setToIdentity(); }
    void getWorldToModelTransform(AcGeMatrix3d& matrix) const override { matrix.setToIdentity(); }
    // Pushing and popping answer true, so paired calls appear to succeed, while the primitives
    // below answer false.
    bool pushModelTransform(const AcGeMatrix3d&) override { return true; }
    bool pushModelTransform(const AcGeVector3d&) override { return true; }
    bool popModelTransform() override { return true; }
    bool draw(AcDbEntity&) override { return true; }
    bool pushClipBoundary(std::span<const AcGePoint2d>) override { return true; }
    void popClipBoundary() override {}

    bool circle(const AcGePoint3d&, double, const AcGeVector3d&) override { return false; }
    bool circle(const AcGePoint3d&, const AcGePoint3d&, const AcGePoint3d&) override {
        return false;
    }
    bool circularArc(const AcGePoint3d&, double, const AcGeVector3d&, const AcGeVector3d&, double,
                     ArcType) override {
        return false;
    }
    bool circularArc(const AcGePoint3d&, const AcGePoint3d&, const AcGePoint3d&, ArcType) override {
        return false;
    }
    bool polyline(Points, const AcGeVector3d*, int) override { return false; }
    bool polygon(Points) override { return false; }
    bool mesh(int, int, Points, const AcGiEdgeData*, const AcGiFaceData*,
              const AcGiVertexData*) override {
        return false;
    }
    bool shell(Points, std::span<const std::int32_t>, const AcGiEdgeData*, const AcGiFaceData*,
               const AcGiVertexData*) override {
        return false;
    }
    bool text(const AcGePoint3d&, const AcGeVector3d&, const AcGeVector3d&, std::string_view, int,
              bool, const AcGiTextStyle&) override {
        return false;
    }
    bool text(const AcGePoint3d&, const AcGeVector3d&, const AcGeVector3d&, double, double, double,
              std::string_view) override {
        return false;
    }
    bool xline(const AcGePoint3d&, const AcGePoint3d&) override { return false; }
    bool ray(const AcGePoint3d&, const AcGePoint3d&) override { return false; }
    bool pline(const AcDbPolyline&, unsigned, unsigned) override { return false; }
};

}  // namespace GS
