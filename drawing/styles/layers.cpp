/*
 * Finds, makes, restyles, unlocks and tests the layers of the working database. `getLayerId` turns
 * a name into an id, and new layers are built in `makeLayer`, which answers nothing, so callers
 * look the name up again to learn what came of it. For a style record, `layerNameOfKind` and
 * `styleOfKind` choose the name and the look by kind. The main kind goes its own way: its layer is
 * not styled from the record, and it is made only for an entity that is put on it. The guard
 * classes lock again in their destructors what they have unlocked.
 */
#include "drawing/styles/layers.h"

#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/records/style_records.h"

namespace {

using LayerPointer = AcDbObjectPointer<AcDbLayerTableRecord>;

constexpr int kYellow = 2;
// AutoCAD's symbol names hold at most 255 characters.
constexpr std::size_t kLongestLayerName = 255;

// The defaults are what `addLayer` passes on as `{}`.
struct LayerStyle {
    int colorIndex = AcDb::kColorWhite;
    ustr linetype;
    int lineWeight = AcDb::kLnWtByLwDefault;
};

/// For every kind but the main one, whose layer the record does not style.
LayerStyle styleOfKind(const vyllayerinfotype& record, int kind) {
    // The default branch serves the insulation kind. The main kind never gets here: `ensureLayer`
    // and `updateKindLayer` both turn it aside first.
    switch (kind) {
        case LayerKind::kSingleLine:
            return {record.colour, record.linetype.str(), record.lineweight};
        case LayerKind::kDoubleLine:
            return {record.firstColour2, record.firstLinetype2.str(), record.firstLineweight2};
        case LayerKind::kSolid:
            return {record.secondColour2, record.secondLinetype2.str(), record.secondLineweight2};
        default:
            return {record.thirdColour, record.thirdLinetype.str(), record.thirdLineweight};
    }
}

ustr storedNameOfKind(const vyllayerinfotype& record, int kind) {
    switch (kind) {
        case LayerKind::kMain:
            return record.layerName.str();
        case LayerKind::kSingleLine:
            return record.layerName1.str();
        case LayerKind::kDoubleLine:
            return record.layerName2.str();
        case LayerKind::kSolid:
            return record.layerName3.str();
        case LayerKind::kInsulation:
            return record.layerName4.str();
        default:
            return {};
    }
}

void restyle(AcDbLayerTableRecord& layer, const LayerStyle& style) {
    AcDbObjectId linetype;
    // A failed lookup leaves the id null, so it is filled again with that of the continuous
    // linetype.
    if (getLinetypeId(style.linetype, linetype) != Acad::eOk) {
        getLinetypeId(kContinuousLinetypeName, linetype);
    }
    // Both ends of the range are allowed. A code outside it, such as -1, becomes white.
    const bool isColor = style.colorIndex >= 0 && style.colorIndex <= AcDb::kColorByLayer;
    // Raises only what lies below the code of the default lineweight; greater values pass
    // unchanged.
    const int lineWeight = std::max<int>(style.lineWeight, AcDb::kLnWtByLwDefault);
    layer.setColor(AcCmColor(isColor ? style.colorIndex : AcDb::kColorWhite));
    layer.setLinetypeObjectId(linetype);
    layer.setLineWeight(static_cast<AcDb::LineWeight>(lineWeight));
}

void restyle(AcDbObjectId id, const LayerStyle& style) {
    if (const LayerPointer layer{id, AcDb::kForWrite}) {
        restyle(*layer, style);
    }
}

/// For a layer that was purged, perhaps while it was off.
void makeLikeNew(AcDbObjectId id, const LayerStyle& style) {
    if (const LayerPointer layer{id, AcDb::kForWrite}) {
        // Bringing an erased layer back does not reset its flags, so they are cleared here.
        layer->setIsOff(false);
        layer->setIsFrozen(false);
        layer->setIsLocked(false);
        restyle(*layer, style);
    }
}

void makeLayer(std::u16string_view name, const LayerStyle& style) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    AcDbObjectId existing;
    // A layer that exists is never restyled here.
    if (!database || name.empty() || getLayerId(name, existing) == Acad::eOk) {
        return;
    }
    const LayerPointer layer = acdbNewObject<AcDbLayerTableRecord>();
    // Name and style are set before the record joins the table.
    layer->setName(wideToAstr(name));
    restyle(*layer, style);
    if (const AcDbObjectPointer<AcDbLayerTable> table{database->layerTableId(), AcDb::kForWrite}) {
        table->add(layer.get());
    }
}

bool ensureMainLayer(const ustr& name, AcDbEntity& entity, AcDbObjectId& id) {
    if (getLayerId(name, id) != Acad::eOk) {
        addLayer(name);
        getLayerId(name, id);
    }
    // The order counts: the entity is put on the layer before the layer's state is tested. With a
    // locked layer the answer is false, yet the entity is on it and `id` is set.
    return !id.isNull() && entity.setLayer(id) == Acad::eOk && isLayerEditable(id);
}

bool isLocked(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(id);
    return layer && layer->isLocked();
}

}  // namespace

