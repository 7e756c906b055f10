#pragma once

class ZIRNPathwaySegment;

/// Whether two runs that meet in one line are the same duct or pipe, and only cut: of one size,
/// serie and insulation, in one system, and with one status.
bool areAlike(const ZIRNPathwaySegment& first, const ZIRNPathwaySegment& second);

/// Takes the run's near end to the far end of the next one in its line. What was entered on that
/// and not on this run comes along: texts, index, device id, and attributes by their names. What
/// both have stays this run's. Neighbours and attachments are the caller's.
void growOver(ZIRNPathwaySegment& run, const ZIRNPathwaySegment& next);
