#pragma once

#include <optional>

#include "platform/host/geometry/matrix.h"

/// What a viewport looks at.
struct EditorView {
    AcGePoint3d target;
    AcGeVector3d direction = AcGeVector3d::kZAxis;  ///< From the target towards the viewer.
    AcGePoint2d centre;                             ///< In display coordinates.
    double height = 1000;
    double width = 1250;
    double twist = 0;
    /// Distances from the target towards the viewer; nothing while the clip is off.
    std::optional<double> frontClip;
    std::optional<double> backClip;

    /// Display coordinates have their origin in the target and their Z axis towards the viewer.
    AcGeMatrix3d displayToWorld() const;

    bool operator==(const EditorView&) const = default;
};
