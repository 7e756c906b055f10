#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

/// The files that the sections of the working drawing show. They are stored as seen from its
/// project, so a file that is written to work with another one needs other paths.
class SectionSources {
public:
    /// While the drawing's own project is open.
    SectionSources();
    /// Once the other one is, and before the file is written.
    void storeFor(std::string_view fileName) const;

private:
    struct Source {
        AcDbObjectId id;  ///< Of a section or a section part.
        ustr stored;
        ustr file;
    };
    struct Former;

    friend void settleSectionSources();

    std::vector<Source> sources_;
};

/// For the end of a command. If the drawing has not taken that file's name, since it was written as
/// a copy or could not be written, its paths are again what they were.
void settleSectionSources();
