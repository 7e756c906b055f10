/*
 * Defines three objects that differ in what they do with a flat shape. Their sizes are set by a
 * constructor or by readSizes(), and neither checks them, so isSound() has to be asked before the
 * object is relied on. The slab and the space offer their corners as stretch points and hand the
 * moved ones to AecOutline::moveTo(). The column keeps the default of the base class, by which a
 * stretch moves it whole.
 */
#pragma once

// The objects that are an outline, drawn up or down or not at all.

#include <utility>

#include "platform/architecture/entity.h"
#include "platform/architecture/outline.h"

/// A floor or ceiling. The outline is that of its top.
class AecSlab : public AecEntity {
public:
    ACRX_DECLARE_MEMBERS(AecSlab)

    AecSlab() = default;
    // The outline is given in the axes of the placement, not in those of the block.
    AecSlab(const AcGeMatrix3d& placement, AecOutline outline, double thickness)
        : AecEntity(placement), outline_(std::move(outline)), thickness_(thickness) {}

    bool isSound() const override { return outline_.isSimple() && isSize(thickness_); }
    void list() const override;

private:
    AModeler::Body localBody() const override;
    void scaleSizes(const AcGeScale3d& factors) override;
    void writeSizes(AcDbDwgFiler& filer) const override;
    void readSizes(AcDbDwgFiler& filer) override;
    std::vector<AcGePoint3d> stretchPoints() const override { return outline_.points(); }
    // The height is tested first because moveTo() would silently flatten a corner that was pulled
    // out of the plane. Placement stays as it is: corners move within the present axes, and the
    // grip at the origin does not follow.
    bool stretchTo(const std::vector<AcGePoint3d>& points) override {
        return areLevel(points) && outline_.moveTo(points);
    }

    AecOutline outline_;
    // Zero is no size, so a slab made by the default constructor is not sound until its values are
    // read.
    double thickness_ = 0;
};

/// A rectangular column. Its origin is the centre of its base; the width lies along X.
class AecColumn : public AecEntity {
public:
    ACRX_DECLARE_MEMBERS(AecColumn)

    AecColumn() = default;
    AecColumn(const AcGeMatrix3d& placement, double width, double depth, double height)
        : AecEntity(placement), width_(width), depth_(depth), height_(height) {}

    // isSize() also turns down NaN and infinity, which could otherwise come in with the filed
    // values.
    bool isSound() const override { return isSize(width_) && isSize(depth_) && isSize(height_); }
    void list() const override;

private:
    AModeler::Body localBody() const override;
    void scaleSizes(const AcGeScale3d& factors) override;
    void writeSizes(AcDbDwgFiler& filer) const override;
    void readSizes(AcDbDwgFiler& filer) override;

    double width_ = 0;
    double depth_ = 0;
    double height_ = 0;
};

/// A room: an outline without a body.
class AecSpace : public AecEntity {
public:
    ACRX_DECLARE_MEMBERS(AecSpace)

    AecSpace() = default;
    AecSpace(const AcGeMatrix3d& placement, AecOutline outline)
        : AecEntity(placement), outline_(std::move(outline)) {}

    bool isSound() const override { return outline_.isSimple(); }
    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    // With no faces to offer, a space interferes with no reference volume.
    AModeler::Body localBody() const override { return {}; }
    void scaleSizes(const AcGeScale3d& factors) override { outline_.scaleBy(factors); }
    void writeSizes(AcDbDwgFiler& filer) const override { outline_.write(filer); }
    void readSizes(AcDbDwgFiler& filer) override { outline_.read(filer); }
    std::vector<AcGePoint3d> stretchPoints() const override { return outline_.points(); }
    bool stretchTo(const std::vector<AcGePoint3d>& points) override {
        return areLevel(points) && outline_.moveTo(points);
    }

    // Empty after the default constructor, which isSimple() does not accept.
    AecOutline outline_;
};
