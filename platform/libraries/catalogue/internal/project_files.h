#pragma once

#include <array>
#include <optional>
#include <string>

#include "platform/libraries/catalogue/internal/catalogue_files.h"
#include "platform/windows/file_lock.h"

/// What a project's files hold; nothing for one that cannot be read.
using FileContents = std::array<std::optional<std::string>, 3>;

/// Keeps other hosts from changing the project while it lives. It waits a few seconds for one that
/// does; then it answers nothing, and tells the log.
std::optional<win::FileLock> lockProject(const std::string& projectFile);

FileContents readFiles(const CatalogueTexts& paths);

/// Writes the files that differ, one after the other. Wherever that ends, the three can be read:
/// their order is one in which no file names what another lacks. Of a new project, the project file
/// comes last. When one cannot be written, those before it are put back, and the answer is false.
bool replaceFiles(const CatalogueTexts& paths, const FileContents& before,
                  const CatalogueTexts& after);
