#pragma once

#include <span>

#include "platform/host/geometry/matrix.h"

/// Within `tolerance` radians of one line, in either sense. A zero vector is parallel to nothing.
bool gm_isParallel(const AcGeVector3d& a, const AcGeVector3d& b, double tolerance);  // 103

/// The unit "up" of something that runs along `axis`: world Z made perpendicular to it, or world Y
/// for an axis within a degree of the vertical. It never points downwards.
AcGeVector3d gm_perpendicular(const AcGeVector3d& axis);  // 108

/// The unit vector across `axis` that is nearest to `wanted`; gm_perpendicular when there is none.
AcGeVector3d gm_perpendicular(const AcGeVector3d& axis, const AcGeVector3d& wanted);

/// How far `reference` is turned from gm_perpendicular(axis), right-handed about the axis: 0 to 2π.
double gm_rotationAngleAboutAxis(const AcGeVector3d& axis, const AcGeVector3d& reference);
/// The inverse: the unit reference vector of an angle.
AcGeVector3d gm_rotationVectorAboutAxis(const AcGeVector3d& axis, double angle);

/// The point of the line through `origin` along `direction` that is nearest to `point`.
AcGePoint3d gm_projectOntoLine(const AcGePoint3d& point, const AcGePoint3d& origin,
                               const AcGeVector3d& direction);  // 35

/// From a part's coordinates to the world's, with Y = Z × X. Always rigid and right-handed: the X
/// axis holds (world X when it is zero), and Z is made perpendicular to it.
AcGeMatrix3d gm_frame(const AcGePoint3d& origin, const AcGeVector3d& xAxis,
                      const AcGeVector3d& zAxis);

/// The length of that part of a segment which, seen from above, lies inside a closed outline.
double gm_lengthInsideOutline(const AcGePoint3d& start, const AcGePoint3d& end,
                              std::span<const AcGePoint2d> outline);
