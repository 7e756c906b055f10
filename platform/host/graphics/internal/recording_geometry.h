/*
 * Declares the geometry object that an entity draws into and the function that starts such a
 * drawing. One template serves both world and viewport drawing, because the recording is the same
 * and only the base interface differs. All calls work on one `DrawState`, which carries the
 * transforms and traits and takes the finished primitives.
 */
#pragma once

#include "platform/host/graphics/internal/draw_state.h"

/// Asks the state's entity to draw itself, behind the barrier. False when it was left out.
bool drawEntity(DrawState& state);

/// Turns an entity's calls into recorded primitives; a call with senseless arguments answers false.
/// `Interface` is the world or the viewport geometry.
template <class Interface>
class RecordingGeometry : public Interface {
public:
    using Points = AcGiGeometry::Points;

    // Only a reference is kept, so the state must outlive this object.
    explicit RecordingGeometry(DrawState& state) : state_(state) {}

    void getModelToWorldTransform(AcGeMatrix3d& matrix) const override;
    void getWorldToModelTransform(AcGeMatrix3d& matrix) const override;
    // Each successful push, in either form, adds one transform to the state and needs one pop.
    bool pushModelTransform(const AcGeMatrix3d& matrix) override;
    bool pushModelTransform(const AcGeVector3d& normal) override;
    bool popModelTransform() override;

    bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) override;
    bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                const AcGePoint3d& third) override;
    bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep, ArcType type) override;
    bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via, const AcGePoint3d& end,
                     ArcType type) override;
    bool polyline(Points points, const AcGeVector3d* normal, int marker) override;
    bool polygon(Points points) override;
    bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges,
              const AcGiFaceData*, const AcGiVertexData*) override;
    bool shell(Points vertices, std::span<const std::int32_t> faceList, const AcGiEdgeData* edges,
               const AcGiFaceData*, const AcGiVertexData*) override;
    bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, std::string_view message, int length, bool raw,
              const AcGiTextStyle& style) override;
    bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, double height, double widthFactor, double oblique,
              std::string_view message) override;
    bool xline(const AcGePoint3d& first, const AcGePoint3d& second) override;
    bool ray(const AcGePoint3d& start, const AcGePoint3d& through) override;
    bool pline(const AcDbPolyline& polyline, unsigned fromIndex, unsigned segments) override;
    bool draw(AcDbEntity& nested) override;

    // Clipping is refused: the false answer tells the entity that no boundary is in force, and
    // what it draws next is recorded whole. The pop therefore has nothing to undo.
    bool pushClipBoundary(std::span<const AcGePoint2d>) override { return false; }
    void popClipBoundary() override {}

protected:
    // Shared with derived classes, so what they change here also affects the calls above.
    DrawState& state_;
};

// Keeps other sources from instantiating the members, whose bodies they cannot see.
extern template class RecordingGeometry<AcGiWorldGeometry>;
extern template class RecordingGeometry<AcGiViewportGeometry>;
