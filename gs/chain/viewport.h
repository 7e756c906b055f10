/*
 * Answers a drawing entity's questions about the view from one stored value, the unit direction
 * made in the constructor. Location, target and up vector follow from it at each call, while the
 * remaining queries return constants or leave their output arguments as they were.
 */
#pragma once

#include "platform/host/graphics/draw.h"

namespace GS {

/// A camera that looks at the origin from far away, without perspective, clipping or a screen.
/// Entities find its direction from location and target; `viewDir` is always Z.
class Viewport : public AcGiViewport {
public:
    /// From the camera towards the target.
    explicit Viewport(const AcGeVector3d& viewDirection) : direction_(viewDirection.normal()) {}

    AcGePoint3d getCameraLocation() const override {
        return AcGePoint3d::kOrigin - direction_ * kCameraDistance;
    }
    AcGePoint3d getCameraTarget() const override { return AcGePoint3d::kOrigin; }
    AcGeVector3d getCameraUpVector() const override {
        // The cross product is at right angles to the view but vanishes when the view runs along
        // X. For direction (1, 0, 0) the second product, with (1, 0, 1), gives (0, -1, 0).
        const AcGeVector3d up = direction_.crossProduct(AcGeVector3d::kXAxis);
        return (up.isZeroLength() ? direction_.crossProduct({1, 0, 1}) : up).normal();
    }

    // The matrix is left untouched, so a caller keeps whatever it held before the call.
    void getModelToEyeTransform(AcGeMatrix3d&) const override {}
    void getEyeToModelTransform(AcGeMatrix3d&) const override {}
    void getWorldToEyeTransform(AcGeMatrix3d&) const override {}
    void getEyeToWorldTransform(AcGeMatrix3d&) const override {}
    bool isPerspective() const override { return false; }
    bool doPerspective(AcGePoint3d&) const override { return false; }
    bool doInversePerspective(AcGePoint3d&) const override { return false; }
    void getNumPixelsInUnitSquare(const AcGePoint3d&, AcGePoint2d&) const override {}
    void getViewportDcCorners(AcGePoint2d&, AcGePoint2d&) const override {}
    int viewportId() const override { return 0; }
    int acadWindowId() const override { return 0; }
    // The two distances are not written; with both flags false they carry no meaning.
    bool getFrontAndBackClipValues(bool& clipsFront, bool& clipsBack, double&,
                                   double&) const override {
        clipsFront = false;
        clipsBack = false;
        return true;
    }
    double linetypeScaleMultiplier() const override { return 1; }
    double linetypeGenerationCriteria() const override { return 1; }

private:
    static constexpr double kCameraDistance = 1e8;

    AcGeVector3d direction_;
};

}  // namespace GS
