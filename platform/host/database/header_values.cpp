#include "platform/host/database/header_values.h"

#include "platform/host/database/dwg_filer.h"

Acad::ErrorStatus HeaderValues::dwgOut(AcDbDwgFiler& filer) const {
    filer.writeHardPointerId(currentLayer);
    filer.writeHardPointerId(currentLinetype);
    filer.writeHardPointerId(currentTextStyle);
    filer.writeSoftPointerId(currentLayout);
    filer.writeUInt16(currentColor.colorIndex());
    filer.writeInt16(currentLineWeight);
    filer.writeDouble(elevation);
    filer.writeDouble(angleBase);
    filer.writeBool(anglesClockwise);
    filer.writeBool(limitsCheck);
    filer.writeInt16(dragMode);
    filer.writeBool(tileMode);
    filer.writeBool(savesProxyGraphics);
    filer.writePoint3d(insertionBase);
    filer.writePoint3d(ucsOrigin);
    filer.writeVector3d(ucsXAxis);
    return filer.writeVector3d(ucsYAxis);
}

Acad::ErrorStatus HeaderValues::dwgIn(AcDbDwgFiler& filer) {
    std::uint16_t colorIndex = 0;
    std::int16_t lineWeight = 0;
    filer.readHardPointerId(currentLayer);
    filer.readHardPointerId(currentLinetype);
    filer.readHardPointerId(currentTextStyle);
    filer.readSoftPointerId(currentLayout);
    filer.readUInt16(colorIndex);
    filer.readInt16(lineWeight);
    currentColor.setColorIndex(colorIndex);
    currentLineWeight = static_cast<AcDb::LineWeight>(lineWeight);
    filer.readDouble(elevation);
    filer.readDouble(angleBase);
    filer.readBool(anglesClockwise);
    filer.readBool(limitsCheck);
    filer.readInt16(dragMode);
    filer.readBool(tileMode);
    filer.readBool(savesProxyGraphics);
    filer.readPoint3d(insertionBase);
    filer.readPoint3d(ucsOrigin);
    filer.readVector3d(ucsXAxis);
    return filer.readVector3d(ucsYAxis);
}
