#pragma once

#include <functional>
#include <optional>

#include "parts/connection_info.h"
#include "platform/host/database/types.h"

class AcDbEntity;

/// The one point that stands for an entity in a choice: as a rule its position.
AcGePoint3d referencePointOf(const AcDbEntity& entity);

/// Along which line an object is to describe itself; nothing for one that is not offered.
using SightOfObject = std::function<std::optional<ReferenceLine>(AcDbObjectId)>;

/// Lists those of the first hundred objects that can describe themselves, and answers the one that
/// the user chooses. Null after a cancel, and when there is nothing to list.
AcDbObjectId chooseObject(const AcDbObjectIdArray& ids, const SightOfObject& sightOf);
