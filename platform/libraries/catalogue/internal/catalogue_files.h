#pragma once

#include <array>
#include <optional>
#include <string>

#include "platform/libraries/catalogue/rows.h"

/// One text for each of a project's files: layers, project, products.
using CatalogueTexts = std::array<std::string, 3>;

/// The paths of the three files, of which `projectFile` is the second.
CatalogueTexts cataloguePaths(const std::string& projectFile);

/// Nothing, and a line in the log, when a text is refused. `paths` only serve that line, which is
/// left out without them.
std::optional<CatalogueContent> parseCatalogue(const CatalogueTexts& texts,
                                               const CatalogueTexts& paths = {});

/// Project row, floors and drawings of a project file, whose other tables may be damaged or cut
/// off.
std::optional<CatalogueContent> parseDrawingList(std::string_view projectText);

/// As `parseCatalogue`, for a source of products.
std::optional<CatalogueContent> parseSourceFile(std::string_view text, const std::string& path);

CatalogueTexts printCatalogue(CatalogueContent content);
