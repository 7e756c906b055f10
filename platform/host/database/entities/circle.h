#pragma once

#include "platform/host/database/entities/curve.h"

/// Its grips are the centre and the four quadrant points, which change the radius.
class AcDbCircle : public AcDbCurve {
public:
    ACRX_DECLARE_MEMBERS(AcDbCircle)

    AcDbCircle() = default;
    AcDbCircle(const AcGePoint3d& center, const AcGeVector3d& normal, double radius);

    AcGePoint3d center() const { return read(center_); }
    void setCenter(const AcGePoint3d& center) { write(center_) = center; }
    double radius() const { return read(radius_); }
    /// `eInvalidInput` unless it is positive.
    Acad::ErrorStatus setRadius(double radius);
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    AcGePoint3d startPoint() const override;
    AcGePoint3d endPoint() const override { return startPoint(); }

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// An ellipse, or a line, where the circle does not stay one.
    Acad::ErrorStatus getTransformedCopy(const AcGeMatrix3d& matrix,
                                         std::unique_ptr<AcDbEntity>& copy) const override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    Points stretchPoints() const override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    AcGePoint3d center_;
    double radius_ = 1;
};
