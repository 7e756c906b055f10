#pragma once

#include <unordered_map>
#include <vector>

#include "platform/host/database/database.h"
#include "platform/host/database/file/bytes.h"

/// The pictures that are saved beside the modules' entities, for hosts that lack their classes.
/// Drawing them is dear, so those of unchanged entities go from the old file into the new.
class StoredGraphics : public DatabaseAttachment {
public:
    explicit StoredGraphics(AcDbDatabase& database) : database_(database) {}

    /// Takes the picture with which an entity was read.
    void keep(AcDbObject& entity, ByteView graphics);
    /// Draws the entities that have no picture, or have changed since theirs was drawn.
    void bringUpToDate();
    /// Null for all classes.
    void forget(const AcRxClass* ofClass);
    /// Empty when there is none.
    ByteView of(AcDbObjectId entity) const;

private:
    AcDbDatabase& database_;
    std::unordered_map<AcDbObjectId, std::vector<std::uint8_t>> pictures_;
};
