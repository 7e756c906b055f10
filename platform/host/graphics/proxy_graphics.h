#pragma once

// The picture that is saved beside a custom entity, for hosts that lack its class.

#include <cstddef>
#include <span>
#include <vector>

class AcDbDatabase;
class AcDbEntity;
class AcGiWorldDraw;
class AcRxClass;

/// Draws the entity for `RegenType::kProxyGraphics`: `worldDraw`, and when that answers false
/// `viewportDraw` in plan, whatever the state of its layers. Layers and linetypes are kept by
/// name, so the bytes hold in any drawing. Empty when it draws nothing or throws.
std::vector<std::byte> captureProxyGraphics(AcDbEntity& entity);

/// Draws captured bytes; names are looked up in `database`, which may be null. What lay on the
/// entity's own layer, or on one that is missing, lies on the proxy's. False for damaged bytes,
/// which draw nothing.
bool replayProxyGraphics(std::span<const std::byte> graphics, AcGiWorldDraw& draw,
                         AcDbDatabase* database);

/// A save draws only the pictures of entities that have changed. This is for a module whose
/// entities may look different without having changed: the next save draws all, or those of a
/// class.
void discardProxyGraphics(AcDbDatabase& database, const AcRxClass* ofClass = nullptr);
