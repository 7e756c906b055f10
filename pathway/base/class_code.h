#pragma once

/// The letter under which the catalogue keeps the layers and styles of a part of that `PartType`
/// in a system of that type.
char classCodeOf(char partType, int systemType);
