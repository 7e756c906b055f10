#pragma once

#include "platform/host/database/color.h"
#include "platform/host/graphics/internal/recorder.h"

/// Keeps what an entity sets, as it set it.
class KeptTraits final : public AcGiDrawableTraits {
public:
    const DrawnTraits& values() const { return values_; }

    void setColor(std::uint16_t index) override {
        values_.color = index;
        values_.trueColor = {};
    }
    void setTrueColor(const TrueColor& color) override { values_.trueColor = color; }
    void setLayer(AcDbObjectId layer) override { values_.layer = layer; }
    void setLineType(AcDbObjectId linetype) override { values_.linetype = linetype; }
    void setSelectionMarker(int marker) override { values_.marker = marker; }
    void setFillType(FillType fill) override { values_.filled = fill == FillType::kAlways; }
    void setLineWeight(int weight) override { values_.lineWeight = weight; }
    void setLineTypeScale(double scale) override { values_.linetypeScale = scale; }
    void setThickness(double thickness) override { values_.thickness = thickness; }

    std::uint16_t color() const override { return values_.color; }
    TrueColor trueColor() const override { return values_.trueColor; }
    AcDbObjectId layerId() const override { return values_.layer; }
    AcDbObjectId lineTypeId() const override { return values_.linetype; }
    FillType fillType() const override {
        return values_.filled ? FillType::kAlways : FillType::kNever;
    }
    int lineWeight() const override { return values_.lineWeight; }
    double lineTypeScale() const override { return values_.linetypeScale; }
    double thickness() const override { return values_.thickness; }

private:
    DrawnTraits values_{.color = AcDb::kColorByLayer, .lineWeight = AcDb::kLnWtByLayer};
};

/// What one entity of a space has drawn, with all that it nests.
struct DrawOutput {
    DrawList primitives;
    /// Blocks that hold each other several times make a small file endless work.
    std::size_t work = 0;

    bool isExhausted() const;
};

/// The drawing of one entity. A nested entity gets a state of its own, so whatever it sets or
/// leaves pushed ends with it.
class DrawState {
public:
    DrawState(AcDbEntity& entity, std::span<const GraphicsView* const> views,
              const DrawOptions& options, LayerRules layers, DrawOutput& output);
    DrawState(AcDbEntity& nested, const DrawState& parent);

    /// False when nothing of the entity can appear, so that it need not be asked to draw.
    bool isShown() const;

    AcDbEntity& entity() const { return entity_; }
    const DrawOptions& options() const { return options_; }
    /// That of the outermost entity, or the working one.
    AcDbDatabase* database() const;
    DrawOutput& output() const { return output_; }

    /// The views that primitives go to; never empty while the entity draws.
    const std::vector<const GraphicsView*>& views() const { return views_; }
    void narrowTo(const GraphicsView* view) { views_ = {view}; }
    /// The place of the first of them among all that are being drawn.
    int sequenceNumber() const;
    bool showsLayer(const GraphicsView& view, AcDbObjectId layer) const;

    KeptTraits& traits() { return traits_; }

    const AcGeMatrix3d& modelToWorld() const { return modelToWorld_; }
    void pushTransform(const AcGeMatrix3d& matrix);
    bool popTransform();

    /// Completes a primitive that has its kind and model geometry, and records it for each view
    /// that shows its layer. False, and nothing is recorded, when it is not sound or finite.
    bool record(DrawnPrimitive primitive);

private:
    void keepViewsThatShowEntity();
    bool containsItself() const;
    AcDbObjectId effectiveLayer(AcDbObjectId layer) const;
    DrawnTraits resolvedTraits() const;

    AcDbEntity& entity_;
    const DrawState* parent_ = nullptr;
    std::span<const GraphicsView* const> allViews_;
    const DrawOptions& options_;
    LayerRules layers_;
    DrawOutput& output_;

    std::vector<const GraphicsView*> views_;
    std::vector<AcDbObjectId> path_;
    DrawnTraits blockTraits_;  ///< What "by block" and layer "0" stand for.
    KeptTraits traits_;
    AcGeMatrix3d modelToWorld_;
    std::vector<AcGeMatrix3d> beforePushes_;
};
