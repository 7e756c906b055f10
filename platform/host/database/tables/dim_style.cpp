#include "platform/host/database/tables/dim_style.h"

#include "platform/host/database/dwg_filer.h"

ACRX_DEFINE_HOST_CLASS(AcDbDimStyleTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbDimStyleTableRecord, AcDbSymbolTableRecord, "DIMSTYLE");

AcDbObjectId AcDbDimStyleTableRecord::dimblk1() const {
    assertReadEnabled();
    return firstArrowhead_;
}

AcDbObjectId AcDbDimStyleTableRecord::dimblk2() const {
    assertReadEnabled();
    return secondArrowhead_;
}

void AcDbDimStyleTableRecord::setArrowheads(AcDbObjectId first, AcDbObjectId second) {
    assertWriteEnabled();
    firstArrowhead_ = first;
    secondArrowhead_ = second;
}

Acad::ErrorStatus AcDbDimStyleTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writeHardPointerId(firstArrowhead_);
    return filer.writeHardPointerId(secondArrowhead_);
}

Acad::ErrorStatus AcDbDimStyleTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readHardPointerId(firstArrowhead_);
    return filer.readHardPointerId(secondArrowhead_);
}
