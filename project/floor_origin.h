#pragma once

#include "drawing/product_entity.h"
#include "platform/host/database/entity.h"
#include "platform/libraries/util/strings.h"

/// Marks where a drawing's floor lies. The first one in model space gives the floor coordinates
/// (drawing/coordinates/floor_frame.h). It has no grips, and the host's transforms leave it in
/// place.
class ZIRNFloorOrigo : public AcDbEntity, public ProductEntity {
public:
    ACRX_DECLARE_MEMBERS(ZIRNFloorOrigo)

    AcGePoint3d position() const;
    /// As it was given: zero at first, and not always of unit length.
    AcGeVector3d xDirection() const;
    std::int16_t floorId() const;
    ustr layerName() const;
    virtual void setXDirection(const AcGeVector3d& direction);
    virtual void setPosition(const AcGePoint3d& position);
    void setFloorId(std::int16_t floorId);

    /// Both in the working drawing. The second erases the first one, also on a locked layer, and
    /// resets the project's floor.
    static bool existsInModelSpace();
    static void removeFromModelSpace();

    /// Two circles, three axis arrows and, where the viewport's options ask for it, the outline of
    /// the floor. `eNotApplicable` without either draw.
    Acad::ErrorStatus drawMarker(AcGiWorldDraw* worldDraw, AcGiViewportDraw* viewportDraw) const;

    EntityKind entityKind() const override { return EntityKind::kFloorOrigin; }
    EntityPose pose() const override;
    void fillDrawTraits(DrawTraitsTable& table) override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void viewportDraw(AcGiViewportDraw& draw) override;
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus explode(AcDbEntitySet& pieces) const override;
    void list() const override;

    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    /// The layout has not changed since the previous release.
    virtual Acad::ErrorStatus dwgOutLegacyFields(AcDbDwgFiler& filer) const;
    /// DXF keeps the position alone.
    Acad::ErrorStatus dxfInFields(AcDbDxfFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

private:
    AcGePoint3d position_;
    AcGeVector3d xDirection_{0, 0, 0};
    std::int16_t floorId_ = 0;
    std::int8_t flag_ = 0;  ///< Filed, and not used by this release.
};
