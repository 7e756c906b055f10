#pragma once

#include <vector>

#include "platform/host/database/entity.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/matrix.h"

class AcGeLine3d;
class FieldFiler;

/// What the host's own entities share: the long operations of `AcDbEntity` with their open
/// checks, answered through a few short ones. It is no class at run time.
class BuiltInEntity : public AcDbEntity {
public:
    using AcDbEntity::getGripPoints;
    using AcDbEntity::moveGripPointsAt;

    Acad::ErrorStatus getGeomExtents(AcDbExtents& extents) const override;
    /// An entity that cannot take the shape stays as it is: `eCannotScaleNonUniformly` or
    /// `eDegenerateGeometry`.
    Acad::ErrorStatus transformBy(const AcGeMatrix3d& matrix) final;

    /// "Nearest" is judged as seen through `viewTransform`, from world to eye coordinates.
    Acad::ErrorStatus getOsnapPoints(AcDb::OsnapMode mode, int marker, const AcGePoint3d& pickPoint,
                                     const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints,
                                     AcDbIntArray& geometryIds) const final;
    Acad::ErrorStatus getGripPoints(AcGePoint3dArray& gripPoints, AcDbIntArray& snapModes,
                                    AcDbIntArray& geometryIds) const final;
    Acad::ErrorStatus moveGripPointsAt(const AcDbIntArray& indices,
                                       const AcGeVector3d& offset) final;
    Acad::ErrorStatus getStretchPoints(AcGePoint3dArray& points) const final;
    Acad::ErrorStatus moveStretchPointsAt(const AcDbIntArray& indices,
                                          const AcGeVector3d& offset) final;

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const final;
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) final;
    Acad::ErrorStatus dxfOutFields(AcDbDxfFiler& filer) const final;

protected:
    using Points = std::vector<AcGePoint3d>;

    /// A field behind its open check: `return read(radius_)`, `write(radius_) = radius`.
    template <class Field>
    const Field& read(const Field& field) const {
        assertReadEnabled();
        return field;
    }
    template <class Field>
    Field& write(Field& field) {
        assertWriteEnabled();
        return field;
    }

    virtual Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) = 0;
    /// By default the box around the grips.
    virtual AcDbExtents box() const;
    /// `sight` is the line of sight through the picked point.
    virtual Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const;

    virtual Points grips() const = 0;
    /// The indices are valid, and there is one at least. By default the whole entity moves.
    virtual Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset);
    /// By default the grips. They are moved through `moveGrips`, so they must be the first ones.
    virtual Points stretchPoints() const { return grips(); }

    /// Names the fields once, for writing and for reading.
    virtual void file(FieldFiler& fields) = 0;
    virtual void writeDxf(AcDbDxfFiler& filer) const = 0;
};

/// An entity with a normal, from which the arbitrary-axis rule derives its own coordinates.
class PlanarEntity : public BuiltInEntity {
public:
    /// A unit vector.
    AcGeVector3d normal() const { return read(normal_); }
    /// `eInvalidInput` for the zero vector.
    Acad::ErrorStatus setNormal(const AcGeVector3d& normal);

    std::uint32_t setAttributes(AcGiDrawableTraits& traits) override;

protected:
    /// The zero vector stands for the Z axis.
    explicit PlanarEntity(const AcGeVector3d& normal = AcGeVector3d::kZAxis);

    /// How far the entity is extruded along its normal. Public in the classes that can be.
    double thickness() const { return read(thickness_); }
    void setThickness(double thickness) { write(thickness_) = thickness; }

    AcGeMatrix3d planeToWorld() const { return AcGeMatrix3d::planeToWorld(normal_); }
    AcGeMatrix3d worldToPlane() const { return AcGeMatrix3d::worldToPlane(normal_); }
    /// The unit vector in the plane at this angle from its X axis.
    AcGeVector3d directionAt(double angle) const;

    /// Takes the normal that the entity has after `matrix`, and scales the thickness.
    void transformExtrusion(const AcGeMatrix3d& matrix, const AcGeVector3d& newNormal);
    AcDbExtents extruded(AcDbExtents box) const;
    void fileExtrusion(FieldFiler& fields);
    /// Groups 39 and 210, where they differ from their defaults.
    void writeExtrusion(AcDbDxfFiler& filer) const;

private:
    AcGeVector3d normal_;
    double thickness_ = 0;
};
