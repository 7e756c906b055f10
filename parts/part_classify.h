#pragma once

class ZIRNPart;

/// What kind of thing a part is, and what editing may do with it. The part is open for read.
namespace PartClassify {

bool isAirDevice(const ZIRNPart& part);
bool isAirComponent(const ZIRNPart& part);
bool isPipeComponent(const ZIRNPart& part);
/// Runs and fittings.
bool isDuctPipeObject(const ZIRNPart& part);
bool canHaveSymbol(const ZIRNPart& part);
bool canHaveAdjustableCollar(const ZIRNPart& part);
bool canBeConnectedToNSystems(const ZIRNPart& part);

bool needsSegmentsAdjusted(const ZIRNPart& part);
bool hasAutoAdjustPortDs(const ZIRNPart& part);
bool hasAutoAdjustDir(const ZIRNPart& part);
bool hasStraightPorts(const ZIRNPart& part);
/// A stub's function decides; of any other part, its shape.
bool hasPredefinedPorts(const ZIRNPart& part);

}  // namespace PartClassify
