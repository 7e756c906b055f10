#include "project/command_settings.h"

#include "platform/host/database/change_mark.h"
#include "platform/host/database/undo_history.h"

CommandSettings CommandSettings::of(const AcDbDatabase& database) {
    return {.currentLayer = database.clayer(),
            .elevation = database.elevation(),
            .angleBase = database.angbase(),
            .anglesClockwise = database.angdir(),
            .dragMode = database.dragmode()};
}

void CommandSettings::applyTo(AcDbDatabase& database) const {
    const ChangeMark mark(database);
    const UndoHistory::Aside aside(database.undoHistory());
    if (database.setClayer(currentLayer) != Acad::eOk) {
        database.setClayer(database.layerZero());
    }
    database.setElevation(elevation);
    database.setAngbase(angleBase);
    database.setAngdir(anglesClockwise);
    database.setDragmode(dragMode);
}
