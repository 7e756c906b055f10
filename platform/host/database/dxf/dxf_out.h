#pragma once

#include <string_view>

#include "platform/host/error_status.h"

class AcDbDatabase;

/// Writes a drawing as DXF text (AC1021, UTF-8), replacing the file in one step. Prints how many
/// objects have no DXF form and were left out, and a failure with file and reason.
Acad::ErrorStatus writeDxfFile(AcDbDatabase& database, std::string_view path);
