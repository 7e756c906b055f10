#pragma once

#include "platform/host/database/entities/polyline.h"

/// A filled area in a plane. "SOLID" is the only pattern, and it follows no other entities.
class AcDbHatch : public PlanarEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbHatch)

    /// Closed, whether or not its last vertex repeats the first. One inside another is a hole, one
    /// inside a hole is filled again.
    using Loop = std::vector<PolylineVertex>;

    static constexpr std::string_view kSolidPattern = "SOLID";

    /// The distance of its plane from the world's origin, along the normal.
    double elevation() const { return read(elevation_); }
    void setElevation(double elevation) { write(elevation_) = elevation; }

    /// In the coordinates of the plane.
    std::span<const Loop> loops() const { return read(loops_); }
    void appendLoop(Loop loop) { write(loops_).push_back(std::move(loop)); }

    /// Whether there is something to fill: `eDegenerateGeometry` without a loop, or when one
    /// encloses nothing. Drawing does not depend on this call.
    Acad::ErrorStatus evaluateHatch() const;

    bool worldDraw(AcGiWorldDraw& draw) override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    AcDbExtents box() const override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    std::vector<Loop> loops_;
    double elevation_ = 0;
};
