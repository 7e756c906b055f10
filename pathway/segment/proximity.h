#pragma once

// Whether a curve, mostly a line of sight, comes near a run.

#include "platform/host/geometry/line.h"
#include "platform/records/size_records.h"

// Within `tolerance` of the run's wall. Beyond the run's ends its cross-section does not count.

/// `up` is the unit vector along the height.
bool curveNearSegment(const AcGeLineSeg3d& axis, const AcGeCurve3d& curve, double tolerance,
                      SizeTriple size, const AcGeVector3d& up);
bool curveNearCircularSegment(const AcGeLineSeg3d& axis, const AcGeCurve3d& curve, double tolerance,
                              double diameter);

/// Less than that far apart.
bool curvesWithin(const AcGeCurve3d& first, const AcGeCurve3d& second, double distance);

double distanceToSegment(const AcGePoint3d& start, const AcGePoint3d& end, const AcGePoint3d& point,
                         AcGePoint3d& closest);
