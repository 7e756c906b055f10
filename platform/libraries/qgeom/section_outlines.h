#pragma once

// What a section draws of the runs that it cuts. All of these append.

#include "platform/libraries/qgeom/cross_section.h"

/// How a half outline ends.
namespace EndCode {
constexpr int kHidden = 3;  ///< Without a rim.
constexpr int kOpen = 65;
constexpr int kWithCentreLine = 128;  ///< Added to either.
}  // namespace EndCode

/// The plane in which a piece of a run ends, through the end of the piece's axis.
struct EndPlane {
    AcGeVector3d normal;
    /// How far the run itself goes on behind that point.
    double reach = 0;

    /// How far along the unit vector `inwards` the plane meets the line that runs at `offset` from
    /// the axis. Never behind the run's own end; 0 for a plane that is parallel to the run.
    double meets(const AcGeVector3d& offset, const AcGeVector3d& inwards) const;
};

/// One half of a round run: a smooth mantle from the plane to the run's middle, `length` along the
/// axis of `end`, and an invisible cap. Nothing is drawn at the middle, and nothing beyond it.
void gm_addHalfOutline(gm_model& model, int16_t kind, const CrossSection& end,
                       const EndPlane& plane, double length, int endCode);

/// Where a single line is cut: a circle of detail lines on an invisible disc.
void gm_addDisc(gm_model& model, const AcGePoint3d& centre, const AcGeVector3d& normal,
                double radius);

/// Appends the faces and meshes of `source` so that they cover, and are never drawn.
void gm_addCover(gm_model& model, const gm_model& source);
