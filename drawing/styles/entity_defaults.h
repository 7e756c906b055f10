#pragma once

#include <string_view>

class AcDbEntity;

/// Gives an entity that has no style of its own the drawing's current properties. The current layer
/// of a product command is the garbage layer, where the entity would be erased: in its place it
/// keeps its own, or gets `kDefaultLayerName`.
void applyDatabaseDefaults(AcDbEntity& entity);

/// Sets the linetype of that name; when the drawing has none such, the defaults. The empty name
/// changes nothing.
void applyLinetypeOrDefaults(AcDbEntity& entity, std::u16string_view linetypeName);
