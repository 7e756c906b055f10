/*
 * Translates between the running index stored with an entity and the flat record that sibling
 * modules exchange. Reading combines the index with a component type, a group and a system, which
 * come from the entity itself. Writing goes the other way and takes over the index fields alone.
 * The table of component types serves both the reading and the list that is handed out.
 */
#include "api/flat/index_records.h"

#include <optional>

#include "drawing/extended_data.h"
#include "parts/running_index.h"
#include "pathway/accessory/accessory.h"
#include "pathway/base/pathway_object.h"
#include "pathway/component_type.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

constexpr int kDuctwork = static_cast<int>(Discipline::kDuctwork);
constexpr int kHeating = static_cast<int>(Discipline::kHeating);
constexpr int kWater = static_cast<int>(Discipline::kWater);
constexpr int kSewer = static_cast<int>(Discipline::kSewer);
constexpr int kSprinkler = static_cast<int>(Discipline::kSprinkler);
/// Each labelled entity says its own.
constexpr int kAnyGroup = 65535;

// The position of a row is the component type's number, so a row moved or inserted changes the
// types after it. Ductwork has 0 to 7, heating 8 to 17, water 18 to 29, sewer 30 to 33, sprinkler
// 34 to 40, and 41 is the row without a fixed group. A name id does not identify a type: 7889
// occurs in five groups.
constexpr ComponentTypeRow kComponentTypes[] = {
    {kDuctwork, 5802},   {kDuctwork, 20100},  {kDuctwork, 5810},  {kDuctwork, 5811},
    {kDuctwork, 5806},   {kDuctwork, 5812},   {kDuctwork, 5824},  {kDuctwork, 7889},

    {kHeating, 5850},    {kHeating, 5852},    {kHeating, 5854},   {kHeating, 5856},
    {kHeating, 5858},    {kHeating, 5860},    {kHeating, 5862},   {kHeating, 5864},
    {kHeating, 5866},    {kHeating, 7889},

    {kWater, 5868},      {kWater, 5870},      {kWater, 5872},     {kWater, 5874},
    {kWater, 5876},      {kWater, 5878},      {kWater, 5880},     {kWater, 5882},
    {kWater, 5884},      {kWater, 5886},      {kWater, 5888},     {kWater, 7889},

    {kSewer, 7875},      {kSewer, 7877},      {kSewer, 7876},     {kSewer, 7889},

    {kSprinkler, 20331}, {kSprinkler, 20332}, {kSprinkler, 5880}, {kSprinkler, 5882},
    {kSprinkler, 5884},  {kSprinkler, 5886},  {kSprinkler, 7889},

    {kAnyGroup, 26015},
};

// The type is used as an index unchecked, so it must come from a successful classification. Type 8
// gives heating straight from the table; type 41 goes on to the system type in the entity's
// extended data, and there is no group if that is absent or belongs to none.
std::optional<int> componentGroupOf(const AcDbEntity& entity, int componentType) {
    if (const int group = kComponentTypes[componentType].group; group != kAnyGroup) {
        return group;
    }
    std::int32_t systemType = 0;
    if (getXDataInt(&entity, XDataKey::kSystemType, systemType) <= 0) {
        return std::nullopt;
    }
    const Discipline group = ser_groupOfSystemType(systemType);
    return group == Discipline::kNone ? std::nullopt : std::optional(static_cast<int>(group));
}

}  // namespace

std::span<const ComponentTypeRow> componentTypeTable() {
    return kComponentTypes;
}

// Asks the object itself first, then the host of an accessory, and last the extended data, which
// also serves an accessory whose host cannot be opened. The id is -1 until one is found, and kOk
// with -1 means one of our entities without a system.
int getEntitySystemId(const AcDbEntity& entity, int& systemId) {
    systemId = -1;
    if (const ZIRNPathwayObject* object = ZIRNPathwayObject::cast(&entity)) {
        systemId = object->systemId();
        return InterfaceResult::kOk;
    }
    if (const ZIRNAccessory* accessory = ZIRNAccessory::cast(&entity)) {
        if (const AcDbObjectPointer<ZIRNPathwayObject> host{accessory->hostId()}) {
            systemId = host->systemId();
            return InterfaceResult::kOk;
        }
    }
    if (!hasZirnXData(&entity)) {
        return InterfaceResult::kFailed;
    }
    if (std::int32_t named = 0; getXDataInt(&entity, XDataKey::kSystemId, named) > 0) {
        systemId = named;
    }
    return InterfaceResult::kOk;
}

int readIndexInfo(const AcDbEntity& entity, RI_InfoC& info) {
    RunningIndexRecord index;
    if (!getEntityRunningIndex(&entity, index)) {
        return InterfaceResult::kNoRunningIndex;
    }
    // Filled aside and copied out at the end, so a failure leaves the caller's record untouched.
    RI_InfoC read;
    if (classifyComponentType(entity, read.componentType) != 0) {
        return InterfaceResult::kNoComponentType;
    }
    const std::optional<int> group = componentGroupOf(entity, read.componentType);
    if (!group) {
        return InterfaceResult::kFailed;
    }
    read.componentGroup = *group;
    // The result is ignored on purpose: an entity without a system still has a valid index, and
    // its system id stays -1.
    getEntitySystemId(entity, read.systemId);

    read.groupText = index.groupText.str();
    read.groupDescription = index.groupDescription.str();
    read.groupId = index.groupId;
    read.text = index.text.str();
    read.description = index.description.str();
    read.textFormatId = index.textFormatId;
    read.number = index.number;
    read.digits = index.digits;
    read.flag = index.flag != 0;
    info = read;
    return InterfaceResult::kOk;
}

// Component type, group and system id are left out, because readIndexInfo derives them from the
// entity each time.
RunningIndexRecord runningIndexOf(const RI_InfoC& info) {
    RunningIndexRecord index;
    index.groupText = info.groupText.str();
    index.groupDescription = info.groupDescription.str();
    index.groupId = info.groupId;
    index.text = info.text.str();
    index.description = info.description.str();
    index.textFormatId = info.textFormatId;
    index.number = info.number;
    // Stored in one byte, so only 0 to 255 survive; 300 would become 44.
    index.digits = static_cast<std::uint8_t>(info.digits);
    index.flag = info.flag != 0;
    return index;
}
