#pragma once

#include <optional>

#include "gs/output/geometry_drawer.h"

class AcGiViewportDraw;
class AcGiWorldDraw;
class ExplodeLayerMap;
struct gm_model;

/// The scope in which an entity draws; everything appears when it ends. A primitive that is not
/// valid ends the drawing there, and throws nothing.
///
///     AutoDrawer scope(&worldDraw, nullptr, this);
///     scope.drawer().addPolyline(LineKind::kEntity, {start, end});
///
/// One of the two draws is needed, and the entity; else the constructors throw a `ProductError`.
class AutoDrawer {
public:
    /// Collects primitives.
    AutoDrawer(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw, const AcDbEntity* entity);
    /// Draws a model, which must outlive the scope; with `flatten`, projected onto `plane`.
    /// `layerMap` is null but for an explosion (see `explodeLayerMapOf`). `regenType` goes to the
    /// entity's draw-traits table: parts pass their presentation mode, section parts their view
    /// key.
    AutoDrawer(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw, const AcDbEntity* entity,
               const gm_model* model, ExplodeLayerMap* layerMap, int regenType,
               bool flatten = false, const AcGePlane& plane = AcGePlane::kXYPlane);
    ~AutoDrawer();
    AutoDrawer(const AutoDrawer&) = delete;
    AutoDrawer& operator=(const AutoDrawer&) = delete;

    /// Throws a `ProductError` in a scope that draws a model.
    GeometryDrawer& drawer();

    /// How many scopes have ended without the memory to draw everything. A draw call cannot tell;
    /// whoever makes something lasting of what is drawn compares two counts.
    static unsigned unfinishedCount();

    /// Nothing will be drawn.
    void suppress() { suppressed_ = true; }
    /// Where a speck appears if the model draws nothing. The model itself does not move.
    void setOrigin(const AcGePoint3d& origin) { origin_ = origin; }

private:
    void draw();

    std::unique_ptr<DrawTarget> target_;
    std::unique_ptr<IFlattener> flattener_;
    std::optional<GeometryDrawer> collected_;
    const gm_model* model_ = nullptr;
    std::optional<AcGePoint3d> origin_;
    bool suppressed_ = false;
};
