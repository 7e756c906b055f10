/*
 * Opens an entity by its id and shows its handle, class and layer, along with the caller's kind
 * number, in a dialog whose result is passed on.
 */
#include "platform/libraries/ser/property_dialog.h"

#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/frame/library_dialog.h"

std::int16_t ser_show_property_dlg(HWND /*parent*/, int kind, AcDbObjectId id, bool isEditable) {
    // Must outlive the dialog, since the layout below reads the entity through it.
    const AcDbObjectPointer<AcDbEntity> entity{id};
    if (!entity) {
        return IDCANCEL;
    }
    const LibraryDialog dialog{
        .library = "ZirnSer", .name = __func__, .title = "Properties", .isEditable = isEditable};
    return static_cast<std::int16_t>(dialog.show([&](DialogForm& form) {
        form.shown("kind", kind);
        form.shown("handle", id.handle().ascii());
        form.shown("class", std::string(entity->isA()->name()));
        form.shown("layer", entity->layer());
    }));
}
