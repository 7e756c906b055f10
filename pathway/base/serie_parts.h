#pragma once

// What runs and fittings do alike, since both are pieces of a duct or pipe serie.

#include "platform/libraries/util/strings.h"
#include "platform/records/size_records.h"

class ZIRNPathwayObject;
struct dwptype;
struct PartLineStyles;

// What a part keeps of the catalogue: the catalogue's answer, or what is stored. A drawing is
// edited without its project too, and a part may come from another one.

/// Whether the open project knows the part's serie. Else what the part has stored of it stays.
bool isSerieKnown(const ZIRNPathwayObject& part);
/// The same for its insulation. Of none, every project knows that there is nothing to store.
bool isInsulationKnown(const ZIRNPathwayObject& part);

void storeContinuousFlag(ZIRNPathwayObject& part);
void storeSerieProductText(ZIRNPathwayObject& part);
void storeInsulationText(ZIRNPathwayObject& part);
void refreshSerieId(ZIRNPathwayObject& part);
/// What the part has none of, once the project is there again.
void recoverSerieData(ZIRNPathwayObject& part);

/// Makes a fitting one of that serie. What the project does not know of the serie comes from the
/// run that gives it, if there is one.
void takeSerie(ZIRNPathwayObject& fitting, const astr& code, const ZIRNPathwayObject* run);
/// For a part that has just got the insulation of `other`: the same for what is kept of that.
void takeInsulationData(ZIRNPathwayObject& part, const ZIRNPathwayObject& other);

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
