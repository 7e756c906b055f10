#pragma once

#include <optional>

#include "drawing/styles/draw_traits_table.h"
#include "gs/output/flattener.h"
#include "platform/host/database/types.h"
#include "platform/host/graphics/draw.h"

class ExplodeLayerMap;

/// The end of the output chain, for one draw call of one entity: checks each primitive, gives it
/// the look that the entity has registered for its line kind, and hands it to the host.
///
/// The first thing that an entity draws must lie on the entity's own layer. When its first
/// primitive wants another, `applyLineKind` answers false and the caller draws a tiny start marker
/// with `bugPoint`, after which the layer switches.
///
/// What is not valid throws a `ProductError`, and nothing of it is drawn.
class DrawTarget {
public:
    using Points = AcGiGeometry::Points;

    /// One of the draws is needed; the world draw holds when both are given. `regenType` is for
    /// the entity's draw-traits table.
    DrawTarget(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw, const AcDbEntity* entity,
               ExplodeLayerMap* layerMap = nullptr,
               int regenType = static_cast<int>(RegenType::kDisplay));

    /// Leaves out points within half a unit of the one before.
    void polyline(Points points);
    void circle(const AcGePoint3d& first, const AcGePoint3d& second, const AcGePoint3d& third);
    void circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal);
    void arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
             const AcGeVector3d& startVector, double sweep);
    void mesh(int rows, int columns, Points points, const AcGiEdgeData* edges);
    /// Exactly one face, which names every point.
    void shell(Points points, const FaceList& faces);
    void polygon(Points points);
    /// A null text draws nothing.
    void text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, const char* text, int length, bool raw,
              const AcGiTextStyle& style);

    /// False when the kind's layer is frozen in the viewport that is being drawn.
    bool selectLineKind(std::int16_t kind);
    /// False when `bugPoint` must come next.
    bool applyLineKind(std::int16_t kind);
    void bugPoint(const AcGePoint3d& start, const AcGePoint3d& end);
    void setFillType(FillType fill);
    /// A speck by which an entity that has drawn nothing can still be picked. It is left out of
    /// plots, drags and explosions.
    void point(const AcGePoint3d& position);

    double circleDeviation() const { return circleDeviation_; }

private:
    AcGiCommonDraw& draw_;
    AcGiGeometry& geometry_;
    AcGiSubEntityTraits& traits_;
    DrawTraitsTable table_;
    ExplodeLayerMap* layerMap_;
    AcDbObjectId entityLayer_;
    AcDbObjectIdArray frozenLayers_;
    std::optional<std::int16_t> pendingKind_;  ///< Waits for its start marker.
    double circleDeviation_;
    bool keepsLayer_ = true;  ///< While dragging, and for an entity outside any drawing.
    bool hasDrawn_ = false;
};
