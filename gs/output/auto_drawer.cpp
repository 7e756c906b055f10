/*
 * Runs the output chain of one drawing scope: a DrawTarget at the end, a flattener in front of it,
 * and ahead of that either a collecting GeometryDrawer or a model. Each stage refers to the one
 * built before it, so the order of construction matters. Nothing is drawn until the destructor
 * calls draw, and exceptions from there go no further.
 */
#include "gs/output/auto_drawer.h"

#include <new>

#include "gs/output/draw_target.h"
#include "gs/output/gm_model_drawer.h"
#include "store/product_error.h"

namespace {

unsigned unfinishedScopes = 0;

}  // namespace

unsigned AutoDrawer::unfinishedCount() {
    return unfinishedScopes;
}

AutoDrawer::AutoDrawer(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                       const AcDbEntity* entity)
    : target_(std::make_unique<DrawTarget>(worldDraw, viewportDraw, entity)),
      flattener_(std::make_unique<DummyFlattener>(*target_)),
      collected_(std::in_place, *flattener_) {}

AutoDrawer::AutoDrawer(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw,
                       const AcDbEntity* entity, const gm_model* model, ExplodeLayerMap* layerMap,
                       int regenType, bool flatten, const AcGePlane& plane)
    : target_(std::make_unique<DrawTarget>(worldDraw, viewportDraw, entity, layerMap, regenType)),
      flattener_(createFlattener(*target_, flatten, plane)),
      model_(model) {}

AutoDrawer::~AutoDrawer() {
    try {
        if (!suppressed_) {
            draw();
        }
    } catch (const std::bad_alloc&) {
        // Only lack of memory is counted; a ProductError from a check further down ends the
        // drawing uncounted.
        ++unfinishedScopes;
    } catch (...) {
        // What was drawn so far stays; a draw call never ends in an exception.
    }
}

GeometryDrawer& AutoDrawer::drawer() {
    if (!collected_) {
        throw ProductError("Invalid use of AutoDrawer");
    }
    return *collected_;
}

void AutoDrawer::draw() {
    if (collected_) {
        collected_->draw();
        return;
    }
    GmModelDrawer modelDrawer(*flattener_, model_);
    modelDrawer.draw();
    // Comes after the model, because the target skips the point once something has been drawn.
    if (origin_) {
        modelDrawer.drawPoint(*origin_);
    }
}
