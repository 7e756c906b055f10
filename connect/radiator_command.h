#pragma once

/// ZIRNRADSIZE asks for a radiator, its width and height, and the connection codes of flow and
/// return. The radiator takes that shape, and its pipes follow; or nothing changes.
void radiatorSizeCommand();
