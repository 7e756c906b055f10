#pragma once

// What the libraries' dialogs of a part have in common.

#include <string>
#include <vector>

#include "platform/libraries/frame/dialog_form.h"
#include "platform/records/part_record.h"

/// "315", "400x200" or a pipe's DN; empty for no size.
std::string ser_sizeText(SizeTriple size);
/// "x,y,z", to a tenth of a millimetre.
std::string ser_pointText(const AcGePoint3d& point);

/// False for the record of an accessory, or of a labelled entity.
bool ser_isPathwayObject(const dwptype& part);

/// Something that a dialog tells of a part. What the project lacks is told by its stored code.
struct PartFact {
    std::string name;
    std::string value;
};

/// Those that every part has, and of serie, size, length, product and insulation those that this
/// one has.
std::vector<PartFact> ser_partFacts(const dwptype& part, const win::Text& typeName);

/// Lays out the facts, description, user variables and device id. With `offersProducts`, "product"
/// is a choice of the family that holds the present key, and sets key, shown code, size and shape;
/// the answer is true when it has just done so.
bool ser_layOutPart(DialogForm& form, dwptype& part, const win::Text& typeName,
                    bool offersProducts);
