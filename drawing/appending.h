#pragma once

// New entities go into the working drawing here, so that each hears of it
// (`ProductEntity::appendedToDrawing`). After a failure the entity is still the caller's.

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"

class AcDbEntity;

/// The entity stays open for write.
Acad::ErrorStatus appendToModelSpace(AcDbObjectId& id, AcDbEntity* entity);

Acad::ErrorStatus appendToModelSpaceAndClose(AcDbEntity* entity, AcDbObjectId& id);
/// The same for a caller that needs no id.
Acad::ErrorStatus postToModelSpace(AcDbEntity* entity);

/// To the paper while the user works on it, else to model space. Closes the entity.
Acad::ErrorStatus appendToCurrentSpace(AcDbEntity* entity, AcDbObjectId& id);
/// The same for a caller that needs no id.
Acad::ErrorStatus appendToCurrentSpaceAndClose(AcDbEntity* entity);
