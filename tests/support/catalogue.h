#pragma once

#include <stdexcept>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/windows/paths.h"
#include "tests/support/folders.h"

/// A copy of the minimal set in a folder of its own, which is the open project while this lives.
/// Its user links to the target `catalogue`.
class MinimalProject {
public:
    MinimalProject() {
        if (!Catalogue::create(file()) || !Catalogue::open(file())) {
            throw std::runtime_error("cannot make a project of the minimal set");
        }
    }

    ~MinimalProject() { Catalogue::close(); }

    const TemporaryFolder& folder() const { return folder_; }
    /// The project file, as modules name it.
    std::string file() const { return win::windowsPath((folder_ / "office.epj").string()); }

private:
    TemporaryFolder folder_;
};
