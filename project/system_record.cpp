/*
 * Files one system as a fixed run of fields without names or lengths, so writing and reading must
 * keep to the same order and sizes.
 */
#include "project/system_record.h"

#include "store/filing.h"

Acad::ErrorStatus SystemRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    filer.writeInt16(code);
    filer.writeBytes(colors.data(), sizeof colors);
    writeRaw(filer, name);
    for (const AcDbObjectId linetype : linetypes) {
        // A hard pointer keeps the linetype from being purged while the system refers to it.
        filer.writeHardPointerId(linetype);
    }
    filer.writeBytes(words.data(), sizeof words);
    return filer.writeBytes(values.data(), sizeof values);
}

Acad::ErrorStatus SystemRecord::dwgInFields(AcDbDwgFiler& filer) {
    filer.readInt16(code);
    filer.readBytes(colors.data(), sizeof colors);
    readRaw(filer, name);
    for (AcDbObjectId& linetype : linetypes) {
        filer.readHardPointerId(linetype);
    }
    filer.readBytes(words.data(), sizeof words);
    return filer.readBytes(values.data(), sizeof values);
}
