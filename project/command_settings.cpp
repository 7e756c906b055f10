/*
 * Copies five settings between a drawing and a plain value, so that a set can be put aside and
 * written back later.
 */
#include "project/command_settings.h"

#include "platform/host/database/unasked_change.h"

CommandSettings CommandSettings::of(const AcDbDatabase& database) {
    return {.currentLayer = database.clayer(),
            .elevation = database.elevation(),
            .angleBase = database.angbase(),
            .anglesClockwise = database.angdir(),
            .dragMode = database.dragmode()};
}

void CommandSettings::applyTo(AcDbDatabase& database) const {
    // Lives until the last setter has run, so it covers the second layer call too.
    const UnaskedChange unasked(database);
    if (database.setClayer(currentLayer) != Acad::eOk) {
        database.setClayer(database.layerZero());
    }
    database.setElevation(elevation);
    database.setAngbase(angleBase);
    database.setAngdir(anglesClockwise);
    database.setDragmode(dragMode);
}
