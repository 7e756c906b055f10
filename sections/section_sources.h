#pragma once

#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

/// The files that the sections of the working drawing show. They are stored as seen from the
/// project, so when the drawing goes over to another one, that must not lead to other files.
class SectionSources {
public:
    /// While the old project is open.
    SectionSources();
    /// Once the new one is.
    void storeAgain() const;

private:
    struct Source {
        AcDbObjectId id;  ///< Of a section or a section part.
        ustr file;
    };
    std::vector<Source> sources_;
};