Acad::ErrorStatus getLayerId(std::u16string_view name, AcDbObjectId& id) {
    id.setNull();
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database) {
        return Acad::eNoDatabase;
    }
    id = acdbSymbolId(database->layerTableId(), wideToAstr(name));
    return id.isNull() ? Acad::eKeyNotFound : Acad::eOk;
}

bool isLayerShown(AcDbObjectId id) {
    const LayerPointer layer(id);
    return layer && !layer->isOff() && !layer->isFrozen();
}

bool isLayerEditable(AcDbObjectId id) {
    const LayerPointer layer(id);
    return layer && !layer->isLocked() && !layer->isOff() && !layer->isFrozen();
}

Acad::ErrorStatus unlockLayer(std::u16string_view name) {
    AcDbObjectId id;
    if (const Acad::ErrorStatus status = getLayerId(name, id); status != Acad::eOk) {
        return status;
    }
    const LayerPointer layer(id, AcDb::kForWrite);
    // A layer that was unlocked already also gives `eOk`. What fails here is opening it for write.
    if (layer && layer->isLocked()) {
        layer->setIsLocked(false);
    }
    return layer.openStatus();
}

void addLayer(std::u16string_view name) {
    makeLayer(name, {});
}

void createLayerIfMissing(std::u16string_view name) {
    const LayerStyle style{kYellow, ustr(kContinuousLinetypeName)};
    AcDbObjectId layer;
    // This test must come first. `findOrRestoreLayer` also succeeds for a layer that was never
    // erased, and `makeLikeNew` would then overwrite the user's settings.
    if (getLayerId(name, layer) == Acad::eOk) {
        return;
    }
    if (findOrRestoreLayer(name, layer) == Acad::eOk) {
        makeLikeNew(layer, style);
    } else {
        makeLayer(name, style);
    }
}

void addStyledLayer(std::u16string_view name, int colorIndex, std::u16string_view linetype,
                    int lineWeight) {
    makeLayer(name, {colorIndex, linetype, lineWeight});
}

void applyLayerStyle(AcDbObjectId layer, int colorIndex, std::u16string_view linetype,
                     int lineWeight) {
    restyle(layer, {colorIndex, linetype, lineWeight});
}

LayerUnlockGuard::LayerUnlockGuard(const AcDbEntity* entity)
    : LayerUnlockGuard(entity ? entity->layerId() : AcDbObjectId()) {}

// `unlocked_` is set only by the guard that did the unlocking. Of two nested guards on one layer,
// the inner leaves it alone and the outer locks it again.
LayerUnlockGuard::LayerUnlockGuard(AcDbObjectId id) {
    const LayerPointer layer(id, AcDb::kForWrite);
    succeeded_ = static_cast<bool>(layer);
    if (layer && layer->isLocked()) {
        layer->setIsLocked(false);
        unlocked_ = id;
    }
}

LayerUnlockGuard::~LayerUnlockGuard() {
    // With nothing to lock again `unlocked_` is null, and no layer is opened.
    if (const LayerPointer layer{unlocked_, AcDb::kForWrite}) {
        layer->setIsLocked(true);
    }
}

// Needs a working database.
UnlockedLayers::UnlockedLayers() {
    const AcDbObjectPointer<AcDbSymbolTable> layers(acdbWorkingDatabase()->layerTableId());
    if (layers) {
        for (const AcDbObjectId id : layers->newIterator()) {
            // `isLocked` has closed the layer again before the guard opens it for write.
            if (isLocked(id)) {
                // Built in place, since guards can be neither copied nor moved.
                guards_.emplace_back(id);
            }
        }
    }
}

ustr layerNameOfKind(const vyllayerinfotype& record, int kind, bool forceDefault) {
    const ustr name = storedNameOfKind(record, kind);
    if (kind == LayerKind::kMain && (forceDefault || name.empty())) {
        return kDefaultLayerName;
    }
    return cutAtCharacter(std::u16string_view(name), kLongestLayerName);
}

bool ensureLayer(const vyllayerinfotype& record, int kind, bool forceDefault, AcDbEntity* entity,
                 AcDbObjectId& id) {
    id.setNull();
    const ustr name = layerNameOfKind(record, kind, forceDefault);
    if (kind == LayerKind::kMain) {
        // Without an entity the main layer is not even looked up, and `id` stays null.
        return entity && ensureMainLayer(name, *entity, id);
    }
    // An empty name passes through: nothing is found, `makeLayer` returns at once, and the answer
    // is false.
    if (getLayerId(name, id) != Acad::eOk) {
        makeLayer(name, styleOfKind(record, kind));
        getLayerId(name, id);
    }
    return !id.isNull();
}

void updateKindLayer(const vyllayerinfotype& record, int kind, AcDbObjectId& id, LayerIdSet& done) {
    if (getLayerId(layerNameOfKind(record, kind), id) != Acad::eOk) {
        ensureLayer(record, kind, false, nullptr, id);
    } else if (kind != LayerKind::kMain && idSetLacks(done, id)) {
        restyle(id, styleOfKind(record, kind));
    }
    if (!id.isNull()) {
        // Main layers are entered too, so another kind that names the same layer later in the run
        // does not restyle it.
        idSetInsert(done, id);
    }
}
