#pragma once

// What the placements of ducts and of components both need.

#include "platform/host/geometry/point.h"
#include "platform/host/geometry/vector.h"

class ZIRNPart;
class ZIRNPathwaySegment;

/// Whether the point lies within the run's cross-section, however far along its line.
bool liesInCrossSection(const ZIRNPathwaySegment& run, const AcGePoint3d& point);

/// Whether two axes are too near to one line to tell how a part is to lie.
bool lieOnOneLine(const AcGeVector3d& axis, const AcGeVector3d& other);

/// Gives the part that X direction, of unit length. It keeps its up side, unless that lies along
/// the new direction, as in a riser.
void turnAlong(ZIRNPart& part, const AcGeVector3d& xDirection);
