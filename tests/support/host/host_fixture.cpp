/*
 * Sets up a fresh host for each test inside a scratch folder, and offers helpers that add
 * entities, layers and blocks and throw when the host refuses.
 */
#include "tests/support/host/host_fixture.h"

#include <stdexcept>

#include "platform/host/database/block_record.h"
#include "platform/host/database/symbol_records.h"
#include "platform/windows/paths.h"
#include "platform/windows/reset.h"

namespace {

template <class Record>
AcDbObjectId makeRecord(AcDbObjectId table, std::string_view name) {
    const auto record = acdbNewObject<Record>();
    requireOk(record->setName(name));
    requireOk(openForWrite<AcDbSymbolTable>(table)->add(record.get()));
    return record->objectId();
}

}  // namespace

HostFixture::HostFixture() {
    std::filesystem::create_directory(driveC());
    restartHost();
}

// Members go in reverse order: the host first, then the listener it reports to, and last the
// folder that holds its files.
HostFixture::~HostFixture() = default;

void HostFixture::restartHost() {
    // The old host must be gone before the registry and the drives beneath it are reset, and the
    // new one is made only once C: is mapped again.
    context_.reset();
    win::reset(scratch_.path().string());
    win::mapDrive("C:", driveC().string());
    context_ = std::make_unique<HostContext>();
    // Observers belong to the context, so each new one needs the listener again.
    context_->observers.add(&listener_);
}

AcDbObjectId appendEntity(std::unique_ptr<AcDbEntity> entity, AcDbObjectId block) {
    const AcDbObjectPointer<AcDbEntity> held(entity.release());
    const AcDbObjectId owner = block.isNull() ? acdbWorkingDatabase()->modelSpaceId() : block;
    requireOk(openForWrite<AcDbBlockTableRecord>(owner)->appendAcDbEntity(held.get()));
    return held->objectId();
}

AcDbObjectId makeLayer(std::string_view name, AcDbDatabase* database) {
    return makeRecord<AcDbLayerTableRecord>(database->layerTableId(), name);
}

AcDbObjectId makeBlock(std::string_view name, AcDbDatabase* database) {
    return makeRecord<AcDbBlockTableRecord>(database->blockTableId(), name);
}

void requireOk(Acad::ErrorStatus status) {
    if (status != Acad::eOk) {
        throw std::runtime_error(std::string("The host refused: ") + acadErrorStatusText(status));
    }
}
