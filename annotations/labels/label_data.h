#pragma once

// Entities of the host can carry a label in their extended data: what a line or block stands for,
// or the data of a revision mark or cloud.

#include <memory>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/labels.h"

class AcDbEntity;

/// The entity is open for write. The first field that it refuses ends the writing with false; those
/// before stay written.
bool writeLabelData(AcDbEntity* entity, const CQmLabel& label);
/// These two refuse a label that is not valid.
bool writeLabelDataChecked(AcDbEntity* entity, const CQmLabel& label);
bool writeLabelDataById(AcDbObjectId id, const CQmLabel& label);

/// Null for an entity without a label, or with one of an unknown kind.
std::unique_ptr<CQmLabel> readLabelData(const AcDbEntity* entity);
/// Null unless the entity names its system and that system's type.
std::unique_ptr<CQmLabeledObject> readLabeledObject(const AcDbEntity* entity);
/// Null for other kinds.
std::unique_ptr<CQmRevisionObject> readRevisionObject(const AcDbEntity* entity);
/// Only type and looks of the mark: text height and style are those of the first text in its block.
/// Null for what is no block reference.
std::unique_ptr<CQmRevisionMark> readRevisionMark(const AcDbEntity* entity);
