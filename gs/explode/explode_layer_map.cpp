/*
 * Turns a line kind into a layer by adding a suffix to the base layer's name, and puts that layer
 * into the traits before the pieces are drawn. Layers are looked up once per base layer and kind,
 * then kept in `layers_`.
 */
#include "gs/explode/explode_layer_map.h"

#include <array>

#include "drawing/styles/layers.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/traits.h"

namespace {

/// By layer kind.
constexpr std::array kSuffixes{"", "-Hidden", "-Edge", "-Center", "-Details", "-Hidden", "-Insu"};
constexpr int kBaseLayerKind = 0;

bool isDefpoints(AcDbObjectId layer) {
    return acdbFoldedName(acdbSymbolName(layer)) == "DEFPOINTS";
}

AcDbObjectId findOrAddLayer(const ustr& name) {
    AcDbObjectId layer;
    if (getLayerId(name, layer) != Acad::eOk) {
        addLayer(name);
        // The second lookup fetches the new layer's id; it stays null if adding failed.
        getLayerId(name, layer);
    }
    return layer;
}

}  // namespace

void ExplodeLayerMap::setBaseLayer(AcDbObjectId layer) {
    if (layer == baseLayer_) {
        return;
    }
    const AcDbObjectPointer<AcDbLayerTableRecord> record(layer);
    baseLayer_ = record ? layer : AcDbObjectId::kNull;
    baseName_ = record ? record->name() : std::string();
    // The kept layers were named after the previous base.
    layers_.clear();
}

void ExplodeLayerMap::applyToTraits(int layerKind, AcGiSubEntityTraits& traits) {
    if (baseLayer_.isNull() || isDefpoints(traits.layerId())) {
        return;
    }
    const AcDbObjectId layer = layerOfKind(derivedLayers_ ? layerKind : kBaseLayerKind);
    if (!layer.isNull()) {
        traits.setLayer(layer);
    }
}

AcDbObjectId ExplodeLayerMap::layerOfKind(int layerKind) {
    if (layerKind < 0 || layerKind >= std::ssize(kSuffixes)) {
        return {};
    }
    // A null entry is looked up again on the next call. Kinds 1 and 5 share a suffix, hence a
    // layer.
    AcDbObjectId& layer = layers_[layerKind];
    if (layer.isNull()) {
        layer = findOrAddLayer(narrowToUstr(baseName_ + kSuffixes[layerKind]));
    }
    return layer;
}
