#include <set>
#include <unordered_map>
#include <unordered_set>

#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/internal/object_table.h"

namespace {

/// Which references show a block. The drawing is walked once; after that only what changes.
class BlockReferenceIndex : public DatabaseAttachment {
public:
    explicit BlockReferenceIndex(AcDbDatabase& database) {
        for (const AcDbObjectId id : database.objects().ids()) {
            objectChanged(id);
        }
    }

    void objectChanged(AcDbObjectId id) final {
        const AcDbObject* object = ObjectTable::peek(id);
        // An id without object belongs to a file that is still being read.
        if (!object || AcDbBlockReference::cast(object)) {
            unsettled_.insert(id);
        }
    }

    /// Oldest first.
    AcDbObjectIdArray referencesTo(AcDbObjectId block) {
        std::erase_if(unsettled_, [this](AcDbObjectId id) { return settle(id); });
        AcDbObjectIdArray references;
        for (const AcDbObjectId id : everShowed_[block]) {
            if (blockShownBy(id) == block && !id.isEffectivelyErased()) {
                references.append(id);
            }
        }
        return references;
    }

private:
    /// Null for anything but a reference.
    static AcDbObjectId blockShownBy(AcDbObjectId id) {
        const auto* reference = AcDbBlockReference::cast(ObjectTable::peek(id));
        if (!reference) {
            return {};
        }
        const HostAccess access(*reference);
        return reference->blockTableRecord();
    }

    /// False while the object may still change unannounced.
    bool settle(AcDbObjectId id) {
        if (const AcDbObjectId block = blockShownBy(id); !block.isNull()) {
            everShowed_[block].insert(id);
        }
        const AcDbObject* object = ObjectTable::peek(id);
        return object && !object->isWriteEnabled();
    }

    std::unordered_set<AcDbObjectId> unsettled_;
    std::unordered_map<AcDbObjectId, std::set<AcDbObjectId>> everShowed_;
};

}  // namespace

Acad::ErrorStatus AcDbBlockTableRecord::getBlockReferenceIds(AcDbObjectIdArray& ids) const {
    assertReadEnabled();
    ids.clear();
    if (!database()) {
        return Acad::eNoDatabase;
    }
    ids = database()->attachment<BlockReferenceIndex>().referencesTo(objectId());
    return Acad::eOk;
}
