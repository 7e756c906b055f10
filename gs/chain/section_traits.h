#pragma once

#include "platform/host/graphics/traits.h"

namespace GS {

/// Keeps colour, layer, linetype and thickness as an entity sets them, and ignores the rest.
class SectionTraits : public AcGiDrawableTraits {
public:
    /// Starts on layer "0" and with the continuous linetype of the working database.
    SectionTraits();

    void setColor(std::uint16_t index) override { color_ = index; }
    void setLayer(AcDbObjectId layer) override { layer_ = layer; }
    void setLineType(AcDbObjectId linetype) override { linetype_ = linetype; }
    void setThickness(double thickness) override { thickness_ = thickness; }
    std::uint16_t color() const override { return color_; }
    AcDbObjectId layerId() const override { return layer_; }
    AcDbObjectId lineTypeId() const override { return linetype_; }
    double thickness() const override { return thickness_; }

    void setTrueColor(const TrueColor&) override {}
    void setSelectionMarker(int) override {}
    void setFillType(FillType) override {}
    void setLineWeight(int) override {}
    void setLineTypeScale(double) override {}
    TrueColor trueColor() const override { return {TrueColor::Method::kByColor}; }
    FillType fillType() const override { return FillType::kNever; }
    int lineWeight() const override;
    double lineTypeScale() const override { return 1; }

private:
    AcDbObjectId layer_;
    AcDbObjectId linetype_;
    std::uint16_t color_ = 0;
    double thickness_ = 0;
};

}  // namespace GS
