#pragma once

#include "platform/host/database/object.h"

class FieldFiler;

/// A sheet of paper. It lives in the layout dictionary under its name; its entities and viewports
/// lie in a block record of its own.
class AcDbLayout : public AcDbObject {
public:
    ACRX_DECLARE_MEMBERS(AcDbLayout)

    AcDbLayout() = default;
    AcDbLayout(std::string_view name, AcDbObjectId block, int tabOrder = 1)
        : name_(name), block_(block), tabOrder_(tabOrder) {}

    const std::string& layoutName() const;
    AcDbObjectId getBlockTableRecordId() const;
    /// Its place among the layouts; 0 is model space.
    int tabOrder() const;
    /// In quarter turns, 0 to 3; another number is `eInvalidInput`.
    int plotRotation() const;
    Acad::ErrorStatus setPlotRotation(int quarterTurns);

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

private:
    void file(FieldFiler& fields);

    std::string name_;
    AcDbObjectId block_;
    std::int32_t tabOrder_ = 1;
    std::uint8_t plotRotation_ = 0;
};
