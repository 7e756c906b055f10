#include "drawing/styles/draw_traits_table.h"

#include "drawing/product_entity.h"
#include "drawing/styles/symbol_tables.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/util/logging.h"
#include "platform/records/line_kinds.h"
#include "platform/records/viewport_records.h"

namespace {

constexpr int kHeaviestLineWeight = 211;

DrawTraitsEntry unresolvedEntry(AcDbObjectId layer, AcDbObjectId linetype, int colorIndex,
                                int lineWeight, int extraValue) {
    const auto color = static_cast<std::uint16_t>(colorIndex);
    return {layer, linetype, color, lineWeight, linetype, color, lineWeight, extraValue};
}

}  // namespace

DrawTraitsTable::DrawTraitsTable(AcDbEntity* entity, RegenType regenType)
    : entity_(entity), regenType_(regenType) {
    fill();
}

void DrawTraitsTable::fill() {
    AcDbObjectId continuous;
    getLinetypeId(kContinuousLinetypeName, continuous);
    getLinetypeId(kByLayerLinetypeName, byLayerLinetype_);
    defaultRow_.traits =
        unresolvedEntry({}, continuous, AcDb::kColorWhite, AcDb::kLnWtByLwDefault, 0);

    if (ProductEntity* own = ProductEntity::of(entity_)) {
        own->fillDrawTraits(*this);
    }
}

void DrawTraitsTable::setEntry(int kind, AcDbObjectId layer, AcDbObjectId linetype, int colorIndex,
                               int lineWeight, int extraValue) {
    if (kind < 0 || kind >= LineKind::kDefaultRow) {
        return;
    }
    const DrawTraitsEntry& fallback = defaultRow_.traits;
    const int highestColor = layer.isNull() ? AcDb::kColorByLayer - 1 : AcDb::kColorByLayer;
    if (colorIndex <= AcDb::kColorByBlock || colorIndex > highestColor) {
        colorIndex = fallback.colorIndex;
    }
    if (linetype.isNull()) {
        linetype = fallback.linetypeId;
    }
    if (lineWeight < AcDb::kLnWtByLwDefault || lineWeight > kHeaviestLineWeight) {
        lineWeight = fallback.lineWeight;
    }
    Row row{unresolvedEntry(layer, linetype, colorIndex, lineWeight, extraValue)};
    resolveEntry(row.traits);
    rows_.insert_or_assign(kind, row);
}

void DrawTraitsTable::resolveEntry(DrawTraitsEntry& entry) const {
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(entry.layerId);
    if (!layer) {
        return;
    }
    if (entry.givenColorIndex == AcDb::kColorByLayer) {
        entry.colorIndex =
            layer->color().isByBlock() ? AcDb::kColorWhite : layer->color().colorIndex();
    }
    if (entry.givenLinetypeId == byLayerLinetype_) {
        entry.linetypeId = layer->linetypeObjectId();
    }
    if (entry.givenLineWeight == AcDb::kLnWtByLayer) {
        entry.lineWeight = layer->lineWeight();
    }
}

const DrawTraitsTable::Row& DrawTraitsTable::ensureData(int kind) const {
    if (kind == LineKind::kDefaultRow) {
        return defaultRow_;
    }
    if (rows_.empty()) {
        Logging::getGlobal() << "Couldn't find ltype: " << kind << "!\n";
        return defaultRow_;
    }
    const auto found = rows_.find(kind);
    return (found != rows_.end() ? found : rows_.begin())->second;
}

bool DrawTraitsTable::isLayerUsable(int kind, const AcDbObjectIdArray& excludedLayers) const {
    const Row& row = ensureData(kind);
    if (row.layerUse == LayerUse::kNotAsked && !row.traits.layerId.isNull()) {
        row.layerUse =
            excludedLayers.contains(row.traits.layerId) ? LayerUse::kExcluded : LayerUse::kUsable;
    }
    return row.layerUse != LayerUse::kExcluded;
}

int normaliseDisplayMode(int code) {
    const bool isFlat = code == Presentation::kSingleLine || code == Presentation::kDoubleLine;
    return isFlat ? code : Presentation::kSolid;
}
