#pragma once

// The ten byte buffers that callers fill, and that requests and attributes name by number. Using
// one does not free it.

#include <cstdint>
#include <optional>
#include <span>

#include "platform/records/geometry_records.h"

/// Good until the buffer is sized or freed. Nothing, with the last error set, for a wrong number
/// and for an empty buffer.
std::optional<std::span<const std::uint8_t>> getBinaryVariable(std::int32_t number);

/// Replaces the model by the whole geometry records that the buffer holds. Fails as above, and
/// for a number that is not finite.
bool copyBinaryVariableToModel(std::int32_t number, gm_model& model);
