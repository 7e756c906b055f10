#pragma once

#include <optional>

#include "platform/host/database/entities/built_in_entity.h"

/// An upright window on the paper of a layout that shows model space. It draws its frame, and its
/// grips are the four corners.
class AcDbViewport : public BuiltInEntity {
public:
    ACRX_DECLARE_MEMBERS(AcDbViewport)

    AcDbViewport() = default;
    /// Between two opposite corners on the paper.
    AcDbViewport(const AcGePoint2d& corner, const AcGePoint2d& opposite);

    // On the paper

    AcGePoint3d centerPoint() const { return read(center_); }
    double width() const { return read(width_); }
    void setWidth(double width) { write(width_) = width; }
    double height() const { return read(height_); }
    void setHeight(double height) { write(height_) = height; }
    AcGePoint2d lowerLeft() const;
    AcGePoint2d upperRight() const;

    /// What CVPORT says while it is current: from 2 on, within its layout. 0 until it is given one.
    int number() const { return read(number_); }
    void setNumber(int number) { write(number_) = number; }
    bool isOn() const { return read(on_); }
    void setOn(bool on = true) { write(on_) = on; }

    // What it looks at

    AcGePoint3d viewTarget() const { return read(target_); }
    void setViewTarget(const AcGePoint3d& target) { write(target_) = target; }
    /// From the target towards the viewer.
    AcGeVector3d viewDirection() const { return read(direction_); }
    void setViewDirection(const AcGeVector3d& direction) { write(direction_) = direction; }
    /// In display coordinates.
    AcGePoint2d viewCenter() const { return read(viewCenter_); }
    void setViewCenter(const AcGePoint2d& center) { write(viewCenter_) = center; }
    double viewHeight() const { return read(viewHeight_); }
    void setViewHeight(double height) { write(viewHeight_) = height; }
    double twistAngle() const { return read(twist_); }
    void setTwistAngle(double angle) { write(twist_) = angle; }
    /// Distances from the target towards the viewer; nothing while the clip is off.
    std::optional<double> frontClip() const { return read(frontClip_); }
    void setFrontClip(std::optional<double> distance) { write(frontClip_) = distance; }
    std::optional<double> backClip() const { return read(backClip_); }
    void setBackClip(std::optional<double> distance) { write(backClip_) = distance; }

    // Layers that are frozen here alone

    const AcDbObjectIdArray& frozenLayers() const { return read(frozenLayers_); }
    bool isLayerFrozenInViewport(AcDbObjectId layer) const {
        return frozenLayers().contains(layer);
    }
    void freezeLayersInViewport(const AcDbObjectIdArray& layers);
    void thawLayersInViewport(const AcDbObjectIdArray& layers);

    bool worldDraw(AcGiWorldDraw& draw) override;
    void list() const override;

private:
    Acad::ErrorStatus transform(const AcGeMatrix3d& matrix) override;
    Points snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const override;
    Points grips() const override;
    Acad::ErrorStatus moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) override;
    void file(FieldFiler& fields) override;
    void writeDxf(AcDbDxfFiler& filer) const override;

    void setCorners(const AcGePoint2d& corner, const AcGePoint2d& opposite);

    AcGePoint3d center_;
    double width_ = 1;
    double height_ = 1;
    std::int32_t number_ = 0;
    bool on_ = true;
    AcGePoint3d target_;
    AcGeVector3d direction_ = AcGeVector3d::kZAxis;
    AcGePoint2d viewCenter_;
    double viewHeight_ = 1000;
    double twist_ = 0;
    std::optional<double> frontClip_;
    std::optional<double> backClip_;
    AcDbObjectIdArray frozenLayers_;
};
