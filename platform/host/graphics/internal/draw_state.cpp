/*
 * Turns what an entity draws in its own coordinates into primitives in world coordinates, one for
 * each view that shows them. A state for the outermost entity starts from all views, and each
 * nested state copies the views, path, transform and resolved traits its parent has at that
 * moment. Everything goes to one shared output, whose work count ends drawing that nests too much.
 * Traits are resolved only when a primitive is recorded, so a change affects what follows it.
 */
#include "platform/host/graphics/internal/draw_state.h"

#include <algorithm>
#include <cmath>

#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/internal/depth_clip.h"

namespace {

/// Stops entities that nest temporary copies of themselves, which no id gives away.
constexpr std::size_t kDeepestNesting = 64;

// Work is counted in primitives. A reference of 100,000 parts takes about a third of the limit.
constexpr std::size_t kMostWork = 3'000'000;
// Charged even if the entity draws nothing, so at most about 500,000 nested entities fit the
// limit.
constexpr std::size_t kWorkOfNestedEntity = 6;
// A nested primitive of 640 points counts as 1 + 640 / 64 = 11.
constexpr std::size_t kPointsLikeAPrimitive = 64;

/// Squares and products of what is smaller are still finite.
constexpr double kLargestMeasure = 1e100;

/// Entities of an xref name the records of their own drawing.
bool isRecord(AcDbObjectId id, AcDbObjectId (AcDbDatabase::*record)() const) {
    const AcDbDatabase* database = id.database();
    return database && (database->*record)() == id;
}

void resolveByLayer(DrawnTraits& traits) {
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(traits.layer);
    if (!layer) {
        return;
    }
    if (traits.color == AcDb::kColorByLayer) {
        traits.color = layer->color().colorIndex();
    }
    if (traits.lineWeight == AcDb::kLnWtByLayer) {
        traits.lineWeight = layer->lineWeight();
    }
    // A null linetype counts as by layer. This also catches a null one that resolveByBlock has
    // just taken over, which is why the block has to come first.
    if (traits.linetype.isNull() || isRecord(traits.linetype, &AcDbDatabase::byLayerLinetype)) {
        traits.linetype = layer->linetypeObjectId();
    }
}

void resolveByBlock(DrawnTraits& traits, const DrawnTraits& block) {
    // With a true colour of its own the index does not decide, so it must not pull in the colour
    // of the block.
    if (traits.color == AcDb::kColorByBlock &&
        traits.trueColor.method != TrueColor::Method::kByColor) {
        traits.color = block.color;
        traits.trueColor = block.trueColor;
    }
    if (traits.lineWeight == AcDb::kLnWtByBlock) {
        traits.lineWeight = block.lineWeight;
    }
    if (isRecord(traits.linetype, &AcDbDatabase::byBlockLinetype)) {
        traits.linetype = block.linetype;
    }
}

bool isFinite(const DrawnPrimitive& primitive) {
    // A NaN fails this comparison too, so one test refuses NaN, infinity and what is merely too
    // large.
    const auto isInRange = [](double value) { return std::abs(value) < kLargestMeasure; };
    const auto liesInRange = [&](const AcGePoint3d& point) {
        return isInRange(point.x) && isInRange(point.y) && isInRange(point.z);
    };
    const double measures[] = {primitive.radius,
                               primitive.sweep,
                               primitive.textHeight,
                               primitive.widthFactor,
                               primitive.oblique,
                               primitive.traits.thickness,
                               primitive.normal.length(),
                               primitive.direction.length(),
                               primitive.modelToWorld.scale()};
    return std::ranges::all_of(measures, isInRange) &&
           std::ranges::all_of(primitive.points, liesInRange);
}

}  // namespace

bool DrawOutput::isExhausted() const {
    return work > kMostWork;
}

DrawState::DrawState(AcDbEntity& entity, std::span<const GraphicsView* const> views,
                     const DrawOptions& options, LayerRules layers, DrawOutput& output)
    : entity_(entity),
      allViews_(views),
      options_(options),
      layers_(layers),
      output_(output),
      views_(views.begin(), views.end()),
      path_{entity.objectId()} {
    keepViewsThatShowEntity();
}

// The nested state points to its parent and must not outlive it. Its list of pushed transforms
// starts empty, so it can't pop what the parent has pushed.
DrawState::DrawState(AcDbEntity& nested, const DrawState& parent)
    : entity_(nested),
      parent_(&parent),
      allViews_(parent.allViews_),
      options_(parent.options_),
      layers_(parent.layers_),
      output_(parent.output_),
      views_(parent.views_),
      path_(parent.path_),
      blockTraits_(parent.resolvedTraits()),
      modelToWorld_(parent.modelToWorld_) {
    output_.work += kWorkOfNestedEntity;
    path_.push_back(nested.objectId());
    keepViewsThatShowEntity();
}

