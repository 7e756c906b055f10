/*
 * Explodes an entity by drawing it into an object that collects the pieces, which are then filed
 * in a new anonymous block. The caller receives a single reference to that block instead of the
 * loose pieces. Layer mapping and flattening come from settings shared by the whole module, which
 * must be installed before a draw is created to have an effect on it.
 */
#include "gs/explode/explode.h"

#include <optional>

#include "drawing/drawing_state.h"
#include "gs/explode/explode_draw.h"
#include "gs/explode/explode_layer_map.h"
#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "store/unload_step.h"

namespace {

struct ExplodeSettings {
    ExplodeLayerMap layerMap;
    bool flatten;
};

// Empty means no layer map and no flattening. `create` hands out a pointer to the map in here, so
// the settings must not be removed or replaced while a draw still uses it.
std::optional<ExplodeSettings> settings;

Acad::ErrorStatus addAnonymousBlock(AcDbBlockTableRecord& block) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database) {
        return Acad::eNoDatabase;
    }
    block.setName(kAnonymousBlockName);
    const AcDbObjectPointer<AcDbBlockTable> table(database->blockTableId(), AcDb::kForWrite);
    return table ? table->add(&block) : table.openStatus();
}

// Takes the pieces over by value. After a failure, those not yet reached are destroyed together
// with the set.
Acad::ErrorStatus fillBlock(AcDbBlockTableRecord& block, AcDbEntitySet pieces) {
    for (std::unique_ptr<AcDbEntity>& piece : pieces) {
        // From here on the object pointer owns the open entity and closes it at the end of each
        // round, also on the early return.
        const AcDbObjectPointer<AcDbEntity> entity(piece.release());
        if (const auto status = block.appendAcDbEntity(entity.get()); status != Acad::eOk) {
            return status;
        }
    }
    return Acad::eOk;
}

}  // namespace

void installExplodeSettings(bool derivedLayers, bool flatten) {
    settings = ExplodeSettings{ExplodeLayerMap(derivedLayers), flatten};
}

void removeExplodeSettings() {
    settings.reset();
}

const UnloadStep dropAtUnload(removeExplodeSettings);

std::unique_ptr<ZIRNExplodeDrawImpSingleton> ZIRNExplodeDrawImpSingleton::create() {
    return std::unique_ptr<ZIRNExplodeDrawImpSingleton>(new ZIRNExplodeDrawImpSingleton(
        settings ? &settings->layerMap : nullptr, settings && settings->flatten));
}

Acad::ErrorStatus ZIRNExplodeDrawImpSingleton::finish(AcDbObjectId layer, AcDbEntitySet& result) {
    AcDbEntitySet pieces = geometry_.takePieces();
    const auto block = acdbNewObject<AcDbBlockTableRecord>();
    // The block has to be in the table first: only then has it an object id for the reference, and
    // its pieces a database to go into.
    if (const auto status = addAnonymousBlock(*block); status != Acad::eOk) {
        return status;
    }
    if (const auto status = fillBlock(*block, std::move(pieces)); status != Acad::eOk) {
        // The block is already filed by now, so it is erased lest a half-filled one stay in the
        // drawing. `result` has not been touched.
        block->erase();
        return status;
    }
    // Placed at the origin without scale or rotation, the reference shows the pieces at the
    // coordinates in which they were drawn.
    auto reference = std::make_unique<AcDbBlockReference>(AcGePoint3d::kOrigin, block->objectId());
    reference->setLayer(layer);
    result.push_back(std::move(reference));
    return Acad::eOk;
}

ExplodeLayerMap* explodeLayerMapOf(AcGiWorldDraw* draw, AcDbObjectId entityLayer) {
    const auto* explodeDraw = dynamic_cast<ZIRNExplodeDrawImpSingleton*>(draw);
    ExplodeLayerMap* layerMap = explodeDraw ? explodeDraw->layerMap() : nullptr;
    if (layerMap) {
        // The map is shared by all draws, so the base layer is set anew for each entity before its
        // layers are looked up. Any other kind of draw, or one made without settings, yields null.
        layerMap->setBaseLayer(entityLayer);
    }
    return layerMap;
}

Acad::ErrorStatus explodeOwnEntity(const AcDbEntity& entity, AcDbEntitySet& pieces,
                                   const ExplodeDrawing& drawing) {
    return statusBehindBarrier(Callee::of(entity), "explode", [&] {
        entity.assertReadEnabled();
        if (!isExplodeCommandRunning()) {
            return Acad::eNotApplicable;
        }
        const auto draw = ZIRNExplodeDrawImpSingleton::create();
        // A drawing passed in replaces both steps below, so it also has to see to the traits
        // itself.
        if (drawing) {
            drawing(*draw);
        } else {
            // Drawing may fill caches, but changes nothing that is filed.
            auto& drawn = const_cast<AcDbEntity&>(entity);
            draw->takeTraitsOf(drawn);
            drawn.worldDraw(*draw);
        }
        const Acad::ErrorStatus status = draw->finish(entity.layerId(), pieces);
        if (status != Acad::eOk) {
            return status;
        }
        // Recorded only once the reference stands in `pieces`; after a failure the entity is not
        // reported as erased.
        recordErasedObject(entity);
        // This is the result on success, not `eOk`: what comes back is a block reference, which
        // must be exploded once more to reach the pieces.
        return Acad::eExplodeAgain;
    });
}
