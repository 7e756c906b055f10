#pragma once

#include <vector>

#include "platform/architecture/entity.h"

/// A rectangular hole through a wall.
struct AecOpening {
    double distance = 0;  ///< From the wall's start to the nearer jamb.
    double width = 0;
    double sill = 0;  ///< Above the wall's base.
    double height = 0;

    double farJamb() const { return distance + width; }
    double head() const { return sill + height; }
};

/// A straight wall. Its centre line starts at its origin and runs along X, at its base.
class AecWall : public AecEntity {
public:
    ACRX_DECLARE_MEMBERS(AecWall)

    AecWall() = default;
    AecWall(const AcGeMatrix3d& placement, double length, double thickness, double height)
        : AecEntity(placement), length_(length), thickness_(thickness), height_(height) {}

    /// `eInvalidInput` for one that has no size, leaves the wall, takes all of it or meets another.
    Acad::ErrorStatus addOpening(const AecOpening& opening);

    bool isSound() const override;
    void list() const override;

private:
    bool hasRoomFor(const AecOpening& opening, std::span<const AecOpening> others) const;

    AModeler::Body localBody() const override;
    void scaleSizes(const AcGeScale3d& factors) override;
    void writeSizes(AcDbDwgFiler& filer) const override;
    void readSizes(AcDbDwgFiler& filer) override;
    std::vector<AcGePoint3d> stretchPoints() const override;
    /// The openings keep their places in the building, as far as the new centre line allows.
    bool stretchTo(const std::vector<AcGePoint3d>& points) override;

    double length_ = 0;
    double thickness_ = 0;
    double height_ = 0;
    std::vector<AecOpening> openings_;
};
