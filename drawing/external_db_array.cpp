#include "drawing/external_db_array.h"

#include <utility>

#include "platform/host/database/database.h"

ZIRNExternalDbArray::ZIRNExternalDbArray() = default;

ZIRNExternalDbArray::~ZIRNExternalDbArray() {
    clear();
}

AcDbDatabase* ZIRNExternalDbArray::newDatabase() {
    auto database = std::make_unique<AcDbDatabase>(/*buildDefaultDrawing=*/false);
    return databases_.emplace_back(std::move(database)).get();
}

void ZIRNExternalDbArray::clear() {
    // A database that goes tells the reactors, and they may clear this array in turn.
    const auto leaving = std::exchange(databases_, {});
}

ZIRNExternalDbArray& externalDatabases() {
    static ZIRNExternalDbArray databases;
    return databases;
}
