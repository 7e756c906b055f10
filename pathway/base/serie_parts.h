#pragma once

// What runs and fittings do alike, since both are pieces of a duct or pipe serie.

#include "platform/records/size_records.h"

class ZIRNPathwayObject;
struct dwptype;
struct PartLineStyles;

// What the catalogue says of the part's serie and insulation, into its variables.
void storeContinuousFlag(ZIRNPathwayObject& part);
void storeSerieProductText(ZIRNPathwayObject& part);
void storeInsulationText(ZIRNPathwayObject& part);

/// Keeps the id of a serie that the catalogue does not know.
void refreshSerieId(ZIRNPathwayObject& part);

/// For a duct of a serie that is drawn unbroken, whatever its system's linetype.
void applyContinuousFlag(const ZIRNPathwayObject& part, PartLineStyles& styles);

/// A pipe is as thick as its outer diameter, not its DN.
SizeTriple drawnSize(SizeTriple size, int baseSystemType);
/// As a record that the base has filled in this mode carries it: drawn for geometry, else as it is.
SizeTriple sizeForRecord(SizeTriple size, const dwptype& record, int mode);
/// A record may give a pipe with its outer diameter for its DN. Handed back so, it is no change.
SizeTriple sizeFromRecord(SizeTriple recorded, SizeTriple own, int baseSystemType);
/// With a clearance on all sides. One that is negative leaves something to draw, be it only the
/// insulation.
SizeTriple enlargedSize(SizeTriple size, int clearance, int insulation);

// Both go on with a record that the base has filled.

/// The part's direction gives way when it does not say what is up.
void fillRecordXDirection(dwptype& record, const AcGeVector3d& xDirection);
/// In a report with the serie's DN and diameters.
void fillRecordSize(dwptype& record, SizeTriple size, int mode);
