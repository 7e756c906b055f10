/*
 * Copies an entity's own colour, layer, linetype, linetype scale and lineweight through the
 * setters of the traits.
 */
#include "platform/host/graphics/traits.h"

#include "platform/host/database/entity.h"

void AcGiDrawableTraits::setupForEntity(const AcDbEntity& entity) {
    setColor(entity.colorIndex());
    setLayer(entity.layerId());
    setLineType(entity.linetypeId());
    setLineTypeScale(entity.linetypeScale());
    setLineWeight(entity.lineWeight());
}
