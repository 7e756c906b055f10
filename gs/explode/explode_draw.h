#pragma once

#include "gs/explode/explode_geometry.h"
#include "gs/explode/explode_traits.h"
#include "platform/host/graphics/draw.h"

class ExplodeLayerMap;

/// The context into which one entity draws itself to be exploded. What it has collected goes with
/// it, unless `finish` has put that into a block.
class ZIRNExplodeDrawImpSingleton final : public AcGiWorldDraw {
public:
    /// With the settings that are installed, which must stay so while it lives.
    static std::unique_ptr<ZIRNExplodeDrawImpSingleton> create();

    /// Until its drawing sets other traits, pieces look like the entity. Its block takes them over.
    void takeTraitsOf(AcDbEntity& entity) { entity.setAttributes(traits_); }

    /// Puts the pieces into a new anonymous block of the working database, and appends a reference
    /// to it, on `layer`, to `result`. After a failure there is neither.
    Acad::ErrorStatus finish(AcDbObjectId layer, AcDbEntitySet& result);

    /// Null without settings.
    ExplodeLayerMap* layerMap() const { return layerMap_; }

    RegenType regenType() const override { return RegenType::kExplode; }
    bool regenAbort() const override { return false; }
    AcGiSubEntityTraits& subEntityTraits() override { return traits_; }
    AcGiGeometry* rawGeometry() override { return nullptr; }
    /// So that no start markers are drawn, and only the layer map switches layers.
    bool isDragging() const override { return true; }
    double deviation(DeviationType, const AcGePoint3d&) const override { return 0; }
    int numberOfIsolines() const override { return 0; }
    AcGiContext* context() override { return nullptr; }
    AcGiWorldGeometry& geometry() override { return geometry_; }

private:
    ZIRNExplodeDrawImpSingleton(ExplodeLayerMap* layerMap, bool flatten)
        : layerMap_(layerMap), geometry_(traits_, flatten) {}

    ExplodeLayerMap* layerMap_;
    ZIRNSubEntityTraitsImp traits_;
    ZIRNExplodeGeometryImp geometry_;
};
