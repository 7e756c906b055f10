/*
 * Declares a rectangle entity that lives in two corner points and offers outsiders only
 * construction and drawing, while moving, snapping and filing are private overrides.
 */
#pragma once

#include "platform/host/database/entities/built_in_entity.h"

/// The upright frame of an embedded document. The host keeps no document in it.
class AcDbOle2Frame : public BuiltInEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbOle2Frame)

    AcDbOle2Frame() = default;
    AcDbOle2Frame(const AcGePoint3d& upperLeft, const AcGePoint3d& lowerRight)
        : upperLeft_(upperLeft), lowerRight_(lowerRight) {}

    bool worldDraw(AcGiWorldDraw& draw) override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    // The defaults span the unit square: y is the larger here and x the smaller, an order that
    // grips() relies on.
    AcGePoint3d upperLeft_{0, 1, 0};
    AcGePoint3d lowerRight_{1, 0, 0};
};
