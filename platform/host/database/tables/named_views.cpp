#include "platform/host/database/tables/named_views.h"

#include "platform/host/database/dwg_filer.h"

ACRX_DEFINE_HOST_CLASS(AcDbViewTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbViewTableRecord, AcDbSymbolTableRecord, "VIEW");
ACRX_DEFINE_HOST_CLASS(AcDbUCSTable, AcDbSymbolTable, "TABLE");
ACRX_DEFINE_HOST_CLASS(AcDbUCSTableRecord, AcDbSymbolTableRecord, "UCS");

namespace {

void writeClip(AcDbDwgFiler& filer, std::optional<double> clip) {
    filer.writeBool(clip.has_value());
    filer.writeDouble(clip.value_or(0));
}

std::optional<double> readClip(AcDbDwgFiler& filer) {
    bool isOn = false;
    double distance = 0;
    filer.readBool(isOn);
    filer.readDouble(distance);
    return isOn ? std::optional(distance) : std::nullopt;
}

}  // namespace

const EditorView& AcDbViewTableRecord::view() const {
    assertReadEnabled();
    return view_;
}

void AcDbViewTableRecord::setView(const EditorView& view) {
    assertWriteEnabled();
    view_ = view;
}

Acad::ErrorStatus AcDbViewTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writePoint3d(view_.target);
    filer.writeVector3d(view_.direction);
    filer.writePoint2d(view_.centre);
    filer.writeDouble(view_.height);
    filer.writeDouble(view_.width);
    filer.writeDouble(view_.twist);
    writeClip(filer, view_.frontClip);
    writeClip(filer, view_.backClip);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbViewTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readPoint3d(view_.target);
    filer.readVector3d(view_.direction);
    filer.readPoint2d(view_.centre);
    filer.readDouble(view_.height);
    filer.readDouble(view_.width);
    filer.readDouble(view_.twist);
    view_.frontClip = readClip(filer);
    view_.backClip = readClip(filer);
    return filer.filerStatus();
}

AcGePoint3d AcDbUCSTableRecord::origin() const {
    assertReadEnabled();
    return origin_;
}

AcGeVector3d AcDbUCSTableRecord::xAxis() const {
    assertReadEnabled();
    return xAxis_;
}

AcGeVector3d AcDbUCSTableRecord::yAxis() const {
    assertReadEnabled();
    return yAxis_;
}

void AcDbUCSTableRecord::set(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                             const AcGeVector3d& yAxis) {
    assertWriteEnabled();
    origin_ = origin;
    xAxis_ = xAxis;
    yAxis_ = yAxis;
}

Acad::ErrorStatus AcDbUCSTableRecord::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbSymbolTableRecord::dwgOutFields(filer);
    filer.writePoint3d(origin_);
    filer.writeVector3d(xAxis_);
    filer.writeVector3d(yAxis_);
    return filer.filerStatus();
}

Acad::ErrorStatus AcDbUCSTableRecord::dwgInFields(AcDbDwgFiler& filer) {
    AcDbSymbolTableRecord::dwgInFields(filer);
    filer.readPoint3d(origin_);
    filer.readVector3d(xAxis_);
    filer.readVector3d(yAxis_);
    return filer.filerStatus();
}
