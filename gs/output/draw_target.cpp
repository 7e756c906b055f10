/*
 * Checks primitives, sets layer, colour and line style on the host's traits and passes the
 * geometry on. A caller picks a line kind with applyLineKind before the primitives that use it;
 * when that returns false, bugPoint has to follow and completes the layer switch. Two pieces of
 * state steer this: hasDrawn_, set once a primitive has gone to the host, and pendingKind_, which
 * holds the kind between the two calls. A call to point belongs at the end, since it looks at
 * hasDrawn_ to see whether anything appeared.
 */
#include "gs/output/draw_target.h"

#include "gs/explode/explode_layer_map.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/open_object.h"
#include "platform/host/graphics/text_style.h"
#include "store/product_error.h"

namespace {

constexpr double kShortestSegment = 0.5;
// Exactly as long as kShortestSegment, so polyline would drop it; point therefore hands it
// straight to the host.
constexpr AcGeVector3d kSpeck{0.5, 0, 0};

AcGiCommonDraw& chooseDraw(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) {
    if (worldDraw) {
        return *worldDraw;
    }
    if (viewportDraw) {
        return *viewportDraw;
    }
    throw ProductError("No world or view port draw");
}

// Relies on chooseDraw having thrown already when both draws are null; draw_ is declared before
// geometry_, so it is initialised first.
AcGiGeometry& chooseGeometry(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) {
    if (worldDraw) {
        return worldDraw->geometry();
    }
    return viewportDraw->geometry();
}

/// Registering line kinds changes nothing that is filed, so any open entity will do.
AcDbEntity* requireEntity(const AcDbEntity* entity) {
    if (!entity) {
        throw ProductError("No entity");
    }
    return const_cast<AcDbEntity*>(entity);
}

// A viewport that cannot be opened gives an empty list, which selectLineKind reads as nothing
// frozen.
AcDbObjectIdArray frozenLayersOf(const AcGiViewportDraw& draw) {
    const AcDbObjectPointer<AcDbViewport> viewport(draw.viewportObjectId());
    return viewport ? viewport->frozenLayers() : AcDbObjectIdArray();
}

bool isPlotting(AcGiCommonDraw& draw) {
    const AcGiContext* context = draw.context();
    return context && (context->isPlotGeneration() || context->isPsOut());
}

void requireDirection(const AcGeVector3d& vector, const char* complaint) {
    if (vector.isZeroLength()) {
        throw ProductError(complaint);
    }
}

}  // namespace

DrawTarget::DrawTarget(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                       const AcDbEntity* entity, ExplodeLayerMap* layerMap, int regenType)
    : draw_(chooseDraw(worldDraw, viewportDraw)),
      geometry_(chooseGeometry(worldDraw, viewportDraw)),
      traits_(draw_.subEntityTraits()),
      table_(requireEntity(entity), static_cast<RegenType>(regenType)),
      layerMap_(layerMap),
      circleDeviation_(draw_.deviation(DeviationType::kCircle, AcGePoint3d::kOrigin)) {
    if (!worldDraw) {
        frozenLayers_ = frozenLayersOf(*viewportDraw);
    }
    // For an entity with a null layer this is skipped, so keepsLayer_ stays true and setLayer is
    // not called later either.
    if (!entity->layerId().isNull()) {
        traits_.setLayer(entity->layerId());
        // Read back from the traits, so that later comparisons use the id the host holds.
        entityLayer_ = traits_.layerId();
        keepsLayer_ = !entity->database() || draw_.isDragging();
    }
}

void DrawTarget::polyline(Points points) {
    if (points.size() < 2) {
        throw ProductError("Too short array in polyline");
    }
    std::vector<AcGePoint3d> kept;
    kept.reserve(points.size());
    for (const AcGePoint3d& point : points) {
        // The distance runs from the last point kept, not the last one given: at 0, 0.3 and 0.6
        // along a line, 0.3 goes and 0.6 stays. The final point is no exception and can be dropped
        // too.
        if (kept.empty() || point.distanceTo(kept.back()) > kShortestSegment) {
            kept.push_back(point);
        }
    }
    // When only the first point is left, nothing is drawn, no error is raised and hasDrawn_ stays
    // as it was.
    if (kept.size() >= 2) {
        geometry_.polyline(kept);
        hasDrawn_ = true;
    }
}

void DrawTarget::circle(const AcGePoint3d& first, const AcGePoint3d& second,
                        const AcGePoint3d& third) {
    geometry_.circle(first, second, third);
    hasDrawn_ = true;
}

