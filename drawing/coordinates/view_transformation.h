#pragma once

#include "platform/host/geometry/matrix.h"

#include <memory>
#include <optional>
#include <span>

struct dwptype;

/// A straight piece of a part's outline.
struct LineElement {
    AcGePoint3d first;
    AcGePoint3d second;
    std::optional<AcGeVector3d> normal;
};

/// Between world coordinates and those of the view in which the user works. The four transforms
/// change their argument and answer it.
class IViewTransformationHelper {
public:
    virtual ~IViewTransformationHelper() = default;

    /// The position, the directions and the ports of a part record.
    virtual void toViewPartRecord(dwptype& part) const = 0;
    virtual AcGeVector3d& vectorToView(AcGeVector3d& vector) const = 0;
    virtual AcGePoint3d& pointToView(AcGePoint3d& point) const = 0;
    virtual AcGeVector3d& vectorFromView(AcGeVector3d& vector) const = 0;
    virtual AcGePoint3d& pointFromView(AcGePoint3d& point) const = 0;

    /// A unit vector across the first element, of which there must be one, and whether the user
    /// looks along that element.
    virtual void sideDirection(std::span<const LineElement> elements, double angle,
                               AcGeVector3d& direction, bool& alongView) const = 0;

    // The view's axes in world coordinates; Z points at the viewer.
    virtual AcGeVector3d xAxis() const = 0;
    virtual AcGeVector3d yAxis() const = 0;
    virtual AcGeVector3d zAxis() const = 0;
    virtual bool isPlanView() const = 0;
};

/// The view of the user coordinate system that was current when the helper was made.
class ViewTransformationHelper final : public IViewTransformationHelper {
public:
    ViewTransformationHelper();

    void toViewPartRecord(dwptype& part) const override;
    AcGeVector3d& vectorToView(AcGeVector3d& vector) const override;
    AcGePoint3d& pointToView(AcGePoint3d& point) const override;
    AcGeVector3d& vectorFromView(AcGeVector3d& vector) const override;
    AcGePoint3d& pointFromView(AcGePoint3d& point) const override;
    void sideDirection(std::span<const LineElement> elements, double angle, AcGeVector3d& direction,
                       bool& alongView) const override;
    AcGeVector3d xAxis() const override { return fromView_.xAxis(); }
    AcGeVector3d yAxis() const override { return fromView_.yAxis(); }
    AcGeVector3d zAxis() const override { return fromView_.zAxis(); }
    bool isPlanView() const override;

private:
    AcGeVector3d sideOfRiser(const LineElement& riser, const LineElement& next) const;

    AcGeMatrix3d fromView_;
    AcGeMatrix3d toView_;
};

/// The plan view, in which nothing changes.
class ViewTransformationHelperDummy final : public IViewTransformationHelper {
public:
    void toViewPartRecord(dwptype& /*part*/) const override {}
    AcGeVector3d& vectorToView(AcGeVector3d& vector) const override { return vector; }
    AcGePoint3d& pointToView(AcGePoint3d& point) const override { return point; }
    AcGeVector3d& vectorFromView(AcGeVector3d& vector) const override { return vector; }
    AcGePoint3d& pointFromView(AcGePoint3d& point) const override { return point; }
    void sideDirection(std::span<const LineElement> elements, double angle, AcGeVector3d& direction,
                       bool& alongView) const override;
    AcGeVector3d xAxis() const override { return AcGeVector3d::kXAxis; }
    AcGeVector3d yAxis() const override { return AcGeVector3d::kYAxis; }
    AcGeVector3d zAxis() const override { return AcGeVector3d::kZAxis; }
    bool isPlanView() const override { return true; }
};

/// The module's current helper; where there is none, one for the current user coordinate system is
/// installed first. It lives until the next is installed.
IViewTransformationHelper& currentViewTransformation();
/// Null while there is none.
IViewTransformationHelper* findViewTransformation();
/// Null at unloading.
void installViewTransformation(std::unique_ptr<IViewTransformationHelper> helper);
