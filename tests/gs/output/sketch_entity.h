/*
 * Lets a test supply the drawing code of an entity as a callback. worldDraw and viewportDraw each
 * pass the callback their own draw context, with null in place of the other, and perViewport
 * decides which of the two runs it. Exploding goes through explodeOwnEntity with the same entity.
 * appendSketch builds a sketch, sets its layer and mode, and hands it over to appendEntity.
 */
#pragma once

#include <functional>

#include "drawing/product_entity.h"
#include "drawing/styles/draw_traits_table.h"
#include "gs/explode/explode.h"
#include "gs/output/auto_drawer.h"
#include "platform/host/database/database.h"
#include "tests/support/host/host_fixture.h"

/// An entity of the product that draws whatever a test tells it to. Its outlines are red and of
/// layer kind 1, on `outlineLayer`.
class SketchEntity : public AcDbEntity, public ProductEntity {
public:
    using Drawing = std::function<void(AcGiWorldDraw*, AcGiViewportDraw*, SketchEntity&)>;

    static constexpr int kOutlineColor = 1;

    explicit SketchEntity(Drawing what, AcDbObjectId layerOfOutlines = {})
        : drawing(std::move(what)), outlineLayer(layerOfOutlines) {}

    /// Draws through a collecting scope.
    static Drawing collecting(std::function<void(GeometryDrawer&)> fill) {
        // Captures a copy of fill, so the drawing can outlive this call. The temporary AutoDrawer
        // lives until the end of the statement, so its scope closes after fill has returned.
        return [fill](AcGiWorldDraw* world, AcGiViewportDraw* viewport, SketchEntity& entity) {
            fill(AutoDrawer(world, viewport, &entity).drawer());
        };
    }

    EntityKind entityKind() const override { return EntityKind::kOtherPart; }
    void fillDrawTraits(DrawTraitsTable& table) override {
        table.setEntry(1, outlineLayer, {}, kOutlineColor, 35, 1);
        table.setEntry(2, {}, {}, 2, 50, 0);
    }

    bool worldDraw(AcGiWorldDraw& draw) override {
        if (!perViewport) {
            drawing(&draw, nullptr, *this);
        }
        // False makes the host ask for viewportDraw; true says that the world drawing was enough.
        return !perViewport;
    }
    void viewportDraw(AcGiViewportDraw& draw) override { drawing(nullptr, &draw, *this); }
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override {
        return explodeOwnEntity(*this, pieces);
    }

    Drawing drawing;
    AcDbObjectId outlineLayer;
    bool perViewport = false;
};

inline AcDbObjectId appendSketch(AcDbObjectId layer, SketchEntity::Drawing drawing,
                                 AcDbObjectId outlineLayer = {}, bool perViewport = false) {
    auto sketch = std::make_unique<SketchEntity>(std::move(drawing), outlineLayer);
    sketch->setLayer(layer);
    // Must come before appendEntity, which takes the pointer.
    sketch->perViewport = perViewport;
    return appendEntity(std::move(sketch));
}
