/*
 * Turns an id into an open object in three steps: find, check the class, open. A wrong class is
 * refused before the open, so that path has nothing to close.
 */
#include "platform/host/database/open_object.h"

#include "platform/host/database/internal/object_table.h"

Acad::ErrorStatus acdbOpenObjectOfClass(AcDbObject*& object, const AcRxClass* wanted,
                                        AcDbObjectId id, AcDb::OpenMode mode, bool openErased,
                                        bool openOnLockedLayer) {
    object = nullptr;
    AcDbObject* found = nullptr;
    Acad::ErrorStatus status = ObjectTable::find(found, id, openErased);
    if (status != Acad::eOk) {
        return status;
    }
    if (!found->isKindOf(wanted)) {
        return Acad::eNotThatKindOfClass;
    }
    status = ObjectTable::openDirect(*found, mode, openOnLockedLayer);
    // Callers get the pointer only with an open to match.
    if (status == Acad::eOk) {
        object = found;
    }
    return status;
}
