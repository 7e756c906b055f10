/*
 * Holds the current values between a drawing's setter calls and the moment a piece reads them, so
 * a value governs the pieces that follow until it is set again. What pieces do not take over is
 * ignored when set and answered with a constant.
 */
#pragma once

#include "platform/host/database/color.h"
#include "platform/host/graphics/traits.h"

/// Keeps what the pieces of an explosion take over: layer, linetype, colour and lineweight.
class ZIRNSubEntityTraitsImp final : public AcGiDrawableTraits {
public:
    void setColor(std::uint16_t index) override { color_ = index; }
    void setLayer(AcDbObjectId layer) override { layer_ = layer; }
    void setLineType(AcDbObjectId linetype) override { linetype_ = linetype; }
    void setLineWeight(int weight) override { lineWeight_ = weight; }

    // A true colour set here leaves `color_` as it was, and `trueColor` goes on answering by
    // index.
    void setTrueColor(const TrueColor&) override {}
    void setSelectionMarker(int) override {}
    void setFillType(FillType) override {}
    void setLineTypeScale(double) override {}
    void setThickness(double) override {}

    std::uint16_t color() const override { return color_; }
    AcDbObjectId layerId() const override { return layer_; }
    AcDbObjectId lineTypeId() const override { return linetype_; }
    int lineWeight() const override { return lineWeight_; }

    TrueColor trueColor() const override { return {TrueColor::Method::kByIndex}; }
    FillType fillType() const override { return FillType::kNever; }
    double lineTypeScale() const override { return 1; }
    double thickness() const override { return 0; }

private:
    // Both ids are null until the entity or its drawing sets them.
    AcDbObjectId layer_;
    AcDbObjectId linetype_;
    std::uint16_t color_ = AcDb::kColorByLayer;
    int lineWeight_ = AcDb::kLnWtByLayer;
};
