#pragma once

#include "platform/host/database/object_id.h"

void levelsCommand();
void selectCommand();
void raiseCommand();

/// A selection, ended by Enter. Null unless it holds exactly one entity.
AcDbObjectId askOneObject();
