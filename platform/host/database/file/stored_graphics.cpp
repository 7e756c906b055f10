/*
 * Holds pictures of entities by id. Reading a file fills the map through keep, bringUpToDate draws
 * what is lacking or outdated before a save, and the writer then fetches each picture as a view.
 */
#include "platform/host/database/file/stored_graphics.h"

#include "platform/host/database/entity.h"
#include "platform/host/database/file/stored_objects.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/open_object.h"
#include "platform/host/graphics/proxy_graphics.h"

void StoredGraphics::keep(AcDbObject& entity, ByteView graphics) {
    pictures_[entity.objectId()].assign(graphics.begin(), graphics.end());
    // Lets bringUpToDate see the picture as current; otherwise the next save would draw it again.
    ObjectTable::markSaved(entity);
}

void StoredGraphics::bringUpToDate() {
    // Spares the search in isHostClass for runs of one class: of a thousand host lines in a row
    // only the first is looked up.
    const AcRxClass* lastHostClass = nullptr;
    // By index, since drawing may append objects.
    for (std::size_t index = 0; index < database_.objects().ids().size(); ++index) {
        const AcDbObjectId id = database_.objects().ids()[index];
        const AcDbObject* object = ObjectTable::peek(id);
        if (!object || object->isA() == lastHostClass) {
            continue;
        }
        if (isHostClass(*object->isA())) {
            lastHostClass = object->isA();
            continue;
        }
        if (id.isEffectivelyErased() ||
            (pictures_.contains(id) && !ObjectTable::isChangedSinceSave(*object))) {
            continue;
        }
        // Module objects that are no entities do not open as one and are passed over.
        if (const AcDbObjectPointer<AcDbEntity> entity{id}) {
            const std::vector<std::byte> picture = captureProxyGraphics(*entity);
            keep(*entity, {reinterpret_cast<const std::uint8_t*>(picture.data()), picture.size()});
        }
    }
}

void StoredGraphics::forget(const AcRxClass* ofClass) {
    std::erase_if(pictures_, [&](const auto& picture) {
        const AcDbObject* object = ObjectTable::peek(picture.first);
        // Pictures whose object is gone are dropped as well, whatever class was asked for.
        return !ofClass || !object || object->isKindOf(ofClass);
    });
}

// The view holds only until the picture is replaced or forgotten.
ByteView StoredGraphics::of(AcDbObjectId entity) const {
    const auto found = pictures_.find(entity);
    return found == pictures_.end() ? ByteView() : found->second;
}
