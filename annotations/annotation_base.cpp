/*
 * Gives the annotation entities one fixed order of filing: the host's entity data first, then the
 * fields of the class through writeFields or readFields, with an early return when a step fails.
 * Both ways of writing meet in write and differ in the stream layout alone. DXF is refused by
 * default; a class that overrides this can build on the two marker helpers.
 */
#include "annotations/annotation_base.h"

#include "gs/explode/explode.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "project/foreign_objects.h"

Acad::ErrorStatus AnnotationBase::explode(AcDbEntitySet& pieces) const {
    return explodeOwnEntity(*this, pieces);
}

Acad::ErrorStatus AnnotationBase::dwgOutFields(AcDbDwgFiler& filer) const {
    return savesPreviousRelease() ? dwgOutLegacyFields(filer)
                                  : write(filer, StreamLayout::kCurrent);
}

Acad::ErrorStatus AnnotationBase::dwgOutLegacyFields(AcDbDwgFiler& filer) const {
    return write(filer, StreamLayout::kPreviousRelease);
}

Acad::ErrorStatus AnnotationBase::write(AcDbDwgFiler& filer, StreamLayout layout) const {
    assertReadEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgOutFields(filer); status != Acad::eOk) {
        return status;
    }
    writeFields(filer, layout);
    return filer.filerStatus();
}

Acad::ErrorStatus AnnotationBase::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    if (const Acad::ErrorStatus status = AcDbEntity::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    if (const Acad::ErrorStatus status = readFields(filer); status != Acad::eOk) {
        return status;
    }
    // Asked last, so that a failure in the fields is answered ahead of the proxy question.
    return staysProxyInOtherDrawing(*this) ? Acad::eMakeMeProxy : Acad::eOk;
}

Acad::ErrorStatus AnnotationBase::dxfOutFields(AcDbDxfFiler&) const {
    return Acad::eInvalidResBuf;
}

Acad::ErrorStatus AnnotationBase::dxfInFields(AcDbDxfFiler&) {
    return Acad::eInvalidResBuf;
}

Acad::ErrorStatus AnnotationBase::writeDxfMarker(AcDbDxfFiler& filer,
                                                 const AcRxClass& ofClass) const {
    assertReadEnabled();
    AcDbEntity::dxfOutFields(filer);
    return filer.writeSubclassMarker(ofClass.name());
}

bool AnnotationBase::readDxfMarker(AcDbDxfFiler& filer, const AcRxClass& ofClass) {
    assertWriteEnabled();
    // The marker follows the host's groups, so it can be tested once those have been read.
    return AcDbEntity::dxfInFields(filer) == Acad::eOk && filer.atSubclassData(ofClass.name());
}