void DrawTarget::circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) {
    requireDirection(normal, "Invalid normal in circle");
    geometry_.circle(centre, radius, normal);
    hasDrawn_ = true;
}

void DrawTarget::arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep) {
    requireDirection(normal, "Invalid normal in arc");
    geometry_.circularArc(centre, radius, normal, startVector, sweep);
    hasDrawn_ = true;
}

void DrawTarget::mesh(int rows, int columns, Points points, const AcGiEdgeData* edges) {
    // The product is taken in 64 bits, since rows times columns can overflow an int.
    if (rows < 2 || columns < 2 || std::ssize(points) != std::int64_t{rows} * columns) {
        throw ProductError("Invalid data in mesh");
    }
    geometry_.mesh(rows, columns, points, edges);
    hasDrawn_ = true;
}

void DrawTarget::shell(Points points, const FaceList& faces) {
    if (points.size() < 3) {
        throw ProductError("Invalid points in shell");
    }
    // A shell of four points needs five entries, the first of them 4. The size test runs first, so
    // front is not called on an empty list.
    if (faces.size() != points.size() + 1 || faces.front() != std::ssize(points)) {
        throw ProductError("Invalid faces in shell");
    }
    geometry_.shell(points, faces);
    hasDrawn_ = true;
}

void DrawTarget::polygon(Points points) {
    if (points.size() < 2) {
        throw ProductError("Invalid points in polygon");
    }
    geometry_.polygon(points);
    hasDrawn_ = true;
}

void DrawTarget::text(const AcGePoint3d& position, const AcGeVector3d& normal,
                      const AcGeVector3d& direction, const char* text, int length, bool raw,
                      const AcGiTextStyle& style) {
    requireDirection(normal, "Invalid normal in text");
    requireDirection(direction, "Invalid direction in text");
    if (text) {
        geometry_.text(position, normal, direction, text, length, raw, style);
        hasDrawn_ = true;
    }
}

bool DrawTarget::selectLineKind(std::int16_t kind) {
    return frozenLayers_.empty() || table_.isLayerUsable(kind, frozenLayers_);
}

bool DrawTarget::applyLineKind(std::int16_t kind) {
    const DrawTraitsEntry& look = table_.entry(kind);
    const bool hasOwnLayer = !look.layerId.isNull();
    // A marker is due only before the first thing drawn, and only when the kind names a layer
    // other than the entity's.
    const bool needsMarker =
        !layerMap_ && !hasDrawn_ && !keepsLayer_ && hasOwnLayer && look.layerId != entityLayer_;
    if (needsMarker) {
        if (pendingKind_) {
            throw ProductError("Invalid logic in push");
        }
        // The layer stays as it is for now, but colour, line type and weight are set below, so the
        // marker already has the look of its kind.
        pendingKind_ = kind;
    } else if (layerMap_) {
        layerMap_->applyToTraits(look.extraValue, traits_);
    } else if (!keepsLayer_) {
        traits_.setLayer(hasOwnLayer ? look.layerId : entityLayer_);
    }

    // A kind without a layer has nothing to resolve against: these are its values as registered.
    traits_.setColor(look.colorIndex);
    traits_.setLineType(look.linetypeId);
    traits_.setLineWeight(look.lineWeight);
    return !needsMarker;
}

void DrawTarget::bugPoint(const AcGePoint3d& start, const AcGePoint3d& end) {
    if (!pendingKind_) {
        throw ProductError("No need for bugPoint, invalid logic");
    }
    // Goes to the host directly, as polyline would drop a marker of half a unit or less.
    geometry_.polyline(std::array{start, end});
    // Must be set before applyLineKind, which would otherwise ask for a marker again and not
    // switch the layer.
    hasDrawn_ = true;
    applyLineKind(*std::exchange(pendingKind_, std::nullopt));
}

void DrawTarget::setFillType(FillType fill) {
    traits_.setFillType(fill);
}

void DrawTarget::point(const AcGePoint3d& position) {
    if (hasDrawn_ || layerMap_ || keepsLayer_ || isPlotting(draw_)) {
        return;
    }
    // A kind applied earlier may have left its colour and weight in the traits even though nothing
    // was drawn with it.
    traits_.setLayer(entityLayer_);
    traits_.setColor(AcDb::kColorWhite);
    traits_.setLineWeight(AcDb::kLnWtByLwDefault);
    geometry_.polyline(std::array{position, position + kSpeck});
}
