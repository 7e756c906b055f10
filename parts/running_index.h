#pragma once

// The running index of any entity. Parts keep it in their store, all others in extended data.

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/identity_records.h"
#include "store/variable_ids.h"

class AcDbEntity;

/// Those of a part that has one.
inline constexpr std::int32_t kRunningIndexVariables[] = {
    Var::kRunningIndexNumber,    Var::kRunningIndexText,
    Var::kRunningIndexStart,     Var::kRunningIndexDescription,
    Var::kRunningIndexFormatId,  Var::kRunningIndexDigits,
    Var::kRunningIndexFlag,      Var::kRunningIndexGroupId,
    Var::kRunningIndexGroupText, Var::kRunningIndexGroupDescription,
};

/// It has a text and a digit count, and no negative number, format or group.
bool isValidRunningIndex(const RunningIndexRecord& index);
/// Such as "007".
ustr formatRunningNumber(const RunningIndexRecord& index);
/// Such as "G1 TK-007".
astr formatRunningIndex(const RunningIndexRecord& index);

/// All three are false for null. In extended data, an index without description counts as none.
bool getEntityRunningIndex(const AcDbEntity* entity, RunningIndexRecord& index);
/// False for an index that is invalid or would count as none, and when the entity's extended data
/// have no room for it.
bool setEntityRunningIndex(AcDbEntity* entity, const RunningIndexRecord& index);
/// False when there was no whole index.
bool clearEntityRunningIndex(AcDbEntity* entity);

/// The same, opening the entity for the span of the call.
bool getObjectRunningIndex(AcDbObjectId id, RunningIndexRecord& index);
bool hasObjectRunningIndex(AcDbObjectId id);
bool setObjectRunningIndex(AcDbObjectId id, const RunningIndexRecord& index);
bool clearObjectRunningIndex(AcDbObjectId id);
