#include "drawing/styles/extra_helper.h"

#include "drawing/drawing_state.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/records/style_records.h"

bool ExtraHelper::lacksProject() const {
    return requireProject_ && !workingDrawingHasProject();
}

bool ExtraHelper::checkLayer() const {
    if (lacksProject()) {
        return false;
    }
    applyCurDwgLayerTableChanges();
    const ustr name = layerNameOfKind(*style_, LayerKind::kMain);
    addLayer(name);
    AcDbObjectId layer;
    getLayerId(name, layer);
    return isLayerEditable(layer);
}

bool ExtraHelper::applyStyle(AcDbEntity* entity) const {
    if (!entity) {
        return false;
    }
    bool hasLayer = false;
    if (!lacksProject()) {
        applyCurDwgLayerTableChanges();
        AcDbObjectId layer;
        hasLayer = ensureLayer(*style_, LayerKind::kMain, false, entity, layer);
    }
    if (hasLayer) {
        entity->setColorIndex(style_->colour);
        entity->setLinetype(useContinuous_ ? wideToAstr(kContinuousLinetypeName)
                                           : wideToAstr(style_->linetype.str()));
        entity->setLineWeight(static_cast<AcDb::LineWeight>(style_->lineweight));
    }
    entity->close();
    return hasLayer;
}
