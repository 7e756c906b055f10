#pragma once

// The draw contexts that the host hands to an entity's `worldDraw` and `viewportDraw`. A module
// may implement them itself, to capture what an entity draws.

#include "platform/host/graphics/geometry.h"

class AcDbDatabase;

/// Why an entity is drawn.
enum class RegenType {
    kDisplay = 2,
    kHideOrShade = 3,
    kRender = 4,
    kExplode = 5,
    kProxyGraphics = 6
};

enum class DeviationType { kCircle = 0, kCurve = 1, kBoundary = 2, kIsoline = 3, kFacet = 4 };

class AcGiContext {
public:
    virtual ~AcGiContext() = default;

    virtual bool isPsOut() const = 0;
    virtual bool isPlotGeneration() const = 0;
    virtual AcDbDatabase* database() const = 0;
    virtual bool isBoundaryClipping() const = 0;
};

/// The camera of the viewport that is being drawn.
class AcGiViewport {
public:
    virtual ~AcGiViewport() = default;

    virtual void getModelToEyeTransform(AcGeMatrix3d& matrix) const = 0;
    virtual void getEyeToModelTransform(AcGeMatrix3d& matrix) const = 0;
    virtual void getWorldToEyeTransform(AcGeMatrix3d& matrix) const = 0;
    virtual void getEyeToWorldTransform(AcGeMatrix3d& matrix) const = 0;

    virtual bool isPerspective() const = 0;
    /// False when the point was left as it is.
    virtual bool doPerspective(AcGePoint3d& point) const = 0;
    virtual bool doInversePerspective(AcGePoint3d& point) const = 0;

    virtual void getNumPixelsInUnitSquare(const AcGePoint3d& at, AcGePoint2d& pixels) const = 0;
    virtual void getViewportDcCorners(AcGePoint2d& lowerLeft, AcGePoint2d& upperRight) const = 0;

    // In world coordinates.
    virtual AcGePoint3d getCameraLocation() const = 0;
    virtual AcGePoint3d getCameraTarget() const = 0;
    virtual AcGeVector3d getCameraUpVector() const = 0;
    /// A unit vector from the target towards the camera.
    virtual AcGeVector3d viewDir() const { return AcGeVector3d::kZAxis; }

    virtual int viewportId() const = 0;
    /// The viewport's number, as in CVPORT.
    virtual int acadWindowId() const = 0;

    /// The distances run from the target towards the camera.
    virtual bool getFrontAndBackClipValues(bool& clipsFront, bool& clipsBack, double& front,
                                           double& back) const = 0;
    virtual double linetypeScaleMultiplier() const = 0;
    virtual double linetypeGenerationCriteria() const = 0;
    virtual bool layerVisible(AcDbObjectId) const { return true; }
};

/// What world and viewport draws have in common.
class AcGiCommonDraw {
public:
    virtual ~AcGiCommonDraw() = default;

    virtual RegenType regenType() const = 0;
    /// True: stop drawing, the result is not needed any more.
    virtual bool regenAbort() const = 0;
    virtual AcGiSubEntityTraits& subEntityTraits() = 0;
    /// May be null.
    virtual AcGiGeometry* rawGeometry() = 0;
    virtual bool isDragging() const = 0;
    /// How far straight pieces may stray from the true shape, in model units.
    virtual double deviation(DeviationType type, const AcGePoint3d& at) const = 0;
    virtual int numberOfIsolines() const = 0;
    /// May be null.
    virtual AcGiContext* context() = 0;
};

class AcGiWorldDraw : public AcGiCommonDraw {
public:
    virtual AcGiWorldGeometry& geometry() = 0;
};

class AcGiViewportDraw : public AcGiCommonDraw {
public:
    virtual AcGiViewport& viewport() = 0;
    virtual AcGiViewportGeometry& geometry() = 0;
    /// The place of this viewport among those that are drawn together.
    virtual int sequenceNumber() const = 0;
    /// Whether `viewportObjectId` names a viewport entity. In tiled model space it is null.
    virtual bool isValidId() const = 0;
    virtual AcDbObjectId viewportObjectId() const = 0;
};
