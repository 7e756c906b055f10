/*
 * Times how HideModelStore loads, finds and stores models for lines that belong to an attached
 * reference and not to the drawing itself. A first store is filled and saved to a blob outside the
 * clock. Each timed call builds a store from that blob, then finds and replaces the model of each
 * line.
 */
#include <stdexcept>
#include <vector>

#include "bench/promise.h"
#include "gs/hide/hide_model_store.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/host_context.h"
#include "platform/libraries/qgeom/building.h"

namespace {

constexpr int kViewport = 1;
constexpr AcGeVector3d kDown{0, 0, -1};

/// Gives the drawing a loaded reference, and answers its database.
AcDbDatabase& addReference(AcDbDatabase& drawing) {
    const auto block = acdbNewObject<AcDbBlockTableRecord>();
    block->setName("Floor");
    block->setPathName("C:\\floor.dwg");
    // The block gets its id by joining the table, and the link back from the reference's database
    // needs that id below.
    AcDbObjectPointer<AcDbBlockTable>(drawing.blockTableId(), AcDb::kForWrite)->add(block.get());
    block->setXrefDatabase(std::make_unique<AcDbDatabase>());
    block->xrefDatabase()->setXrefBlockId(block->objectId());
    // The block owns this database, so the answer is good as long as the drawing is.
    return *block->xrefDatabase();
}

double secondsToLoadFindAndStore(int objectCount) {
    const HostContext host;
    AcDbDatabase drawing;
    const AcDbObjectPointer<AcDbBlockTableRecord> space(addReference(drawing).modelSpaceId(),
                                                        AcDb::kForWrite);
    GeometryModel model;
    gm_addLine(model, LineKind::kOutline, {}, {1000, 0, 0});
    // Keeps the lines open for the whole measurement, because the store is asked with the objects
    // themselves.
    std::vector<AcDbObjectPointer<AcDbLine>> objects;
    for (int index = 0; index < objectCount; ++index) {
        space->appendAcDbEntity(objects.emplace_back(acdbNewObject<AcDbLine>()).get());
    }
    HideModelStore first(&drawing);
    for (const auto& object : objects) {
        first.storeModel(object.get(), kViewport, kDown, model, {});
    }
    const std::vector<std::uint8_t> blob = first.save();

    return bestSeconds(10, [&] {
        // Loading belongs to the measured work, and gives each call the same models to start from.
        HideModelStore store(&drawing, blob);
        for (const auto& object : objects) {
            // Asked before the model is stored again, or a model lost in saving or loading would
            // go unnoticed.
            if (!store.findModel(object.get(), kViewport, kDown, {})) {
                throw std::runtime_error("A hide model was lost");
            }
            store.storeModel(object.get(), kViewport, kDown, model, {});
        }
    });
}

}  // namespace

// Ten times the lines may take 15 times as long; a search through the models for each line would
// come near 100.
BENCH_PROMISE(hide_models_of_a_large_reference, 15) {
    return secondsToLoadFindAndStore(100'000) / secondsToLoadFindAndStore(10'000);
}