void DrawState::keepViewsThatShowEntity() {
    const AcDbObjectId layer = effectiveLayer(entity_.layerId());
    std::erase_if(views_, [&](const GraphicsView* view) { return !showsLayer(*view, layer); });
}

bool DrawState::isShown() const {
    return !output_.isExhausted() && !views_.empty() && !entity_.isErased() &&
           entity_.visibility() == AcDb::kVisible && !containsItself();
}

// Follows the chain of parents for the same block, which finds A in B in A at the second A. The
// path also holds the outermost entity, so the 65th entry is the first one refused.
bool DrawState::containsItself() const {
    const AcDbObjectId block = entity_.blockId();
    for (const DrawState* outer = parent_; outer && !block.isNull(); outer = outer->parent_) {
        if (outer->entity_.blockId() == block) {
            return true;
        }
    }
    return path_.size() > kDeepestNesting;
}

AcDbDatabase* DrawState::database() const {
    AcDbDatabase* own = path_.front().database();
    return own ? own : acdbWorkingDatabase();
}

// Needs at least one view left. With A, B and C being drawn and B and C left, the result is 1.
int DrawState::sequenceNumber() const {
    return static_cast<int>(std::ranges::find(allViews_, views_.front()) - allViews_.begin());
}

bool DrawState::showsLayer(const GraphicsView& view, AcDbObjectId layer) const {
    if (layers_ == LayerRules::kIgnore) {
        return true;
    }
    // A layer without a record is not hidden everywhere, but the view's own list of frozen layers
    // still counts.
    const AcDbObjectPointer<AcDbLayerTableRecord> record(layer);
    const bool hiddenEverywhere = record && (record->isOff() || record->isFrozen());
    return !hiddenEverywhere && std::ranges::count(view.frozenLayers, layer) == 0;
}

void DrawState::pushTransform(const AcGeMatrix3d& matrix) {
    // The cells of a grid are work even when their block is empty.
    output_.work += parent_ != nullptr;
    beforePushes_.push_back(modelToWorld_);
    // The new matrix goes on the right, so it acts on points first and the earlier ones after it.
    // A move by 10 and then a scale by 2 take x = 1 to 2 and on to 12.
    modelToWorld_ *= matrix;
}

bool DrawState::popTransform() {
    if (beforePushes_.empty()) {
        return false;
    }
    // Restoring the saved matrix instead of multiplying by an inverse brings no rounding error and
    // works for a matrix that has no inverse.
    modelToWorld_ = beforePushes_.back();
    beforePushes_.pop_back();
    return true;
}

AcDbObjectId DrawState::effectiveLayer(AcDbObjectId layer) const {
    const bool inherits = layer.isNull() || isRecord(layer, &AcDbDatabase::layerZero);
    return inherits && !blockTraits_.layer.isNull() ? blockTraits_.layer : layer;
}

DrawnTraits DrawState::resolvedTraits() const {
    DrawnTraits traits = traits_.values();
    traits.layer = effectiveLayer(traits.layer);
    // A nested entity takes over its block's values even where layer rules are ignored. An
    // outermost one then keeps "by block" as it was set.
    if (parent_ || layers_ == LayerRules::kApply) {
        resolveByBlock(traits, blockTraits_);
    }
    if (layers_ == LayerRules::kApply) {
        resolveByLayer(traits);
    }
    return traits;
}

bool DrawState::record(DrawnPrimitive primitive) {
    primitive.path = path_;
    primitive.regenType = options_.regenType;
    // Traits, matrix and points have to be complete before the checks below, since isFinite reads
    // all three.
    primitive.traits = resolvedTraits();
    primitive.modelToWorld = modelToWorld_;
    primitive.points = primitive.modelPoints;
    for (AcGePoint3d& point : primitive.points) {
        point.transformBy(modelToWorld_);
    }
    if (!primitive.isSound()) {
        return false;
    }
    if (!isFinite(primitive)) {
        if (options_.onNotFinite) {
            options_.onNotFinite();
        }
        return false;
    }
    if (parent_) {
        output_.work += 1 + primitive.points.size() / kPointsLikeAPrimitive;
    }
    for (const GraphicsView* view : views_) {
        // The views were chosen by the layer of the entity, but it may have set another one for
        // this primitive. If no view shows that layer, nothing is appended and the result is still
        // true.
        if (showsLayer(*view, primitive.traits.layer)) {
            primitive.viewport = view->number;
            appendWithinClips(output_.primitives, primitive, *view);
        }
    }
    return true;
}
