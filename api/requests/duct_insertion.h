#pragma once

#include <cstdint>
#include <string_view>

/// Cuts a duct or pipe to make room for a part that stands in its way, and connects the part to
/// both pieces. The part takes the duct's system and size, and stays where it is. It is an ordinary
/// connector, or has two ports that face away from each other along the duct.
///
/// Neither may be open. Clears the last error and answers its code; after a failure nothing has
/// changed.
std::int32_t insertPartIntoDuct(std::u16string_view ductHandle, std::u16string_view partHandle);
