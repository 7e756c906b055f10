/*
 * Files a marker's radius after the data of its base class, with the switches that make writing
 * throw or reading refuse, and passes a watcher the events that concern markers.
 */
#include "tests/platform/host/database/marker.h"

#include "platform/host/database/dwg_filer.h"

ACRX_DXF_DEFINE_MEMBERS(Marker, AcDbEntity, "MARKER", "Tests");

double Marker::radius() const {
    assertReadEnabled();
    return radius_;
}

void Marker::setRadius(double radius) {
    assertWriteEnabled();
    radius_ = radius;
}

Acad::ErrorStatus Marker::dwgOutFields(AcDbDwgFiler& filer) const {
    if (writerThrows) {
        throw "out of ink";
    }
    ++timesWritten;
    AcDbEntity::dwgOutFields(filer);
    return filer.writeDouble(radius_);
}

Acad::ErrorStatus Marker::dwgInFields(AcDbDwgFiler& filer) {
    AcDbEntity::dwgInFields(filer);
    double radius = 0;
    filer.readDouble(radius);
    setRadius(radius);
    // The radius is set even when refused; any other value leaves the answer to the filer, which
    // remembers a stream that ended early.
    return radius == refusedRadius ? Acad::eMakeMeProxy : filer.filerStatus();
}

void MarkerWatcher::note(char letter, const AcDbObject* object) {
    if (const Marker* marker = Marker::cast(object)) {
        heard += letter;
        if (onEach) {
            onEach(*marker);
        }
    }
}
