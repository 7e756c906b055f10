/*
 * Declares a line held as two points, which outside callers reach through `read` and `write` and
 * the private overrides use directly.
 */
#pragma once

#include "platform/host/database/entities/curve.h"

/// Its grips are start, end and middle.
class AcDbLine : public AcDbCurve {
public:
    ACRX_DECLARE_MEMBERS(AcDbLine)

    AcDbLine() = default;
    AcDbLine(const AcGePoint3d& start, const AcGePoint3d& end) : start_(start), end_(end) {}

    AcGePoint3d startPoint() const override { return read(start_); }
    AcGePoint3d endPoint() const override { return read(end_); }
    // `write` hands back the field for assignment, so a change from outside cannot skip it.
    void setStartPoint(const AcGePoint3d& point) { write(start_) = point; }
    void setEndPoint(const AcGePoint3d& point) { write(end_) = point; }
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    // These overrides supply the geometry behind the inherited operations and are private, so
    // callers go through the base class.
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    Points stretchPoints() const override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    // Both points are in world coordinates, not in the plane of the extrusion: `transform` applies
    // the matrix to them as they are.
    AcGePoint3d start_;
    AcGePoint3d end_;
};
