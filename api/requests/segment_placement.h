#pragma once

#include "platform/host/database/types.h"

class XmlRequestReader;
class ZIRNPathwaySegment;

/// Gives a new segment the size and serie of its creation request, lays it between the two ends
/// that the request names, and connects it there. The segment is in the working drawing and open
/// for write.
///
/// No fitting is asked for by name. Each end gets a connector, unless it meets a port, and it is
/// redimensioning that makes a bend, a reduction or a tee of it: the connectors are appended to
/// `touched` for that.
///
/// After false the segment has its size and serie but no place and no neighbour, and nothing else
/// has changed. The last error names the end at fault, if one is.
bool placeSegment(const XmlRequestReader& request, ZIRNPathwaySegment& segment,
                  AcDbObjectIdArray& touched);
