#pragma once

#include <array>
#include <string>

#include "platform/host/database/entity.h"
#include "platform/host/geometry/bound_block.h"

/// The electrical module's one class of entity: a box with a `QmeType`.
class QmeBox : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(QmeBox)

    using Face = std::array<AcGePoint3d, 4>;

    QmeBox() = default;
    QmeBox(int type, const AcGeBoundBlock3d& block) : type_(type), block_(block) {}

    int type() const;
    const AcGeBoundBlock3d& block() const;
    /// Counter-clockwise seen from outside, when the block's edges are right-handed.
    std::array<Face, 6> faces() const;
    const std::string& installationCode() const;
    void setInstallationCode(std::string code);

    bool worldDraw(AcGiWorldDraw& draw) override;
    Acad::ErrorStatus getGeomExtents(AcDbExtents& extents) const override;
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

private:
    std::int16_t type_ = 0;
    AcGeBoundBlock3d block_;
    std::string installationCode_;
};
