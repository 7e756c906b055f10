#pragma once

#include <vector>

#include "platform/architecture/modeler.h"
#include "platform/host/database/entity.h"

/// The base of the framework's objects. Each is described in axes of its own, which are unit
/// vectors at right angles, and left-handed after a mirror. None has a DXF form.
class AecEntity : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(AecEntity)

    /// From the object's axes to those of its block.
    const AcGeMatrix3d& placement() const;
    /// In the coordinates of its block; empty for an object that is only an outline.
    AModeler::Body body() const;
    /// Whether its sizes make an object of its class.
    virtual bool isSound() const = 0;

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// `eCannotScaleNonUniformly` for a matrix that would shear the object.
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) override;
    using AcDbEntity::getGripPoints;
    /// One grip, which moves the whole.
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const override;
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& stretchPoints) const override;
    /// `eInvalidInput`, with nothing changed, where the points would make no object of its class.
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) override;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override;
    /// `eDamagedData` for an object that is not sound.
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const override;

protected:
    AecEntity() = default;
    explicit AecEntity(const AcGeMatrix3d& placement) : placement_(placement) {}

    /// Positive and finite.
    static bool isSize(double value);

    // In the object's own axes.
    virtual AModeler::Body localBody() const = 0;
    virtual void scaleSizes(const AcGeScale3d& factors) = 0;
    virtual void writeSizes(AcDbDwgFiler& filer) const = 0;
    virtual void readSizes(AcDbDwgFiler& filer) = 0;

    /// What a stretch moves one by one; by default the origin, with the whole.
    virtual std::vector<AcGePoint3d> stretchPoints() const { return {AcGePoint3d::kOrigin}; }
    /// Gives the object the shape that has its stretch points there. False, with nothing changed,
    /// when that is not sound.
    virtual bool stretchTo(const std::vector<AcGePoint3d>& points);
    /// Changes the object's axes; `placement` is given in the present ones.
    void placeAnew(const AcGeMatrix3d& placement) { placement_ *= placement; }

    /// Whether the object's XY plane holds all of them.
    static bool areLevel(const std::vector<AcGePoint3d>& points);

private:
    AcGeMatrix3d placement_;
};

/// Under this name a drawing knows who made its walls.
inline constexpr char kAecApplicationName[] = "Architecture";
