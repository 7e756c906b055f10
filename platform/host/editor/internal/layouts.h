#pragma once

#include "platform/host/database/object_id.h"

#include <string_view>
#include <vector>

class AcDbDatabase;

/// The name under which the tiles of model space are asked for like a layout.
constexpr std::string_view kModelLayoutName = "Model";

/// The layouts that have a paper, in the order of their tabs.
std::vector<AcDbObjectId> paperLayouts(const AcDbDatabase& drawing);

/// The block record that holds the paper of the current layout.
AcDbObjectId currentPaper(const AcDbDatabase& drawing);
