#pragma once

#include "platform/host/database/entities/curve.h"
#include "platform/host/geometry/arc.h"

/// Runs counter-clockwise about its normal. Its angles count from `normal().perpVector()` and lie
/// from 0 up to 2π, so the end angle may be the smaller; equal ones make a full turn. Its grips
/// are start, end and middle.
class AcDbArc : public AcDbCurve {
public:
    ACRX_DECLARE_MEMBERS(AcDbArc)

    AcDbArc() = default;
    AcDbArc(const AcGePoint3d& center, const AcGeVector3d& normal, double radius, double startAngle,
            double endAngle);
    explicit AcDbArc(const AcGeCircArc3d& arc);

    AcGePoint3d center() const { return read(center_); }
    double radius() const { return read(radius_); }
    double startAngle() const { return read(startAngle_); }
    double endAngle() const { return read(endAngle_); }
    /// Above 0, up to 2π.
    double sweep() const;
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    AcGeCircArc3d geometry() const;
    void setGeometry(const AcGeCircArc3d& arc);

    AcGePoint3d startPoint() const override { return geometry().startPoint(); }
    AcGePoint3d endPoint() const override { return geometry().endPoint(); }

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// An ellipse, or a line, where the arc does not stay circular.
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
    double startAngle_ = 0;
    double endAngle_ = AcGe::kPi;
};
