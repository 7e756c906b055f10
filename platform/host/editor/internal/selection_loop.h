#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"

/// One selection by the user, for a command of the host or of a module.
struct SelectionLoop {
    using Ids = std::vector<AcDbObjectId>;

    std::string_view prompt;
    /// Offered beside the host's own words; `onKeyword` gets the global one and answers what it
    /// selects.
    std::string_view keywords;
    std::function<Ids(const std::string& keyword)> onKeyword;

    /// Asks until Enter. Answers entities of the current space, each once, in the order of
    /// selection; they are highlighted meanwhile. Throws like the questions of the host's commands.
    Ids run() const;
};

bool liesInCurrentSpace(AcDbObjectId id);
bool isOnLockedLayer(AcDbObjectId id);

/// Makes these the "Previous" selection of the current drawing, unless there are none.
void rememberSelection(const std::vector<AcDbObjectId>& ids);
