/*
 * Files the drawing settings as one flat run of values without tags. Writer and reader must
 * therefore name the same fields in the same order, with the same types and under the same
 * conditions, or every later value is read from the wrong place.
 */
#include "platform/host/database/header_values.h"

#include "platform/host/database/dwg_filer.h"

namespace {

/// Which tab shows is a matter of looking, and undo leaves that alone.
bool takesTab(const AcDbDwgFiler& filer) {
    // Both directions ask this, so an undo image lacks `currentLayout` and `tileMode` on writing
    // and expects neither on reading.
    return filer.filerType() != AcDb::kUndoFiler;
}

}  // namespace

Acad::ErrorStatus HeaderValues::dwgOut(AcDbDwgFiler& filer) const {
    filer.writeHardPointerId(currentLayer);
    filer.writeHardPointerId(currentLinetype);
    filer.writeHardPointerId(currentTextStyle);
    if (takesTab(filer)) {
        filer.writeSoftPointerId(currentLayout);
    }
    filer.writeUInt16(currentColor.colorIndex());
    filer.writeInt16(currentLineWeight);
    filer.writeDouble(elevation);
    filer.writeDouble(angleBase);
    filer.writeBool(anglesClockwise);
    filer.writeBool(limitsCheck);
    filer.writeInt16(dragMode);
    if (takesTab(filer)) {
        filer.writeBool(tileMode);
    }
    filer.writeBool(savesProxyGraphics);
    filer.writePoint3d(insertionBase);
    filer.writePoint3d(ucsOrigin);
    filer.writeVector3d(ucsXAxis);
    return filer.writeVector3d(ucsYAxis);
}

Acad::ErrorStatus HeaderValues::dwgIn(AcDbDwgFiler& filer) {
    // Colour and line weight are filed as plain integers, so they are read into locals and
    // converted once both are in.
    std::uint16_t colorIndex = 0;
    std::int16_t lineWeight = 0;
    filer.readHardPointerId(currentLayer);
    filer.readHardPointerId(currentLinetype);
    filer.readHardPointerId(currentTextStyle);
    // When undo reads, the two tab members keep their present values.
    if (takesTab(filer)) {
        filer.readSoftPointerId(currentLayout);
    }
    filer.readUInt16(colorIndex);
    filer.readInt16(lineWeight);
    currentColor.setColorIndex(colorIndex);
    currentLineWeight = static_cast<AcDb::LineWeight>(lineWeight);
    filer.readDouble(elevation);
    filer.readDouble(angleBase);
    filer.readBool(anglesClockwise);
    filer.readBool(limitsCheck);
    filer.readInt16(dragMode);
    if (takesTab(filer)) {
        filer.readBool(tileMode);
    }
    filer.readBool(savesProxyGraphics);
    filer.readPoint3d(insertionBase);
    filer.readPoint3d(ucsOrigin);
    filer.readVector3d(ucsXAxis);
    return filer.readVector3d(ucsYAxis);
}
