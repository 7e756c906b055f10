/*
 * Declares an entity made of one position, which inherits its normal and thickness from the planar
 * base. The public accessors go through read() and write(), while the private overrides handle
 * moving, snapping, extents and filing.
 */
#pragma once

#include "platform/host/database/entities/built_in_entity.h"

/// Drawn as a dot.
class AcDbPoint : public PlanarEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbPoint)

    AcDbPoint() = default;
    explicit AcDbPoint(const AcGePoint3d& position) : position_(position) {}

    AcGePoint3d position() const { return read(position_); }
    void setPosition(const AcGePoint3d& position) { write(position_) = position; }
    using PlanarEntity::setThickness;
    using PlanarEntity::thickness;

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    // In world coordinates, not those of the plane: transform() applies the matrix to it directly.
    AcGePoint3d position_;
};
