/*
 * Answers what a part's type letter means: its symbolic define, its display name, and the index
 * and id of its product class. One table holds these facts, and `findClass` searches it for nearly
 * all the questions. A letter without a row gives an empty text or -1, never an error. The
 * functions that also know the system or the whole record settle their special cases first and
 * then fall back on the table.
 */
#include <algorithm>

#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/part_record.h"
#include "platform/records/part_types.h"

namespace {

using namespace PartType;

constexpr std::string_view kDefinePrefix = "VYLPART_";

// The defaults stand for a type without products, so most rows can leave this part out.
struct ProductClass {
    int index = -1;
    const char* id = "";
};

// Shared by the four air device rows, which thus answer the same index and id.
constexpr ProductClass kAirTerminals{1, "ATD"};

struct PartClass {
    char type;
    std::string_view define;
    const char16_t* name;
    ProductClass products;
};

// Each type and each define may stand here once. The searches stop at the first match, so a second
// row with the same letter would never give its name or products.
constexpr PartClass kPartClasses[] = {
    {kSegment, "SEGMENT", u"Segment"},
    {kOpenEnd, "OPENEND", u"Open end"},
    {kPlug, "PLUG", u"Plug"},
    {kBend, "BEND", u"Bend"},
    {kCollar, "COLLAR", u"Collar"},
    {kJoint, "JOINT", u"Joint"},
    {kReduction, "REDUCTION", u"Reduction"},
    {kTee, "TEE", u"T-branch"},
    {kWye, "WYE", u"Y-branch"},
    {kCross, "CROSS", u"X-branch"},
    {kMultiBranch, "MULTIBRANCH", u"Multiple branch"},
    {kOffsetPiece, "OFFSET", u"Offset piece"},
    {kSpecialFitting, "SPECIALFITTING", u"Special fitting"},
    {kManifold, "MANIFOLD", u"Manifold"},
    {kFlowNode, "FLOWNODE", u"Flow node"},
    {kLabel, "LABEL", u"Label", {9, "LBL"}},
    {kSupplyAirDevice, "SUPPLYAIRDEVICE", u"Supply air device", kAirTerminals},
    {kExtractAirDevice, "EXTRACTAIRDEVICE", u"Extract air device", kAirTerminals},
    {kOutdoorAirDevice, "OUTDOORAIRDEVICE", u"Outdoor air device", kAirTerminals},
    {kExhaustAirDevice, "EXHAUSTAIRDEVICE", u"Exhaust air device", kAirTerminals},
    {kDistributionBox, "BOX", u"Distribution box"},
    {kSilencer, "SILENCER", u"Silencer", {2, "SIL"}},
    {kFireDamper, "FIREDAMPER", u"Fire damper", {3, "FDM"}},
    {kFlowDamper, "FLOWDAMPER", u"Flow damper", {4, "DMP"}},
    {kOtherAirComponent, "AIRCOMPONENT", u"Other duct component", {5, "ODC"}},
    {kAccessPanel, "ACCESSPANEL", u"Access panel"},
    {kOtherAirPart, "AIRPART", u"Other ductwork part"},
    {kRadiator, "RADIATOR", u"Radiator", {10, "HHR"}},
    {kRadiatorValve, "RADIATORVALVE", u"Radiator valve", {11, "HVR"}},
    {kZoneValve, "ZONEVALVE", u"Zone valve", {13, "HVZ"}},
    {kStopValve, "STOPVALVE", u"Stop valve", {14, "HVS"}},
    {kOtherValve, "VALVE", u"Other valve", {15, "HVO"}},
    {kOtherPipeComponent, "PIPECOMPONENT", u"Other pipe component", {16, "OPC"}},
    {kPipeEquipment, "PIPEEQUIPMENT", u"Pipe equipment", {21, "OPD"}},
    {kWaterDevice, "WATERDEVICE", u"Water device"},
    {kSewerDevice, "SEWERDEVICE", u"Sewer device"},
    {kSewerComponent, "SEWERCOMPONENT", u"Sewer component"},
    {kSprinkler, "SPRINKLER", u"Sprinkler"},
    {kBranchStub, "BRANCHSTUB", u"Branch connection"},
    {kRadiatorStub, "RADIATORSTUB", u"Radiator connection"},
    {kWaterDeviceStub, "WATERDEVICESTUB", u"Water device connection"},
    {kColdHotStub, "COLDHOTSTUB", u"Cold and hot water connection"},
    {kHotCirculationStub, "HOTCIRCULATIONSTUB", u"Hot and circulation water connection"},
    {kCustom, "CUSTOM", u"Custom part"},
    {kDimensionLine, "DIMLINE", u"Dimension line"},
    {kFloorOrigin, "FLOORORIGIN", u"Floor origin"},
    {kVoidProvision, "VOIDPROVISION", u"Provision for void"},
    {kLabelledEntity, "LABELLEDENTITY", u"Labelled object"},
};

// The row's letter is widened to int for the comparison, so a number outside the range of char
// finds nothing instead of being cut down to some other letter.
const PartClass* findClass(int classId) {
    const auto* found = std::find_if(std::begin(kPartClasses), std::end(kPartClasses),
                                     [&](const PartClass& row) { return row.type == classId; });
    return found != std::end(kPartClasses) ? found : nullptr;
}

}  // namespace

astr dwp_class_define(int classId) {
    const PartClass* row = findClass(classId);
    // The table holds the names without prefix: `kTee` becomes "VYLPART_TEE".
    return row ? std::string(kDefinePrefix).append(row->define) : std::string();
}

int dwp_class_ID_from_define(std::string_view define) {
    for (const PartClass& row : kPartClasses) {
        // The prefix is tested first because `substr` throws when it starts beyond the end of a
        // shorter text. The rest must match exactly, including upper case.
        if (define.starts_with(kDefinePrefix) &&
            define.substr(kDefinePrefix.size()) == row.define) {
            return row.type;
        }
    }
    return -1;
}

ustr duc_typeName(char type) {
    const PartClass* row = findClass(type);
    return row ? row->name : u"";
}

ustr duc_typeName(const dwptype& part) {
    // A segment is named after its system; the table's "Segment" appears only when the letter
    // alone is known.
    if (part.typeCode == kSegment) {
        return Classify::systypeIsPipe(part.systemType) ? u"Pipe" : u"Duct";
    }
    // A custom part goes by its own type name, and by the table's "Custom part" when that is
    // empty.
    if (part.typeCode == kCustom && !part.customPartType.empty()) {
        return part.customPartType.str();
    }
    return duc_typeName(part.typeCode);
}

int duc_productIndex(char type) {
    const PartClass* row = findClass(type);
    // An unknown letter and a known type without products both give -1.
    return row ? row->products.index : -1;
}

astr duc_productClassText(char type, int systemType) {
    // Must come before the table, whose row for radiators would answer "HHR" for water systems
    // too.
    if (type == kRadiator && Classify::systypeIsWater(systemType)) {
        return "WRD";
    }
    // Parts that belong to a serie take their class from the system: "PSE" for pipes, "DSE" for
    // the rest.
    if (Classify::partHasDuctPipeSerie(type)) {
        return Classify::systypeIsPipe(systemType) ? "PSE" : "DSE";
    }
    const PartClass* row = findClass(type);
    return row ? row->products.id : "";
}

std::optional<astr> duc_productClassId(const dwptype& part) {
    const astr id = duc_productClassText(part.typeCode, part.systemType);
    // Turns the empty text into an absent value, so a caller need not know that empty means no
    // class.
    return id.empty() ? std::nullopt : std::optional(id);
}
