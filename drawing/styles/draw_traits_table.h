#pragma once

#include "platform/host/database/types.h"
#include "platform/host/graphics/draw.h"

#include <cstdint>
#include <map>

class AcDbEntity;

/// How one line kind is drawn: as it was registered, and with "by layer" resolved.
struct DrawTraitsEntry {
    AcDbObjectId layerId;  ///< Null for none.
    AcDbObjectId givenLinetypeId;
    std::uint16_t givenColorIndex = 0;
    int givenLineWeight = 0;

    AcDbObjectId linetypeId;
    std::uint16_t colorIndex = 0;
    int lineWeight = 0;

    int extraValue = 0;
};

/// Layer, linetype, colour and lineweight for each `LineKind` of one entity, for one drawing pass.
///
/// A kind that the entity has not registered is drawn like the lowest that it has. Where it has
/// none, the default row serves (continuous, white, default lineweight), and that is logged.
class DrawTraitsTable {
public:
    /// Lets the entity, which must be open, register its kinds; see `ProductEntity`.
    explicit DrawTraitsTable(AcDbEntity* entity, RegenType regenType = RegenType::kDisplay);

    /// Ignores a kind outside 0 to 198. A value that is null or out of range is replaced by that
    /// of the default row, as is the colour "by layer" without a layer.
    void setEntry(int kind, AcDbObjectId layer, AcDbObjectId linetype, int colorIndex,
                  int lineWeight, int extraValue = 0);

    AcDbEntity* entity() const { return entity_; }
    RegenType regenType() const { return regenType_; }

    const DrawTraitsEntry& entry(int kind) const { return ensureData(kind).traits; }
    AcDbObjectId layerId(int kind) const { return entry(kind).layerId; }
    AcDbObjectId givenLinetypeId(int kind) const { return entry(kind).givenLinetypeId; }
    std::uint16_t givenColorIndex(int kind) const { return entry(kind).givenColorIndex; }
    int givenLineWeight(int kind) const { return entry(kind).givenLineWeight; }
    AcDbObjectId linetypeId(int kind) const { return entry(kind).linetypeId; }
    std::uint16_t colorIndex(int kind) const { return entry(kind).colorIndex; }
    int lineWeight(int kind) const { return entry(kind).lineWeight; }
    int extraValue(int kind) const { return entry(kind).extraValue; }

    /// Whether the kind's layer is none of the excluded ones. A row keeps its first answer.
    bool isLayerUsable(int kind, const AcDbObjectIdArray& excludedLayers) const;

private:
    enum class LayerUse { kNotAsked, kUsable, kExcluded };

    struct Row {
        DrawTraitsEntry traits;
        mutable LayerUse layerUse = LayerUse::kNotAsked;
    };

    void fill();
    void resolveEntry(DrawTraitsEntry& entry) const;
    const Row& ensureData(int kind) const;

    AcDbEntity* entity_;
    RegenType regenType_;
    AcDbObjectId byLayerLinetype_;
    Row defaultRow_;
    std::map<int, Row> rows_;
};

/// A stored `Presentation`: whatever is neither single-line nor double-line is solid.
int normaliseDisplayMode(int code);
