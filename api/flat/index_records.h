#pragma once

// An entity's running index and what goes with it, as sibling modules see them. Functions that
// answer a number answer an `InterfaceResult`.

#include <span>

#include "platform/records/identity_records.h"
#include "platform/records/interface_records.h"

class AcDbEntity;

struct ComponentTypeRow {
    int group;
    int nameId;  ///< of a text in the user's language
};

/// By component type.
std::span<const ComponentTypeRow> componentTypeTable();

/// An accessory lies in its host's system. A labelled entity may name none, which is -1.
int getEntitySystemId(const AcDbEntity& entity, int& systemId);

/// Leaves `info` alone when it fails.
int readIndexInfo(const AcDbEntity& entity, RI_InfoC& info);
RunningIndexRecord runningIndexOf(const RI_InfoC& info);
