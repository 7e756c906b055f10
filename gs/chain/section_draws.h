/*
 * Gives entities the draw contexts through which they ask how to draw and where. The shared base
 * answers the questions about regeneration, accuracy and traits, and the world and viewport
 * classes add their geometry. Traits are shared by reference with the chain, so a thickness set
 * during a draw acts on the primitives that follow it. Geometry, traits and viewport must outlive
 * the context, which `DrawChain` ensures by building it last, for a single draw.
 */
#pragma once

// The draw contexts of a section. What they answer decides what entities draw: their bodies, as
// for hiding, whatever the display shows. They own nothing of what they are given.

#include "gs/chain/geometry_adapters.h"
#include "gs/chain/section_traits.h"
#include "gs/chain/viewport.h"

namespace GS {

class DrawContext : public AcGiContext {
public:
    explicit DrawContext(AcDbDatabase* database) : database_(database) {}

    bool isPsOut() const override { return false; }
    bool isPlotGeneration() const override { return false; }
    AcDbDatabase* database() const override { return database_; }
    bool isBoundaryClipping() const override { return false; }

private:
    AcDbDatabase* database_;
};

/// What the world draw and the viewport draw answer alike.
template <class HostDraw>
class SectionDraw : public HostDraw {
public:
    RegenType regenType() const override { return RegenType::kHideOrShade; }
    bool regenAbort() const override { return false; }
    AcGiSubEntityTraits& subEntityTraits() override { return traits_; }
    bool isDragging() const override { return false; }
    // Facets may stray further from the true shape than curves. Taken as the largest gap between
    // chord and curve, a circle of radius 100 needs 10 chords at 5, but 71 at 0.1.
    double deviation(DeviationType type, const AcGePoint3d&) const override {
        return type == DeviationType::kFacet ? kFacetDeviation : kCurveDeviation;
    }
    // With no isolines, curved surfaces add no lines that are not real edges.
    int numberOfIsolines() const override { return 0; }
    AcGiContext* context() override { return &context_; }

protected:
    SectionDraw(SectionTraits& traits, AcDbDatabase* database)
        : traits_(traits), context_(database) {}

private:
    static constexpr double kFacetDeviation = 5;
    static constexpr double kCurveDeviation = 0.1;

    SectionTraits& traits_;
    DrawContext context_;
};

class WorldSectionDraw : public SectionDraw<AcGiWorldDraw> {
public:
    WorldSectionDraw(WorldGeometry& geometry, SectionTraits& traits, AcDbDatabase* database)
        : SectionDraw(traits, database), geometry_(geometry) {}

    AcGiWorldGeometry& geometry() override { return geometry_; }
    // The same object as `geometry`, so an entity that draws through either reaches the section.
    AcGiGeometry* rawGeometry() override { return &geometry_; }

private:
    WorldGeometry& geometry_;
};

/// The electrical module's objects show their bodies only when they are rendered.
class WorldQmeSectionDraw : public WorldSectionDraw {
public:
    using WorldSectionDraw::WorldSectionDraw;

    // The only answer that differs from the base; geometry and traits work as in any world draw.
    RegenType regenType() const override { return RegenType::kRender; }
};

class ViewportSectionDraw : public SectionDraw<AcGiViewportDraw> {
public:
    ViewportSectionDraw(ViewportGeometry& geometry, SectionTraits& traits, Viewport& viewport,
                        AcDbDatabase* database)
        : SectionDraw(traits, database), geometry_(geometry), viewport_(viewport) {}

    AcGiViewport& viewport() override { return viewport_; }
    AcGiViewportGeometry& geometry() override { return geometry_; }
    // Unlike in the world draw this is a separate object, which discards what it receives.
    AcGiGeometry* rawGeometry() override { return &rawGeometry_; }
    int sequenceNumber() const override { return 0; }
    // No real viewport stands behind the draw, so there is no valid number and the object id is
    // null.
    bool isValidId() const override { return false; }
    AcDbObjectId viewportObjectId() const override { return {}; }

private:
    ViewportGeometry& geometry_;
    ViewportRawGeometry rawGeometry_;
    Viewport& viewport_;
};

}  // namespace GS
