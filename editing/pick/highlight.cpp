/*
 * Remembers just the entities it has highlighted itself, so an id given twice is entered once.
 */
#include "editing/pick/highlight.h"

#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

void Highlight::add(const AcDbObjectIdArray& ids) {
    for (const AcDbObjectId id : ids) {
        if (const AcDbObjectPointer<AcDbEntity> entity{id}; entity && !entity->isHighlighted()) {
            ids_.append(id);
            entity->highlight();
        }
    }
}

void Highlight::clear() {
    for (const AcDbObjectId id : ids_) {
        // Erased entities are opened too, so one that was erased meanwhile also loses its
        // highlight.
        if (const AcDbObjectPointer<AcDbEntity> evenErased{id, AcDb::kForRead, true}) {
            evenErased->unhighlight();
        }
    }
    ids_.clear();
}
