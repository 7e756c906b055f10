/*
 * Gives checked access to the settings of a sheet and files them. Getters assert that the object
 * is open for reading, while the setter and the DWG reader assert writing. DWG reading and writing
 * share one field list, so the two cannot drift apart; DXF is written separately by group codes.
 */
#include "platform/host/database/entities/layout.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/database/open_object.h"

ACRX_DEFINE_HOST_CLASS(AcDbLayout, AcDbObject, "LAYOUT");

namespace {

constexpr int kQuarterTurns = 4;

}  // namespace

const std::string& AcDbLayout::layoutName() const {
    assertReadEnabled();
    return name_;
}

AcDbObjectId AcDbLayout::getBlockTableRecordId() const {
    assertReadEnabled();
    return block_;
}

int AcDbLayout::tabOrder() const {
    assertReadEnabled();
    return tabOrder_;
}

int AcDbLayout::plotRotation() const {
    assertReadEnabled();
    return plotRotation_;
}

Acad::ErrorStatus AcDbLayout::setPlotRotation(int quarterTurns) {
    // The range is checked first, so a refused number leaves the object untouched.
    if (quarterTurns < 0 || quarterTurns >= kQuarterTurns) {
        return Acad::eInvalidInput;
    }
    assertWriteEnabled();
    plotRotation_ = static_cast<std::uint8_t>(quarterTurns);
    return Acad::eOk;
}

void AcDbLayout::file(FieldFiler& fields) {
    // This order is the stored format: moving a field would misread drawings already saved.
    fields(name_, tabOrder_, plotRotation_);
    // Holds stored data to the same range as the setter, 0 to 3.
    fields.require(plotRotation_ < kQuarterTurns);
    fields.softPointer(block_);
}

Acad::ErrorStatus AcDbLayout::dwgOutFields(AcDbDwgFiler& filer) const {
    assertReadEnabled();
    // The base class files its fields first, in both directions, and its status is carried on in
    // the filer.
    filer.setFilerStatus(AcDbObject::dwgOutFields(filer));
    FieldFiler fields(filer, FieldFiler::Direction::kWriting);
    const_cast<AcDbLayout*>(this)->file(fields);  // Writing changes no field.
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbLayout::dwgInFields(AcDbDwgFiler& filer) {
    assertWriteEnabled();
    filer.setFilerStatus(AcDbObject::dwgInFields(filer));
    FieldFiler fields(filer, FieldFiler::Direction::kReading);
    file(fields);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbLayout::dxfOutFields(AcDbDxfFiler& filer) const {
    assertReadEnabled();
    // Group 1 occurs under both markers with different meanings, so each value must stay behind
    // its own marker.
    filer.writeSubclassMarker("AcDbPlotSettings");
    filer.writeString(1, "");
    filer.writeInt16(73, plotRotation_);
    filer.writeSubclassMarker("AcDbLayout");
    filer.writeString(1, name_);
    filer.writeInt32(71, tabOrder_);
    filer.writeObjectId(AcDb::kDxfSoftPointerId, block_);
    return filer.filerStatus();
}
