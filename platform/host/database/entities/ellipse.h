#pragma once

#include "platform/host/database/entities/curve.h"
#include "platform/host/geometry/angle.h"

struct Conic;

/// The points centre + cos t · major axis + sin t · minor axis, counter-clockwise about the normal
/// from the start parameter to the end parameter. Its grips are the centre and the ends of the
/// axes.
class AcDbEllipse : public AcDbCurve {
public:
    ACRX_DECLARE_MEMBERS(AcDbEllipse)

    AcDbEllipse() = default;
    /// An end parameter below the start parameter is taken a full turn later.
    AcDbEllipse(const AcGePoint3d& center, const AcGeVector3d& normal,
                const AcGeVector3d& majorAxis, double radiusRatio, double startParam = 0,
                double endParam = AcGe::kTwoPi);
    explicit AcDbEllipse(const Conic& conic);

    AcGePoint3d center() const { return read(center_); }
    AcGeVector3d majorAxis() const { return read(majorAxis_); }
    AcGeVector3d minorAxis() const;
    double radiusRatio() const { return read(radiusRatio_); }
    double startParam() const { return read(startParam_); }
    double endParam() const { return read(startParam_) + sweep_; }
    /// What it was made from describes no curve: it has no size, no normal or no sweep.
    bool isNull() const;

    AcGePoint3d startPoint() const override;
    AcGePoint3d endPoint() const override;

    bool worldDraw(AcGiWorldDraw& draw) override;
    /// A line where the ellipse is squeezed flat.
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

    Conic conic() const;
    void setConic(const Conic& conic);

    AcGePoint3d center_;
    AcGeVector3d majorAxis_;
    double radiusRatio_ = 1;
    double startParam_ = 0;
    double sweep_ = AcGe::kTwoPi;
};
