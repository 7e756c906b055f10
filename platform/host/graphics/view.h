#pragma once

#include <optional>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/matrix.h"

/// All that drawing needs to know of a viewport. By default: the plan in tiled model space.
struct GraphicsView {
    int number = 2;           ///< As in CVPORT.
    AcDbObjectId viewportId;  ///< The viewport entity; null in tiled model space.
    AcDbObjectId spaceId;     ///< The block that is shown; null for model space.

    AcGePoint3d target;
    AcGeVector3d direction = AcGeVector3d::kZAxis;  ///< From the target to the camera.
    double twist = 0;    ///< How far the picture is turned counter-clockwise.
    AcGePoint2d center;  ///< The middle of the picture, in eye coordinates.
    double width = 1250;
    double height = 1000;
    std::optional<double> frontClip;  ///< From the target towards the camera.
    std::optional<double> backClip;

    AcGePoint2d lowerLeft{0, 0};  ///< Where the viewport lies on the screen or the paper.
    AcGePoint2d upperRight{1, 1};
    double pixelsHigh = 800;

    std::vector<AcDbObjectId> frozenLayers;  ///< Frozen in this viewport only.

    /// Eye coordinates have the target as origin, Y upwards and Z towards the camera.
    AcGeMatrix3d eyeToWorld() const;
    AcGeMatrix3d worldToEye() const { return eyeToWorld().inverse(); }
    /// In drawing units.
    double pixelSize() const { return height / pixelsHigh; }
};
