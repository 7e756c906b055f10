#pragma once

// The XML by which a caller says how the lines of a custom part look; see docs/interface.md.

#include <optional>
#include <string_view>
#include <vector>

#include "platform/records/style_records.h"

/// The styles for one view. Nothing, with the last error set, for a document with a fault. Layers
/// that it names are made in the working drawing, and stay even then.
std::optional<std::vector<DeviceLineStyle>> readLineTypeDocument(std::u16string_view text,
                                                                 int view);

/// Null, with the last error set, for a name that no layer can have.
AcDbObjectId findOrMakeLayer(std::u16string_view name);
