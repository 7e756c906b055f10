/*
 * Turns a void's placement and sizes into a geometry model, which display and object snaps share.
 * The model is a box or cylinder with a mark that depends on the direction: a hatched rectangle
 * for a level void, a cross on the upper end for any other. It is built afresh for each use and
 * nothing is cached, so a changed field shows at the next draw. The view matters only to the
 * silhouettes of a round void.
 */
#include <cmath>
#include <numbers>

#include "annotations/annotation_helpers.h"
#include "annotations/void_provision/hatched_rectangle.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/styles/draw_traits_table.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "gs/output/model_helpers.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/qgeom/building.h"

namespace {

// The comparison is strict, so a size of exactly 0.9 still gets its solid.
constexpr double kSmallestSize = 0.9;
/// A direction with less Z than this is horizontal.
constexpr double kLevelZ = 0.01;
/// Lifts the cross off the end face, which would hide it.
constexpr double kCrossClearance = 1.0;
constexpr int kCylinderFacets = 48;

bool isSteeper(const AcGeVector3d& first, const AcGeVector3d& second) {
    return std::abs(first.z) > std::abs(second.z);
}

int resolvedColour(const AcDbEntity& entity) {
    if (entity.colorIndex() != AcDb::kColorByLayer) {
        // Any colour but ByLayer goes back as it is, ByBlock included; only ByLayer needs the
        // layer opened, with white if that fails.
        return entity.colorIndex();
    }
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(entity.layerId());
    return layer ? layer->color().colorIndex() : AcDb::kColorWhite;
}

}  // namespace

GeometryModel ZIRNVoidProvision::drawingModel(const ModelView& view) const {
    assertReadEnabled();
    GeometryModel model;
    const bool hasShape = isRound() || shape_ == VoidShape::kRectangular;
    // Without a shape or a usable size the model is a mere segment at the position, not empty.
    if (!hasShape || length_ < kSmallestSize || width_ < kSmallestSize || height_ < kSmallestSize) {
        addModelSegment(model, position_, AcGeVector3d::kXAxis);
        return model;
    }
    if (isRound()) {
        gm_addCylinder(model, LineKind::kEntity, centre(), direction_, width_, length_,
                       kCylinderFacets);
        // Its mantle draws no lines of itself.
        gm_addSilhouettes(model, model, view);
    } else {
        gm_addBox(model, LineKind::kEntity, centre(), direction_, normal_, length_, width_,
                  height_);
    }
    // For a unit direction, 0.01 is a tilt of about 0.6 degrees. Past this test addEndCross can
    // rely on a direction that is not along X.
    if (std::abs(direction_.z) < kLevelZ) {
        addPlanHatch(model);
    } else {
        addEndCross(model);
    }
    return model;
}

void ZIRNVoidProvision::addEndCross(gm_model& model) const {
    // The cross belongs on the upper end: the far one if the direction rises, the position itself
    // if it falls. Turning the axis round only flips the second vector, which swaps the two
    // diagonals.
    const bool rises = direction_.z >= 0;
    const AcGeVector3d axis = rises ? direction_ : -direction_;
    const AcGePoint3d middle = rises ? position_ + axis * (length_ + kCrossClearance) : position_;

    AcGeVector3d first = normal_ * (height_ / 2);
    AcGeVector3d second = normal_.crossProduct(axis) * (width_ / 2);
    if (isRound()) {
        // Dividing by the root of 2 puts the ends of the cross on the circle: for width 200 both
        // vectors are 70.7 long, and their sum is 100, the radius.
        first =
            axis.crossProduct(AcGeVector3d::kXAxis).normal() * (width_ / 2 / std::numbers::sqrt2);
        second = first.crossProduct(axis);
    }
    gm_addLine(model, LineKind::kEntity, middle + first + second, middle - first - second);
    gm_addLine(model, LineKind::kEntity, middle + first - second, middle - first + second);
}

void ZIRNVoidProvision::addPlanHatch(gm_model& model) const {
    if (isRound()) {
        // One cross product vanishes when the void runs along that very axis, so both are tried
        // and the steeper wins: along X, only the product with Y points up or down.
        const AcGeVector3d byX = direction_.crossProduct(AcGeVector3d::kXAxis).normal();
        const AcGeVector3d byY = direction_.crossProduct(AcGeVector3d::kYAxis).normal();
        const AcGeVector3d up = isSteeper(byX, byY) ? byX : byY;
        HatchedRectangle(position_, direction_, up, length_, width_).build(model);
        return;
    }
    const AcGeVector3d side = direction_.crossProduct(normal_).normal();
    // The hatch lies on the upper face, so the steeper cross-section axis decides which size is
    // the height. With width 400, height 200 and a level normal, the rectangle sits 200 above the
    // axis and is 200 across.
    const bool liesOnItsSide = isSteeper(side, normal_);
    AcGeVector3d up = liesOnItsSide ? side : normal_;
    if (up.z < 0) {
        up.negate();
    }
    const double tall = liesOnItsSide ? width_ : height_;
    const double across = liesOnItsSide ? height_ : width_;
    HatchedRectangle(position_ + up * (tall / 2), direction_, up, length_, across).build(model);
}

void ZIRNVoidProvision::drawModel(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const {
    ModelView view;
    if (viewportDraw) {
        setViewFromViewport(view, *viewportDraw);
    }
    // Declared before the drawer that gets its address, so that it is destroyed after it.
    const GeometryModel model = drawingModel(view);
    const AutoDrawer scope(worldDraw, viewportDraw, this, &model,
                           explodeLayerMapOf(worldDraw, layerId()),
                           static_cast<int>(RegenType::kDisplay));
}

bool ZIRNVoidProvision::worldDraw(AcGiWorldDraw& draw) {
    if (skipsProxyGraphics(*this, draw)) {
        return true;
    }
    AcDbEntity::worldDraw(draw);
    if (!draw.regenAbort()) {
        drawModel(&draw, nullptr);
    }
    return true;
}

void ZIRNVoidProvision::viewportDraw(AcGiViewportDraw& draw) {
    AcDbEntity::viewportDraw(draw);
    if (!draw.regenAbort()) {
        drawModel(nullptr, &draw);
    }
}

void ZIRNVoidProvision::fillDrawTraits(DrawTraitsTable& table) {
    const ShownStyle shown(*this);
    const int colour = shown.colour(resolvedColour(*this));
    for (const int kind : {LineKind::kEntity, LineKind::kAxis}) {
        table.setEntry(kind, layerId(), shown.linetype(), colour, lineWeight());
    }
}

Acad::ErrorStatus ZIRNVoidProvision::getOsnapPoints(AcDb::OsnapMode mode, int marker,
                                                    const AcGePoint3d& pickPoint,
                                                    const AcGePoint3d& lastPoint,
                                                    const AcGeMatrix3d& viewTransform,
                                                    AcGePoint3dArray& snapPoints,
                                                    AcDbIntArray& geometryIds) const {
    // Snaps have no viewport here, so a round void's silhouettes are those of the default view.
    return osnapPointsOfModel(drawingModel(ModelView()), mode, marker, pickPoint, lastPoint,
                              viewTransform, snapPoints, geometryIds);
}
