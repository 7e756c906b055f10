/*
 * Lets an entity draw itself through a short-lived adapter and draw context into the section
 * geometry that lasts as long as the chain. Each draw first takes over the entity's traits,
 * because the primitives that follow are handled according to them. The model matrix stays in
 * force from one entity to the next, so it has to be set before drawing the entities of another
 * block.
 */
#include "gs/chain/draw_chain.h"

#include "drawing/modules/aec_dummy_entity.h"
#include "drawing/modules/optional_modules.h"
#include "gs/chain/section_draws.h"

namespace GS {

// Both geometries need the matrix, since `sectionDraw` chooses between them entity by entity.
void DrawChain::setModelMatrix(const AcGeMatrix3d& matrix) {
    geometry_.setModelMatrix(matrix);
    electricalGeometry_.setModelMatrix(matrix);
}

bool DrawChain::worldDraw(AcDbEntity& entity, AcDbDatabase* database) {
    takeTraitsOf(entity);
    return drawInto<WorldSectionDraw>(geometry_, entity, database);
}

bool DrawChain::sectionDraw(AcDbEntity& entity, AcDbDatabase* database) {
    takeTraitsOf(entity);
    if (AecFaceList faces; aecCollision().getArchitecturalFaces(entity.objectId(), faces)) {
        AECDummyEntity body(faces);
        return drawInto<WorldSectionDraw>(geometry_, body, database);
    }
    if (qmeInterface().isSectionEntity(&entity)) {
        return drawInto<WorldQmeSectionDraw>(electricalGeometry_, entity, database);
    }
    return drawInto<WorldSectionDraw>(geometry_, entity, database);
}

void DrawChain::viewportDraw(AcDbEntity& entity, AcDbDatabase* database,
                             const AcGeVector3d& viewDirection) {
    // Taken again here, so this call doesn't depend on an earlier `worldDraw`.
    takeTraitsOf(entity);
    ViewportGeometry adapter(geometry_);
    Viewport viewport(viewDirection);
    ViewportSectionDraw draw(adapter, traits_, viewport, database);
    entity.viewportDraw(draw);
}

// Has to run before the entity draws, as thickness decides whether its curves become faces.
void DrawChain::takeTraitsOf(AcDbEntity& entity) {
    // Only entities that can have a thickness set one; the others would inherit the last.
    traits_.setThickness(0);
    entity.setAttributes(traits_);
}

// Adapter and context live only for this one call, so an entity must not keep a reference to them.
template <class WorldDraw>
bool DrawChain::drawInto(IGeometry& geometry, AcDbEntity& entity, AcDbDatabase* database) {
    WorldGeometry adapter(geometry);
    WorldDraw draw(adapter, traits_, database);
    return entity.worldDraw(draw);
}

}  // namespace GS
